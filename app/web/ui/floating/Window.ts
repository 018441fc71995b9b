import { Button } from '../buttons/Button.ts';
import type { Component } from '../Component.ts';
import { environment } from '../environment.ts';
import { followPointer } from '../panel/followPointer.ts';
import type { HandledKeys } from '../panel/keys.ts';
import type { PanelHeader } from '../panel/PanelHeader.ts';
import { Floating, type FloatingConfig, type FloatingEvents } from './Floating.ts';
import { type FloatOptions, layer } from './layer.ts';
import { keepInside, moveTo, regionOf } from './placement.ts';
import './Window.css';

export interface WindowEvents extends FloatingEvents {
  /** The user pressed what a modal window covers. */
  coverpress: [window: Window, event: PointerEvent];
}

export interface WindowConfig extends FloatingConfig {
  /** Covers the page; true by default. */
  modal?: boolean;
  alwaysOnTop?: boolean;
  /** A button in the header that closes. */
  closable?: boolean;
  /** True by default. */
  draggable?: boolean;
  /** The user can drag its corner. */
  resizable?: boolean;
  /** As high as the content needs, and at least `height`. */
  fitViewport?: boolean;
  /** Each `show` begins with the first size, in the middle. */
  resetPosOnShow?: boolean;
  /** The part of the page that the window stays in. */
  constrainTo?: Component | Element;
}

/** A dialog or another window in the page. It opens in the middle and never grows out of the page. */
export class Window extends Floating {
  static override readonly alias: string = 'window';
  static override readonly cls: string = 'panel window';
  static override readonly handleKeys: HandledKeys = true;
  declare readonly events: WindowEvents;

  readonly #config: WindowConfig;
  #place: { left: number; top: number } | undefined;

  constructor(config: WindowConfig = {}) {
    super(config);
    this.#config = config;
    this.el.setAttribute('role', 'dialog');
    this.#setFirstSize();
    if (config.closable) this.#addCloseButton();
    if (config.draggable ?? true) this.el.addEventListener('pointerdown', (event) => this.#drag(event));
    if (config.resizable) this.#addCorner();
    this.el.addEventListener('pointerdown', () => layer.toFront(this), true);
    this.listen(window, 'resize', () => this.settle());
  }

  override get header(): PanelHeader {
    const header = super.header;
    this.el.setAttribute('aria-labelledby', header.titleId);
    return header;
  }

  /** Puts it back into the middle. */
  center(): void {
    this.#place = undefined;
    this.settle();
  }

  setSize(width: number | undefined, height: number | undefined): void {
    if (width !== undefined) this.el.style.width = `${width}px`;
    if (height !== undefined) this.#setHeight(`${height}px`);
  }

  protected override open(
    { alwaysOnTop = this.#config.alwaysOnTop, isPassive, modal = this.#config.modal ?? true }: FloatOptions = {},
    takesFocus = true,
  ): void {
    if (modal) this.el.setAttribute('aria-modal', 'true');
    else this.el.removeAttribute('aria-modal');
    if (this.#config.resetPosOnShow) {
      this.#place = undefined;
      this.#setFirstSize();
    }
    const onCoverPress = (event: PointerEvent) => this.fire('coverpress', this, event);
    super.open({ alwaysOnTop, isPassive, modal, onCoverPress }, takesFocus);
  }

  /** Keeps a window that was dragged inside the page; all others are centred by the style sheet. */
  protected override settle(): void {
    if (!this.isOpen) return;
    const { style } = this.el;
    const { constrainTo } = this.#config;
    if (this.#place) {
      const size = { width: this.el.offsetWidth, height: this.el.offsetHeight };
      const { left, top } = keepInside(this.#place, size, regionOf(constrainTo));
      style.margin = '0';
      style.inset = 'auto';
      moveTo(this.el, left, top);
      return;
    }
    style.margin = '';
    const { left, top } = regionOf(constrainTo, 0);
    const below = top - layer.el.getBoundingClientRect().top;
    style.inset = left || below ? `${below}px 0 0 ${left}px` : '';
  }

  #setFirstSize(): void {
    const { height, width } = this.#config;
    this.el.style.width = width === undefined ? '' : lengthOf(width);
    this.#setHeight(height === undefined ? '' : lengthOf(height));
  }

  /** A height is the least where the content may ask for more; in both cases the page is the limit. */
  #setHeight(height: string): void {
    const { style } = this.el;
    style.height = this.#config.fitViewport ? '' : height;
    if (this.#config.fitViewport) style.minHeight = height && `min(${height}, 100% - 2 * var(--outer-space))`;
  }

  #drag(event: PointerEvent): void {
    const { target } = event;
    if (event.button !== 0 || !(target instanceof Element) || !target.closest('.panelHeader')) return;
    if (target.closest('button, a, input, textarea, .selectable')) return;
    const { left, top } = this.el.getBoundingClientRect();
    followPointer(event, (x, y) => {
      this.#place = { left: left + x, top: top + y };
      this.settle();
    });
  }

  #addCloseButton(): void {
    const button = new Button({
      itemId: 'closeIcon',
      iconCls: 'closeIcon',
      cls: 'headerCloseIcon',
      isFlat: true,
      tooltip: environment.texts.close,
    });
    this.header.tools.add(button).on('click', () => this.close());
  }

  #addCorner(): void {
    const corner = document.createElement('div');
    corner.className = 'windowCorner';
    corner.addEventListener('pointerdown', (event) => {
      if (event.button !== 0) return;
      event.preventDefault();
      const { height, left, top, width } = this.el.getBoundingClientRect();
      this.#place = { left, top }; // a centred window would grow to both sides
      this.settle();
      followPointer(event, (x, y) => {
        // the height that the user has chosen is the least from the next `show` on
        this.setSize(Math.max(width + x, 200), Math.max(height + y, 120));
      });
    });
    this.el.prepend(corner);
  }
}

function lengthOf(value: number | string): string {
  return typeof value === 'number' ? `${value}px` : value;
}

declare global {
  interface ComponentAliases {
    window: Window;
  }
}

import type { Component } from '../Component.ts';
import { html, type Markup, nothing } from '../render.ts';
import type { Off } from '../Source.ts';
import { Tip } from './Tip.ts';
import './Tooltip.css';

export interface TooltipRequest {
  t_target: Element;
  /** Plain text, or a template. */
  t_html?: Markup;
  t_title?: Markup;
  /** At once, at the pointer, and with it, also outside the target: the hint of a drag. */
  t_quick?: boolean;
  /** `no`: at the pointer. */
  t_position?: 'right' | 'bottom' | 'no';
  /** What it stays inside of. */
  t_constrain?: Component | Element;
  /** The distance from its usual place, away from the target. */
  fixedOffsets?: number | readonly [x: number, y: number];
  /** Not for a target that can't be seen. */
  checkVisibility?: boolean;
}

/** How long the pointer may be on its way into a tooltip with a link, in milliseconds. */
const WAY_TO_LINK = 300;

/**
 * One tooltip for many things; the owner fills it for what the pointer is on. It stays as long as the pointer does, and
 * one with a link also while the pointer is in the tooltip itself.
 */
export class Tooltip extends Tip {
  static override readonly alias: string = 'tooltip';
  static override readonly cls: string = 'panel floatingPanel tip tooltip';

  readonly #opening = this.timer(() => this.#appear());
  #request: TooltipRequest | undefined;
  #pointer: readonly [x: number, y: number] = [0, 0];
  #bound: Off[] = [];
  /** What the pointer comes across on its way to a link has to wait. */
  #next: (() => unknown) | undefined;
  readonly #leaving = this.timer(() => {
    const next = this.#next;
    this.hide();
    next?.();
  });

  constructor() {
    super();
    this.el.addEventListener('pointerenter', () => {
      this.#leaving.cancel();
      this.#next = undefined;
    });
    this.el.addEventListener('pointerleave', () => this.hide());
  }

  /** Shows this at the target under the pointer. Without the pointer's event, a target only renews what it has said. */
  t_setContent(event: MouseEvent | undefined, request: TooltipRequest): void {
    const { t_html = '', t_quick = false, t_target, t_title } = request;
    if (!event && t_target !== this.#request?.t_target) return;
    if (this.#leaving.isPending && !t_quick && t_target !== this.#request?.t_target) {
      this.#next = () => t_target.matches(':hover') && this.t_setContent(event, request);
      return;
    }
    if (t_target !== this.#request?.t_target) {
      this.hide();
      this.#bind(t_target, t_quick);
    }
    this.#request = request;
    this.setContent(html`${t_title ? html`<div class="tooltipTitle" dir="auto">${t_title}</div>` : nothing}${t_html}`);
    if (!event) return;
    if (!t_quick && event.target instanceof Node && !t_target.contains(event.target)) {
      this.hide();
      return;
    }
    this.#pointer = [event.clientX, event.clientY];
    this.#start();
  }

  /** Hides, unless the event is still within the target. */
  t_hideTooltip(event?: Event, target?: Element): void {
    if (target && event?.target instanceof Node && target.contains(event.target)) return;
    this.hide();
  }

  override hide(): void {
    this.#opening.cancel();
    this.#leaving.cancel();
    this.#next = undefined;
    super.hide();
  }

  override destroy(): void {
    this.#unbind();
    super.destroy();
  }

  #start(): void {
    this.#leaving.cancel();
    if (this.isOpen) this.#appear();
    else if (this.#request?.t_quick) this.#appear();
    else this.#opening.start(750);
  }

  #leave(): void {
    if (this.isOpen && this.el.querySelector('a')) this.#leaving.restart(WAY_TO_LINK);
    else this.hide();
  }

  #bind(target: Element, isQuick: boolean): void {
    this.#unbind();
    const follow = (event: PointerEvent) => {
      this.#pointer = [event.clientX, event.clientY];
      if (this.isOpen && this.#request?.t_quick) this.#appear();
    };
    // a target that was put elsewhere in the page under the pointer gets no `pointerleave`
    const checkTarget = ({ target: other }: Event) => {
      const isWithin = other instanceof Node && (target.contains(other) || this.el.contains(other));
      if (!isWithin && !isQuick && !this.#leaving.isPending) this.#leave();
    };
    this.#bound = [
      this.listen(target, 'pointerenter', () => this.#start()),
      this.listen(target, 'pointerleave', () => this.#leave()),
      this.listen(target.ownerDocument, 'pointerover', checkTarget, { capture: true }),
      this.listen(isQuick ? target.ownerDocument : target, 'pointermove', follow, { capture: true }),
    ];
  }

  #unbind(): void {
    for (const off of this.#bound.splice(0)) off();
  }

  #appear(): void {
    const request = this.#request;
    if (!request?.t_target.isConnected) return;
    if (request.checkVisibility && !hasSize(request.t_target)) return;
    this.update();
    this.setConstrainToEl(request.t_constrain);
    const position = request.t_quick ? 'no' : (request.t_position ?? 'right');
    const [x, y] = pairOf(request.fixedOffsets);
    this.setPointerVisible(position !== 'no');
    if (position === 'no') {
      const [left, top] = this.#pointer;
      this.showBy({ left, top, right: left, bottom: top }, 'tl-br?', [14, 18]);
      return;
    }
    this.alignOrder = position === 'bottom' ? ['bottom', 'top', 'right', 'left'] : ['right', 'left', 'bottom', 'top'];
    this.showBy(request.t_target, 'auto', position === 'bottom' ? [x, y && y + 2] : [x, y]);
  }
}

function pairOf(offsets: TooltipRequest['fixedOffsets'] = 0): readonly [x: number, y: number] {
  return typeof offsets === 'number' ? [offsets, offsets] : offsets;
}

function hasSize(element: Element): boolean {
  const { height, width } = element.getBoundingClientRect();
  return width > 0 || height > 0;
}

declare global {
  interface ComponentAliases {
    tooltip: Tooltip;
  }
}

import type { Component } from '../Component.ts';
import { turnTab } from '../panel/focus.ts';
import { pressEscape } from '../panel/keys.ts';
import { Panel, type PanelConfig, type PanelEvents } from '../panel/Panel.ts';
import type { Off, Question } from '../Source.ts';
import { type FloatOptions, layer } from './layer.ts';

export interface FloatingEvents extends PanelEvents {
  /** A listener that refuses keeps it open. */
  beforeclose: Question<[floating: Floating]>;
  /** Raised for every way of closing, also when it was never shown. */
  close: [floating: Floating];
}

export interface FloatingConfig extends Omit<PanelConfig, 'resizable'> {
  /** What `close` does: ends the component (as a rule), or keeps it for the next time. */
  closeAction?: 'destroy' | 'hide';
}

/** What windows, popovers and menus share: a life on the floating layer, and two ways to end. */
export class Floating extends Panel {
  static override readonly scrolls: boolean = true;
  declare readonly events: FloatingEvents;

  readonly #closeAction: 'destroy' | 'hide';
  #tookFocus = false;
  #holdsTab = false;

  constructor(config: FloatingConfig, closeAction: 'destroy' | 'hide' = 'destroy') {
    // what an edge of a panel is to its neighbours, a window does with its corner
    super({ ...config, resizable: undefined });
    this.#closeAction = config.closeAction ?? closeAction;
    this.el.hidden = true;
    this.el.tabIndex = -1;
    this.el.addEventListener('keydown', (event) => this.onKeyDown(event));
    this.on('resize', () => {
      if (this.isOpen) this.settle();
    });
  }

  /** What the browser's "Back" does to the one in front: as a rule the same as the Escape key. */
  goBack(): void {
    pressEscape(this.el);
  }

  get isOpen(): boolean {
    return layer.isOpen(this);
  }

  override show(): void {
    if (this.isOpen) layer.toFront(this);
    else if (this.mayOpen()) this.open();
  }

  override hide(): void {
    if (!this.isOpen) return;
    // one that opened without taking the focus may have got it by a click since
    layer.close(this, this.#tookFocus || layer.isWithin(this, document.activeElement));
    this.fire('hide', this);
  }

  /** Closes as the user does: a listener may refuse. */
  close(): void {
    if (this.destroyed || !this.ask('beforeclose', this)) return;
    this.fire('close', this);
    this.hide();
    if (this.#closeAction === 'destroy') this.destroy();
  }

  protected mayOpen(): boolean {
    return !this.destroyed && this.ask('beforeshow', this);
  }

  protected open(options: FloatOptions = {}, takesFocus = true): void {
    this.#tookFocus = takesFocus;
    this.#holdsTab = takesFocus && options.modal !== false;
    layer.open(this, options);
    this.watchSize();
    this.settle();
    this.fire('show', this);
    if (!takesFocus || !this.isOpen) return;
    this.focus();
    // a field may have refused
    if (!this.el.contains(document.activeElement)) this.el.focus({ preventScroll: true });
    this.focusSoon();
  }

  /** The page behind is out of reach, or isn't meant now: Tab goes round in here. */
  protected onKeyDown(event: KeyboardEvent): void {
    if (this.#holdsTab) turnTab(event, this.el);
  }

  /** Finds its place again, after its own size or that of the page has changed. */
  protected settle(): void {}
}

/** Runs a function when something around a component vanishes, as another module comes up. */
export function whenOwnerHides(component: Component, run: () => void): Off {
  const offs: Off[] = [];
  for (let owner = component.owner; owner; owner = owner.owner) {
    const heard = owner as Component; // other sources never raise these
    offs.push(component.listen(heard, 'hide', run), component.listen(heard, 'deactivate', run));
  }
  return () => {
    for (const off of offs) off();
  };
}

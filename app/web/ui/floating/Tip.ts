import type { Component } from '../Component.ts';
import type { Markup } from '../render.ts';
import { Timer } from '../timers.ts';
import { FloatingPanel, type FloatingPanelConfig, type Target } from './FloatingPanel.ts';
import type { FloatOptions } from './layer.ts';
import './Tip.css';

/** A few words beside something. It takes neither pointer nor focus. */
export class Tip extends FloatingPanel {
  static override readonly alias: string = 'tip';
  static override readonly cls: string = 'panel floatingPanel tip';
  static override readonly autoFocus: boolean = false;

  #content: Markup = '';

  constructor(config: FloatingPanelConfig = {}) {
    super({ autoHide: false, keepsFocusOutside: true, alignOrder: ['top', 'bottom'], ...config }, 'hide');
    this.el.setAttribute('role', 'tooltip');
  }

  setContent(content: Markup): void {
    this.#content = content;
    this.requestUpdate();
  }

  protected override open(options: FloatOptions = {}): void {
    super.open({ ...options, alwaysOnTop: true, isPassive: true });
  }

  protected override get gap(): number {
    return 4;
  }

  protected override template() {
    return this.#content;
  }
}

export interface TipsConfig {
  /** The elements that have a tip; missing: those with `data-tip`. */
  delegate?: string;
  /** Called when the tip is due; without an answer there is no tip. Missing: the text of `data-tip`. */
  text?(element: HTMLElement): Markup | undefined;
  delay?: number;
  /** The tip goes after so long, also while the pointer stays. */
  dismissDelay?: number;
  /** Only where an ellipsis hides a part of the text. */
  onlyWhenCut?: boolean;
  /** The pointer may move into the tip, to follow a link or mark a text. */
  staysWhileHovered?: boolean;
}

let shared: Tip | undefined;
const hiding = new Timer(() => shared?.hide());

/** Gives the elements in a component their tips; one is seen at a time. */
export function tips(component: Component, config: TipsConfig = {}): void {
  const { delay = 500, delegate = '[data-tip]', staysWhileHovered = false } = config;
  const textOf = config.text ?? ((element) => element.dataset.tip);
  let over: HTMLElement | undefined;

  const opening = component.timer(() => {
    if (!over?.isConnected || (config.onlyWhenCut && over.scrollWidth <= over.clientWidth)) return;
    const text = textOf(over);
    if (!text) return;
    show(over, text, staysWhileHovered);
    if (config.dismissDelay) hiding.restart(config.dismissDelay);
  });
  const leave = () => {
    if (!over) return;
    over = undefined;
    opening.cancel();
    hiding.restart(staysWhileHovered ? 200 : 0);
  };
  const enter = ({ target }: Event) => {
    const element = target instanceof Element ? target.closest<HTMLElement>(delegate) : null;
    if (element === over) return;
    leave();
    if (!element || !component.el.contains(element)) return;
    over = element;
    opening.restart(delay);
  };
  component.listen(component.el, 'pointerover', enter);
  component.listen(component.el, 'focusin', (event) => {
    if (event.target instanceof Element && event.target.matches(':focus-visible')) enter(event);
  });
  for (const name of ['pointerleave', 'focusout', 'pointerdown', 'keydown'])
    component.listen(component.el, name, leave);
  component.own(leave);
}

/** Shows a text at the pointer for a moment. */
export function tipAt(point: readonly [x: number, y: number], text: Markup, ms = 2000): void {
  const [x, y] = point;
  show({ left: x - 8, top: y - 8, right: x + 8, bottom: y + 8 }, text, false);
  hiding.restart(ms);
}

function show(target: Target, text: Markup, isReachable: boolean): void {
  hiding.cancel();
  if (!shared) {
    shared = new Tip({ disablePointer: true });
    shared.el.addEventListener('pointerenter', () => hiding.cancel());
    shared.el.addEventListener('pointerleave', () => hiding.restart(200));
  }
  shared.el.classList.toggle('reachable', isReachable);
  shared.setContent(text);
  shared.update();
  shared.showBy(target);
}

declare global {
  interface ComponentAliases {
    tip: Tip;
  }
}

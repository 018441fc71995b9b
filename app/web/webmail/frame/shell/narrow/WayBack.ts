import { Floating } from '../../../../ui/floating/Floating.ts';
import { layer } from '../../../../ui/floating/layer.ts';
import { pressEscape } from '../../../../ui/panel/keys.ts';
import { Source } from '../../../../ui/Source.ts';
import { presentEntry } from '../../navigation/historyEntry.ts';
import { locator } from '../../navigation/navigation.ts';
import { ModuleFrame } from '../ModuleFrame.ts';
import type { Viewport } from '../Viewport.ts';
import { narrow } from './narrow.ts';

/**
 * Leads the browser's "Back", a button of its own on phones, out of the screens that cover the list: a menu, a dialog,
 * an item. Each of them has an entry in the history, at the same address. After one was closed in another way, its
 * entry is used for the next that opens, and "Back" skips unused ones.
 */
export class WayBack extends Source {
  readonly #view: Viewport;
  #entry = presentEntry();

  constructor(view: Viewport) {
    super();
    this.#view = view;
    this.own(layer.onChange(() => this.prepare()));
    this.listen(window, 'popstate', () => this.#arrive());
  }

  /** To be called whenever another screen shows. */
  prepare(): void {
    if (!narrow.isOn) return;
    this.#entry = presentEntry();
    while (this.#entry.depth < this.#depth) {
      const { depth, visit } = this.#entry;
      if (depth === 0) history.replaceState(this.#entry, '');
      this.#entry = { visit, depth: depth + 1 };
      history.pushState(this.#entry, '');
    }
  }

  get #screen() {
    return narrow.screenOf(this.#view.modules.active?.itemId ?? '');
  }

  get #depth(): number {
    return layer.depth + (this.#screen.kind === 'list' ? 0 : 1);
  }

  #arrive(): void {
    const before = this.#entry;
    this.#entry = presentEntry();
    const { depth, visit } = this.#entry;
    if (!narrow.isOn || visit !== before.visit || depth >= before.depth) return;
    locator.restoreAddress();
    if (this.#depth <= depth) {
      history.back();
      return;
    }
    const { front } = layer;
    if (front instanceof Floating) front.goBack();
    else if (front)
      pressEscape(document.activeElement ?? front.el); // it hangs from the field that has the focus
    else this.#leaveScreen();
    this.prepare(); // it may have asked a question, and stayed
  }

  #leaveScreen(): void {
    const screen = this.#screen;
    const module = this.#view.modules.active;
    if (screen.kind === 'titled') screen.back.run();
    if (screen.kind !== 'item' || !(module instanceof ModuleFrame)) return;
    const buttons = [...module.el.querySelectorAll<HTMLElement>('.previewBack button')];
    const back = buttons.find((button) => button.checkVisibility());
    if (back) back.click();
    else if (module.mainPart.active) pressEscape(module.mainPart.active.el); // an editor
  }
}

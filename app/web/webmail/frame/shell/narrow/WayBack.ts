import { Floating } from '../../../../ui/floating/Floating.ts';
import { layer } from '../../../../ui/floating/layer.ts';
import { pressEscape } from '../../../../ui/panel/keys.ts';
import { Source } from '../../../../ui/Source.ts';
import { presentEntry } from '../../navigation/historyEntry.ts';
import { locator } from '../../navigation/navigation.ts';
import { Module } from '../Module.ts';
import type { Viewport } from '../Viewport.ts';
import { narrow } from './narrow.ts';

/**
 * Leads the browser's "Back", a button or a swipe on phones and tablets, out of what covers the page: a menu, a dialog,
 * and in a narrow window an item. Each of them has an entry in the history, at the same address. After one was closed in
 * another way, its entry is used for the next that opens, and "Back" skips unused ones. In a wide window only what is
 * opened with a finger gets one.
 */
class WayBack extends Source {
  /** Its modules have screens of their own in a narrow window. */
  view: Viewport | undefined;
  #entry = presentEntry();
  #isByFinger = false;

  constructor() {
    super();
    this.own(layer.onChange(() => this.prepare()));
    this.listen(window, 'popstate', () => this.#arrive());
    this.listen(window, 'hashchange', () => {
      this.#entry = presentEntry();
    });
  }

  /** To be called with the first touch. A device may have a mouse, too. */
  followFinger(): void {
    this.#isByFinger = true;
    const follow = ({ pointerType }: PointerEvent) => {
      this.#isByFinger = pointerType !== 'mouse';
      this.prepare();
    };
    this.listen(window, 'pointerdown', follow, { capture: true });
    this.prepare();
  }

  /** To be called whenever another screen shows. */
  prepare(): void {
    if (!narrow.isOn && !this.#isByFinger) return;
    this.#entry = presentEntry();
    while (this.#entry.depth < this.#depth) {
      const { depth, visit } = this.#entry;
      if (depth === 0) history.replaceState(this.#entry, '');
      this.#entry = { visit, depth: depth + 1 };
      history.pushState(this.#entry, '');
    }
  }

  get #screen() {
    return narrow.screenOf(this.view?.modules.active?.itemId ?? '');
  }

  get #depth(): number {
    return layer.depth + (narrow.isOn && this.#screen.kind !== 'list' ? 1 : 0);
  }

  #arrive(): void {
    const before = this.#entry;
    this.#entry = presentEntry();
    const { depth, visit } = this.#entry;
    if (visit !== before.visit || depth >= before.depth) return;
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
    const module = this.view?.modules.active;
    if (screen.kind === 'titled') screen.back.run();
    if (screen.kind !== 'item' || !(module instanceof Module)) return;
    const buttons = [...module.el.querySelectorAll<HTMLElement>('.previewBack button')];
    const back = buttons.find((button) => button.checkVisibility());
    const { active } = module.mainPart;
    if (back) back.click();
    else if (active === module.mainPanelItems)
      module.showList(); // the button comes with the item, which is still loading
    else if (active) pressEscape(active.el); // an editor
  }
}

export const wayBack = new WayBack();

import { acceleratorOf } from '../platform/acceleratorOf.ts';
import { allItems, isEditRole, type ShownItem } from '../platform/menus.ts';
import { layer } from '../web/ui/floating/layer.ts';
import type { MenuEntry } from '../web/ui/floating/Menu.ts';
import { MenuBar } from '../web/ui/floating/MenuBar.ts';
import { IpcEvents } from './channel.ts';
import { shell } from './shell.ts';
import { isEditable, shortcutText } from './shortcuts.ts';

/** Draws the application menu in this window and takes its shortcuts. The shell decides what an item does. */
export class WindowMenu {
  /** Holds the menu bar, and below it the offline notice. */
  readonly bars = document.createElement('div');
  /** Reports to the shell what this window shows, on which the effect of a choice depends. */
  report: () => void = () => undefined;
  /** Whether mails are selected here. Otherwise Delete is the key of another module's list. */
  hasMails: () => boolean = () => false;

  readonly #bar = new MenuBar();
  #items: ShownItem[] = [];
  /** Alt enters the bar when it is released with nothing in between. */
  #isAltAlone = false;
  /** Lists act when Delete is released, so the release is ignored too if the menu has used the press. */
  #hasTakenDelete = false;

  constructor(menu: readonly ShownItem[]) {
    this.bars.className = 'shellBars';
    this.bars.setAttribute('role', 'navigation');
    document.body.prepend(this.bars);
    this.#bar.mount(this.bars);
    this.#show(menu);
    IpcEvents.receiveInRender('setMenu', (changed) => this.#show(changed));
    this.listenTo(window);
  }

  /** Takes the keys of the page, or of an editor's frame, whose keys never reach the page. */
  listenTo(view: Window): void {
    view.addEventListener('keydown', (event) => this.#onKeyDown(event), true);
    view.addEventListener('keyup', (event) => this.#onKeyUp(event), true);
    for (const name of ['pointerdown', 'wheel', 'blur']) {
      view.addEventListener(name, () => (this.#isAltAlone = false), { capture: true, passive: true });
    }
    view.addEventListener('focus', () => {
      IpcEvents.sendFromRender('windowFocused');
      this.report();
    });
  }

  /** Whether a key is the menu's, so that a list must leave it alone. */
  takes(event: KeyboardEvent): boolean {
    return this.#itemFor(event) !== undefined;
  }

  #show(menu: readonly ShownItem[]): void {
    this.#items = allItems(menu);
    this.#bar.setMenus(
      menu.map(({ label = '', submenu = [] }, n) => ({ text: label, items: this.#entries(submenu, [n]) })),
    );
  }

  #entries(items: readonly ShownItem[], path: readonly number[]): MenuEntry[] {
    return items.flatMap(({ accelerator, enabled, label, submenu, visible }, index): MenuEntry[] => {
      if (visible === false) return [];
      if (label === undefined) return ['-'];
      if (submenu) return [{ text: label, menu: this.#entries(submenu, [...path, index]) }];
      const run = () => {
        this.report();
        IpcEvents.sendFromRender('menu.run', [...path, index]);
      };
      const shortcut = accelerator && shortcutText(accelerator, shell.system.isMac);
      return [{ text: label, disabled: enabled === false, shortcut, run }];
    });
  }

  /** Undo, Copy and their kin are left to the browser, which carries them out by itself. */
  #itemFor(event: KeyboardEvent): ShownItem | undefined {
    const keys = acceleratorOf(event);
    const item = this.#items.find(({ accelerator, role }) => accelerator === keys && !isEditRole(role));
    if (keys !== 'Delete') return item;
    const { target } = event;
    const isOwnUse =
      isEditable(target) || layer.front || (target instanceof Element && target.closest('[role=tree], .menuBar'));
    return this.hasMails() && !isOwnUse ? item : undefined;
  }

  #onKeyDown(event: KeyboardEvent): void {
    const keys = acceleratorOf(event);
    this.#isAltAlone = event.key === 'Alt' && !event.ctrlKey && !event.shiftKey && !shell.system.isMac;
    const item = event.isComposing ? undefined : this.#itemFor(event);
    if (event.key === 'Delete' && !event.repeat) this.#hasTakenDelete = item !== undefined;
    if (!item && keys !== 'F10') return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (event.repeat) return;
    if (!item) {
      this.#bar.toggleFocus();
      return;
    }
    if (this.#bar.isActive) this.#bar.toggleFocus();
    this.report();
    IpcEvents.sendFromRender('menu.shortcut', keys);
  }

  #onKeyUp(event: KeyboardEvent): void {
    if (event.key === 'Delete' && this.#hasTakenDelete) event.stopImmediatePropagation();
    if (event.key !== 'Alt' || !this.#isAltAlone) return;
    this.#isAltAlone = false;
    event.preventDefault();
    this.#bar.toggleFocus();
  }
}

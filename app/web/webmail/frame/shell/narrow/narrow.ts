// The newer look at 768 px and less. `narrow` is its one live state; style sheets ask for `[data-narrow]`. A module
// only says which screen it shows (`narrow.show`: its list, an item, or a screen with a title row), and the bar is
// drawn from that. `Module` does so by itself. The round "+" presses the module's `addButton`, or lets choose among
// `addButtons`, and the menu draws from its folder tree and acts through it. A held finger arrives as `contextmenu`
// (`ui/touch/`), so widgets know nothing of touch. A wide window without touch fetches none of this code but this file.
//
// `WayBack` is the phone's own "Back": it closes a menu or dialog, or presses the "Back" button of the shown item. It also
// loads with the first touch in a wide window.

import type { Component } from '../../../../ui/Component.ts';
import { Source, type SourceEvents } from '../../../../ui/Source.ts';

/** A button of the title row. */
export interface TitleButton {
  itemId: string;
  text: string;
  run(): void;
}

/** The module's first screen: the bar has logo, menu button and search, and the round "+" floats over the list. */
export interface ListScreen {
  kind: 'list';
  /** A button beside the logo that shows a panel below the bar. The panel is made once, and closes with a chosen day. */
  month?: { text: string; createPanel(): Promise<Component> };
}

/** Fills the window, without the bar; it has a way back of its own. */
export interface ItemScreen {
  kind: 'item';
}

/** The bar is one row: the back button, a title, and the screen's main command. */
export interface TitledScreen {
  kind: 'titled';
  back: TitleButton;
  title?: string;
  action?: TitleButton;
}

export type Screen = ListScreen | ItemScreen | TitledScreen;

export interface NarrowEvents extends SourceEvents {
  change: [isOn: boolean];
  screenchange: [moduleId: string];
}

/**
 * Whether the window has the layout for small screens, and which screen each module shows there. The bar is drawn from
 * that alone. Style sheets test `[data-narrow]`, which the page has meanwhile.
 *
 *     narrow.follow(this, (isOn) => this.showOnly(isOn ? 'list' : undefined));
 *     narrow.show('messages', { kind: 'titled', back: { itemId: 'mobileNavbarChatBack', text, run } });
 */
export class Narrow extends Source {
  declare readonly events: NarrowEvents;

  #isOn = false;
  readonly #screens = new Map<string, Screen>();

  get isOn(): boolean {
    return this.#isOn;
  }

  /** Called by the observer of the window's width, and by tests. */
  set(isOn: boolean): void {
    if (isOn === this.#isOn) return;
    this.#isOn = isOn;
    document.documentElement.toggleAttribute('data-narrow', isOn);
    this.fire('change', isOn);
  }

  /** Runs now and with each change, until the owner is destroyed. */
  follow(owner: Source, run: (isOn: boolean) => void): void {
    owner.listen<Narrow, 'change'>(this, 'change', run);
    run(this.#isOn);
  }

  /** A module may call it at any width, also while another module is shown. */
  show(moduleId: string, screen: Screen): void {
    this.#screens.set(moduleId, screen);
    this.fire('screenchange', moduleId);
  }

  screenOf(moduleId: string): Screen {
    return this.#screens.get(moduleId) ?? { kind: 'list' };
  }
}

export const narrow = new Narrow();

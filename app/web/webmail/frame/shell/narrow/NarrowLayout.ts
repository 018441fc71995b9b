/*
 * Creates the menu, the title row and the "+" and keeps them in step with the active module. A
 * module that is activated or added, a changed screen and the switch between wide and narrow all
 * lead to #draw(), which reads the present state afresh. In a wide window there is no screen, and
 * the title row and the "+" hide. The user menu is a single component that moves between the bar
 * and the menu.
 */
import type { Component } from '../../../../ui/Component.ts';
import { Source } from '../../../../ui/Source.ts';
import type { FrameConfig } from '../FrameConfig.ts';
import { ModuleFrame } from '../ModuleFrame.ts';
import { NavigationButton } from '../NavigationButton.ts';
import type { Viewport } from '../Viewport.ts';
import { FloatingAddButton } from './FloatingAddButton.ts';
import { MobileMenu } from './MobileMenu.ts';
import { narrow } from './narrow.ts';
import './narrow.css';
import { TitleRow } from './TitleRow.ts';
import { wayBack } from './WayBack.ts';

/** Draws the frame of a narrow window from the screen that the active module shows: bar, round "+" and menu. */
export class NarrowLayout extends Source {
  readonly #view: Viewport;
  readonly #menu: MobileMenu;
  readonly #titleRow: TitleRow;
  readonly #addButton: FloatingAddButton;

  constructor(view: Viewport, config: FrameConfig) {
    super();
    this.#view = view;
    this.#menu = view.own(new MobileMenu(view, config));
    this.#titleRow = view.navigationBar.add(new TitleRow(() => this.#menu.show()), 1);
    this.#addButton = view.add(new FloatingAddButton());

    // Set before the first #draw(), because prepare() finds the active module through it.
    wayBack.view = view;

    const watch = (module: Component) => this.listen(module, 'activate', () => this.#draw());
    for (const module of view.modules.items) watch(module);
    this.listen(view.modules, 'add', (_, module) => {
      watch(module);
      this.#draw();
    });
    this.listen(narrow, 'screenchange', () => this.#draw());
    this.#markNews(config);
    narrow.follow(this, (isOn) => {
      this.#moveUserMenu(isOn);
      this.#draw();
    });
  }

  #draw(): void {
    const { modules, navigationBar } = this.#view;
    const moduleId = modules.active?.itemId ?? '';
    const screen = narrow.isOn ? narrow.screenOf(moduleId) : undefined;
    // Only an item takes the bar away. In a wide window the kind is undefined, so the bar stays.
    navigationBar.setVisible(screen?.kind !== 'item');
    navigationBar.el.classList.toggle('titled', screen?.kind === 'titled');
    this.#titleRow.setScreen(moduleId, screen);
    const hasList = screen?.kind === 'list' && modules.active instanceof ModuleFrame;
    this.#addButton.standFor(hasList ? modules.active.addButtons : []);
    // Last, when the new screen is in place: an item or a titled screen may need an entry in the
    // history.
    wayBack.prepare();
  }

  /** The menu hides every count: a dot on its button says that one has grown since the menu was last open. */
  #markNews({ modules, reminderInfo }: FrameConfig): void {
    this.listen(this.#menu, 'show', () => this.#titleRow.markMenu(false));
    for (const button of [reminderInfo, ...modules.map(({ id }) => this.#view.getModuleButton(id))]) {
      if (!(button instanceof NavigationButton)) continue;
      let known = button.count;
      this.listen(button, 'countchange', ({ count, itemId }) => {
        // From 2 to 3 sets the dot, unless that module is the active one. From 3 to 1 does not,
        // but 1 is remembered, so a later 2 counts as growth again.
        if (count > known && itemId !== this.#view.modules.active?.itemId) this.#titleRow.markMenu(true);
        known = count;
      });
    }
  }

  #moveUserMenu(isNarrow: boolean): void {
    const { navigationBar } = this.#view;
    const { userMenu } = navigationBar;
    userMenu.menu?.hide();
    if (isNarrow) this.#menu.profile.add(userMenu);
    else {
      // Its button is gone from a wide window, so an open menu must not stay behind.
      this.#menu.hide();
      navigationBar.add(userMenu);
    }
    userMenu.requestUpdate();
  }
}

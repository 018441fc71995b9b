/*
 * Binds clicks in the bar and in the module views to the locator, the settings and the folder
 * columns. The locator decides about a change of module; when it refuses, the buttons are set back
 * to the module that is still shown.
 */
import { bind } from '../../../ui/bindings.ts';
import type { Button } from '../../../ui/buttons/Button.ts';
import { Component } from '../../../ui/Component.ts';
import { Controller } from '../../../ui/Controller.ts';
import { locator } from '../navigation/navigation.ts';
import { folderColumns } from './FolderColumns.ts';
import { locations } from './Locations.ts';
import type { MainView } from './ModuleDefinition.ts';

/** Carries out the commands of the navigation bar and the modules' buttons. */
export class NavigationCommands extends Controller {
  /**
   * A function, because the main window makes this controller before its view exists.
   */
  readonly #view: () => MainView | undefined;

  constructor(view: () => MainView | undefined) {
    super();
    this.#view = view;
    this.own(
      bind('navigationbar navigationbutton#settings', 'click', () =>
        locations.openSettings('mailOptions', currentModule()),
      ),
    );
    this.own(bind('#mainView navigationbutton', 'toggle', (button, pressed) => this.#go(button as Button, pressed)));
    this.own(
      bind('#btnCollapseFolderPanel', 'click', (button) => {
        if (button instanceof Component) folderColumns.toggle(moduleOf(button));
      }),
    );
  }

  #go(button: Button, pressed: unknown): void {
    const module = button.itemId;
    // the button of the module shown is pressed by the navigation itself
    if (pressed !== true || !module || module === currentModule() || button.toggleGroup === undefined) return;
    // The click has already pressed the new button. Pressing the old one again does no second
    // navigation, since its module is the current one.
    if (!locator.go({ module })) this.#view()?.pressButton(currentModule());
  }
}

/**
 * The locator's notification goes before the address; with neither, the result is an empty string.
 */
export const currentModule = () => locator.notification?.parts.module ?? locator.getLocation()[0] ?? '';

/** The id of the module view around a component. */
function moduleOf(component: Component): string {
  // Climbs until the parent is `modules`: from a button deep in the mail view it stops at the view
  // whose id is `mail`.
  for (let at = component.owner; at; at = at.owner) {
    if (at.owner?.itemId === 'modules' && at.itemId) return at.itemId;
  }
  return currentModule();
}

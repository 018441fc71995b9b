import { Button } from '../../../ui/buttons/Button.ts';
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { tr } from '../../locale/translate.ts';
import type { MainViewConfig } from '../application/ModuleDefinition.ts';
import { NavigationButton } from './NavigationButton.ts';

const TOGGLE_GROUP = 'moduleSwitcher';

/** The buttons of the modules, of which one is pressed: a column at the side, or in the older look a row in the bar. */
export class ModuleButtons extends Container {
  static override readonly alias: string = 'modulebuttons';
  static override readonly tag: string = 'nav';

  constructor(modules: MainViewConfig['modules']) {
    const isSide = environment.look === 'newer';
    super({
      cls: isSide ? 'sidenav' : 'moduleButtons',
      itemId: isSide ? 'sidenav' : undefined,
      layout: isSide ? 'column' : 'row',
    });
    this.el.setAttribute('aria-label', tr('Modules', 'common'));
    if (isSide) this.add(createFoldersButton());
    for (const { hasCounter, hidden, icon, id, text, tooltip } of modules) {
      this.add(
        new NavigationButton({
          itemId: id,
          iconCls: icon,
          text: text(),
          tooltip: isSide ? tooltip() : undefined,
          toggleGroup: TOGGLE_GROUP,
          hasCounter,
          hidden,
        }),
      );
    }
  }

  getButton(moduleId: string): NavigationButton | undefined {
    return this.items.find((item) => item instanceof NavigationButton && item.itemId === moduleId) as
      | NavigationButton
      | undefined; // the line above has looked
  }

  /** Presses a module's button. If the module has no button here, the pressed one is released. */
  pressButton(moduleId: string): void {
    const button = this.getButton(moduleId);
    if (button) button.press();
    else for (const item of this.items) if (item instanceof NavigationButton) item.unpress();
  }
}

/** One for all modules: their controllers follow. */
const createFoldersButton = () =>
  new Button({
    itemId: 'btnCollapseFolderPanel',
    cls: 'collapseFolderPanel',
    iconCls: 'collapseFolderPanelIcon',
    tooltip: tr('Show/Hide folders', 'common'),
    isFlat: true,
  });

declare global {
  interface ComponentAliases {
    modulebuttons: ModuleButtons;
  }
}

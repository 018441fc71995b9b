import { bind } from '../../../ui/bindings.ts';
import { Component } from '../../../ui/Component.ts';
import { Controller } from '../../../ui/Controller.ts';
import { queryAll } from '../../../ui/query.ts';
import { narrow } from '../shell/narrow/narrow.ts';
import { folderColumns } from './FolderColumns.ts';
import type { ApplicationServices, ModulePart } from './ModuleDefinition.ts';
import type { ModuleFrameView } from './ModuleView.ts';

/**
 * What every module with a folder column has: the column's switch, and one entry for the clicks of its toolbars, its add
 * button and its context menu. Modules with a list of items derive from `ModuleController` instead.
 */
export class ModuleFrameController extends Controller implements ModulePart {
  declare viewport: ModuleFrameView;
  isActive = false;

  protected application!: ApplicationServices; // set before anything of the module is seen

  get moduleId(): string {
    return this.viewport.itemId ?? '';
  }

  /** Runs when the view exists; a module that replaces it calls this one first. */
  onLaunch(application: ApplicationServices): void {
    this.application = application;
    this.#bindCommands();
    this.listen(folderColumns, 'change', () => this.#showFolderColumn());
    narrow.follow(this, () => this.#showFolderColumn());
  }

  /** Every button and menu item of the module arrives here with its item id. */
  onItemClick(_command: string | undefined, _source?: Component): void {}

  #showFolderColumn(): void {
    const isVisible = folderColumns.isVisible(this.moduleId);
    this.viewport.folderPanelCt.setVisible(isVisible && !narrow.isOn);
    for (const button of queryAll('collapsefolderbutton', this.viewport)) button.switchState(isVisible);
  }

  #bindCommands(): void {
    const id = this.moduleId;
    const bars = [`#${id} modulepreviewtoolbar`, `#${id} moduleeditortoolbar`];
    // one selector for all clicks: what fits several of them is still one command
    const clicked = [
      ...bars.map((bar) => `${bar} webmailbutton`),
      ...bars.map((bar) => `${bar} menuitem`),
      `#${id} #btnNewItem`,
      `#${id}ctxMenu menuitem`,
    ].join(', ');
    const run = (source: unknown) => {
      if (source instanceof Component) this.onItemClick(source.itemId, source);
    };
    this.own(bind(clicked, 'click', run));
    this.own(bind(`${bars[0]} combobox`, 'select', run));
  }
}

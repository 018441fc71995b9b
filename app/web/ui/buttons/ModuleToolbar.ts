import type { Component } from '../Component.ts';
import { environment } from '../environment.ts';
import { Button } from './Button.ts';
import { Toolbar, type ToolbarConfig } from './Toolbar.ts';

export interface ModuleToolbarConfig extends ToolbarConfig {
  hideCollapseFolderButton?: boolean;
}

/** Shows or hides the folders beside a module; its controller says which of both it will do next. */
export class CollapseFolderButton extends Button {
  static override readonly alias: string = 'collapsefolderbutton';

  constructor() {
    super({
      itemId: 'btnCollapseFolderPanel',
      cls: 'collapseFolderPanel',
      iconCls: 'collapseFolderPanelIcon',
      tooltip: environment.texts.hideFolders,
      isFlat: true,
    });
  }

  switchState(isFolderPanelVisible: boolean): void {
    const { hideFolders, showFolders } = environment.texts;
    this.el.classList.toggle('panelCollapsed', !isFolderPanelVisible);
    this.setTooltip(isFolderPanelVisible ? hideFolders : showFolders);
  }
}

/** The bar above a module's content. Its buttons shrink to their icons while the window is narrow. */
export class ModuleToolbar extends Toolbar {
  static override readonly alias: string = 'moduletoolbar';
  static override readonly cls: string = 'webmailToolbar moduleToolbar';

  /** Missing in a window that shows one thing only. */
  readonly collapseButton: CollapseFolderButton | undefined;

  constructor(config: ModuleToolbarConfig = {}) {
    super(config);
    if (environment.isInWindow || config.hideCollapseFolderButton) return;
    this.collapseButton = this.add(new CollapseFolderButton(), 0);
  }

  override add<T extends Component>(item: T, index?: number): T {
    if (item instanceof Button) item.makeResponsive();
    return super.add(item, index);
  }
}

/** The bar above what a module shows of one item. */
export class PreviewToolbar extends ModuleToolbar {
  static override readonly alias: string = 'modulepreviewtoolbar';
}

declare global {
  interface ComponentAliases {
    collapsefolderbutton: CollapseFolderButton;
    moduletoolbar: ModuleToolbar;
    modulepreviewtoolbar: PreviewToolbar;
  }
}

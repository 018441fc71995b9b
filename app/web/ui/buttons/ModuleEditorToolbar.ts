import { ModuleToolbar, type ModuleToolbarConfig } from './ModuleToolbar.ts';
import { itemIdFor, type SaveCancelConfig, withSaveAndCancel } from './saveAndCancel.ts';

/** The bar above an editor, with `btnSave` and `btnCancel`; a class with buttons of its own switches these off. */
export class ModuleEditorToolbar extends ModuleToolbar {
  static override readonly alias: string = 'moduleeditortoolbar';
  static readonly hasSaveAndCancel: boolean = true;

  constructor(config: ModuleToolbarConfig & SaveCancelConfig = {}) {
    const items = new.target.hasSaveAndCancel ? withSaveAndCancel(config) : config.items;
    super({ itemId: itemIdFor(new.target.alias), ...config, items });
  }
}

declare global {
  interface ComponentAliases {
    moduleeditortoolbar: ModuleEditorToolbar;
  }
}

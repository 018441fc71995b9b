import { itemIdFor, type SaveCancelConfig, withSaveAndCancel } from './saveAndCancel.ts';
import { Toolbar, type ToolbarConfig } from './Toolbar.ts';

/** The row that ends a dialog: `btnSave` and `btnCancel`, beside whatever else is given. */
export class SaveCancelToolbar extends Toolbar {
  static override readonly alias: string = 'saveCancelToolbar';
  static override readonly cls: string = 'webmailToolbar moduleToolbar saveCancelToolbar';

  constructor(config: ToolbarConfig & SaveCancelConfig = {}) {
    super({ itemId: itemIdFor(new.target.alias), hasOverflow: false, ...config, items: withSaveAndCancel(config) });
  }
}

declare global {
  interface ComponentAliases {
    saveCancelToolbar: SaveCancelToolbar;
  }
}

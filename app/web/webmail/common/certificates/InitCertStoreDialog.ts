import type { WindowEvents } from '../../../ui/floating/Window.ts';
import type { Markup } from '../../../ui/render.ts';
import type { Question } from '../../../ui/Source.ts';
import { locations } from '../../frame/application/Locations.ts';
import { tr } from '../../locale/translate.ts';
import { SecurityDialog } from './SecurityDialog.ts';

export interface InitCertStoreDialogEvents extends WindowEvents {
  /** A listener that refuses closes the dialog and opens the page itself. */
  beforegotoinitstore: Question<[dialog: InitCertStoreDialog]>;
}

/** Shown when the user has no certificate store yet; leads to the page where it is made. */
export class InitCertStoreDialog extends SecurityDialog {
  static override readonly alias: string = 'initcertstoredialog';
  declare readonly events: InitCertStoreDialogEvents;

  constructor({ msg }: { msg: Markup }) {
    const title = tr('Certificate store does not exist', 'mail');
    super({ cls: 'initCertStoreDialog', title, msg, action: { text: tr('Initialize', 'common') } });
    this.defaultFocus = this.actionButton;
  }

  protected act(): void {
    if (!this.ask('beforegotoinitstore', this)) return;
    this.close();
    locations.openSettings('certificates');
  }
}

declare global {
  interface ComponentAliases {
    initcertstoredialog: InitCertStoreDialog;
  }
}

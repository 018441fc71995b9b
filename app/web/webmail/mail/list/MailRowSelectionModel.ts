import { RowSelectionModel } from '../../../ui/lists/RowSelectionModel.ts';
import type { MailModel } from '../data/MailModel.ts';

/** The selection of the mail list. Of itself it never selects the first mail: that would mark it as read. */
export class MailRowSelectionModel extends RowSelectionModel<MailModel> {
  static override readonly alias: string = 'mailrowselmodel';

  /** Selects the first mail when a refresh leaves nothing selected. */
  showFirst = false;

  constructor() {
    super({ mode: 'MULTI', autoselect: true });
  }

  setShowFirst(showFirst: boolean): void {
    this.showFirst = showFirst;
  }

  protected override selectsFirst(): boolean {
    return this.showFirst;
  }
}

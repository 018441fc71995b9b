import { loadMask } from '../../frame/application/LoadMask.ts';
import { locations } from '../../frame/application/Locations.ts';
import { tr } from '../../locale/translate.ts';
import { forOneMail, type MailCommands } from '../commands/mailCommands.ts';
import { isOne } from '../commands/mailRules.ts';

export const PrintPreview = {
  /** Prints a mail from a window of its own, which opens at once: browsers allow that only within the user's click. */
  async open(itemId: string): Promise<void> {
    const opened = locations.openInNewWindow('', 'printPreview');
    if (!opened) return;
    const printing = import('./printMail.ts').then(({ printMail }) => printMail(itemId, opened));
    let isPrinting = false;
    try {
      isPrinting = await loadMask.during(tr('Loading…', 'common'), printing);
    } finally {
      if (!isPrinting) opened.close();
    }
  },
};

export const printCommands: MailCommands = {
  btnPrint: {
    text: () => tr('Print', 'mail'),
    iconCls: 'print',
    fits: isOne,
    run: forOneMail((mail) => PrintPreview.open(mail.id)),
  },
};

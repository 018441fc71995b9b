/*
 * Defines the move command; the code that it opens is loaded when it runs.
 */
import { tr } from '../../locale/translate.ts';
import type { MailCommands } from '../commands/mailCommands.ts';
import { areWriteable } from '../commands/mailRules.ts';

export const moveCommands: MailCommands = {
  btnMove: {
    text: () => tr('Move', 'mail', { t_comment: 'a verb' }),
    // No mails give a set of size 0, so an empty selection doesn't fit.
    fits: (mails) => areWriteable(mails) && new Set(mails.map(({ folderId }) => folderId)).size === 1,
    async run(mails, by, host) {
      if (mails.length > 0) (await import('./FilterFromMail.ts')).FilterFromMail.open(mails, by, host);
    },
  },
};

import type { MailCommands } from '../commands/mailCommands.ts';

export const moveCommands: MailCommands = {
  async btnMove(mails, by, host) {
    if (mails.length > 0) (await import('./FilterFromMail.ts')).FilterFromMail.open(mails, by, host);
  },
};

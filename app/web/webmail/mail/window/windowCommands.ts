/*
 * Supplies the mail command that opens one mail in its own window.
 */
import { locations } from '../../frame/application/Locations.ts';
import { forOneMail, type MailCommands } from '../commands/mailCommands.ts';

export const windowCommands: MailCommands = {
  openInMessageWindow: forOneMail((mail) => locations.openMailInNewWindow(mail)),
};

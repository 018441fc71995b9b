/*
 * Opens the contact card of the person whose element in the mail's header was used.
 */
import { openContactCard } from '../../contacts/public.ts';
import { forOneMail, type MailCommands } from './mailCommands.ts';
import { shownAddress } from './shownAddress.ts';

export const contactCommands: MailCommands = {
  openContactMenu: forOneMail((mail, by) => openContactCard(shownAddress(mail, by), by)),
};

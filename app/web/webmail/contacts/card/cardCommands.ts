/*
 * Lets a mail open the card of one of its addresses and save the first attached card as a contact,
 * importing the saving code on demand.
 */
import type { AttachmentCommands } from '../../common/attachments/attachmentCommands.ts';
import { forOneMail, type MailCommands, shownAddress } from '../../mail/public.ts';
import { openContactCard } from '../public.ts';

export const cardCommands: MailCommands = {
  openContactMenu: forOneMail((mail, by) => openContactCard(shownAddress(mail, by), by)),
};

export const attachedCardCommands: AttachmentCommands = {
  btnSaveContact: async ([card]) => (await import('./savingContacts.ts')).createFromAttachment(card.id ?? ''),
};

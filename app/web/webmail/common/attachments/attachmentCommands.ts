import { type Commands, CommandTable } from '../../frame/application/CommandTable.ts';
import type { MailAttachment } from './MailAttachment.ts';

export type AttachmentCommands = Commands<readonly MailAttachment[], [by: HTMLElement]>;

/** What other features do with the files of a mail: `viewSlideshow` gets its pictures, `btnSaveContact` one card. */
export const attachmentCommands = new CommandTable<readonly MailAttachment[], [by: HTMLElement]>();

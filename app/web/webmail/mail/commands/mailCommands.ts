import type { Off } from '../../../ui/Source.ts';
import { type Commands, CommandTable } from '../../frame/application/CommandTable.ts';
import type { MailModel } from '../data/MailModel.ts';

/** What differs between the main window, with its list, and a message window, which closes when its mail has left. */
export interface MailHost {
  remove(mails: readonly MailModel[]): void;
  /** Gives the mails that have stayed, once the server has answered. */
  move(mails: readonly MailModel[], folderId: string): Promise<readonly MailModel[]>;
  markAsSpam(mails: readonly MailModel[]): void;
  markAsNotSpam(mails: readonly MailModel[]): void;
  /** The element beside which a popover for these mails opens: `by` itself is gone if it was an entry of a menu. */
  anchorOf(mails: readonly MailModel[], by: HTMLElement): HTMLElement;
  /** A message window doesn't close for its mail's leaving until the answer is called. */
  keepOpen?(): Off;
}

type Rest = [by: HTMLElement, host: MailHost];

/** `by` is the control that the user has used. */
export type MailCommands = Commands<readonly MailModel[], Rest>;

/** All commands for mails, in the main window and in message windows; `features.ts` fills it. */
export const mailCommands = new CommandTable<readonly MailModel[], Rest>();

export const forEachMail = (run: (mail: MailModel) => unknown) => (mails: readonly MailModel[]) => {
  for (const mail of mails) run(mail);
};

/** A command that does nothing unless it concerns exactly one mail. */
export const forOneMail =
  (run: (mail: MailModel, ...rest: Rest) => unknown) =>
  (mails: readonly MailModel[], ...rest: Rest) => {
    if (mails.length === 1) run(mails[0], ...rest);
  };

/**
 * What the toolbar and the context menu need to know of the mails concerned. Each item has a table of these flags; one
 * that is missing here fits every entry.
 */
export type MailToolbarState = {
  readonly containsSeen: boolean;
  readonly containsUnseen: boolean;
  readonly containsFlagged: boolean;
  readonly containsUnflagged: boolean;
  readonly containsSpam: boolean;
  readonly containsNotSpam: boolean;
  readonly containsDraft: boolean;
  readonly containsReadOnly: boolean;
  readonly multiselect: boolean;
  readonly selected: boolean;
  /** The page is a message window. */
  readonly isInWindow: boolean;
  /** The mail is an attachment of another one. */
  readonly isAttachment?: boolean;
  readonly singleFolder: boolean;
  /** The sender can be reached by chat. */
  readonly isChatUser?: boolean;
};

import type { Container, ContainerEvents } from '../../../ui/Container.ts';
import type { Editor } from '../../../ui/panel/EditorPanel.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import type { ComposeData } from '../data/composeData.ts';
import type { MailModel } from '../data/MailModel.ts';

/** How a draft came to be saved. */
export interface SaveNotice {
  isAutosave: boolean;
  /** The server has made a new draft: the first save, or one after the draft was deleted elsewhere. */
  isNew: boolean;
  /** When the request went out, by `performance.now()`: change notices may come before its answer. */
  startedAt: number;
}

export interface ComposerEvents extends ContainerEvents {
  /** The server has the draft; `draft.id` is its id from now on. */
  mailsave: [draft: MailModel, notice: SaveNotice];
  /** The user has sent the mail. This may take long, and fail: then the next try raises it again. */
  mailsending: [];
  /** The mail has left, also when there was no room for its copy in Sent Items. `startedAt` as in `SaveNotice`. */
  mailsent: [mail: MailModel, startedAt: number];
  /** The mail that the form was filled from can be read better now, such as a decrypted one. */
  sourcechange: [source: MailModel];
}

/**
 * The composer as `ComposerController` steers it. The controller calls `reset`, shows it, calls `setFolderOwnerEmail` and
 * one of the six entries, then `startAutosave`; when it is left, `stopAutosave` and `reset`. Being shown, hidden or moved
 * changes nothing in it. The controller also acts on the buttons `btnSend`, `btnSave`, `btnCancel`, `btnOpenInWindow`
 * and `btnMailFullscreen`; all other controls are the composer's own.
 */
export interface Composer extends Container, Editor<MailModel> {
  readonly events: ComposerEvents;

  // The records are shared with list and reading view, and loaded whole.
  setComposeDataToForm(template: ComposeData): void;
  setReplyDataToForm(source: MailModel, action: 'reply' | 'replyall'): void;
  setForwardDataToForm(source: MailModel): void;
  setForwardAsAttachmentData(attachments: readonly MailAttachment[], first?: MailModel): void;
  setOpenAsNewData(source: MailModel): void;
  setDraftDataToForm(draft: MailModel): void;
  /** The mailbox that takes the uploads. */
  setFolderOwnerEmail(address: string): void;

  /** Inserts text at the caret of the newly filled form, as if it were typed there. */
  typeText(text: string): void;

  /** Also true while files are being uploaded, and for text whose save hasn't been answered yet. */
  isChanged(): boolean;
  isInputDisabled(): boolean;
  /** The draft as the server has it; missing until there is one. */
  readonly draft: MailModel | undefined;
  /** A save or send is under way, or waits for its turn. */
  readonly isWriting: boolean;
  /** That write is a send. */
  readonly isSending: boolean;
  /** Resolves when `isWriting` has become false, whatever the outcome. */
  whenIdle(): Promise<void>;
  /**
   * Resolves when no write is under way, and `draft` is what the server has: one that was saved without an answer is
   * looked for. False when the server doesn't say.
   */
  findDraft(): Promise<boolean>;

  /** Asks the server whether it still has the draft, and tells the user if not. */
  checkDraft(): void;
  /** Gives the draft back what it held before the autosaves; false after a failure, which the user has seen. */
  revert(): Promise<boolean>;
  /** Deletes the draft, unless it has changed elsewhere; false after a failure, which the user has seen. */
  discard(): Promise<boolean>;
  /** For a mail that is being discarded: a save may be waiting for its files. */
  cancelUploads(): void;
  sendEmailAction(): void;
  manualSave(): void;
  /** Saves now, if something has changed. */
  autosave(): void;
  /** Gives the draft once the server has all that the form holds, or nothing after a failure, which the user has seen. */
  saveEmail(force?: boolean): Promise<MailModel | undefined>;
  startAutosave(): void;
  stopAutosave(): void;
}

import { bind } from '../../../ui/bindings.ts';
import { Component } from '../../../ui/Component.ts';
import type { Container } from '../../../ui/Container.ts';
import { type Off, Source, type SourceEvents } from '../../../ui/Source.ts';
import { folderIdFromItemId } from '../../api/feed/GuidParser.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { nextOrder } from '../../frame/data/Operation.ts';
import { type MailHost, mailCommands } from '../commands/mailCommands.ts';
import { MailMoves } from '../controller/MailMoves.ts';
import { MailModel } from '../data/MailModel.ts';
import { MailStore } from '../data/MailStore.ts';
import type { NewIdOf } from '../data/movedMails.ts';
import { MailContextMenu } from '../list/MailContextMenu.ts';
import { MailToolbar } from '../list/MailToolbar.ts';
import { EmailPreview } from '../reading/EmailPreview.ts';

export interface WindowReaderEvents extends SourceEvents {
  /** The server has moved or deleted the shown mail. */
  removeDone: [];
}

/** The reading card of a message window: one mail, with the commands of toolbar, menu and reading view. */
export class WindowReader extends Source {
  declare readonly events: WindowReaderEvents;

  readonly toolbar = new MailToolbar();
  readonly #store = new MailStore({ dontListenPageSize: true });
  readonly view = new EmailPreview({ store: this.#store, flex: 1 });

  readonly #moves = new MailMoves(this.#store);
  readonly #host: MailHost = {
    // nothing is left to do for "Delete" then, and it must not delete for good
    remove: (mails) => (this.#isDeletedElsewhere ? this.fire('removeDone') : this.#moves.remove(mails)),
    move: (mails, folderId) => this.#moves.move(mails, folderId),
    markAsSpam: (mails) => this.#moves.markAsSpam(mails),
    markAsNotSpam: (mails) => this.#moves.markAsNotSpam(mails),
    anchorOf: (_, by) => (this.view.el.contains(by) ? by : (this.view.el.querySelector('header') ?? this.view.el)),
    keepOpen: () => this.#keepOpen(),
  };
  /** Another window has moved the shown mail. */
  #hasMoved = false;
  #menu: MailContextMenu | undefined;

  constructor(card: Container) {
    super();
    card.add(this.toolbar);
    card.add(this.view);
    this.#showState();
    this.listen(this.view, 'itemcommand', (command, _mail, by) => this.#run(command, by));
    this.listen(this.view, 'openpreviewctxmenu', (_mail, event) => this.#openMenu(event));
    const controls = 'mailtoolbar webmailbutton, mailtoolbar menuitem, #emailPreviewCtxMenu menuitem';
    this.own(bind(controls, 'click', (item) => item instanceof Component && this.#run(item.itemId ?? '', item.el)));
    this.listen(this.#store, 'update', () => this.#showState());
    this.listen(this.#store, 'removeDone', () => this.fire('removeDone'));
  }

  /** Loads a mail without showing it; undefined after a failure, which the user has been shown. */
  async load(id: string): Promise<MailModel | undefined> {
    const mail = MailModel.byId(id);
    return (await mail.load()).successful ? mail : undefined;
  }

  /** A mail in a window of its own is always shown, whatever the setting for the reading pane. */
  show(mail: MailModel | undefined): void {
    this.#menu?.hide();
    this.#hasMoved = false;
    if (mail) this.view.setData(mail, true);
    else this.view.setModel(undefined);
    this.#showState();
    mail?.markAsRead();
  }

  /** Another window has moved the shown mail. */
  followMove(newIdOf: NewIdOf): void {
    const mail = this.view.getModel();
    const newId = mail && newIdOf(mail.id);
    if (!newId) return;
    this.#hasMoved = true;
    mail.setId(newId);
    const folderId = folderIdFromItemId(newId) ?? '';
    // "Delete" goes by the folder: it doesn't wait for an answer, and one that is under way doesn't bring the former back
    mail.takeOver(mail.isAttachment() ? { id: newId } : { id: newId, folderId }, nextOrder());
    if (!getFolders().getById(folderId)) void getFolders().reload(); // made since this window opened, or out of reach
    void mail.load({ quiet: true }); // its files have new addresses; nobody has asked for it
  }

  /** Runs a command of the toolbar for the shown mail. */
  runCommand(command: string): void {
    this.#run(command, this.toolbar.el);
  }

  /** The shown mail has gone to the trash, perhaps to that of a colleague, which this user doesn't see. */
  get #isDeletedElsewhere(): boolean {
    const folder = getFolders().getById(this.view.getModel()?.folderId ?? '');
    return this.#hasMoved && (folder ? folder.subType === 'FSubDeletedItems' : getFolders().isLoaded());
  }

  get #mails(): MailModel[] {
    const mail = this.view.getModel();
    return mail ? [mail] : [];
  }

  /** Holds `removeDone` back. */
  #keepOpen(): Off {
    this.suspendEvents(true);
    return () => this.resumeEvents();
  }

  #run(command: string, by: HTMLElement): void {
    // a mail that is being moved has left the store
    if (!mailCommands.has(command) || this.#store.getCount() === 0) return;
    this.view.body.focus();
    mailCommands.run(command, this.#mails, by, this.#host);
  }

  #showState(): void {
    this.toolbar.setMails(this.#mails);
  }

  #openMenu(event: MouseEvent): void {
    event.preventDefault();
    event.stopPropagation();
    this.#menu ??= this.own(new MailContextMenu({ itemId: 'emailPreviewCtxMenu' }));
    this.#menu.setMails(this.#mails);
    this.#menu.showAt([event.clientX, event.clientY]);
  }
}

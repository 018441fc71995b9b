import type { Component } from '../../ui/Component.ts';
import { environment } from '../../ui/environment.ts';
import { layer } from '../../ui/floating/layer.ts';
import type { Menu } from '../../ui/floating/Menu.ts';
import { LazyPart } from '../../ui/LazyPart.ts';
import type { SourceEvents } from '../../ui/Source.ts';
import { latinKey } from '../../ui/shortcuts.ts';
import { unseenUntil } from '../../ui/unasked.ts';
import { folderIdFromItemId } from '../api/feed/GuidParser.ts';
import type { Folder } from '../common/folders/data/Folder.ts';
import { getFolders } from '../common/folders/data/startFolders.ts';
import { sortProvider } from '../common/sorting/SortProvider.ts';
import { locations, places } from '../frame/application/Locations.ts';
import { loadLater } from '../frame/application/lateControllers.ts';
import { ModuleController } from '../frame/application/ModuleController.ts';
import type { ApplicationServices } from '../frame/application/ModuleDefinition.ts';
import type { FolderRow } from '../frame/application/ModuleView.ts';
import { locator, titleManager } from '../frame/navigation/navigation.ts';
import type { SearchHints, SearchStore } from '../frame/search/searchTypes.ts';
import { AppActions } from '../frame/start/AppActions.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { constants } from '../frame/start/constants.ts';
import { settings } from '../frame/start/SettingsManager.ts';
import { afterPaint } from '../frame/utils/afterPaint.ts';
import { type MailHost, mailCommands } from './commands/mailCommands.ts';
import { type ComposerPlace, composerPlaceOf } from './controller/composerPlaces.ts';
import { FirstMail } from './controller/FirstMail.ts';
import { ListOrder } from './controller/ListOrder.ts';
import { MailChanges } from './controller/MailChanges.ts';
import type { MailMoves } from './controller/MailMoves.ts';
import { isLoaded, MailPreview } from './controller/MailPreview.ts';
import type { ModuleComposer } from './controller/ModuleComposer.ts';
import { TypedAhead } from './controller/TypedAhead.ts';
import { MailModel } from './data/MailModel.ts';
import { getMailStore } from './data/startMailData.ts';
import { showQuota } from './folders/showQuota.ts';
import type { MailContextMenu } from './list/MailContextMenu.ts';
import type { Mail } from './Mail.ts';
import type { MailHints } from './search/MailHints.ts';

export interface MailControllerEvents extends SourceEvents {
  /** The user has read a mail, or marked it as read. */
  mailRead: [mail: MailModel];
}

/** Milliseconds. After a pause of this length the next selected mail shows without a delay. */
const SETTLED = 50;
/** Milliseconds. After reading for so long the user may want to answer. */
const PREFETCH_COMPOSER_AFTER = 1000;
/** Milliseconds. By then the user knows which mail is selected that he hasn't chosen. */
const SEEN_AFTER = 1000;
/** Actions that write above the shown mail, because they answer or continue it. */
const INLINE_ACTIONS: readonly unknown[] = ['reply', 'replyall', 'forward', 'fwdasattach', 'edit'];
/** With Ctrl. */
const KEYS: Readonly<Partial<Record<string, string>>> = { m: 'btnNewItem', e: 'btnReply', l: 'btnForward' };

/** Joins the folders, the list and the reading view, and does with mails what the user asks for there. */
export class MailController extends ModuleController<MailModel> {
  declare readonly events: MailControllerEvents;
  declare viewport: Mail;

  protected firstMail!: FirstMail; // these two are made with the view
  preview!: MailPreview;

  /** Opens the composer and guards the ways out of it. */
  readonly composing: LazyPart<ModuleComposer> = this.own(
    new LazyPart(async () => new (await import('./controller/ModuleComposer.ts')).ModuleComposer(this)),
  );

  readonly #moves: LazyPart<MailMoves> = this.own(
    new LazyPart(async () => {
      const { MailMoves } = await import('./controller/MailMoves.ts');
      return new MailMoves(this.mailStore, this.selection, () => this.viewport.showList());
    }),
  );

  #menu: MailContextMenu | undefined;

  readonly #searchHints: LazyPart<MailHints> = this.own(
    new LazyPart(async () => {
      const { MailHints } = await import('./search/MailHints.ts');
      const openFolder = () => getFolders().getById(this.openedFolder?.id ?? '');
      return new MailHints({ mails: this.mailStore, folderPanel: this.viewport.folderPanel, openFolder });
    }),
  );
  readonly #composerPrefetch = this.timer(() => {
    this.composing.prefetch();
    this.viewport.editorPanel.prefetch();
  });
  /** Without a new mail one goes on in the old one. In the list, Delete would remove the mail that is being answered. */
  readonly #typedAhead = new TypedAhead(() => (this.composing.part?.writing?.composer ?? this.viewport).focus());
  /** The open folder was clicked, which leads back to its newest mails. */
  #beginsAtTop = false;
  readonly #settled = this.timer();
  readonly #seen = this.timer(() => (this.holdsDelete = false));
  readonly #host: MailHost = {
    remove: (mails) => this.removeItems(mails),
    move: async (mails, folderId) => (await this.#moves.load()).move(mails, folderId),
    markAsSpam: (mails) => this.#moves.use((moves) => moves.markAsSpam(mails)),
    markAsNotSpam: (mails) => this.#moves.use((moves) => moves.markAsNotSpam(mails)),
    anchorOf: ([mail], by) =>
      this.viewport.previewPlace.el.contains(by) ? by : (this.listView.getNode(mail) ?? this.viewport.listPanel.el),
  };

  constructor(readonly mailStore = getMailStore()) {
    super({ store: mailStore, opensInline: (action) => INLINE_ACTIONS.includes(action) && this.#hasRoomForInline });
  }

  override onLaunch(application: ApplicationServices): void {
    const { viewport } = this;
    this.firstMail = this.own(new FirstMail(viewport, this.mailStore));
    super.onLaunch(application);
    this.preview = this.own(new MailPreview(viewport.previewPanel, () => this.selection.deselectAll()));
    this.own(new MailChanges(this.mailStore));
    this.own(new ListOrder(viewport.listPanel, this.mailStore, () => this.#goOnInList()));
    this.listen(this.mailStore, 'load', () => afterPaint(() => this.#prefetch()), { once: true });
    this.#bindMails();
    this.#bindViews();
    this.own(locator.addListener(places.VIEW_MAIL_ACTION, ([mailId]) => void this.#openMail(mailId)));
    this.own(
      locator.addListener('/mail/', (_rest, _mask, parts) => {
        const place = composerPlaceOf(parts);
        if (place) this.#write(place);
      }),
    );
  }

  /** What the list of mails does without at first. */
  #prefetch(): void {
    const { folderPanel, listPanel, mailboxStats, previewPanel } = this.viewport;
    if (this.destroyed) return;
    previewPanel.prefetch();
    this.#moves.prefetch();
    this.lazyContextMenu.prefetch();
    folderPanel.menuCode.prefetch();
    if (environment.look === 'older') folderPanel.naming.prefetch();
    loadLater(
      () => import('./list/mailDrags.ts'),
      ({ startDrags }) => startDrags(listPanel.getView(), folderPanel),
    );
    loadLater(
      () => import('./search/sayFound.ts'),
      ({ sayFound }) => this.listen(this.mailStore, 'found', sayFound),
    );
    if (mailboxStats) void showQuota(mailboxStats);
    if (settings.get('outOfOffice')?.isEnabled) {
      loadLater(
        () => import('./controller/outOfOfficeCheck.ts'),
        ({ checkAndUpdateOutOfOffice }) => checkAndUpdateOutOfOffice(),
      );
    }
  }

  /** The focus returns to what was open when the user left the module. */
  override activate(): void {
    super.activate();
    this.#nameShownMail();
    this.after(0, () => layer.front ?? this.composing.part?.writing?.composer.focus()); // the module shows by then
  }

  deactivate(): void {
    this.#typedAhead.rest();
  }

  override getSearchStore(): SearchStore {
    return this.mailStore;
  }

  getSearchHints(): SearchHints | undefined {
    return constants.IS_FULLTEXT_ENABLED ? this.#searchHints : undefined;
  }

  // --- commands: those of `mailCommands`, which message windows share

  override onItemClick(command: string | undefined, source: Component): void {
    // the composer's own controller handles its buttons
    if (command === undefined || this.viewport.editorPanel.part?.el.contains(source.el)) return;
    if (command === 'btnFullScreen')
      void import('./controller/fullScreen.ts').then((code) => code.toggleFullScreen(this.viewport));
    else if (mailCommands.has(command)) this.#run(command, this.#subjectOf(command), source.el);
  }

  /** While a mail is being answered, Print prints that one, unless it was chosen in the menu of a row. */
  #subjectOf(command: string): readonly MailModel[] {
    const source = this.composing.part?.writing?.source;
    return command === 'btnPrint' && source && !this.contextMenu?.record ? [source] : this.getItemListSelection();
  }

  /** The keys go on in the list, unless the command opens something that takes the focus. */
  #run(command: string, mails: readonly MailModel[], by: HTMLElement): void {
    const isWriting = this.viewport.editorPanel.part?.el.contains(document.activeElement);
    // the menu of a row gives the focus back itself; who opens a card by keyboard goes on at the name
    const keepsFocus = isWriting || this.contextMenu?.record || by.matches('.emailPreview .header :focus-visible');
    if (!keepsFocus) this.viewport.focus();
    mailCommands.run(command, mails, by, this.#host);
  }

  override newItem(): void {
    locations.openMailEditor('compose');
  }

  override editItem(mail: MailModel): void {
    locations.openAsNew(mail);
  }

  override removeItems(mails: readonly MailModel[]): void {
    this.#moves.use((moves) => moves.remove(mails));
  }

  /** Drafts are opened to be finished, other mails in a window of their own. */
  protected override openItem(mail: MailModel): void {
    const isOwnDraft = mail.isDraft() && getFolders().isFolderWriteableById(mail.folderId ?? '');
    this.#run(isOwnDraft ? 'btnOpen' : 'openInMessageWindow', [mail], this.listView.el);
  }

  protected override setToolbarState(): void {
    this.viewport.previewToolbar.setMails(this.selection.getSelection());
  }

  protected override async createCtxMenu(): Promise<Menu> {
    const { MailContextMenu } = await import('./list/MailContextMenu.ts');
    this.#menu = new MailContextMenu({ itemId: `${this.moduleId}ctxMenu` });
    return this.#menu;
  }

  protected override ctxMenuSetState(mail: MailModel): void {
    const isOneOfThem = this.selection.isSelected(mail);
    this.#menu?.setMails(isOneOfThem ? this.selection.getSelection() : [mail]);
  }

  protected override onListKeyDown(event: KeyboardEvent, code: number): void {
    if (!appInterface.handleMailKey(event, code)) return;
    const command = event.ctrlKey && !event.altKey ? KEYS[latinKey(event) ?? ''] : undefined;
    if (command && mailCommands.has(command)) {
      event.preventDefault(); // the browser has other uses for these keys
      this.onItemClick(command, this.viewport.listPanel);
    } else super.onListKeyDown(event, code);
  }

  protected override onListKeyUp(event: KeyboardEvent, code: number): void {
    if (appInterface.handleMailKey(event, code)) super.onListKeyUp(event, code);
  }

  // --- folders

  /** The first folder opens by itself, perhaps after a link has opened the composer. */
  protected override onFolderChanged(row: FolderRow): void {
    if (this.openedFolder) {
      this.composing.cancel();
      if (this.composing.part?.canClose) this.composing.part.close();
    }
    super.onFolderChanged(row);
    this.holdsDelete &&= unseenUntil() > 0;
    // nobody has chosen the mail of a folder that opens by itself: it has to be seen first
    if (this.holdsDelete) this.holdDelete();
  }

  /** No longer than it takes to see the mail: what is deleted by mistake lies in the trash. */
  protected override holdDelete(): void {
    super.holdDelete();
    this.#seen.cancel();
    this.listen(this.mailStore, 'load', () => this.#seen.restart(SEEN_AFTER), { once: true });
  }

  protected override openAgain(row: FolderRow): void {
    const bringsOthers = this.mailStore.currentPage > 1 || this.mailStore.isSearchResults();
    this.#beginsAtTop = true;
    super.openAgain(row);
    this.#beginsAtTop = false;
    if (bringsOthers) this.listChange.begin();
    else this.listView.focusRow(0); // before the answer, when the user may be about to press a row
    this.#nameShownMail();
    // in place of the selected mail, which each load brings into view
    const begin = () => this.mailStore.isListOf(row.folder.id) && queueMicrotask(() => this.listView.focusRow(0));
    this.listen(this.mailStore, 'load', begin, { once: true });
  }

  protected override setFolder(folder: Folder): void {
    const [selected] = this.#beginsAtTop ? [] : this.selection.getSelection();
    this.firstMail.setFolder(folder);
    this.openedFolder = folder;
    this.#searchHints.part?.updateSearchTargets();
    this.isFolderWriteable = folder.isWriteableFolder();
    this.setToolbarState();
    this.viewport.listPanel.setFolder(folder, selected?.folderId === folder.id ? selected.id : undefined);
    this.focusList();
  }

  /** Goes to a mail in its folder, for a notification or an address that names it. */
  async #openMail(mailId: string): Promise<void> {
    const folderId = folderIdFromItemId(mailId);
    if (this.composing.part && !(await this.composing.part.leave())) return;
    const { folderPanel } = this.viewport;
    await this.application.folders.loadOwn();
    if (!folderPanel.store.getNodeById(folderId ?? '')) await this.application.folders.load();
    const node = folderId && folderPanel.store.getNodeById(folderId);
    if (!node) return;
    const folders = folderPanel.getView().selection;
    const mail = this.mailStore.getById(mailId);
    if (mail && folders.isSelected(node)) {
      this.selection.select(mail);
      this.viewport.showPreview();
      return;
    }
    const open = () => {
      // the folder opens at the page that holds what was selected last
      this.selections.entries.set(folderId, { records: [new MailModel({ id: mailId, folderId })] });
      if (folders.isSelected(node)) {
        this.onFolderChanged(node);
        this.listChange.begin(); // the mail may be on another page
      } else folders.selectByIdOrAuto(folderId);
    };
    open();
    const showHidden = () => {
      if (!this.mailStore.isListOf(folderId)) return; // the user has gone on to another
      // once the list has selected it
      if (this.mailStore.getById(mailId)) this.after(0, () => this.viewport.showPreview());
      if (this.mailStore.getById(mailId) || this.mailStore.queryFilters.size === 0) return;
      sortProvider.setFilters(node.folder, []);
      open();
    };
    this.listen(this.mailStore, 'load', showHidden, { once: true });
  }

  // --- list and reading view

  protected override deferOnListSelectionChanged(mails: readonly MailModel[]): void {
    this.mailStore.updateSelectedItem(mails[0]?.id);
    super.deferOnListSelectionChanged(mails);
    if (mails.length === 0) this.preview.clear();
    appInterface.dispatch(AppActions.mailListSelectionChange(mails.map(({ id }) => id)));
  }

  protected override updateItemsSelectedMsgState(mails: readonly MailModel[]): void {
    const { itemsSelectedMsg, previewCt, previewPanel } = this.viewport;
    const isBack = mails.length === 1 && previewCt.active === itemsSelectedMsg;
    // what was read before several were marked would stand beside another row until its mail has loaded
    if (isBack && previewPanel.part?.getModel() !== mails[0]) this.preview.clear();
    super.updateItemsSelectedMsgState(mails);
    this.firstMail.updateLink(mails.length > 0);
  }

  protected override showItemPreview(mail: MailModel, isUnasked = this.selection.isUnasked): void {
    if (this.isEditPanelActive() && environment.look === 'newer') return;
    if (!this.#isPreviewHidden) void this.preview.show(mail, isUnasked);
    this.#composerPrefetch.start(PREFETCH_COMPOSER_AFTER);
  }

  /**
   * A press on the open folder and a visit to another module take the subject out of the window's title. An open composer
   * keeps its own there: after the visit the title manager expects this call.
   */
  #nameShownMail(): void {
    const mail = this.viewport.previewPanel.part?.getModel();
    if (mail && mail === this.recordInPreview) titleManager.showEmailPreview(mail.get('subject'));
  }

  /**
   * While the reading pane is hidden, mails are neither loaded nor marked as read. A narrow window shows a tapped mail
   * all the same.
   */
  get #isPreviewHidden(): boolean {
    return this.viewport.previewCt.hidden;
  }

  // --- the composer

  #write(place: ComposerPlace): void {
    this.#typedAhead.begin(place); // a question that comes first takes the focus, and gives it back with the answer
    const end = () => this.#typedAhead.end(place);
    this.composing.use((composing) => composing.open(place).finally(end));
    this.composing.load().catch(end); // the window reports code that can't be loaded
  }

  takeTyped(): string {
    return this.#typedAhead.take();
  }

  get isEditorInline(): boolean {
    return this.editorPlace.isInline;
  }

  /** Where list and reading view don't fit side by side, the latter is too small for the composer. */
  get #hasRoomForInline(): boolean {
    const { isNarrow, isTight, previewPanelPosition } = this.viewport;
    return !isNarrow && !isTight && previewPanelPosition !== 'hidden';
  }

  override canCloseEditPanel(): boolean {
    return !this.openedFolder || (this.composing.part?.canClose ?? true);
  }

  override leaveEditor(): void {
    if (this.canCloseEditPanel()) this.composing.part?.close();
    else this.showConfirmCloseEditMsg();
  }

  /** Asked for another folder, which opens once the composer has closed. */
  protected override showConfirmCloseEditMsg(): void {
    void this.composing.part?.leave().then((hasLeft) => hasLeft || this.stayInFolder());
  }

  /** Only its own controller closes the composer. */
  override switchToPreview(): void {
    if (!this.composing.part?.writing) super.switchToPreview();
  }

  hideEditor(): void {
    this.#typedAhead.keepFocus(() => this.switchToPreview());
    this.deferOnListSelectionChanged(this.selection.getSelection()); // the composer may have stood above another mail
  }

  protected override focusList(): void {
    const focus = () => this.#typedAhead.keepFocus(() => this.viewport.focus());
    this.after(1, () => this.isEditPanelActive() || this.#isRefiningSearch || focus());
  }

  /** The user is at work in the filter panel. */
  get #isRefiningSearch(): boolean {
    return this.#searchHints.part?.el.contains(document.activeElement) ?? false;
  }

  get #isInJunk(): boolean {
    return this.openedFolder?.id === getFolders().getJunkEmailId();
  }

  /** What a quick filter leaves in the list needs no new selection, and spam is never opened unasked. */
  protected override onQuickSearchCompleted(): void {
    if (this.#isRefiningSearch) return;
    if (this.mailStore.isSearchResults() && !this.#isInJunk) super.onQuickSearchCompleted();
    else this.loadedSelection.followLoad();
  }

  /** The older look begins at the top again; the newer one turns to the mail that was found. */
  protected override afterSearchSelection(mail: MailModel): void {
    const { mailStore, selection } = this;
    if (environment.look === 'older') {
      selection.deselectAll();
      if (mailStore.getCount() > 0 && !this.#isInJunk) selection.select(0);
    } else super.afterSearchSelection(mail);
  }

  #bindMails(): void {
    const { mailStore } = this;
    mailStore.selected = () => this.selection.getSelection();
    for (const name of ['quicksearchcompleted', 'quicksearchreseted'] as const) {
      this.listen(mailStore, name, () => this.listChange.begin());
    }
    this.listen(mailStore, 'datachanged', () => this.setToolbarState());
    this.listen(mailStore, 'load', () => {
      const { itemsSelectedMsg, previewCt } = this.viewport;
      // opening the folder has cancelled the pending event of the empty selection
      if (!this.selection.hasSelection() && previewCt.active !== itemsSelectedMsg) this.deferOnListSelectionChanged([]);
    });
    this.listen(mailStore, 'update', () => this.setToolbarState(), { buffer: 1 });
    this.listen(mailStore, 'update', (_, mail, __, names) => {
      if (names?.includes('isSeen') && mail.isSeen()) this.fire('mailRead', mail);
    });
  }

  #bindViews(): void {
    const { folderPanel, listPanel, previewCt } = this.viewport;
    this.listen(listPanel, 'removeItems', (mail) => this.removeItems([mail]));
    this.listen(listPanel.pager, 'beforechange', () => this.#goOnInList());
    this.listen(listPanel, 'selectionchange', (_, mails) => this.#showAtOnce(mails));
    this.listen(previewCt, 'show', () => {
      const mails = listPanel.getSelection();
      // there is room beside the list now, because a phone was turned
      if (mails.length === 1 && !this.viewport.isNarrow) this.showItemPreview(mails[0], true);
      this.deferOnListSelectionChanged(mails);
    });
    this.listen(previewCt, 'hide', () => this.preview.clear());
    this.followDeleteInText(true);

    this.control({
      'mail emailpreview': {
        itemcommand: (command, mail, by) =>
          this.#run(command, [this.composing.part?.meantInPane(command, mail) ?? mail], by),
        openpreviewctxmenu: (mail, event) => this.openCtxMenu(mail, event),
        back: () => this.viewport.showList(),
      },
    });

    this.listen(folderPanel.getView(), 'mailDrop', ({ copy, records }, folderId) => {
      const mails = records as readonly MailModel[]; // that is what can be dragged there, but for folders
      this.#moves.use((moves) => void (copy ? moves.copy(mails, folderId) : moves.move(mails, folderId)));
    });
    const mailsIn = (folderId: string) => this.mailStore.records.filter((mail) => mail.folderId === folderId);
    this.listen(folderPanel, 'localremoveall', (folderId) => this.mailStore.takeOut(mailsIn(folderId)));
    this.listen(folderPanel, 'localmarkallasread', (folderId) => {
      for (const mail of mailsIn(folderId)) if (mail.isUnread()) mail.show({ isSeen: true });
    });
  }

  /** The list is about to show something else, and the keys go on there. */
  #goOnInList(): void {
    this.loadedSelection.followLoad();
    this.focusList();
    queueMicrotask(() => this.listChange.begin()); // the load has begun by then
  }

  /** A mail whose text is here needs no wait, unless the user is running through the list. */
  #showAtOnce(mails: readonly MailModel[]): void {
    const isRunning = this.#settled.isPending;
    this.#settled.restart(SETTLED);
    const [mail] = mails;
    if (isRunning || mails.length !== 1 || !isLoaded(mail)) return;
    this.updateItemsSelectedMsgState(mails);
    this.showItemPreview(mail);
  }
}

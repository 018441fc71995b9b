/*
 * Connects the contacts screen's commands, selection and forms with the list store. A selected row
 * passes through deferOnListSelectionChanged to the preview, which loads the complete contact,
 * while new and edited contacts go to the editor panel and are written by `#write`. Much of this
 * waits for answers, so `#edit` is compared after the waits in editItem and `#saveInEditor` to
 * drop outdated ones, and `#next` holds a new form that was asked for meanwhile. Unsaved input in
 * the detail view is looked after by InlineEditing, which is consulted before something replaces
 * it. The preview and the inline editing exist from onLaunch on.
 */
import { environment } from '../../ui/environment.ts';
import type * as api from '../api/api.ts';
import type { Folder } from '../common/folders/data/Folder.ts';
import { ALL_CONTACTS } from '../common/folders/data/moduleTrees.ts';
import { editQuestions } from '../common/items/editQuestions.ts';
import { itemCommands } from '../common/items/itemCommands.ts';
import { MailAddressStore } from '../common/people/addresses/MailAddressStore.ts';
import { type ContactData, hasId } from '../common/people/cache/ContactData.ts';
import { defaultFolderId } from '../common/people/cache/ownContacts.ts';
import { openChat } from '../common/people/openChat.ts';
import { StatusStore } from '../common/people/roster/StatusStore.ts';
import type { Command, Commands } from '../frame/application/CommandTable.ts';
import { ModuleController } from '../frame/application/ModuleController.ts';
import type { ApplicationServices } from '../frame/application/ModuleDefinition.ts';
import type { FolderRow } from '../frame/application/ModuleView.ts';
import { msg } from '../frame/application/Msg.ts';
import { appUnloadHandler } from '../frame/navigation/navigation.ts';
import { statusNotifier } from '../frame/notices/status/StatusNotifier.ts';
import { settings } from '../frame/start/SettingsManager.ts';
import { tr } from '../locale/translate.ts';
import { ContactPreview } from './ContactPreview.ts';
import type { Contacts } from './Contacts.ts';
import { composeTo } from './composeTo.ts';
import type { ContactListStore } from './data/ContactListStore.ts';
import { isWriteable, loadCompleteContact } from './data/cachedContacts.ts';
import type { ListedContact } from './data/ListedContact.ts';
import { settleChanges } from './data/settleChanges.ts';
import type { AbstractContactForm } from './form/AbstractContactForm.ts';
import { InlineEditing } from './InlineEditing.ts';
import { recipientsOf } from './recipients.ts';

/** Turns what the user does in the contacts module into reads of the cache and writes of the list store. */
export class ContactsController extends ModuleController<ListedContact> {
  declare viewport: Contacts;
  declare openedFolder: Folder | undefined;

  readonly #store: ContactListStore;
  #preview!: ContactPreview; // these two are made with the view
  #inline!: InlineEditing;
  /** Increases with each use of the editor, so that a late answer for one doesn't reach the next. */
  #edit = 0;
  /** The form that the user wants next, while the one before is being saved. */
  #next: api.ContactType | undefined;

  constructor(store: ContactListStore) {
    super({ store });
    this.#store = this.own(store);
  }

  init(): void {
    // The keys select components by alias and item id, so newGroupButton here must match the id
    // given in Contacts. The handlers reach the preview and the inline editing through arrow
    // functions, because neither is made yet.
    this.control({
      'contactslist sortByField': { sortchanged: (_, property, direction) => this.#sort(property, direction) },
      'contacts webmailbutton#newGroupButton': { click: () => this.newItem('ctDistributionList') },
      contacteditorpanel: { leave: () => this.leaveEditor() },
      contactview: {
        newmailfromview: composeTo,
        // Calling `show` with the same row would return at once, so a retry has to go through
        // `reload`.
        retry: () => this.#preview.reload(),
        save: (form) => void this.#inline.save(form),
        discard: () => this.#followSelection(),
      },
    });
  }

  override onLaunch(application: ApplicationServices): void {
    this.#preview = this.own(new ContactPreview(this.viewport.previewPanel));
    this.#inline = new InlineEditing({
      screen: this.viewport,
      store: this.#store,
      write: (form) => this.#write(form),
      followSelection: () => this.#followSelection(),
    });
    // Comes after the two fields are set, since overrides such as showItemPreview and
    // canCloseEditPanel read them and would fail if the base class called them during its launch.
    super.onLaunch(application);
    // "Send Email" reads the members of groups inside the click
    void MailAddressStore.getInstance().onLoaded();
    this.listen(StatusStore.started(), 'datachanged', () => this.setToolbarState());
    // the view follows the selection after a moment, and until then "Edit Info" would open the form of the contact before
    this.listen(this.viewport.previewCt.el, 'pointerdown', () => this.#followSelection(), { capture: true });
    this.listen(this.#store, 'datamodified', () => this.#inline.keepOrphan());
    this.listen(this.#store, 'found', (count) => {
      const counted = { t_args: [count], t_pluralityBy: count };
      // The count fills %1 and also picks the word: 1 gives "1 contact", 3 gives "3 contacts".
      statusNotifier.say(count === 0 ? tr('No contacts', 'contacts') : tr('%1 [contact|contacts]', 'contact', counted));
    });
    this.listen(this.#store, 'quicksearchreseted', () => {
      // The edited contact is selected first, because the next call scrolls to whatever is
      // selected by then.
      this.#inline.selectEdited();
      this.#showSelectedRow();
    });
    // Stricter than closing the editor: a changed form in the detail view counts even where
    // `needsQuestion` is false.
    const onBeforeUnload = () => this.canCloseEditPanel() && !this.#inline.changedForm;
    this.own(appUnloadHandler.addListener({ onBeforeUnload }));
  }

  override getSearchStore(): ContactListStore {
    return this.#store;
  }

  // Commands

  protected override createCommands(): Commands<readonly ListedContact[]> {
    // The list of all contacts isn't a folder to write to, but creating is still offered there,
    // because `#targetFolderId` then falls back to the default folder. newItem checks the rights
    // for that one.
    const canCreate = () => this.isFolderWriteable || this.openedFolder?.id === ALL_CONTACTS;
    const chat: Command<readonly ListedContact[]> = {
      text: () => tr('Open chat', 'contacts'),
      iconCls: 'btnSendMessage',
      // Fits exactly one record. With none, `record` is undefined and the comparison with true
      // gives false; with two, `others` has one entry.
      fits: ([record, ...others]) => others.length === 0 && record?.model.isChatContact() === true,
      run: ([record]) => this.#chatWith(record),
    };
    const commands = {
      ...itemCommands<ListedContact>(this),
      btnNewItem: { iconCls: 'new', fits: canCreate, run: () => this.newItem() },
      btnNewGroup: {
        text: () => tr('New Group', 'contacts'),
        iconCls: 'newContactGroup',
        fits: canCreate,
        run: () => this.newItem('ctDistributionList'),
      },
      btnSendMail: {
        text: () => tr('Send Email', 'contacts'),
        iconCls: 'sendAsEmail',
        fits: (records) => records.length > 0,
        run: (records) => records.length > 0 && composeTo(recipientsOf(records)),
      },
      ...(settings.isIMEnabled() && { btnSendMessage: chat, previewContactChat: chat }),
    } satisfies Commands<readonly ListedContact[]>;
    // Each second id refers to the same command object, so text, condition and action can't drift
    // apart between the looks.
    return {
      ...commands,
      // the newer look's buttons have ids of their own
      previewNewGroup: commands.btnNewGroup,
      previewRemoveContact: commands.btnRemoveItem,
      previewSendContactAsAtt: commands.btnSendSourceAsAttachment,
      saveContactBtnView: commands.btnSave,
      cancelContactBtnView: () => this.switchToPreview(),
      mobileContactsArrowBack: () => this.#inline.leave(() => this.#backToList()),
    };
  }

  /**
   * Passes three gates in turn: unsaved input in the detail view, unsaved input in the editor, and
   * the rights for the folder. Once the first is settled, the method runs again from the top, so
   * the other two are still checked.
   */
  override newItem(type: api.ContactType = 'ctContact'): void {
    if (this.#inline.needsQuestion) {
      this.#inline.leave(() => this.newItem(type));
      return;
    }
    // the newer look's button stays in reach while the editor is open
    if (!this.canCloseEditPanel()) {
      this.showConfirmCloseEditMsg();
      // Has to follow the call above, which clears `#next`.
      this.#next = type;
      return;
    }
    const folderId = this.#targetFolderId;
    if (!isWriteable({ folderId })) {
      msg().alert(
        tr('Read-only', 'folders', { t_comment: 'the user can only read what is in the folder' }),
        tr("You don't have appropriate rights.", 'mail'),
      );
      return;
    }
    // Makes a contact that editItem is still loading outdated, so that it can't replace the empty
    // form.
    this.#edit++;
    this.viewport.editorPanel.use((editor) => {
      this.switchToEditor();
      editor.setContact({ type, folderId });
    });
  }

  override editItem(record: ListedContact): void {
    // the newer look's form in the detail view is at work; another row's selection has its own question
    if (this.#inline.changedForm) {
      this.#inline.changedForm.focus();
      return;
    }
    // If this is 4 and the user asks for a new contact during the load, `#edit` is 5 when the
    // answer comes, and the answer is dropped.
    const edit = ++this.#edit;
    if (!this.selection.isSelected(record)) this.selection.select(record);
    // Closes the form in the detail view, so that the contact isn't open in two forms at once.
    this.viewport.previewPanel.part?.endEdit();
    this.viewport.editorPanel.use(async (editor) => {
      this.switchToEditor();
      // The listed data fills the editor until the complete contact arrives. If that can't be had,
      // the editor is closed again, since saving needs the whole contact.
      editor.setData(record);
      const contact = await loadCompleteContact(record.id);
      if (edit !== this.#edit) return;
      if (contact) editor.setContact(contact);
      else this.switchToPreview();
    });
  }

  override removeItems(records: readonly ListedContact[]): void {
    // All or nothing: one read-only contact among ten keeps all ten. An empty selection passes
    // this test, removes nothing and still brings back the list.
    if (records.every(isWriteable)) {
      const view = this.viewport.previewPanel.part;
      if (records.some(({ id }) => id === view?.contact?.id)) view?.endEdit();
      if (records.length > 0) void this.selection.duringRemoval(() => this.#store.removeLocal(records));
      this.viewport.showList();
      return;
    }
    const text =
      records.length === 1
        ? tr('You do not have rights to delete this contact.', 'contacts')
        : tr('Some of the selected contacts cannot be deleted because you do not have appropriate rights.', 'contacts');
    msg().alert(tr('Deleting not allowed', 'contacts'), text);
  }

  override saveItem(): void {
    void this.#saveInEditor();
  }

  override switchToPreview(): void {
    // Whatever is still loading or being saved for the editor is outdated from here on, and its
    // answer won't touch the screen.
    this.#edit++;
    super.switchToPreview();
    this.viewport.editorPanel.part?.reset();
  }

  override canCloseEditPanel(): boolean {
    return super.canCloseEditPanel() && !this.#inline.needsQuestion;
  }

  protected override showConfirmCloseEditMsg(): void {
    this.#next = undefined; // a folder that is clicked later wins
    // When the editor itself could be closed, it is the detail view's form that stands in the way,
    // and the question is about that one. Otherwise the editor's form is asked to interrupt its
    // work. If it declines, no question appears and a save under way runs to its end, where
    // `#next` is looked at.
    if (super.canCloseEditPanel()) {
      this.#inline.leave(
        () => this.switchToPreview(),
        () => this.stayInFolder(),
      );
    } else if (this.viewport.editorPanel.part?.activeForm.interrupt()) {
      this.#edit++; // the save that was given up has no say any more
      super.showConfirmCloseEditMsg();
    }
  }

  protected override setToolbarState(): void {
    super.setToolbarState();
    const isReadOnly = !isWriteable({ folderId: this.#targetFolderId });
    // These buttons are outside the toolbar, so the base class's update doesn't cover them here.
    // In the older look both are undefined.
    for (const button of [this.viewport.newButton, this.viewport.newGroupButton]) button?.setDisabled(isReadOnly);
  }

  protected override getCtxMenuItems(): readonly string[] {
    const edit = environment.look === 'older' ? ['btnEditItem'] : [];
    return ['btnSendMail', 'btnSendMessage', ...edit, 'btnRemoveItem', 'btnSendSourceAsAttachment'];
  }

  protected override opensOnDoubleClick(): boolean {
    return environment.look === 'older';
  }

  #chatWith(record: ListedContact | undefined): void {
    if (!record?.model.isChatContact()) return;
    const addresses = record.model.get('emailAddresses').map(({ address = '' }) => address);
    // The contact may have several addresses, and all are passed for the lookup. Without a match
    // no chat opens.
    const partner = StatusStore.started().getByEmail(addresses);
    if (partner) openChat(partner.get('email'));
  }

  // Folders, list and preview

  protected override openFolder(row: FolderRow): void {
    // Selection and scroll position are forgotten before the base class opens the folder, so that
    // it finds neither.
    this.selections.entries.delete(ALL_CONTACTS);
    this.listView.clearSavedScroll();
    super.openFolder(row);
  }

  protected override deferOnListSelectionChanged(records: readonly ListedContact[]): void {
    // Inline editing may hold the detail view back on the contact being edited; the new selection
    // then changes nothing here.
    if (!this.#inline.mayShow(records)) return;
    super.deferOnListSelectionChanged(records);
    // With no row or several there is nobody to show, and the view gives up its input. A single
    // row arrives through showItemPreview.
    if (records.length !== 1) this.#preview.show(undefined);
  }

  protected override updateItemsSelectedMsgState(records: readonly ListedContact[]): void {
    super.updateItemsSelectedMsgState(records);
    this.viewport.newGroupButton?.setVisible(records.length === 0);
  }

  protected override showItemPreview(record: ListedContact): void {
    this.#preview.show(record);
  }

  // the search is local, so there is no load to wait for
  protected override onQuickSearchCompleted(): void {
    // A search must not pull the detail view away from unsaved input, so the edited contact is
    // selected instead of the first hit.
    if (this.#inline.changedForm) this.#inline.selectEdited();
    else this.selection.select(0);
  }

  /**
   * Deliberately empty, so nothing of the base class's step runs after the selection made above.
   */
  protected override afterSearchSelection(): void {}

  /**
   * The folder that a new contact goes to: the open one, or the default folder when none or the
   * list of all contacts is open. May be undefined.
   */
  get #targetFolderId(): string | undefined {
    const id = this.openedFolder?.id;
    return id && id !== ALL_CONTACTS ? id : defaultFolderId();
  }

  #sort(property: string, direction: 'Asc' | 'Desc'): void {
    this.listView.clearSavedScroll();
    this.#store.setSortOrder({ property, direction });
  }

  #showSelectedRow(): void {
    const [selected] = this.selection.getSelection();
    if (selected) this.listView.focusRow(selected);
  }

  /**
   * Applies the current selection at once instead of after the usual moment.
   */
  #followSelection(): void {
    this.deferOnListSelectionChanged(this.selection.getSelection());
  }

  #backToList(): void {
    this.viewport.showList();
    this.viewport.listPanel.selection.deselectAll();
    this.focusList();
  }

  // Saving

  async #saveInEditor(): Promise<void> {
    const editor = this.viewport.editorPanel.part;
    const edit = this.#edit;
    // A second click during a save does nothing, and neither does one during loading, when the
    // form doesn't hold the complete contact yet.
    if (!editor || editor.isLoading || editor.activeForm.isSaving) return;
    this.#next = undefined;
    const form = editor.activeForm;
    const saved = (await form.mayBeSaved()) ? await this.#write(form) : undefined;
    // Comes before the failure is handled, so a save that was given up neither holds the user in
    // the folder nor closes the form opened since.
    if (edit !== this.#edit) return;
    if (!saved) {
      this.stayInFolder();
      return;
    }
    // not listed during a search that it doesn't match
    const record = this.#store.getById(saved.id);
    if (record) {
      this.selection.select(record);
      // Unsaved input in the detail view stays; otherwise the view gets the saved contact straight
      // away.
      if (!this.#inline.changedForm) {
        // until the answer for the selected row the view would show the one before
        this.viewport.previewPanel.part?.setContact(saved);
        this.#preview.show(record); // the selection is followed later, and the user may click another row by then
      }
    }
    // Raises `#edit`, so it must come after the comparison above.
    this.switchToPreview();
    this.#showSelectedRow();
    // Opens the form asked for during the save, unless the user has gone to another module by now.
    if (this.#next && this.isActive) this.newItem(this.#next);
  }

  /**
   * Shared by the editor and the inline editing. Undefined means that nothing was saved, which
   * `#saveInEditor` answers by leaving the form open.
   */
  #write(form: AbstractContactForm): Promise<ContactData | undefined> {
    return form.submit(async (settings) => {
      // Read before the wait, so the comparison is with the contact as it was when saving began.
      const { loaded } = form;
      const contact = await settleChanges(form, editQuestions);
      if (!contact) return undefined;
      // An update needs an id on both sides. A new contact was loaded without one, so it is added.
      return hasId(contact) && hasId(loaded)
        ? this.#store.updateLocal(contact, loaded, settings)
        : this.#store.addLocal(contact, settings);
    });
  }
}

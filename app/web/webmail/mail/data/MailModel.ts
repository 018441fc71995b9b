import { environment } from '../../../ui/environment.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import type { Fields } from '../../frame/data/fields.ts';
import { Model, type RecordStore } from '../../frame/data/Model.ts';
import { isSameDeep, type Plain } from '../../frame/data/mapping.ts';
import { Operation, type OperationOptions, type RecordProxy } from '../../frame/data/Operation.ts';
import { MailProxy } from './MailProxy.ts';
import { type MailChanges, type MailWrite, mailWrites } from './MailWrites.ts';
import { mailCache, releaseMail } from './mailCache.ts';
import { type MailColor, type MailFields, mailFields } from './mailFields.ts';
import { getNextColor } from './mailTexts.ts';
import { putBack, uncountGone } from './refresh.ts';

/** A store that moves and deletes its mails itself. */
interface OwningStore extends RecordStore {
  /** True for a mail list, which refills its page; false for the store of a reading view. */
  readonly isList: boolean;
  remove(mail: MailModel): unknown;
  moveToFolder(mails: readonly MailModel[], folderId: string): unknown;
}

/** Fields that the server omits when they are empty: a full read without them clears them. */
const MAY_BE_MISSING = 'sender notificationTo to cc bcc replyTo subject headers signInfo encryptInfo'.split(' ');

/**
 * One mail. List and reading view hold the same record, so that every change shows in both:
 *
 *     const mail = MailModel.byId(id);
 *     await mail.load();        // text, files, headers
 *     mail.markAsFlagged();     // shown at once, sent in a moment; a refusal takes it back
 */
export class MailModel extends Model<MailFields> {
  static override readonly fields: Fields<MailFields> = mailFields;

  protected static override createProxy(): RecordProxy {
    return new MailProxy(MailModel);
  }

  /** The cached record of a mail, else a new one that has only its id. */
  static byId(id: string): MailModel {
    return mailCache.get(id) ?? new MailModel({ id });
  }

  /** The order of the newest read that had a field. A list read lacks the text, so an older full one still brings it. */
  readonly #readOrders = new Map<string, number>();

  // --- state

  get folderId(): string | undefined {
    return this.get('folderId');
  }

  isUnread(): boolean {
    return !this.get('isSeen');
  }

  isSeen(): boolean {
    return this.get('isSeen');
  }

  isFlagged(): boolean {
    return this.get('isFlagged');
  }

  isAnswered(): boolean {
    return this.get('isAnswered');
  }

  isForwarded(): boolean {
    return this.get('isForwarded');
  }

  isDraft(): boolean {
    return this.get('isDraft');
  }

  isReadOnly(): boolean {
    return this.get('isReadOnly');
  }

  isSpam(): boolean {
    return this.get('isJunk');
  }

  /** It is a file of another mail, and lies in no folder itself. */
  isAttachment(): boolean {
    return this.id.startsWith('tavrostorage://attachment');
  }

  hasAttachment(): boolean {
    return this.get('hasAttachment');
  }

  isEncrypted(): boolean {
    return this.get('encryptInfo')?.isEncrypted ?? false;
  }

  isSigned(): boolean {
    return this.get('signInfo')?.isSigned ?? false;
  }

  isSentItems(): boolean {
    return (
      getFolders()
        .getById(this.folderId ?? '')
        ?.isSentItems() ?? false
    );
  }

  /** Pictures are held back, and the user may have them shown. */
  areImagesSuppressed(): boolean {
    return this.get('externalImages') && !this.get('showExternal');
  }

  /** The sender asked for a read receipt, and the user has neither sent nor declined it. */
  isReadConfirmationRequired(): boolean {
    const isOwn = this.isReadOnly() || this.isDraft() || this.get('isMDNSent') || this.isSentItems();
    return !isOwn && Boolean(this.get('notificationTo').address);
  }

  getMimeHeader(type: string): string | undefined {
    return this.get('headers').find((header) => header.type === type)?.value;
  }

  // --- reading

  /** Reads the whole mail. The promise never rejects: the operation says how it ended. */
  async load(options: OperationOptions = {}): Promise<Operation<MailModel>> {
    const operation = new Operation<MailModel>('read', [], { ...options, id: this.id });
    await new Promise<void>((resolve) => void MailModel.proxy.doRequest(operation, () => resolve(), this));
    const [loaded] = operation.resultSet?.records ?? [];
    operation.successful &&= loaded !== undefined;
    if (loaded) this.takeOver(loaded.raw as Plain, operation.order); // a plain object of the server's
    return operation;
  }

  /**
   * Applies values from the server. Fields that the answer lacks stay, and only changed ones raise an update.
   * `readOrder` is the order of the request, since answers may overtake each other.
   */
  takeOver(mail: Plain, readOrder: number): void {
    const names = new Set([...Object.keys(mail), ...('received' in mail ? MAY_BE_MISSING : [])]);
    const newest = [...names].filter((name) => readOrder >= (this.#readOrders.get(name) ?? 0));
    for (const name of newest) this.#readOrders.set(name, readOrder);
    const changed = newest.filter((name) => !isSameDeep(this.value(name), mail[name]));
    this.show(Object.fromEntries(changed.map((name) => [name, mail[name]])));
  }

  /** Sets values without marking them as unsaved: the server has them, or `mailWrites` sends them. */
  show(values: Plain): void {
    this.set(values as Partial<MailFields>); // fields of the server, some in its form, which the conversions read
    if (!this.phantom && this.dirty) this.commit(true);
  }

  // --- marks

  markAsRead(): void {
    if (this.isUnread()) this.changeSeen();
  }

  markAsUnread(): void {
    if (this.isSeen()) this.changeSeen();
  }

  changeSeen(): void {
    if (this.isReadOnly()) return;
    const isSeen = this.isUnread();
    const folders = getFolders();
    const { folderId = '' } = this;
    // the count of a folder whose mails were read elsewhere may be 0 already, and stays so
    const by = isSeen ? -Math.min(1, folders.getUnreadCount(folderId) ?? 0) : 1;
    void this.write({ isSeen }, { by, at: performance.now() });
    folders.changeUnreadCount(folderId, by);
  }

  markAsFlagged(): void {
    if (!this.isFlagged()) void this.write({ isFlagged: true });
  }

  unmarkAsFlagged(): void {
    if (this.isFlagged()) void this.write({ isFlagged: false });
  }

  /** A click on the flag. In the newer look a flag goes through its colours before it is taken off. */
  changeFlag(): void {
    if (!this.isFlagged()) {
      this.markAsFlagged();
      return;
    }
    const color = this.get('flagColor');
    if (environment.look === 'older') this.unmarkAsFlagged();
    else void this.write({ ...(color === 'Yellow' && { isFlagged: false }), flagColor: getNextColor(color) });
  }

  setExclamationColor(exclamationColor: MailColor): void {
    if (this.get('exclamationColor') !== exclamationColor) void this.write({ exclamationColor });
  }

  changePriorityColor(): MailColor {
    this.setExclamationColor(getNextColor(this.get('exclamationColor')));
    return this.get('exclamationColor');
  }

  /** Notes that the read receipt has been sent or declined. */
  setConfirmed(): Promise<boolean> {
    return this.write({ isMDNSent: true });
  }

  /** Shows the pictures that were held back; the server remembers it where the user may change the mail. */
  async enableExternalImages(): Promise<boolean> {
    if (this.get('showExternal')) return true;
    if (!this.isReadOnly()) return this.write({ showExternal: true });
    this.show({ showExternal: true });
    return true;
  }

  /** An optimistic update, sent with the next batch; false when the server has refused it. */
  async write(changes: MailChanges, counted?: MailWrite['counted']): Promise<boolean> {
    const { id } = this;
    const before = Object.fromEntries(Object.keys(changes).map((name) => [name, this.value(name)]));
    const answer = mailWrites.set(id, changes, before, counted);
    this.show(changes);
    const newId = await answer;
    if (newId !== undefined && newId !== id) this.setId(newId);
    return newId !== undefined;
  }

  // --- moves

  moveTo(folderId: string): void {
    this.#move(folderId);
  }

  moveToTrash(): void {
    this.markAsRead();
    this.#move(getFolders().getDeletedItemsId());
  }

  notSpam(): void {
    const folders = getFolders();
    const isInJunk = this.folderId !== undefined && this.folderId === folders.getJunkEmailId();
    if (!isInJunk) {
      void this.write({ isJunk: false });
      return;
    }
    this.show({ isJunk: false });
    this.#move(folders.getInboxId(), { isJunk: false });
  }

  /** Deletes the mail for good where deleted mails and spam lie; elsewhere it goes to the deleted ones. */
  override destroy(): void {
    const folders = getFolders();
    if (this.folderId !== folders.getDeletedItemsId() && this.folderId !== folders.getJunkEmailId()) this.moveToTrash();
    else if (this.#owningStore) this.#owningStore.remove(this);
    else void mailWrites.remove(this.id);
  }

  /** A mail in a store is only moved: the server derives `marks` from the target folder. */
  #move(folderId: string | undefined, marks: MailChanges = {}): void {
    if (folderId === undefined || folderId === this.folderId) return;
    if (this.#owningStore) {
      this.#owningStore.moveToFolder([this], folderId);
      return;
    }
    const folders = getFolders();
    if (this.isUnread() && this.folderId) {
      folders.changeUnreadCount(this.folderId, -1);
      folders.changeUnreadCount(folderId, 1);
    }
    void this.write({ folderId, ...marks });
  }

  get #owningStore(): OwningStore | undefined {
    const stores = this.stores.filter((store): store is OwningStore => 'moveToFolder' in store);
    return stores.find((store) => store.isList) ?? stores[0];
  }

  // --- cache

  override setId(id: string): void {
    const isHeld = mailCache.get(this.id) === this;
    if (isHeld) mailCache.delete(this.id);
    super.setId(id);
    if (isHeld) mailCache.set(id, this);
  }

  override join(store: RecordStore): void {
    super.join(store);
    mailCache.set(this.id, this);
  }

  override unjoin(store: RecordStore): void {
    super.unjoin(store);
    releaseMail(this);
  }
}

mailWrites.on('refused', (writes) => void putBack(writes));
mailWrites.on('gone', uncountGone);

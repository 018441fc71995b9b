import { type Off, Source } from '../../../../ui/Source.ts';
import { Mails } from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import { ErrorCodeNoSuchEntity } from '../../../api/catalogue/consts.ts';
import type { Mail } from '../../../api/catalogue/types.ts';
import type { Change } from '../../../api/feed/Change.ts';
import { tr } from '../../../locale/translate.ts';
import { locations } from '../../application/Locations.ts';
import { people } from '../../shell/people/people.ts';
import { shownName, shownText } from '../../utils/texts.ts';
import { notificationsProvider } from '../desktop/NotificationsProvider.ts';
import { isWanted } from './NewMailNotifierController.ts';

/** Milliseconds between the notices of mails that arrive together. */
const STAGGER = 150;
/**
 * The server returns at most so many mails at a time. After a weekend there may be more, but nobody reads that many
 * notices.
 */
const LONGEST_QUESTION = 200;

/** A new mail and its notice. */
interface Notice {
  stop?: Off;
  /** The notice's id, once it is open. */
  nid?: string;
}

/** Shows a notice for each new mail, and closes it when the mail is moved, deleted or read. */
export class MailNotices extends Source {
  readonly #notices = new Map<string, Notice>();
  readonly #isInInbox: (folderId: string | undefined) => boolean;

  constructor(isInInbox: (folderId: string | undefined) => boolean) {
    super();
    this.#isInInbox = isInInbox;
  }

  follow(changes: readonly Change[]): void {
    const arrived: string[] = [];
    for (const change of changes) {
      const { itemId = '', origId, parentId, type } = change;
      // a moved mail has a new id
      if (type !== 'chtNewMail') this.#takeBack(change, origId || itemId);
      else if (itemId && this.#isInInbox(parentId)) arrived.push(itemId);
    }
    if (arrived.length > 0) void this.#fetch(arrived.slice(-LONGEST_QUESTION));
  }

  #takeBack({ data, messageUnread, type }: Change, mailId: string): void {
    const notice = this.#notices.get(mailId);
    if (!notice || (type === 'chtReadFlagChanged' && messageUnread !== 0 && data?.isSeen !== true)) return;
    notice.stop?.();
    this.#notices.delete(mailId);
    notificationsProvider.closeNotification(notice.nid);
  }

  async #fetch(ids: string[]): Promise<void> {
    // the platform may not have shown it, and reports that late
    for (const [id, { nid }] of this.#notices) {
      if (nid && !notificationsProvider.isNotificationOpen(nid)) this.#notices.delete(id);
    }
    for (const id of ids) this.#notices.set(id, {});
    // a mail that has gone already is no news
    const { result } = await attempt(Mails.getById({ ids }, { quiet: [ErrorCodeNoSuchEntity] }));
    this.#plan(ids, result?.result ?? []);
  }

  #plan(ids: readonly string[], mails: readonly Mail[]): void {
    const unseen = new Set(mails.filter((mail) => !mail.isSeen).map((mail) => mail.id));
    for (const id of ids) if (!unseen.has(id)) this.#notices.delete(id);
    if (!isWanted()) return;
    for (const [position, mail] of mails.entries()) {
      const notice = this.#notices.get(mail.id ?? '');
      if (notice) notice.stop = this.after(STAGGER * position, () => this.#raise(mail, notice));
    }
  }

  #raise({ from, id = '', subject }: Mail, notice: Notice): void {
    const { address = '', name } = from ?? {};
    const nid = notificationsProvider.showNotification({
      category: 'mails',
      title: tr('New email from %1', 'mail', { t_args: [shownName({ address, name }, 150) || address] }),
      body: shownText(subject) || tr('No subject', 'mail'),
      id,
      icon: people.getByEmail(address)?.get('photoUrl') || undefined,
      // Safari opens no window for a click outside the page
      onClick: () => locations.openPreview(id, true, true) ?? locations.openPreview(id),
      onClose: () => {
        // a newer notice for the same mail has replaced this entry
        if (this.#notices.get(id) === notice) this.#notices.delete(id);
      },
    });
    if (notificationsProvider.isNotificationOpen(nid)) notice.nid = nid;
    else this.#notices.delete(id);
  }
}

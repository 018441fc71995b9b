/*
 * Shows a card for an address and connects its events to the work behind them: composing,
 * dialling, chatting, editing, saving and whitelisting. `open` shows the card at once with
 * whatever the contact cache holds, then starts two independent loads, one for the contact and one
 * for the ways to talk. Both check after their first wait that the card still exists, since a
 * later `open` closes the earlier one. The promise of a running save is kept in a shared field,
 * which the contact load waits for.
 */
import { environment } from '../../../ui/environment.ts';
import { keepMarked } from '../../../ui/markedWords.ts';
import { Source } from '../../../ui/Source.ts';
import { dialNumber } from '../../common/calls/dialNumber.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';
import { openChat } from '../../common/people/openChat.ts';
import { StatusStore } from '../../common/people/roster/StatusStore.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { people } from '../../frame/shell/people/people.ts';
import { isOwnOpener } from '../../frame/utils/windows.ts';
import { tr } from '../../locale/translate.ts';
import { composeTo } from '../composeTo.ts';
import { loadCompleteContact } from '../data/cachedContacts.ts';
import { type CardAddress, contactHooks } from '../public.ts';
import { ContactsMenu } from './ContactsMenu.ts';
import { findContactReference } from './contactReference.ts';
import { createFromAddress, saveEdited } from './savingContacts.ts';

/**
 * Shared by all callers of `getInstance`; after the controller is destroyed, the next call makes a
 * new one.
 */
let instance: ContactCardController | undefined;

/** Opens the card of an address and carries out its requests, in every kind of window and without the module. */
export class ContactCardController extends Source {
  static getInstance(): ContactCardController {
    if (!instance || instance.destroyed) instance = new ContactCardController();
    return instance;
  }

  readonly #cache = GlobalContactStore.getInstance();
  #card: ContactsMenu | undefined;
  /** The last "Save to my contacts": a card that opens meanwhile must not offer it again. */
  #creating: Promise<void> | undefined;

  open(person: CardAddress, target: HTMLElement): void {
    const { address, displayName } = person;
    this.#card?.close();
    const card = this.own(new ContactsMenu(person));
    this.#card = card;
    card.on('sendMail', () => composeTo([{ name: displayName, address }]));
    // Without a display name, the address serves as the name for the call.
    card.on('call', ({ number = '', type }) =>
      dialNumber({ number, type, contactDisplayName: displayName || address }),
    );
    card.on('sendMessage', () => {
      card.close();
      openChat(address);
      // the main window has taken over
      if (environment.isInWindow && isOwnOpener()) window.close();
    });
    // The menu item closes the card right after raising this, so the editor is placed by the
    // clicked element and not by the card.
    card.on('modifyContact', () => void this.#edit(person, target));
    card.on('createContact', () => (this.#creating = createFromAddress(person)));
    card.on('addSpamWhitelist', () => void addToWhitelist(address));
    // Only the job line is filled from the cache here. `setIsContact` has to wait, because a cache
    // that is still loading can't prove that the address is unknown.
    card.setContact(this.#contactOf(address));
    keepMarked(() => card.showBy(target, 'tl-bl?')); // by the second press of a double click
    // the contact may come or go while the card is open
    card.listen(people, 'addressbookchange', () => void this.#showContact(card, address));
    void this.#showContact(card, address);
    void this.#showWaysToTalk(card, address);
  }

  #contactOf(address: string) {
    const reference = findContactReference(address);
    return reference && this.#cache.getContact(reference.cid);
  }

  async #showContact(card: ContactsMenu, address: string): Promise<void> {
    // The folders are needed too: `findContactReference` looks up the folder of each holder and
    // finds nobody without them.
    await Promise.all([this.#cache.onLoaded(), getFolders().load(), this.#creating]);
    // without the contacts, saving could make a duplicate
    if (card.destroyed || !this.#cache.isLoaded) return;
    const contact = this.#contactOf(address);
    card.setIsContact(contact !== undefined);
    card.setContact(contact);
    // The cached contact is shown first and the complete one replaces it. The card may have closed
    // during this second wait, so it is checked again.
    const complete = contact && (await loadCompleteContact(contact.id, true));
    if (complete && !card.destroyed) card.setContact(complete);
  }

  async #showWaysToTalk(card: ContactsMenu, address: string): Promise<void> {
    const [addresses, roster] = [MailAddressStore.getInstance(), StatusStore.started()];
    await addresses.onLoaded();
    if (card.destroyed) return;
    // The Map below keeps one entry per number, at its first place but with its last value: 12,
    // 34, 12 gives 12, 34, and 12 has the label of the third entry.
    const numbers = addresses.getContactByEmail(address)?.get('phoneNumbers') ?? [];
    // the copies of a person in several folders repeat the numbers
    card.setPhoneNumbers([...new Map(numbers.map((entry) => [entry.number, entry])).values()]);
    await roster.onLoaded();
    const user = roster.getByEmail(address);
    const isKnown = this.#cache.getContactsByEmail(address).length > 0;
    // `getContactsByEmail` doesn't look at folders, so a remembered address counts as known here,
    // though not for "Edit contact". The user can't chat with himself.
    card.setChatEnabled(isKnown && user !== undefined && user !== roster.getMe());
  }

  async #edit({ address, mailId }: CardAddress, target: HTMLElement): Promise<void> {
    const reference = findContactReference(address);
    if (!reference) return;
    const { MailContactEditor } = await import('./MailContactEditor.ts');
    // `reference` is fixed when the editor opens, so its `createCopy` still decides at the time of
    // saving whether the contact is updated or copied.
    const editor = this.own(
      new MailContactEditor((form, source, settings) => saveEdited(form, source, { ...reference, mailId }, settings)),
    );
    editor.showBy(target);
    editor.mask(tr('Loading contact…', 'contacts'));
    const contact = await loadCompleteContact(reference.cid);
    if (editor.destroyed) return;
    editor.unmask();
    // a photo for the copy is uploaded to the user's own mailbox
    if (contact) editor.setData(reference.createCopy ? { ...contact, folderId: undefined } : contact);
  }
}

async function addToWhitelist(address: string): Promise<void> {
  // Without the hook, or when it gives a falsy result, no notice appears.
  if (!(await contactHooks.addSpamRules?.(address))) return;
  statusNotifier.notify(tr('Email address %1 has been added to the spam whitelist', 'settings', { t_args: [address] }));
}

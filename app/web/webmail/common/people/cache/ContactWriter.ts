import * as api from '../../../api/api.ts';
import { isUncertain } from '../../../api/calls/attempt.ts';
import type { CallError } from '../../../api/calls/types.ts';
import { ErrorCodeInternalError, ErrorCodeNoSuchEntity } from '../../../api/catalogue/consts.ts';
import { getCurrentDate } from '../../../frame/start/clock.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { announce } from './announce.ts';
import type { ContactData } from './ContactData.ts';
import type { GlobalContactStore } from './GlobalContactStore.ts';
import { GroupRewriter } from './GroupRewriter.ts';
import { LostContacts } from './LostContacts.ts';

export interface WriteSettings {
  /** Added to the change notices of the write, so that its caller can recognise them. */
  data?: Record<string, unknown>;
  /** The caller shows the errors itself. */
  quiet?: boolean;
  /** True for an error that the caller deals with, and that therefore isn't shown. */
  handles?(error: CallError): boolean;
}

export interface ContactWrite {
  /** The server has accepted every input. */
  ok: boolean;
  /** At the index of each accepted input, the contact as the cache now holds it; nothing for a removed one. */
  contacts: readonly (ContactData | undefined)[];
  refused: ReadonlyMap<number, CallError>;
}

/** The id of a contact, and the fields to change. */
export type ContactPatch = api.Contact & { id: string };

type Answer = api.Attempt<{ result: api.CreateResult[] }>;

/** A new contact, and its index among those that the caller gave. */
interface Input {
  contact: api.Contact;
  index: number;
}

/** What a write has achieved for each input, by its index. */
interface Progress {
  contacts: Map<number, ContactData>;
  refused: Map<number, CallError>;
}

const NOTHING_DONE: ContactWrite = { ok: true, contacts: [], refused: new Map() };
/** For an input that is missing in the answer. */
const UNANSWERED: CallError = { code: ErrorCodeInternalError, message: 'Server error.' };

/**
 * All writes of contacts. The cache takes in only what the server has accepted, so a refusal leaves nothing to undo. The
 * promises never fail. After an answer that was lost, the server's change notice brings what has happened.
 */
export class ContactWriter {
  readonly #lost: LostContacts;
  readonly #groups: GroupRewriter;
  /** The last write of each contact: an older value must not overtake a newer one. */
  readonly #lastWrites = new Map<string, Promise<unknown>>();
  readonly #cache: GlobalContactStore;

  constructor(cache: GlobalContactStore) {
    this.#cache = cache;
    this.#lost = new LostContacts(cache);
    this.#groups = cache.own(new GroupRewriter(cache));
  }

  async create(contacts: readonly api.Contact[], settings: WriteSettings = {}): Promise<ContactWrite> {
    const progress: Progress = { contacts: new Map(), refused: new Map() };
    const inputs = contacts.map((contact, index) => ({ contact, index }));
    const fresh = inputs.filter(({ contact }) => !this.#lost.has(contact));
    const repeated = inputs.filter((input) => !fresh.includes(input));
    if (repeated.length > 0) {
      const errors = await this.#lost.look();
      for (const input of repeated) {
        const twin = errors[0] ? undefined : this.#lost.take(input.contact);
        if (errors[0]) progress.refused.set(input.index, errors[0]);
        else if (twin) await this.#complete(twin, input, progress);
        else fresh.push(input);
      }
    }
    if (fresh.length > 0) await this.#createNow(fresh, progress);
    await this.#readAgain(contacts, progress);
    announce({ created: [...progress.contacts.values()].map(({ id }) => id) }, settings);
    return finish(contacts.length, progress, settings);
  }

  /** Another `folderId` moves the contact, which then has a new id. */
  update(patches: readonly ContactPatch[], settings: WriteSettings = {}): Promise<ContactWrite> {
    const ids = patches.map(({ id }) => id);
    return this.#inTurn(ids, () => this.#set(patches, settings));
  }

  /** Writes the changes that `changesOf` finds due in the contacts as the server holds them after all earlier writes. */
  revise(
    ids: readonly string[],
    changesOf: (contact: ContactData) => api.Contact | undefined,
    settings: WriteSettings = {},
  ): Promise<ContactWrite> {
    return this.#inTurn(ids, async () => {
      const { contacts, errors } = await this.#cache.loadContacts(ids, { isLoadOnChanges: true, quiet: true });
      if (errors.some(isUncertain)) {
        const refused = new Map(errors.map((error, index) => [error.inputIndex ?? index, error]));
        return finish(ids.length, { contacts: new Map(), refused }, settings);
      }
      const patches = contacts.flatMap((contact) => {
        const changes = changesOf(contact);
        return changes ? { ...changes, id: contact.id } : [];
      });
      return patches.length > 0 ? this.#set(patches, settings) : NOTHING_DONE;
    });
  }

  move(ids: readonly string[], folderId: string, settings: WriteSettings = {}): Promise<ContactWrite> {
    const patches = ids.map((id) => ({ id, folderId }));
    const send = () => api.Contacts.move({ ids: [...ids], folder: folderId }, { quiet: true });
    return this.#inTurn(ids, () => this.#change(patches, settings, send));
  }

  /** A contact that no longer exists counts as removed. */
  remove(wanted: readonly string[], settings: WriteSettings = {}): Promise<ContactWrite> {
    return this.#inTurn(wanted, async () => {
      const ids = wanted.map((id) => this.#cache.moved.presentId(id)); // a move may have ended just before
      const answer = await api.attempt(api.Contacts.remove({ ids: [...ids] }, { quiet: true }));
      const refused = new Map([...answer.refused].filter(([, { code }]) => code !== ErrorCodeNoSuchEntity));
      const deleted = ids.filter((_, index) => !refused.has(index));
      const contacts = ids.map((id) => this.#cache.getContact(id) ?? { id });
      this.#cache.drop(deleted);
      announce({ deleted }, settings);
      void this.#leaveGroups(contacts, refused);
      return finish(ids.length, { contacts: new Map(), refused }, settings);
    });
  }

  /** Takes deleted contacts out of their groups. Where no answer came, the server says which of them are gone. */
  async #leaveGroups(contacts: readonly ContactData[], refused: ReadonlyMap<number, CallError>): Promise<void> {
    const unanswered = contacts.filter((_, index) => refused.has(index) && isUncertain(refused.get(index)));
    const { errors } = await this.#cache.loadContacts(unanswered, { isLoadOnChanges: true, quiet: true });
    const gone = errors.flatMap(({ code, inputIndex = -1 }) =>
      code === ErrorCodeNoSuchEntity ? unanswered[inputIndex] : [],
    );
    const leaving = contacts.filter((contact, index) => !refused.has(index) || gone.includes(contact));
    for (const previous of leaving) this.#groups.follow({ previous });
    this.#groups.flush();
  }

  async #createNow(inputs: readonly Input[], progress: Progress): Promise<void> {
    const contacts = inputs.map(({ contact }) => contact);
    const others = contacts.map((contact) => this.#lost.lookalikes(contact));
    const answer = await api.attempt(api.Contacts.create({ contacts }, { quiet: true }));
    const results = resultsOf(answer);
    const createDate = formatDate(getCurrentDate(), 'Ymd\\THisO');
    const created: ContactData[] = [];
    const lost: Input[] = [];
    for (const [place, { contact, index }] of inputs.entries()) {
      const { id, watermark } = results.get(place) ?? {};
      if (id) {
        const saved: ContactData = { type: 'ctContact', ...contact, id, watermark, createDate };
        created.push(saved);
        progress.contacts.set(index, saved);
        continue;
      }
      const error = answer.refused.get(place) ?? UNANSWERED;
      progress.refused.set(index, error);
      if (!isUncertain(error) || answer.aborted) continue;
      this.#lost.note(contact, others[place]);
      lost.push({ contact, index });
    }
    this.#cache.keep(created);
    if (lost.length === 0 || (await this.#lost.look()).length > 0) return;
    for (const { contact, index } of lost) {
      // one that isn't there stays noted: the request may still arrive
      const twin = this.#lost.find(contact) && this.#lost.take(contact);
      if (!twin) continue;
      progress.refused.delete(index);
      progress.contacts.set(index, twin);
    }
  }

  /** The first try has reached the server after all; what the user has added since is saved into that contact. */
  async #complete(twin: ContactData, input: Input, progress: Progress) {
    const { contacts, refused } = await this.update([{ ...input.contact, id: twin.id }], { quiet: true });
    if (contacts[0]) progress.contacts.set(input.index, contacts[0]);
    else progress.refused.set(input.index, refused.get(0) ?? UNANSWERED);
  }

  #set(patches: readonly ContactPatch[], settings: WriteSettings): Promise<ContactWrite> {
    return this.#change(patches, settings, () => api.Contacts.set({ contacts: [...patches] }, { quiet: true }));
  }

  async #change(
    patches: readonly ContactPatch[],
    settings: WriteSettings,
    send: () => Promise<{ result: { result: api.CreateResult[] } }>,
  ): Promise<ContactWrite> {
    const answer = await api.attempt(send());
    const results = resultsOf(answer);
    const progress: Progress = { contacts: new Map(), refused: new Map() };
    const merged: ContactData[] = [];
    const toRead = new Set<number>();
    const changes = { created: [] as string[], modified: [] as string[], deleted: [] as string[] };
    for (const [index, patch] of patches.entries()) {
      const result = results.get(index);
      if (!result) {
        progress.refused.set(index, answer.refused.get(index) ?? UNANSWERED);
        continue;
      }
      const id = result.id || patch.id;
      const held = this.#cache.getContact(patch.id);
      const { watermark = 0 } = result;
      // a later change from elsewhere may have been read before this answer
      const isOvertaken = held && id === held.id && watermark > 0 && (held.watermark ?? 0) > watermark;
      const contact = isOvertaken ? held : { ...held, ...patch, id, watermark };
      progress.contacts.set(index, contact);
      if (held) merged.push(contact);
      // the address of a photo may name the contact by its former id
      if (!held || (id !== held.id && held.photo?.url)) toRead.add(index);
      changes[id === patch.id ? 'modified' : 'created'].push(id);
      if (id === patch.id) continue;
      changes.deleted.push(patch.id);
      this.#cache.moved.note({ type: 'chtMoved', itemId: id, origId: patch.id });
      if (held) this.#cache.fire('contactchange', held, contact);
    }
    this.#cache.drop(changes.deleted);
    this.#cache.keep(merged);
    await this.#readAgain(patches, progress, toRead);
    announce(changes, settings);
    this.#groups.flush();
    return finish(patches.length, progress, settings);
  }

  /** The server gives a photo its lasting address, and finds out whether a certificate is valid. */
  async #readAgain(sent: readonly api.Contact[], { contacts }: Progress, also = new Set<number>()): Promise<void> {
    const isWanted = (index: number) => also.has(index) || sent[index]?.photo || sent[index]?.certSourceId;
    const wanted = [...contacts].filter(([index]) => isWanted(index));
    if (wanted.length === 0) return;
    const ids = wanted.map(([, { id }]) => id);
    await this.#cache.loadContacts(ids, { fromServerCache: false, isLoadOnChanges: true, quiet: true });
    for (const [index, contact] of wanted) contacts.set(index, this.#cache.getContact(contact.id) ?? contact);
  }

  async #inTurn(ids: readonly string[], write: () => Promise<ContactWrite>): Promise<ContactWrite> {
    if (ids.length === 0) return NOTHING_DONE;
    const earlier = ids.flatMap((id) => this.#lastWrites.get(id) ?? []);
    const own = earlier.length > 0 ? Promise.allSettled(earlier).then(write) : write();
    for (const id of ids) this.#lastWrites.set(id, own);
    try {
      return await own;
    } finally {
      for (const id of ids) if (this.#lastWrites.get(id) === own) this.#lastWrites.delete(id);
    }
  }
}

function resultsOf({ result }: Answer): Map<number | undefined, api.CreateResult> {
  return new Map(result?.result?.map((entry) => [entry.inputIndex, entry]));
}

function finish(count: number, { contacts, refused }: Progress, { quiet, handles }: WriteSettings): ContactWrite {
  if (!quiet) showErrors([...refused.values()].filter((error) => !handles?.(error)));
  return {
    ok: refused.size === 0,
    contacts: Array.from({ length: count }, (_, index) => contacts.get(index)),
    refused,
  };
}

/** The error of a whole call applies to each of its inputs, but is shown once. An aborted call has none to show. */
export function showErrors(errors: readonly CallError[]): void {
  const shown = [...new Set(errors)].filter(({ code }) => code !== undefined);
  if (shown[0]) api.hooks.serverErrors(shown.length === 1 ? shown[0] : shown);
}

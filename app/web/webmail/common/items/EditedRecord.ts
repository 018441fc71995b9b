// How an editor saves what may be changed elsewhere, too. Notes, tasks, contacts, groups and events all do it this way:
//
// 1. Of each field, the editor knows the server's value that its form took over last: when it was filled, when newer
//    values came into it, or when a save was accepted. What was merely sent doesn't count until the server holds it.
// 2. To save is to read the record, to compare, and to write. With the known `watermark` nothing has changed.
// 3. Of a long text, both sides' changes are merged line by line. The user is asked where both have changed the same line,
//    or a value that can't be merged, to something else.
// 4. After the answer the record is read once more, until nothing has come since the question. What is merged goes into
//    the form, so the decision holds until a save is accepted.
// 5. Lists are never asked about. What the user has added, changed and taken out is done to the server's present list.
// 6. A record that is gone comes back only if the user says so.
//
// The server has no conditional write. Of two saves between whose reading and writing the other one falls, the later wins.

import { isSameDeep, type Plain } from '../../frame/data/mapping.ts';
import { mergeLists } from './mergeLists.ts';

export type ConflictAnswer = 'both' | 'own' | 'edit';

/** What others have made of something that the user has changed, too. */
export interface Difference {
  /** Of the field. */
  label: string;
  /** In the user's words. Of long texts only the lines in question. */
  theirs: string;
  /** What others have deleted. */
  deleted: string;
}

export interface Conflict {
  differences: readonly Difference[];
  /** Every value in question has room for both versions. */
  canKeepBoth: boolean;
}

export interface EditQuestions {
  askAboutConflict(conflict: Conflict): Promise<ConflictAnswer>;
  /** True when the values of a record that is gone are to be saved as a new one. */
  askToSaveAsNew(missing: Missing): Promise<boolean>;
}

/** One value of a form, as it is merged and named in a question. */
export interface EditedField<V extends object> {
  /** The record's fields that are this one value: start, end and "All day" are one. Who touches one has touched them all. */
  names: readonly (keyof V & string)[];
  /** As the form labels it. */
  label: string;
  /**
   * How both versions become one: `lines` merges line by line, `html` block by block; a text stands between both versions
   * of a single line. Without it (a date, a colour, a room) only one of the versions can stay.
   */
  merge?: 'lines' | 'html' | { between: string };
  /** The value in the user's words; texts speak for themselves. */
  inWords?(values: Partial<V>): string;
}

/** The values of the form by the names of the record's fields. */
export interface EditedForm<V extends object> {
  /** What can be in a question. Lists are never asked about, and need no entry. */
  readonly editedFields: readonly EditedField<V>[];
  /** May leave out what hasn't been changed. */
  getData(): V;
  /** Puts merged texts into their fields, as unsaved changes. False when they can't be saved so, of which the user is told. */
  showTexts(texts: Partial<V>): boolean;
}

/** Stands for the server's values of a record that can't be found. */
export class Missing {
  /** False when the record may live on without a trace. */
  readonly isDeleted: boolean;
  /** "Save as New" would invite guests again. */
  readonly invitesGuests: boolean;
  /** The names of files that have gone with it, though the form still shows them. */
  readonly lostFiles: readonly string[];

  constructor({ isDeleted = true, invitesGuests = false, lostFiles = [] as readonly string[] } = {}) {
    this.isDeleted = isDeleted;
    this.invitesGuests = invitesGuests;
    this.lostFiles = lostFiles;
  }
}

/** A value that both sides have changed. */
interface Merged {
  names: readonly string[];
  /** Of a text: with the user's version of what is in question, and with both versions. */
  own?: string;
  both?: string;
  /** Missing: there is nothing to decide. */
  difference?: Difference;
}

/** A record in an editor, from opening to closing, with all attempts to save it. */
export class EditedRecord<V extends object> {
  /** The server's values that the form took over last. */
  readonly #known: Plain = {};
  /** How the form has shown them. */
  readonly #shown: Plain = {};
  /** What the form has held since, each time that it was sent: the server may have taken that, too. */
  readonly #sent = new Map<string, unknown[]>();
  /** What the form has held when the user went on editing after a question. */
  #asked: Plain = {};
  readonly #form: Pick<EditedForm<V>, 'editedFields'>;
  readonly #questions: EditQuestions;

  constructor(form: Pick<EditedForm<V>, 'editedFields'>, questions: EditQuestions) {
    this.#form = form;
    this.#questions = questions;
  }

  /**
   * The form has taken the server's values over, but for the fields that the user had changed. `shown`: with changes that
   * are still on their way to the server. `typed`: what the form held before.
   */
  follow(server: object, shown: object, typed: object = {}): void {
    const values = new Map(Object.entries(server));
    const own = Object.entries(typed).filter(([name, value]) => !Array.isArray(value) && !this.#isShown(name, value));
    const touched = new Set(own.flatMap(([name]) => this.#namesWith(name)));
    for (const [name, value] of Object.entries({ ...server, ...shown })) {
      if (touched.has(name)) continue;
      this.#take(name, values.get(name), value);
    }
    if (touched.size > 0) this.#known.watermark = undefined; // it would stand for the touched fields, too
  }

  /**
   * Gives what is to be written: changes, or `new` for a record that is gone and wanted back. Nothing when the user goes
   * on editing, and at once after an abort; nothing is asked or changed then. `read` gives what the server holds now.
   */
  settle(
    form: EditedForm<V>,
    read: () => Promise<object | Missing>,
    signal = new AbortController().signal,
  ): Promise<Partial<V> | 'new' | undefined> {
    const aborted = new Promise<undefined>((resolve) => signal.addEventListener('abort', () => resolve(undefined)));
    return Promise.race([aborted, this.#settle(form, read, signal)]);
  }

  async #settle(form: EditedForm<V>, read: () => Promise<object | Missing>, signal: AbortSignal) {
    let server = await read();
    while (!signal.aborted) {
      if (server instanceof Missing) {
        if (!(await this.#questions.askToSaveAsNew(server))) return undefined;
        server = await read(); // the notice of a move may have come meanwhile
        if (server instanceof Missing) return 'new';
        continue;
      }
      const [current, typed] = [server, form.getData()].map((values) => Object.fromEntries(Object.entries(values)));
      const { changes, merged } = await this.#compare(form.editedFields, typed, current);
      if (signal.aborted) return undefined;
      if (merged.length === 0) {
        for (const [name, value] of Object.entries(typed)) this.#sentOf(name).push(value);
        return changes as Partial<V>; // values of the form, by their names
      }
      const differences = merged.flatMap(({ difference }) => difference ?? []);
      const isAsked = differences.length > 0;
      const answer = isAsked ? await this.#ask(differences, merged) : 'own';
      if (signal.aborted) return undefined;
      this.#asked = answer === 'edit' ? typed : {};
      if (answer === 'edit') return undefined;
      // merged, or seen by the user: what the form holds from now on is meant to replace them
      for (const name of merged.flatMap(({ names }) => names)) this.#take(name, current[name]);
      const texts = merged.flatMap(({ names: [name], own, both }) => {
        const text = answer === 'both' ? both : own;
        return text === undefined || text === typed[name] ? [] : [[name, text]];
      });
      if (texts.length > 0 && !form.showTexts(Object.fromEntries(texts))) return undefined;
      if (isAsked) server = await read();
    }
    return undefined;
  }

  #ask(differences: readonly Difference[], merged: readonly Merged[]): Promise<ConflictAnswer> {
    const hasRoom = merged.every(({ difference, both }) => !difference || both !== undefined);
    return this.#questions.askAboutConflict({
      differences,
      canKeepBoth: hasRoom && differences.some(({ theirs }) => theirs),
    });
  }

  async #compare(fields: readonly EditedField<V>[], typed: Plain, current: Plain) {
    const known = this.#known;
    const isUnchanged = Boolean(current.watermark) && current.watermark === known.watermark; // 0: the server has none
    const server = isUnchanged ? known : current;
    const changes: Plain = {};
    for (const [name, own] of Object.entries(typed)) {
      const theirs = server[name];
      const sent = this.#sentOf(name);
      if (Array.isArray(own)) {
        if (!sent.every((list) => isSameDeep(list, own))) changes[name] = mergeLists(sent, own, theirs);
        continue;
      }
      // the answer was lost, but not the save
      if (isSameDeep(theirs ?? '', sent.at(-1) ?? '')) this.#take(name, sent.at(-1));
      else if (sent.length > 1 && (await this.#holdsSent(fields, name, theirs))) this.#take(name, sent.at(-1));
      if (!this.#isShown(name, own)) changes[name] = own;
    }
    const merged: Merged[] = [];
    for (const field of fields) {
      const { names } = field;
      if (!names.some((name) => name in changes)) continue;
      for (const name of names) changes[name] = name in typed ? typed[name] : this.#shown[name];
      // an empty text may be left out
      const isNewTo = (values: Plain) => names.some((name) => !isSameDeep(server[name] ?? '', values[name] ?? ''));
      if (isNewTo(known) && isNewTo(changes)) merged.push(await this.#merge(field, changes, server));
    }
    return { changes, merged };
  }

  async #merge({ names, label, merge, inWords }: EditedField<V>, typed: Plain, server: Plain): Promise<Merged> {
    const [name] = names;
    const [before, own, theirs] = [this.#known, typed, server].map((values) => String(values[name] ?? ''));
    if (merge === 'lines' || merge === 'html') {
      const { clashes, ...texts } = await mergeTexts(merge, before, own, theirs);
      const border = merge === 'lines' ? /\n/ : BETWEEN_WORDS;
      // a blank line is nothing to ask about
      const open = clashes.filter(
        ({ before, theirs }) => (theirs?.trim() || before.trim()) && !this.#isTakenIn(name, own, theirs, border),
      );
      const theirLines = open.flatMap((clash) => (clash.theirs?.trim() ? clash.theirs : []));
      const deleted = open.flatMap((clash) => (clash.theirs?.trim() ? [] : clash.before));
      const difference = { label, theirs: theirLines.join('\n'), deleted: deleted.join('\n') };
      return { names, ...texts, difference: open.length > 0 ? difference : undefined };
    }
    const [now, then] = inWords
      ? [server, this.#known].map((values) => inWords(values as Partial<V>))
      : [theirs, before];
    const difference = { label, theirs: now, deleted: now ? '' : then };
    if (!merge) return { names, difference };
    if (this.#isTakenIn(name, own, theirs)) return { names, own };
    return { names, own, both: [own, theirs].filter(Boolean).join(merge.between), difference };
  }

  /** Whether a text holds what was sent last, though others have changed it since. */
  async #holdsSent(fields: readonly EditedField<V>[], name: string, theirs: unknown): Promise<boolean> {
    const merge = fields.find(({ names }) => names.some((one) => one === name))?.merge;
    if (merge !== 'lines' && merge !== 'html') return false;
    return (await mergeTexts(merge, this.#known[name], this.#sentOf(name).at(-1), theirs)).isHeld;
  }

  /** After a question, the user has typed the others' text in by hand. */
  #isTakenIn(name: string, own: string, theirs = '', border = BETWEEN_WORDS): boolean {
    const asked = this.#asked[name];
    return typeof asked === 'string' && !holds(asked, theirs, border) && holds(own, theirs, border);
  }

  #namesWith(name: string): readonly string[] {
    return this.#form.editedFields.find(({ names }) => names.some((one) => one === name))?.names ?? [name];
  }

  #take(name: string, value: unknown, shown = value): void {
    this.#known[name] = value;
    this.#shown[name] = shown;
    this.#sent.set(name, [shown]);
  }

  #sentOf(name: string): unknown[] {
    const sent = this.#sent.get(name) ?? [undefined];
    this.#sent.set(name, sent);
    return sent;
  }

  #isShown(name: string, value: unknown): boolean {
    return isSameDeep(value, this.#shown[name]);
  }
}

const BETWEEN_WORDS = /[^\p{L}\p{N}]+/u;

/** Only in whole lines or words: "15" doesn't hold "5". */
function holds(text: string, other: string, border: RegExp): boolean {
  const [all, part] = [text, other].map((one) => {
    const pieces = one.split(border).map((piece) => piece.trim());
    return `\n${pieces.filter(Boolean).join('\n')}\n`;
  });
  return part.trim() !== '' && all.includes(part);
}

async function mergeTexts(kind: 'lines' | 'html', ...versions: [before: unknown, own: unknown, theirs: unknown]) {
  const { mergeHtml, mergeLines } = await import('./mergeHtml.ts');
  const [before, own, theirs] = versions.map((text) => String(text ?? ''));
  return (kind === 'html' ? mergeHtml : mergeLines)(before, own, theirs);
}

// How an editor saves what may be changed elsewhere, too. Notes, tasks, contacts, groups and events all do it this way:
//
// 1. Of each field, the editor knows the server's value that its form took over last: when it was filled, when newer
//    values came into it, or when a save was accepted. What was merely sent doesn't count until the server holds it.
// 2. To save is to read the record, to compare, and to write. With the known `watermark` nothing has changed. A field that
//    both sides have changed to different values is asked about, whoever has changed it.
// 3. After the answer the record is read once more, until nothing has come since the question. What the user keeps of both
//    versions goes into the form, so the decision holds until a save is accepted.
// 4. Lists are never asked about. What the user has added, changed and taken out is done to the server's present list.
// 5. A record that is gone comes back only if the user says so.

import { startOfDay } from '../../../ui/dates/days.ts';
import { isRecord } from '../../api/calls/CallResponse.ts';
import { changeList } from '../../frame/data/changeList.ts';
import { isSameDeep, type Plain } from '../../frame/data/mapping.ts';
import { formatDate } from '../../locale/formatDate.ts';

export type ConflictAnswer = 'both' | 'own' | 'edit';

/** What the server has got in fields that the user has changed, too. */
export interface Theirs {
  /** To be shown: of long texts only the part that has changed. */
  texts: readonly string[];
  /** Texts have room for both versions, a date or a colour has not. */
  canKeepBoth: boolean;
}

export interface EditQuestions {
  askAboutConflict(theirs: Theirs): Promise<ConflictAnswer>;
  /** True when the values of a record that is gone are to be saved as a new one. */
  askToSaveAsNew(): Promise<boolean>;
}

/** The values of the form by the names of the record's fields. */
export interface EditedForm<V extends object> {
  /** May leave out what hasn't been changed. */
  getData(): V;
  /** Puts texts into their fields, as unsaved changes. False when they can't be saved so, of which the user is told. */
  showTexts(texts: Readonly<Record<string, string>>): boolean;
}

/** What stands between two versions of a text that are both kept. */
const SEPARATORS = new Map([
  ['text', '\n\n'],
  ['description', '\n\n'],
  ['comment', '\n\n'],
  ['descriptionHtml', '<br><br>'],
  ['summary', ' / '],
  ['location', ' / '],
]);

/** The values of these are names of the interface, which say nothing to the user. */
const CODED = ['color', 'label', 'freeBusy', 'folderId'];

/** A record in an editor, from opening to closing, with all attempts to save it. */
export class EditedRecord<V extends object> {
  /** The server's values that the form took over last. */
  readonly #known: Plain = {};
  /** How the form has shown them. */
  readonly #shown: Plain = {};
  /** What the form has held when it was sent. */
  readonly #sent: Plain = {};
  readonly #questions: EditQuestions;

  constructor(questions: EditQuestions) {
    this.#questions = questions;
  }

  /**
   * The form has taken the server's values over, but for the fields that the user had changed. `shown`: with changes that
   * are still on their way to the server. `typed`: what the form held before.
   */
  follow(server: object, shown: object, typed: object = {}): void {
    const values = new Map(Object.entries(server));
    const own = Object.entries(typed).filter(([name, value]) => !Array.isArray(value) && !this.#isShown(name, value));
    const touched = new Set(own.map(([name]) => name));
    for (const [name, value] of Object.entries({ ...server, ...shown })) {
      if (touched.has(name)) continue;
      this.#known[name] = values.get(name);
      this.#shown[name] = this.#sent[name] = value;
    }
    if (touched.size > 0) this.#known.watermark = undefined; // it would stand for the touched fields, too
  }

  /**
   * Gives what is to be written: changes, or `new` for a record that is gone and wanted back. Nothing when the user goes
   * on editing. `read` gives what the server holds now, and nothing if it has no such record.
   */
  async settle(form: EditedForm<V>, read: () => Promise<object | undefined>): Promise<Partial<V> | 'new' | undefined> {
    for (;;) {
      const server = await read();
      if (!server) return (await this.#questions.askToSaveAsNew()) ? 'new' : undefined;
      const [current, typed] = [server, form.getData()].map((values) => Object.fromEntries(Object.entries(values)));
      const { changes, conflicts } = this.#compare(typed, current);
      if (conflicts.length === 0) {
        Object.assign(this.#sent, typed);
        return changes as Partial<V>; // values of the form, by their names
      }
      const joined = conflicts.filter((name) => SEPARATORS.has(name));
      const texts = [...new Set(conflicts.map((name) => this.#newsIn(name, typed, current)))].filter(Boolean);
      const answer = await this.#questions.askAboutConflict({ texts, canKeepBoth: joined.length > 0 });
      if (answer === 'edit') return undefined;
      const both = joined.map((name) => {
        const theirs = name === 'descriptionHtml' ? current[name] : this.#addedTo(name, typed, current);
        return [name, [typed[name], theirs].filter(Boolean).join(SEPARATORS.get(name))];
      });
      // the user has seen them, so what the form holds from now on is meant to replace them
      for (const name of conflicts) this.#known[name] = this.#shown[name] = current[name];
      if (answer === 'both' && !form.showTexts(Object.fromEntries(both))) return undefined;
    }
  }

  #compare(typed: Plain, current: Plain): { changes: Plain; conflicts: string[] } {
    const known = this.#known;
    const isUnchanged = current.watermark !== undefined && current.watermark === known.watermark;
    const changes: Plain = {};
    const conflicts: string[] = [];
    for (const [name, own] of Object.entries(typed)) {
      const theirs = isUnchanged ? known[name] : current[name];
      // the answer was lost, but not the save
      if (isSameDeep(theirs, this.#sent[name])) known[name] = this.#shown[name] = theirs;
      if (this.#isShown(name, own)) continue;
      changes[name] = Array.isArray(own) ? changeList(listOf(this.#shown[name]), own, listOf(theirs), keyOf) : own;
      const isNews = !isSameDeep(theirs, known[name]) && !isSameDeep(theirs, own);
      if (isNews && !Array.isArray(own)) conflicts.push(name);
    }
    return { changes, conflicts };
  }

  #isShown(name: string, value: unknown): boolean {
    return isSameDeep(value, this.#shown[name]);
  }

  /** What has changed in a field, in words: all of a text that has only lost some. */
  #newsIn(field: string, typed: Plain, current: Plain): string {
    const name = field === 'descriptionHtml' ? 'description' : field;
    const value = current[name];
    if (value instanceof Date)
      return formatDate(value, Number(startOfDay(value)) === Number(value) ? 'date' : 'dateAndTime');
    if (typeof value !== 'string' || CODED.includes(name)) return '';
    return this.#addedTo(name, typed, current) || value.trim();
  }

  /** The lines that others have added to a text, and the user hasn't. */
  #addedTo(name: string, typed: Plain, current: Plain): string {
    const linesOf = (values: Plain) => String(values[name] ?? '').split(/\r?\n/);
    const [before, own, theirs] = [this.#known, typed, current].map(linesOf);
    return without(without(theirs, before), without(own, before)).join('\n').trim();
  }
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** People, numbers and files stay the same ones, whatever else of them has changed. */
function keyOf(entry: unknown): string {
  const key = isRecord(entry) && (entry.id || entry.refId || entry.emailAddress || entry.address || entry.number);
  return key ? String(key).toLowerCase() : JSON.stringify(entry);
}

/** Each of the others takes away one line. */
function without(lines: readonly string[], others: readonly string[]): string[] {
  const left = [...others];
  return lines.filter((line) => {
    const place = left.indexOf(line);
    if (place >= 0) left.splice(place, 1);
    return place < 0;
  });
}

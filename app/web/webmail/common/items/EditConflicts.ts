import { startOfDay } from '../../../ui/dates/days.ts';
import { isRecord } from '../../api/calls/CallResponse.ts';
import { isSameDeep, type Plain } from '../../frame/data/mapping.ts';
import { isAsWritten, isOwnWrite } from '../../frame/data/ownWrites.ts';
import { formatDate } from '../../locale/formatDate.ts';

export type ConflictAnswer = 'both' | 'own' | 'edit';

/** What others have written into fields that the user has changed, too. */
export interface Theirs {
  /** To be shown. */
  texts: readonly string[];
  /** Texts and lists have room for both versions, a date or a colour has not. */
  canKeepBoth: boolean;
}

export interface EditQuestions {
  askAboutConflict(theirs: Theirs): Promise<ConflictAnswer>;
  /** Others have deleted the record. True when its values are to be saved as a new one. */
  askToSaveAsNew(): Promise<boolean>;
}

/** The fields that hold a free text: those with several lines, and those with one. */
const LONG_TEXTS = new Set(['text', 'description', 'comment']);
const SHORT_TEXTS = new Set([
  'summary',
  'location',
  'commonName',
  'firstName',
  'middleName',
  'surName',
  'nickName',
  'companyName',
  'departmentName',
  'profession',
  'managerName',
  'assistantName',
]);

/**
 * Sees to it that one use of an editor overwrites nothing unasked that others have written since it opened. Fields that
 * only one side has changed go together by themselves.
 */
export class EditConflicts {
  readonly #id: string;
  readonly #questions: Pick<EditQuestions, 'askAboutConflict'>;
  /** What the server held when the editor opened, and of the fields about which the user has decided, what it held then. */
  readonly #known: Plain;
  /** Where the user has kept both versions, the editor still shows his own. */
  readonly #joined = new Map<string, { own: unknown; both: unknown }>();

  constructor(id: string, opened: Plain, questions: Pick<EditQuestions, 'askAboutConflict'>) {
    this.#id = id;
    this.#known = { ...opened };
    this.#questions = questions;
  }

  /** Gives what is to be written, or nothing when the user goes on editing. `current`: what the server holds now. */
  async settle<V extends object>(changes: V, current: Plain): Promise<V | undefined> {
    const wanted = Object.entries(changes).map(([name, own]) => {
      const joined = this.#joined.get(name);
      return [name, joined && isSameDeep(joined.own, own) ? joined.both : own] as const;
    });
    const conflicts = wanted.filter(([name, own]) => {
      const theirs = current[name];
      const isNews = !isSameDeep(theirs, this.#known[name]) && !isAsWritten(theirs, own);
      return isNews && !isOwnWrite(this.#id, name, theirs);
    });
    const result = { ...changes, ...Object.fromEntries(wanted) };
    if (conflicts.length === 0) return result;
    const answer = await this.#questions.askAboutConflict({
      texts: conflicts.map(([name]) => shownText(name, current)).filter(Boolean),
      canKeepBoth: conflicts.some(([name, own]) => separatorOf(name) !== undefined || Array.isArray(own)),
    });
    if (answer === 'edit') return undefined;
    const typed = new Map(Object.entries(changes));
    for (const [name, own] of conflicts) {
      const both = join(name, own, current[name], this.#known[name]);
      if (answer === 'both') this.#joined.set(name, { own: typed.get(name), both });
      this.#known[name] = current[name];
    }
    return this.settle(changes, current);
  }
}

/** What stands between two texts that are both kept. */
function separatorOf(name: string): string | undefined {
  if (LONG_TEXTS.has(name)) return '\n\n';
  if (name === 'descriptionHtml') return '<br><br>';
  return SHORT_TEXTS.has(name) ? ' / ' : undefined;
}

/** Texts, dates, and the addresses and numbers of a list. Other values have names that say little to the user. */
function shownText(name: string, current: Plain): string {
  const value = current[name === 'descriptionHtml' ? 'description' : name];
  if (value instanceof Date)
    return formatDate(value, Number(startOfDay(value)) === Number(value) ? 'date' : 'dateAndTime');
  if (!Array.isArray(value)) return separatorOf(name) === undefined ? '' : String(value ?? '');
  const entries = value.map((entry) => isRecord(entry) && (entry.address || entry.emailAddress || entry.number));
  return entries.filter(Boolean).join(', ');
}

/** Two values in one. Of a list that is what the user has made of it, and what others have added; a date has room for one. */
function join(name: string, own: unknown, theirs: unknown, known: unknown): unknown {
  const separator = separatorOf(name);
  if (separator !== undefined) return [own, theirs].filter(Boolean).join(separator);
  if (!Array.isArray(own) || !Array.isArray(theirs)) return own;
  const before: unknown[] = [...own, ...(Array.isArray(known) ? known : [])];
  return [...own, ...theirs.filter((entry) => !before.some((one) => isSameEntry(one, entry)))];
}

/** People are known by their address, whatever else has changed. */
function isSameEntry(one: unknown, other: unknown): boolean {
  const [address, otherAddress] = [one, other].map((entry) => isRecord(entry) && (entry.address || entry.emailAddress));
  return address ? address === otherAddress : isSameDeep(one, other);
}

import { isSameDeep, type Plain } from '../../frame/data/mapping.ts';
import { isOwnWrite } from '../../frame/data/ownWrites.ts';

export type ConflictAnswer = 'both' | 'own' | 'edit';

export interface EditQuestions {
  /** What is to become of these values, which others have written into fields that the user has changed, too? */
  askAboutConflict(theirs: Plain): Promise<ConflictAnswer>;
  /** Others have deleted the record. True when its values are to be saved as a new one. */
  askToSaveAsNew(): Promise<boolean>;
}

/** What stands between two texts that are both kept, in fields with several lines. */
const SEPARATORS: Readonly<Record<string, string | undefined>> = {
  text: '\n\n',
  description: '\n\n',
  comment: '\n\n',
  descriptionHtml: '<br><br>',
};

/**
 * Sees to it that one use of an editor overwrites nothing unasked that others have written since it opened. Fields that
 * only one side has changed go together by themselves.
 */
export class EditConflicts {
  readonly #id: string;
  readonly #questions: EditQuestions;
  /** What the server held when the editor opened, and of the fields about which the user has decided, what it held then. */
  readonly #known: Plain;
  /** Where the user has kept both versions, the editor still shows his own. */
  readonly #joined = new Map<string, { own: unknown; both: unknown }>();

  constructor(id: string, opened: Plain, questions: EditQuestions) {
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
      const isNews = !isSameDeep(theirs, this.#known[name]) && !isSameDeep(theirs, own);
      return isNews && !isOwnWrite(this.#id, name, theirs);
    });
    const result = { ...changes, ...Object.fromEntries(wanted) };
    if (conflicts.length === 0) return result;
    const theirs = Object.fromEntries(conflicts.map(([name]) => [name, current[name]]));
    const answer = await this.#questions.askAboutConflict(theirs);
    if (answer === 'edit') return undefined;
    if (answer === 'both') {
      for (const [name, own] of conflicts) {
        this.#joined.set(name, { own, both: join(name, own, theirs[name], this.#known[name]) });
      }
    }
    Object.assign(this.#known, theirs);
    return this.settle(changes, current);
  }
}

/** Two values in one. Of a list that is what the user has made of it, and what others have added; a date has room for one. */
function join(name: string, own: unknown, theirs: unknown, known: unknown): unknown {
  if (typeof own === 'string' && typeof theirs === 'string') {
    return [own, theirs].filter((text) => text.trim()).join(SEPARATORS[name] ?? ' / ');
  }
  if (!Array.isArray(own) || !Array.isArray(theirs)) return own;
  const before: unknown[] = [...own, ...(Array.isArray(known) ? known : [])];
  return [...own, ...theirs.filter((entry) => !before.some((one) => isSameDeep(one, entry)))];
}

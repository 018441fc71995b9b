import { Source, type SourceEvents } from '../../../ui/Source.ts';
import * as api from '../../api/api.ts';
import { attempt } from '../../api/calls/attempt.ts';
import { tr } from '../../locale/translate.ts';
import { inTurns } from './inTurns.ts';
import { isSameList, isSameRule, type KeyedRule, newRuleKey, withKeys } from './rules.ts';

export interface FilterSaveHelperEvents extends SourceEvents {
  /** `rules` may have changed. */
  change: [];
}

/**
 * `found`: the answer was lost, and the user has seen that error, but the server has what was sent. `failed`: the user
 * has seen the error, of this write or of one before it.
 */
export type WriteResult = 'saved' | 'found' | 'failed';

/** Makes the wanted list of the newest one; nothing if its rule has gone. Applied twice, it does no more than once. */
type Change = (rules: readonly KeyedRule[]) => readonly KeyedRule[] | undefined;

/**
 * Reads and writes the user's filter rules, one request at a time. Callers name rules by key; each write is built when
 * it leaves, from the newest list, ids and data stamp. After a failure the waiting writes are dropped and the list is
 * read anew. Nothing is sent twice.
 */
export class FilterSaveHelper extends Source {
  declare readonly events: FilterSaveHelperEvents;

  readonly #inTurn = inTurns();
  /** Writes that run or wait, with their optimistic updates. */
  readonly #writes = new Set<{ preview?: Change }>();
  #stored: readonly KeyedRule[] = [];
  /** The list of a write without an answer, until a read has shown what became of it. */
  #unanswered: readonly KeyedRule[] | undefined;
  #dataStamp: unknown;
  #firstFilterId: string | undefined;
  /** False: the list is read before the next request. */
  #isCurrent = false;

  /** The last accepted list, with the marks, removals and moves that are on their way. */
  get rules(): readonly KeyedRule[] {
    return [...this.#writes].reduce((rules, { preview }) => preview?.(rules) ?? rules, this.#stored);
  }

  get isWriting(): boolean {
    return this.#writes.size > 0;
  }

  loadFilters(): Promise<boolean> {
    return this.#request(() => this.#read());
  }

  /** Nothing if the read has failed or the rule has gone. */
  loadScript(key: string): Promise<string | undefined> {
    return this.#request(async () => ((await this.#catchUp()) ? this.#readScript(key) : undefined));
  }

  setEnabled(key: string, isEnabled: boolean): Promise<WriteResult> {
    return this.#writeAtOnce((rules) => updated(rules, key, { isEnabled }));
  }

  remove(key: string): Promise<WriteResult> {
    return this.#writeAtOnce((rules) => (has(rules, key) ? without(rules, key) : undefined));
  }

  move(key: string, position: 'before' | 'after', otherKey: string): Promise<WriteResult> {
    return this.#writeAtOnce((rules) => {
      const moved = rules.find((one) => one.key === key);
      const others = without(rules, key);
      const at = others.findIndex((one) => one.key === otherKey);
      return moved && at >= 0 ? others.toSpliced(position === 'after' ? at + 1 : at, 0, moved) : undefined;
    });
  }

  /** Changes fields of a rule. If the list has none with this key, `newRule` with these fields is put first. */
  saveSimpleFilter(key: string, fields: api.FilterRule, newRule?: api.FilterRule): Promise<WriteResult> {
    const named = withName(fields);
    const added = newRule && { key, rule: { ...newRule, ...named, id: '' } };
    return this.#write(() => this.#sendList((rules) => updated(rules, key, named) ?? (added && [added, ...rules])));
  }

  /** Reads the list and puts a rule first, unless an earlier try has left it there. */
  addFirst(rule: api.FilterRule): Promise<WriteResult> {
    return this.#write(
      async () => {
        const [first] = this.#stored;
        if (first && isSameRule(first.rule, rule)) return 'saved';
        return this.#sendList((rules) => [{ key: newRuleKey(), rule }, ...rules]);
      },
      undefined,
      true,
    );
  }

  /** Without a script, the stored one is read and sent back as it is. */
  saveSieveFilter(key: string, { script, ...fields }: Omit<api.FilterRawRule, 'id'>): Promise<WriteResult> {
    return this.#write(async () => {
      const text = script ?? (await this.#readScript(key));
      const sent = updated(this.#stored, key, { ...withName(fields), isIncomplete: true });
      const changed = sent?.find((one) => one.key === key);
      if (text === undefined || !sent || !changed) return 'failed';
      const { description, id, isEnabled } = changed.rule;
      const rule = { id, isEnabled, description, script: text };
      const result = await this.#send(sent, api.Filters.setById({ currentDataStamp: this.#dataStamp, rule }));
      // the list doesn't show whether the script was saved
      return result === 'found' && (await this.#readScript(key, true)) !== text ? 'failed' : result;
    });
  }

  #request<T>(run: () => Promise<T>): Promise<T> {
    return this.#inTurn(() => run().finally(() => this.fire('change')));
  }

  #writeAtOnce(change: Change): Promise<WriteResult> {
    return this.#write(() => this.#sendList(change), change);
  }

  #write(send: () => Promise<WriteResult>, preview?: Change, readsFirst = false): Promise<WriteResult> {
    const write = { preview };
    this.#writes.add(write);
    if (preview) this.fire('change');
    return this.#request(async () => {
      if (!this.#writes.has(write)) return 'failed';
      let result: WriteResult = 'failed';
      try {
        if (await (readsFirst ? this.#read() : this.#catchUp())) result = await send();
      } finally {
        if (result === 'failed') this.#writes.clear();
        else this.#writes.delete(write);
      }
      return result;
    });
  }

  async #sendList(change: Change): Promise<WriteResult> {
    const sent = change(this.#stored);
    if (!sent) return 'failed';
    const filters = sent.map(({ rule }) => rule);
    return this.#send(sent, api.Filters.set({ currentDataStamp: this.#dataStamp, filters }));
  }

  async #send(sent: readonly KeyedRule[], call: Promise<{ result: { newDataStamp: unknown } }>): Promise<WriteResult> {
    const { ok, result, uncertain } = await attempt(call);
    if (!ok) {
      if (uncertain) this.#unanswered = sent;
      const isRead = await this.#read(true);
      const stored = this.#stored.map(({ rule }) => rule);
      return uncertain && isRead && isSameList(sent, stored) ? 'found' : 'failed';
    }
    this.#dataStamp = result.newDataStamp;
    // the server numbers the rules in their order, from the same start after every write
    const first = Number.parseInt(this.#firstFilterId ?? '', 10);
    const isNumbered = Number.isSafeInteger(first);
    this.#stored = sent.map(({ key, rule }, at) => ({ key, rule: { ...rule, id: isNumbered ? `${first + at}` : '' } }));
    if (!isNumbered) await this.#read(true);
    return 'saved';
  }

  async #catchUp(): Promise<boolean> {
    return this.#isCurrent || this.#read();
  }

  async #read(quiet = false): Promise<boolean> {
    const { ok, result } = await attempt(api.Filters.get({ quiet }));
    this.#isCurrent = ok;
    if (!ok) return false;
    const { dataStamp, filters = [] } = result;
    const sent = this.#unanswered ?? [];
    this.#stored = withKeys(filters, isSameList(sent, filters) ? sent : [...this.#stored, ...sent]);
    this.#unanswered = undefined;
    this.#dataStamp = dataStamp;
    this.#firstFilterId = filters[0]?.id ?? this.#firstFilterId;
    return true;
  }

  async #readScript(key: string, quiet = false): Promise<string | undefined> {
    const id = this.#stored.find((one) => one.key === key)?.rule.id;
    if (!id) return undefined;
    const { ok, result } = await attempt(api.Filters.getById({ currentDataStamp: this.#dataStamp, id }, { quiet }));
    if (ok) return result.rule?.script;
    await this.#read(true); // a stale stamp would fail every later request too
    return undefined;
  }
}

/** The window's one queue: the list of rules and "Move" with a rule share it. */
export const filterSaveHelper = new FilterSaveHelper();

export const unnamedRule = (): string => tr('Unnamed rule', 'Filters');

function withName<T extends { description?: string }>(fields: T): T {
  return fields.description?.trim() ? fields : { ...fields, description: unnamedRule() };
}

const has = (rules: readonly KeyedRule[], key: string) => rules.some((one) => one.key === key);
const without = (rules: readonly KeyedRule[], key: string) => rules.filter((one) => one.key !== key);

function updated(rules: readonly KeyedRule[], key: string, fields: api.FilterRule): KeyedRule[] | undefined {
  if (!has(rules, key)) return undefined;
  return rules.map((one) => (one.key === key ? { key, rule: { ...one.rule, ...fields } } : one));
}

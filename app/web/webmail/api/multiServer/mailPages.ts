import { isRecord } from '../calls/CallResponse.ts';
import type * as api from '../catalogue/types.ts';
import type { Params } from './divide.ts';
import { joinLists, listOf, type PartAnswer, resultOf } from './join.ts';

const PRIORITIES: readonly unknown[] = ['Low', 'Normal', 'High'];
const STAMP = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)(?:([+-]\d\d)(\d\d))?/;

/**
 * One page of mails from several servers. No server knows where the page begins among its own mails, so each is asked
 * for all up to the page's end. Where the page was to hold a certain mail, it is the first one.
 */
export class MailPage {
  readonly #query: api.SearchQuery;
  readonly #start: number;
  readonly #end: number | undefined;

  constructor(method: string, params: Params) {
    this.#query = isRecord(params.query) ? params.query : {};
    const { limit = -1, start = 0 } = this.#query;
    this.#start = method === 'Mails.get' ? start : 0;
    this.#end = limit < 0 ? undefined : this.#start + limit;
  }

  static fits(method: string): boolean {
    return method === 'Mails.get' || method === 'Mails.getPageWithId';
  }

  /** The parameters of `Mails.get` for one server. */
  partOf({ folderIds }: Params): Params {
    const { fields, orderBy = [] } = this.#query;
    const columns = orderBy.flatMap(({ columnName }) => columnName ?? []);
    const withColumns = fields?.length ? { fields: [...new Set([...fields, ...columns])] } : {};
    return { folderIds, query: { ...this.#query, ...withColumns, start: 0, limit: this.#end ?? -1 } };
  }

  /** Each server's own order stays, so that no mail is on two pages, however that server compares. */
  join(parts: readonly PartAnswer[]): Params {
    const compare = comparisonOf(this.#query.orderBy ?? []);
    let queues = parts.map((part) => listOf<Params>(resultOf(part).list).toReversed());
    const merged: unknown[] = [];
    while (merged.length < (this.#end ?? Number.POSITIVE_INFINITY)) {
      queues = queues.filter((queue) => queue.length > 0);
      if (queues.length === 0) break;
      const head = (queue: Params[]) => queue[queue.length - 1];
      merged.push(queues.reduce((first, queue) => (compare(head(queue), head(first)) < 0 ? queue : first)).pop());
    }
    return { ...joinLists(parts), list: merged.slice(this.#start), start: this.#start };
  }
}

function comparisonOf(orderBy: readonly api.SortOrder[]): (one: Params, other: Params) => number {
  const language = globalThis.document?.documentElement.lang || undefined;
  const orders = orderBy.map(({ caseSensitive, columnName = '', direction }) => ({
    columnName,
    sign: direction === 'Desc' ? -1 : 1,
    collator: new Intl.Collator(language, { sensitivity: caseSensitive ? 'variant' : 'accent' }),
  }));
  return (one, other) => {
    for (const { collator, columnName, sign } of orders) {
      const [a, b] = [one, other].map((mail) => sortValue(columnName, mail[columnName]));
      const difference = typeof a === 'string' || typeof b === 'string' ? collator.compare(`${a}`, `${b}`) : a - b;
      if (difference !== 0) return difference * sign;
    }
    return 0;
  };
}

function sortValue(column: string, value: unknown): string | number {
  if (column === 'priority') return PRIORITIES.indexOf(value ?? 'Normal');
  if (column.endsWith('Date')) return timeOf(String(value));
  if (typeof value === 'string') return value;
  if (typeof value !== 'object' || !value) return Number(value ?? 0);
  return listOf<api.Email>([value].flat())
    .map(({ address, name }) => name || address)
    .join(', ');
}

/** Servers may be in different time zones. */
function timeOf(stamp: string): number {
  const [, year, month, day, hours, minutes, seconds, zoneHours = '+00', zoneMinutes = '00'] = STAMP.exec(stamp) ?? [];
  return Date.parse(`${year}-${month}-${day}T${hours}:${minutes}:${seconds}${zoneHours}:${zoneMinutes}`) || 0;
}

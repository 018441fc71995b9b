import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import * as api from '../../../api/api.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { parseDate } from '../../../locale/parseDate.ts';
import type { DateRange } from '../../data/times.ts';
import { addressKey } from './AttendeeList.ts';
import type { BusyInterval } from './status.ts';

export interface AvailabilityEvents extends SourceEvents {
  load: [];
}

/**
 * When people and rooms are busy within one range of time. Another range gets another object, and this one is destroyed
 * with its requests, so that late answers for a time that is no longer shown are dropped.
 */
export class Availability extends Source {
  declare readonly events: AvailabilityEvents;

  readonly #intervals = new Map<string, readonly BusyInterval[]>();
  readonly #asked = new Set<string>();
  readonly #requests = new AbortController();

  constructor(readonly range: DateRange) {
    super();
    this.own(() => this.#requests.abort());
  }

  /** Nothing until the server has answered for this address. */
  of(address: string | undefined): readonly BusyInterval[] | undefined {
    return this.#intervals.get(addressKey(address));
  }

  /** Asks for those of the addresses that are new. A failure is shown centrally, and isn't tried again by itself. */
  load(addresses: readonly string[]): void {
    const wanted: string[] = [];
    for (const address of addresses) {
      const key = addressKey(address);
      if (key !== '' && !this.#asked.has(key)) wanted.push(address);
      this.#asked.add(key);
    }
    if (wanted.length > 0) void this.#request(wanted);
  }

  /** Treats all addresses as new again. Known data stay until the next answer. */
  expire(): void {
    this.#asked.clear();
  }

  async #request(userAddresses: string[]): Promise<void> {
    const { range } = this;
    const params = { userAddresses, start: formatDate(range.start, 'iso'), end: formatDate(range.end, 'iso') };
    const answer = await api.attempt(api.FreeBusy.get(params, { signal: this.#requests.signal }));
    if (!answer.ok || this.destroyed) return;
    const lists = answer.result.list ?? [];
    // the lists are matched with the people by their order, so if some are missing, the others can't be used
    if (lists.length > 0 && lists.length < userAddresses.length) {
      const half = Math.ceil(userAddresses.length / 2);
      await Promise.all([this.#request(userAddresses.slice(0, half)), this.#request(userAddresses.slice(half))]);
      return;
    }
    const dates = new Map<string, Date | undefined>();
    for (const [index, address] of userAddresses.entries()) {
      this.#intervals.set(addressKey(address), readIntervals(lists[index], range, dates));
    }
    this.fire('load');
  }
}

/** `dates` holds the times read so far: a hundred people share the same few quarters of an hour. */
function readIntervals(
  list: readonly api.FreeBusyInterval[] | undefined,
  range: DateRange,
  dates: Map<string, Date | undefined>,
): BusyInterval[] {
  if (!list) return [{ ...range, status: 'NotAvailable' }];
  const read = (text = '') => dates.get(text) ?? dates.set(text, parseDate(text, 'iso')).get(text);
  return list.flatMap((interval) => {
    const [start, end] = [read(interval.start), read(interval.end)];
    return start && end ? { status: interval.status ?? 'NotAvailable', start, end } : [];
  });
}

/*
 * Runs calendar tests against a real server through its client API. The suite that calls
 * `useCalendars` gets one server, put back to its seed state before each test, and opens a
 * calendar by logging a user in. Times go in as short texts such as `0310 09:00`, become stamps in
 * 2031 for the request, and are shortened again for comparison. A refusal of a write reaches the
 * test as a thrown error with its code.
 */
import { afterAll, beforeAll, beforeEach } from 'vitest';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { type RunningServer, startServer } from '../start.ts';
import { side, TestClient } from '../testClient.ts';

type Occurrence = ApiRecord<'Occurrence'>;

export const calendarOf = (user: string, segment = 'calendar') =>
  `tavrostorage://folder/north.example/${user}/${segment}`;

/** `0310 09:00` of the year 2031, when the seed has ended, on the reader's clock. */
export const at = (text: string) => `2031${text.slice(0, 4)}T${(text.slice(5) || '00:00').replace(':', '')}00`;

/**
 * The inverse of `at`: `20310310T090000` gives `0310 09:00`. A missing stamp gives only the
 * separators.
 */
export const short = (stamp = '') => `${stamp.slice(4, 8)} ${stamp.slice(9, 11)}:${stamp.slice(11, 13)}`;

export const rule = (frequency: string, preciseBy: ApiRecord<'PreciseBy'> = {}, lastDay?: string) =>
  ({
    isSet: true,
    frequency,
    preciseBy,
    endBy: lastDay ? { type: 'ByRecurrenceDate', date: at(lastDay) } : { type: 'ByRecurrenceNever', date: '' },
  }) as ApiRecord<'RecurrenceRule'>; // tests also send frequencies that don't exist

/** One user's calendar, for the server's own tests. */
export class TestCalendar {
  constructor(
    readonly client: TestClient,
    readonly id: string,
  ) {}

  /** @returns the event's id; fails with the code of a refusal */
  async create(start: string, end: string, more: ApiRecord<'Event'> = {}): Promise<string> {
    // `more` comes last, so it can replace any default here. Times in it are sent as they are,
    // without passing through `at`.
    const events = [{ folderId: this.id, summary: 'Test', start: at(start), end: at(end), ...more }];
    return outcome(await this.client.call('Events.create', { events })).id ?? '';
  }

  async list(from = '0101', to = '1231', folderId = this.id): Promise<Occurrence[]> {
    // `to` is an exclusive midnight: with `1231`, an occurrence must end before 31 December
    // begins.
    const conditions: ApiRecord<'SubCondition'>[] = [
      { fieldName: 'start', comparator: 'GreaterEq', value: at(from) },
      { fieldName: 'end', comparator: 'LessThan', value: at(to) },
    ];
    return (await this.client.call('Occurrences.get', { folderIds: [folderId], query: { conditions } })).list;
  }

  async starts(from?: string, to?: string): Promise<string[]> {
    return (await this.list(from, to)).map(({ start }) => short(start));
  }

  async set(occurrence: Occurrence, modification: Occurrence['modification'], changes: Occurrence) {
    return outcome(
      await this.client.call('Occurrences.set', { occurrences: [{ id: occurrence.id, modification, ...changes }] }),
    );
  }

  async remove({ id }: Occurrence, modification: Occurrence['modification']): Promise<void> {
    // The empty record stands in where the answer has no `result`, as `outcome` reads the first
    // one. Errors in the answer still throw.
    outcome({
      result: [{}],
      ...(await this.client.call('Occurrences.remove', { occurrences: [{ id, modification }] })),
    });
  }

  /** The updates of the events that the test has made. */
  async updates(): Promise<ApiRecord<'EventUpdate'>[]> {
    const { eventUpdates } = await this.client.call('Events.getEventUpdateList', {});
    // The seed's events lie before 2031, so their updates drop out here, as do updates without a
    // start.
    return eventUpdates.filter(({ start }) => start?.startsWith('2031'));
  }
}

/** A server in Oslo, reset before each test; its clocks change on 30 March 2031. */
export function useCalendars() {
  // Assigned only in `beforeAll`, so `open` and `side` work inside tests and hooks, not while the
  // suite is being described.
  let server: RunningServer;
  beforeAll(async () => {
    server = await startServer({ now: Date.parse('2026-03-11T10:00:00+01:00'), timeZone: 'Europe/Oslo' });
  });
  afterAll(() => server.stop());
  beforeEach(() => side(server, 'reset'));
  return {
    open: async (user: string) => new TestCalendar(await TestClient.login(server, user), calendarOf(user)),
    side: (command: string, body: object) => side(server, command, body),
  };
}

/**
 * Looks at the first entry only, which is enough because the callers send one record per request.
 */
function outcome<T>({ result, errors }: { result: T[]; errors?: ApiRecord<'Error'>[] }): T {
  if (errors) throw new Error(`Refused with ${errors[0].code}`);
  return result[0];
}

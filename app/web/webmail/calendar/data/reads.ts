/*
 * Reads occurrences from the server and from Microsoft calendars and hands them on with their
 * times repaired. Each server read becomes an `Operation` that `send` passes to the proxy of
 * `Occurrence`; range reads get their filters from `sendRange` first. `readRange` joins both
 * sources into one answer and tells which calendars it covers, whereas the reads by id and for new
 * events return the operation itself, so that the caller can look at its outcome.
 */
import { addDays, startOfDay } from '../../../ui/dates/days.ts';
import { reportFault } from '../../../ui/faults.ts';
import type { Quiet } from '../../api/calls/types.ts';
import type { Filter } from '../../frame/data/filters.ts';
import { Operation, type RecordProxy } from '../../frame/data/Operation.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { calendarHooks } from './hooks.ts';
import { Occurrence } from './Occurrence.ts';
import type { DateRange } from './times.ts';

export interface RangeQuery extends DateRange {
  /** Calendars on the server. */
  folderIds: readonly string[];
  /** Calendars of the user's Microsoft account. */
  msFolderIds?: readonly string[];
  /** Every word has to occur. */
  words?: readonly string[];
  quiet?: Quiet;
}

export interface RangeAnswer {
  records: Occurrence[];
  /** The calendars that have answered. */
  folderIds: string[];
  /** One text for each Microsoft calendar that hasn't. */
  microsoftErrors: string[];
}

/**
 * Turns the proxy's callback into a promise. A failed read is recognised by a missing `resultSet`
 * in the operation, not by a rejection.
 */
export function send(operation: Operation<Occurrence>): Promise<Operation<Occurrence>> {
  const proxy = Occurrence.proxy as RecordProxy<Occurrence>; // the class's own proxy
  return new Promise((resolve) => void proxy.doRequest(operation, resolve));
}

/** Asks the server and each Microsoft calendar at the same time. Absent when the server's part has failed. */
export async function readRange(query: RangeQuery): Promise<RangeAnswer | undefined> {
  // The server's answer has to stay first, as the destructuring relies on it. `readFromMicrosoft`
  // catches its own errors, so one failing calendar doesn't reject the whole read.
  const [own, ...foreign] = await Promise.all([
    readFromServer(query),
    ...(query.msFolderIds ?? []).map((id) => readFromMicrosoft(id, query)),
  ]);
  if (!own) return undefined;
  const answers = [own, ...foreign];
  return {
    records: repaired(answers.flatMap(({ records }) => records)),
    folderIds: answers.flatMap(({ folderIds }) => folderIds),
    microsoftErrors: answers.flatMap(({ microsoftErrors }) => microsoftErrors),
  };
}

/** An event's id gives its first occurrence. The operation holds the outcome. */
export async function readByIds(ids: readonly string[], quiet?: Quiet): Promise<Operation<Occurrence>> {
  const operation = await send(new Operation<Occurrence>('read', [], { ids: [...new Set(ids)], quiet }));
  repaired(operation.resultSet?.records ?? []);
  return operation;
}

/** The days on which the server would have these new events, in their calendars. */
export async function readDaysOf(events: readonly Occurrence[]): Promise<Operation<Occurrence>> {
  // Needs at least one event: the minimum of an empty list is Infinity, which gives an invalid
  // date.
  const start = startOfDay(new Date(Math.min(...events.map((event) => event.start.getTime()))));
  // The range excludes its end, so it runs to the midnight after the latest end: for 10 March
  // 15:00 that is 11 March 00:00.
  const end = addDays(startOfDay(new Date(Math.max(...events.map((event) => event.end.getTime())))), 1);
  const operation = await sendRange({ start, end, folderIds: events.map(({ folderId }) => folderId), quiet: true });
  repaired(operation.resultSet?.records ?? []);
  return operation;
}

async function readFromServer(query: RangeQuery): Promise<RangeAnswer | undefined> {
  const { folderIds } = query;
  // An empty answer rather than undefined, so that a query for Microsoft calendars alone isn't
  // taken for a failure of the server.
  if (folderIds.length === 0) return { records: [], folderIds: [], microsoftErrors: [] };
  const { resultSet } = await sendRange(query);
  return resultSet && { records: resultSet.records, folderIds: [...folderIds], microsoftErrors: [] };
}

function sendRange({ start, end, folderIds, words = [], quiet }: RangeQuery): Promise<Operation<Occurrence>> {
  const condition = (property: string, cmp: string, value: string): Filter<Occurrence> => ({
    property,
    value: { cmp, value },
  });
  const operation = new Operation<Occurrence>('read', [], { quiet });
  operation.filters = [
    ...words.map((word) => condition('QUICKSEARCH', '~', word)),
    condition('start', '>=', formatDate(start, 'iso')),
    condition('end', '<', formatDate(end, 'iso')),
    { property: 'folderIds', value: folderIds },
  ];
  return send(operation);
}

/**
 * A calendar is named in `folderIds` only when its read succeeded. An error that the hook returns
 * becomes a text for the user; one that it throws goes to `reportFault`, and the calendar is just
 * left out.
 */
async function readFromMicrosoft(folderId: string, { start, end, words = [] }: RangeQuery): Promise<RangeAnswer> {
  try {
    // When no hook is installed, the calendar counts as answered with no occurrences.
    const answer = (await calendarHooks.readMicrosoftCalendar?.(folderId, { start, end }, words)) ?? {
      occurrences: [],
    };
    if ('error' in answer) return { records: [], folderIds: [], microsoftErrors: [answer.error] };
    // `folderId` comes after the spread, so it wins over one in the raw data.
    const records = answer.occurrences.map((raw) => Occurrence.from({ ...raw, folderId }));
    return { records, folderIds: [folderId], microsoftErrors: [] };
  } catch (error) {
    reportFault(error);
    return { records: [], folderIds: [], microsoftErrors: [] };
  }
}

/**
 * Repairs the records in place and returns the same array.
 */
function repaired(records: Occurrence[]): Occurrence[] {
  for (const record of records) record.repairTimes();
  return records;
}

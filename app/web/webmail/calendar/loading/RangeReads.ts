import { reportFault } from '../../../ui/faults.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { OWN_SERVER, serverOf } from '../../common/folders/data/servers.ts';
import type { CalendarContext } from '../context.ts';
import type { RangeOutcome } from '../data/storeTypes.ts';
import type { DateRange } from '../data/times.ts';

export interface RangeReadsEvents extends SourceEvents {
  /** A request has been sent or answered. */
  change: [];
  /** The answer for these calendars has come after their read was given up, so other days may be missing. */
  lateanswer: [ids: readonly string[]];
}

interface Request {
  readonly range: DateRange;
  readonly ids: readonly string[];
  /** The caller tells of a failure. */
  readonly quiet: boolean;
  /** Somebody has gone on without the answer. */
  isGivenUp: boolean;
}

interface Read {
  readonly ids: readonly string[];
  readonly outcome: Promise<RangeOutcome>;
}

/** Milliseconds for which another server may hold up the calendars that are read with its own. */
const PATIENCE = 2000;

/** Reads a range of days with a request to each server, so that the user's events don't wait for other people's. */
export class RangeReads extends Source {
  declare readonly events: RangeReadsEvents;

  readonly #context: Pick<CalendarContext, 'calendars' | 'store'>;
  readonly #requests = new Set<Request>();
  /** Those whose callers still wait. */
  readonly #reads = new Set<Read>();

  constructor(context: Pick<CalendarContext, 'calendars' | 'store'>) {
    super();
    this.#context = context;
  }

  /** Whether an answer for the calendar is under way; with a range, one that concerns it. */
  isAwaited(id: string, range?: DateRange): boolean {
    return [...this.#requests].some(
      (one) => one.ids.includes(id) && (!range || (one.range.start < range.end && one.range.end > range.start)),
    );
  }

  /** The store has each server's events as soon as they are there. Another server that is late counts as failed. */
  async read(range: DateRange, ids: readonly string[], quiet: boolean): Promise<RangeOutcome> {
    const read = { ids, outcome: this.#readAll(range, ids, quiet) };
    this.#reads.add(read);
    const outcome = await read.outcome;
    this.#reads.delete(read);
    return outcome;
  }

  async #readAll(range: DateRange, ids: readonly string[], quiet: boolean): Promise<RangeOutcome> {
    const groups = this.#byServer(ids);
    const patience = groups.size > 1 ? PATIENCE : undefined;
    const outcomes = await Promise.all(
      [...groups].map(([server, group]) => {
        const request = { range, ids: group, quiet: quiet || server !== OWN_SERVER, isGivenUp: false };
        return server === OWN_SERVER ? this.#send(request) : this.#sendElsewhere(request, patience);
      }),
    );
    return {
      failedIds: outcomes.flatMap(({ failedIds }) => failedIds),
      count: outcomes.reduce((sum, { count }) => sum + count, 0),
      microsoftErrors: outcomes.flatMap(({ microsoftErrors }) => microsoftErrors),
    };
  }

  /** Each calendar has one request at a time: a server that hangs would take all connections of the browser. */
  async #sendElsewhere(request: Request, patience: number | undefined): Promise<RangeOutcome> {
    const givenUp = failureOf(request);
    const running = [...this.#requests].filter(({ ids }) => ids.some((id) => request.ids.includes(id)));
    for (const one of running) one.isGivenUp = true;
    if (running.length > 0) return givenUp;
    if (patience === undefined) return this.#send(request);
    return new Promise((done) => {
      this.#send(request).then(done, reportFault);
      this.after(patience, () => {
        request.isGivenUp = true;
        done(givenUp);
      });
    });
  }

  async #send(request: Request): Promise<RangeOutcome> {
    const { calendars, store } = this.#context;
    const { range, ids, quiet } = request;
    this.#requests.add(request);
    this.fire('change');
    const outcome = await store.loadRange({
      ...range,
      folderIds: ids.filter((id) => !calendars.isMicrosoft(id)),
      msFolderIds: ids.filter((id) => calendars.isMicrosoft(id)),
      quiet,
    });
    this.#requests.delete(request);
    this.fire('change');
    if (!request.isGivenUp || outcome.failedIds.length > 0) return outcome;
    void this.#tellLate(ids);
    // one caller alone goes on with these calendars: who hears of the late answer
    return failureOf(request);
  }

  /** Waits for the callers that count these calendars as failed, or they would do so after the reload. */
  async #tellLate(ids: readonly string[]): Promise<void> {
    const waiting = [...this.#reads].filter((read) => read.ids.some((id) => ids.includes(id)));
    await Promise.all(waiting.map(({ outcome }) => outcome));
    this.after(0, () => this.fire('lateanswer', ids));
  }

  #byServer(ids: readonly string[]): Map<string, string[]> {
    const groups = new Map<string, string[]>();
    for (const id of ids) {
      const server = this.#serverOf(id);
      groups.set(server, [...(groups.get(server) ?? []), id]);
    }
    return groups;
  }

  #serverOf(id: string): string {
    const folder = this.#context.calendars.get(id)?.folder;
    return folder?.placeType === 'FPlaceMicrosoft' ? folder.placeType : serverOf(folder);
  }
}

const failureOf = ({ ids }: Request): RangeOutcome => ({ failedIds: ids, count: 0, microsoftErrors: [] });

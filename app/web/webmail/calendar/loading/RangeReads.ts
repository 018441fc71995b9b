import { reportFault } from '../../../ui/faults.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { OWN_SERVER, serverOf } from '../../common/folders/data/servers.ts';
import { groupBy } from '../../frame/utils/groupBy.ts';
import type { CalendarContext } from '../context.ts';
import type { RangeOutcome } from '../data/storeTypes.ts';
import type { DateRange } from '../data/times.ts';

export interface RangeReadsEvents extends SourceEvents {
  /** A request has been sent or answered. */
  change: [];
  /** The answer for these calendars has come after others have gone on without it, so other days may be missing. */
  lateanswer: [ids: readonly string[]];
}

interface Request {
  readonly range: DateRange;
  readonly ids: readonly string[];
  /** The caller tells of a failure. */
  readonly quiet: boolean;
}

interface Outcome extends RangeOutcome {
  /** Nothing has failed, but the caller goes on without the `failedIds`. */
  isLate?: boolean;
}

/** `late`: somebody has gone on without the answer that is under way. `due`: the calendar has to be reloaded by itself. */
type Lag = 'late' | 'due';

/** Milliseconds for which another server may hold up the calendars that are read with its own. */
const PATIENCE = 2000;

/**
 * Reads ranges of days with a request to each server, so that the user's events don't wait for other people's. A calendar
 * whose server is late or fails lags: the others are read without it until it has been reloaded by itself, which the
 * loader does after `lateanswer`, when the user moves on, and for "Try again".
 */
export class RangeReads extends Source {
  declare readonly events: RangeReadsEvents;

  readonly #context: Pick<CalendarContext, 'calendars' | 'store'>;
  readonly #requests = new Set<Request>();
  readonly #lags = new Map<string, Lag>();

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

  get lagging(): readonly string[] {
    return [...this.#lags.keys()];
  }

  isLagging(id: string): boolean {
    return this.#lags.has(id);
  }

  /** The other calendars go on without these. */
  leaveBehind(ids: readonly string[]): void {
    for (const id of ids) if (!this.isLagging(id)) this.#lags.set(id, 'due');
  }

  /** Reads a calendar with the others again; without an id, all of them. */
  rejoin(id?: string): void {
    if (id === undefined) this.#lags.clear();
    else this.#lags.delete(id);
  }

  /** The store has each server's events as soon as they are there. Another server that is late counts as failed. */
  async read(range: DateRange, ids: readonly string[], quiet: boolean): Promise<RangeOutcome> {
    const groups = groupBy(ids, (id) => this.#serverOf(id));
    const patience = groups.size > 1 ? PATIENCE : undefined;
    const outcomes = await Promise.all(
      [...groups].map(([server, group]) => {
        const request = { range, ids: group, quiet: quiet || server !== OWN_SERVER };
        return server === OWN_SERVER ? this.#send(request) : this.#sendElsewhere(request, patience);
      }),
    );
    return {
      // what was late may have been reloaded, while another server was still awaited
      failedIds: outcomes.flatMap(({ failedIds, isLate }) =>
        isLate ? failedIds.filter((id) => this.isLagging(id)) : failedIds,
      ),
      count: outcomes.reduce((sum, { count }) => sum + count, 0),
      microsoftErrors: outcomes.flatMap(({ microsoftErrors }) => microsoftErrors),
    };
  }

  /** Each calendar has one request at a time: a server that hangs would take all connections of the browser. */
  async #sendElsewhere(request: Request, patience: number | undefined): Promise<Outcome> {
    const goOn = () => {
      for (const id of request.ids) if (this.isAwaited(id)) this.#lags.set(id, 'late');
      return lateOutcome(request);
    };
    if (request.ids.some((id) => this.isAwaited(id))) return goOn();
    if (patience === undefined) return this.#send(request);
    return new Promise((done) => {
      const endPatience = this.after(patience, () => done(goOn()));
      this.#send(request).then((outcome) => {
        endPatience();
        done(outcome);
      }, reportFault);
    });
  }

  async #send(request: Request): Promise<Outcome> {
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
    const late = ids.filter((id) => this.#lags.get(id) === 'late');
    if (late.length === 0) return outcome;
    for (const id of late) this.#lags.set(id, 'due');
    if (outcome.failedIds.length > 0) return outcome;
    this.after(0, () => this.fire('lateanswer', late));
    // one caller alone goes on with these calendars: who hears of the late answer
    return { ...outcome, failedIds: late, isLate: true };
  }

  #serverOf(id: string): string {
    const folder = this.#context.calendars.get(id)?.folder;
    return folder?.placeType === 'FPlaceMicrosoft' ? folder.placeType : serverOf(folder);
  }
}

const lateOutcome = ({ ids }: Request): Outcome => ({ failedIds: ids, count: 0, microsoftErrors: [], isLate: true });

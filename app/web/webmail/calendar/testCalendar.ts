/*
 * Runs the calendar's store, loader, change handling and commands without a screen, and compares
 * what the store holds with what the server has. `useCalendar` builds a `TestCalendar` before each
 * test, waits for its calendars and leaves two of them checked; after the test it destroys the
 * calendar and removes events from the server. Message boxes never appear: their titles go to
 * `told`, and the replies come from `answers`, which a test has to fill before the action that
 * asks. Changes by another client go through `elsewhere`, past the store, so a test has to wait
 * until the store has caught up.
 */
import { afterEach, beforeEach, expect, vi } from 'vitest';
import { at, calendarOf } from '../../../../server/calendar/testCalendar.ts';
import { Faults } from '../../../../server/side/faults.ts';
import { side } from '../../../../server/testClient.ts';
import { environment } from '../../ui/environment.ts';
import type { Answer } from '../../ui/floating/MessageBox.ts';
import type * as api from '../api/api.ts';
import type { Conflict, ConflictAnswer } from '../common/items/EditedRecord.ts';
import { constants } from '../frame/start/constants.ts';
import { formatDate } from '../locale/formatDate.ts';
import type { MailUser } from '../mail/data/testMails.ts';
import { EventFlows } from './commands/EventFlows.ts';
import type { EditorFeature } from './commands/editorSeam.ts';
import type { CalendarContext, Messages } from './context.ts';
import type { Occurrence } from './data/Occurrence.ts';
import { OccurrenceStore } from './data/OccurrenceStore.ts';
import { Calendars } from './folders/Calendars.ts';
import { CalendarChanges } from './loading/CalendarChanges.ts';
import { RangeLoader } from './loading/RangeLoader.ts';
import { CalendarNavigation } from './screen/CalendarNavigation.ts';

/**
 * `useCalendar` leaves just these two checked, so they are what `onServer` reads unless a test
 * checks others.
 */
export const OWN = calendarOf('anna.berg');
export const STUDIO = calendarOf('anna.berg', 'white');
export const PATIENT = { timeout: 20_000 };

/** `0310 09:00` of the year 2031, in which the seed has no events. The week of 10 March begins on a Monday. */
export function time(text: string): Date {
  // Takes the digits in pairs: `0310 09:00` gives 3, 10, 9 and 0, and the month goes down to 2
  // because `Date` counts months from 0. A bare `0310` means midnight.
  const [month, day, hour = 0, minute = 0] = text.match(/\d\d/g)?.map(Number) ?? [];
  return new Date(2031, month - 1, day, hour, minute);
}

export const guest = (login: string): api.Attendee => ({
  emailAddress: `${login}@north.example`,
  role: 'RoleRequiredAttendee',
  isNotified: true,
});

/** The calendar without its screen, against the local server. */
export class TestCalendar {
  readonly store = new OccurrenceStore();
  readonly calendars = new Calendars();
  /**
   * `t_doScrollToTime` is a spy, so a test can check whether and to what time the navigation
   * scrolled.
   */
  readonly view = { t_setDays() {}, getHighlightDays: () => ({}), t_doScrollToTime: vi.fn() };
  readonly navigation = new CalendarNavigation(() => this.view);
  readonly context: CalendarContext;
  readonly loader: RangeLoader;
  readonly commands: EventFlows;
  /**
   * The context reads this anew at each call, so a test can change it at any moment.
   */
  isActive = true;
  /** The titles of the boxes that were shown, with the codes of errors. */
  readonly told: string[] = [];
  /** What the user answers, box by box. */
  readonly answers: Answer[] = [];
  readonly #changes: CalendarChanges;

  constructor(
    readonly user: MailUser,
    editor: EditorFeature,
  ) {
    const messages: Messages = {
      askUser: async ({ title }) => {
        this.told.push(String(title));
        // Answers are used up in the order of the boxes, and a box without one is closed.
        // `askToSaveAsNew` takes from the same queue, so its answer has to be in the right place
        // among the others.
        return this.answers.shift() ?? 'close';
      },
      show: (message) => void this.told.push(String(message?.title)),
      showError: (title) => void this.told.push(String(title)),
      // Takes one error or a list of them. Two errors with the codes A and B are told as `Error
      // A,B`.
      serverErrors: (errors, _, __, title = 'Error') =>
        void this.told.push(`${title} ${[errors].flat().map((error) => (error as api.Error).code)}`),
    };
    const prompts = {
      askToSave() {},
      // Uses up no answer: a conflict is noted with the other side's values and always resolved
      // with `both`.
      askAboutConflict: async ({ differences }: Conflict): Promise<ConflictAnswer> => {
        this.told.push(`Conflict ${differences.map(({ theirs }) => theirs)}`);
        return 'both';
      },
      askToSaveAsNew: async () => {
        this.told.push('Gone');
        return this.answers.shift() === 'yes';
      },
      showFinishChangesMsg: (name?: string) => this.told.push(`Finish ${name}`),
    };
    const { store, calendars, navigation } = this;
    const context = (this.context = {
      store,
      calendars,
      navigation,
      isActive: () => this.isActive,
      messages: () => messages,
    });
    // The loader has to exist before the changes and the commands, which both receive it.
    this.loader = new RangeLoader(context);
    this.#changes = new CalendarChanges(context, this.loader);
    this.commands = new EventFlows(context, this.loader, { feature: editor, prompts });
  }

  /** A call from another client; by default as Anna. */
  elsewhere(method: string, params: object, user = 'anna.berg') {
    return side(this.user.server, 'as', { user, method, params });
  }

  /** An event of an hour, made elsewhere. */
  async seed(summary: string, start: string, more: api.Event = {}, user = 'anna.berg'): Promise<void> {
    const end = `${start.slice(0, 5)}${Number(start.slice(5, 7)) + 1}:00`;
    // `more` is spread last, so it can replace the computed end, the folder or any other field.
    const events = [{ folderId: calendarOf(user), summary, start: at(start), end: at(end), ...more }];
    expect(await this.elsewhere('Events.create', { events }, user)).not.toHaveProperty('errors');
  }

  /** Shows the week of 10 March. */
  async open(): Promise<void> {
    // The mark comes after loading has ended, so the first `reads` of a test leaves out what
    // opening the week has read.
    this.navigation.switchToView('weekView', time('0310'));
    await this.settled();
    await this.user.mark();
  }

  settled(): Promise<void> {
    return expect.poll(() => this.store.isLoading(), PATIENT).toBe(false);
  }

  /** The earliest stored occurrence of this name, or the one of a day. */
  event(summary: string, day = '0101'): Occurrence {
    // With a day given, this finds the first occurrence that starts on that day or later. `filter`
    // makes a new array, so sorting doesn't disturb the store's own order.
    const [found] = this.store.allRecords
      .filter((record) => record.get('summary') === summary && record.start >= time(day))
      .sort((one, other) => one.start.getTime() - other.start.getTime());
    if (!found) throw new Error(`The store has no "${summary}".`);
    return found;
  }

  /** The names in the shown week. */
  names = (): string[] => this.#week.map((record) => record.get('summary')).sort();

  /** The shown week as the store has it, in the form of `onServer`. */
  shown = (): string[] =>
    this.#week.map((one) => row(one.id, formatDate(one.start, 'iso'), one.get('summary'), one.folderId)).sort();

  async onServer(): Promise<string[]> {
    const list = await this.list(this.calendars.checkedIds, '0310', '0317');
    return list.map(({ id, start, summary, folderId }) => row(id, start, summary, folderId)).sort();
  }

  async list(folderIds: readonly string[], from: string, to: string, user?: string): Promise<api.Occurrence[]> {
    // An occurrence has to start at or after `from` and end before `to`; one that reaches over
    // either limit isn't listed.
    const conditions = [
      { fieldName: 'start', comparator: 'GreaterEq', value: at(from) },
      { fieldName: 'end', comparator: 'LessThan', value: at(to) },
    ];
    return (await this.elsewhere('Occurrences.get', { folderIds, query: { conditions } }, user)).list;
  }

  async expectInStep(): Promise<void> {
    // While a load is under way the store may lack what the server already has, and the comparison
    // would depend on timing.
    await this.settled();
    expect(this.shown()).toEqual(await this.onServer());
  }

  /** The ranges that were read since the last call; with the calendar where only one was asked. */
  async reads(): Promise<string[]> {
    await this.settled();
    const sent = await this.user.sent('Occurrences.get');
    await this.user.mark();
    return sent.map(([, params]) => {
      const { folderIds, query } = params as { folderIds: string[]; query: api.SearchQuery };
      // A query from 20310310 to 20310317 becomes `0310-0317`. A value of another year stays as it
      // is, and so stands out in a failing test.
      const range = query.conditions?.map(({ value }) => String(value).replace(/^2031(\d{4}).*/, '$1')).join('-');
      return folderIds.length === 1 ? `${range} ${folderIds[0].split('/').at(-1)}` : `${range}`;
    });
  }

  /** The entries of what was written by this method. */
  async written(method: 'Events.create' | 'Occurrences.set' | 'Occurrences.remove'): Promise<api.Occurrence[]> {
    // The entries of several calls are joined into one list, whichever of the two parameter names
    // the method uses.
    return (await this.user.sent(method)).flatMap(([, { events, occurrences }]) => events ?? occurrences) as never;
  }

  /** Starts something whose next call of a method is carried out at once, but answered only when the result is run. */
  async hold(method: string, start: () => unknown): Promise<() => Promise<void>> {
    const name = `hold${++holds}`;
    const holdBack = vi.spyOn(Faults.prototype, 'holdBack');
    // The fault has to be in place before `start` runs, or the call could slip past it.
    await this.user.fault({ kind: 'hold', name, match: { method } });
    // Not awaited here, since it may end only after the release; the returned function awaits it.
    const running = start();
    // Once the server has come to the held call, the test can act between its effect and its
    // answer.
    await expect.poll(() => holdBack, PATIENT).toHaveBeenCalledWith(expect.objectContaining({ name }));
    return async () => {
      await this.user.fault({ kind: 'release', name });
      await running;
    };
  }

  destroy(): void {
    const { commands, loader, navigation, calendars, store } = this;
    // The reverse of the order in which they were made, so each part goes before those it was
    // built on.
    for (const part of [commands, this.#changes, loader, navigation, calendars, store]) part.destroy();
  }

  get #week(): Occurrence[] {
    // The week is fixed: navigating elsewhere doesn't change what `names` and `shown` cover.
    return this.store.t_getEventsRange(time('0310'), time('0317'));
  }
}

/**
 * Shared by all calendars of the module, so no two holds have the same name and a release frees
 * only its own.
 */
let holds = 0;

/** Its code never arrives. */
const MISSING_EDITOR: EditorFeature = {
  create: () => new Promise(() => {}),
  controlDataBeforeMoveToCalendar: async () => true,
};

/**
 * A start like 20310310T090000 is cut to `0310T0900`. The prefix of cancelled events is dropped,
 * so that a title with it equals one without it.
 */
const row = (id = '', start = '', summary = '', folderId = '') =>
  `${start.slice(4, 13)} ${summary.replace(/^Cancelled: /, '')} ${folderId.split('/').at(-1)} ${id}`;

/** Makes a calendar before each test, and takes the events of 2031 away after it. */
export function useCalendar(
  getUser: () => MailUser,
  use: (calendar: TestCalendar) => void,
  editor = MISSING_EDITOR,
): void {
  let calendar: TestCalendar;
  beforeEach(async () => {
    // Set before the calendar is made, so its parts find the user and the first weekday from the
    // start.
    Object.assign(constants, { loginName: 'anna.berg@north.example', userEmails: ['anna.berg@north.example'] });
    environment.firstWeekday = 1;
    calendar = new TestCalendar(getUser(), editor);
    await expect.poll(() => calendar.calendars.isLoaded).toBe(true);
    // the others have yearly events, or show Ben's meetings a second time
    for (const node of calendar.calendars.tree.t_getCheckedCalendars()) {
      if (node.id !== OWN && node.id !== STUDIO) await calendar.calendars.setChecked(node, false);
    }
    // Keeps the requests of this preparation out of what the test counts.
    await calendar.user.mark();
    use(calendar);
  });
  afterEach(async () => {
    await calendar.settled();
    calendar.destroy();
    // Empties the array in place, since the user object outlives the single test.
    calendar.user.told.length = 0;
    for (const user of ['ben.ortiz', 'anna.berg']) {
      const folderIds = user === 'anna.berg' ? [OWN, STUDIO, calendarOf(user, 'unchecked')] : [calendarOf(user)];
      // Covers February to April, so a test should keep its events within these months. `list` and
      // `elsewhere` ask the server directly and therefore still work after `destroy`.
      const list = await calendar.list(folderIds, '0201', '0501', user);
      const occurrences = list.map(({ id }) => ({ id, modification: 'modifyAll' }));
      await calendar.elsewhere('Occurrences.remove', { occurrences }, user);
    }
  });
}

/*
 * Serves the reminders of tasks and calendar events through one interface, `AlarmSource`. Listing
 * joins what both sources give for a span of time, while dismissing and postponing offer each id
 * to one source after the other until one accepts it. Tests clear reminders through the same
 * sources, with a write of their own in place of a call's.
 */
import { ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { eventAlarms } from '../calendar/alarms.ts';
import type { StateSetters } from '../side/command.ts';
import { idOf } from '../world/item.ts';
import { writeStamp } from '../world/zone.ts';
import type { Call, Methods } from './call.ts';
import { eachOnly, ServerError } from './errors.ts';
import { dueStamp, needTime, taskKind } from './tasks.ts';

/** What reminders need of a call. */
export type AlarmCall = Pick<Call, 'world' | 'account' | 'write'>;

/** A kind of item that reminds. `dismiss` and `postpone` give false for an id that is none of its items. */
interface AlarmSource {
  list(call: AlarmCall, since: number, until: number): { itemId: string; time: number; record: ApiRecord<'Alarm'> }[];
  dismiss(call: AlarmCall, itemId: string): boolean;
  postpone(call: AlarmCall, itemId: string, time: number): boolean;
}

const DAY = 86_400_000;

/** The reminders of the open tasks in the user's own mailbox. */
const taskAlarms: AlarmSource = {
  list({ account }, since, until) {
    // Tasks in the folder for deleted items don't remind.
    const folders = [...account.mailbox.folders.values()].filter(({ role }) => role !== 'FSubDeletedItems');
    return folders
      .filter(({ type }) => type === 'FTask')
      .flatMap((folder) => [...folder.itemsOf(taskKind).values()])
      .flatMap((task) => {
        // Both ends of the span count. A task without a time, as a dismissed one is, and a task
        // that is 100 percent done are left out.
        const { remindAt: time, summary, location } = task;
        if (time === undefined || time < since || time > until || task.done === 100) return [];
        const itemId = idOf(task);
        const dates = { start: '', end: '', due: dueStamp(task, account.timeZone) };
        const reminderTime = writeStamp(time, account.timeZone);
        const record = { itemId, baseId: itemId, summary, location, ...dates, isAllDay: false, reminderTime };
        return [{ itemId, time, record: { type: 'itTask', ...record } }];
      });
  },
  dismiss: (call, itemId) => remindTaskAt(call, itemId, undefined),
  postpone: remindTaskAt,
};

const SOURCES: readonly AlarmSource[] = [taskAlarms, eventAlarms];

export const alarms: Methods = {
  'Alarms.get'(call, { since, until }) {
    const [from, to] = [since, until].map((text) => needTime(text, call.account.timeZone));
    return { list: SOURCES.flatMap((source) => source.list(call, from, to)).map(({ record }) => record) };
  },

  'Alarms.dismiss': (call, { itemIds }) => eachOnly(itemIds, (id) => byOneSource((source) => source.dismiss(call, id))),

  'Alarms.set'(call, { itemIds, nextTime }) {
    // Read once before the ids are handled, so that all of them get the same time.
    const time = needTime(nextTime, call.account.timeZone);
    return eachOnly(itemIds, (id) => byOneSource((source) => source.postpone(call, id, time)));
  },
};

export const alarmState: StateSetters = {
  /** Also those of the next day, so that none pops up in a test about something else. */
  reminders(_: 'dismissed', { account, services: { world } }) {
    const call = { world, account, write: world.write() };
    const now = world.clock.now();
    for (const source of SOURCES) {
      // `list` has returned its whole array before the first item is dismissed, so the changes
      // don't disturb the loop. It reaches from 61 days back to one day ahead.
      for (const { itemId } of source.list(call, now - 61 * DAY, now + DAY)) source.dismiss(call, itemId);
    }
    call.write.done();
  },
};

function byOneSource(handles: (source: AlarmSource) => boolean): void {
  // `some` stops at the first source that gives true: tasks are asked first, and events only if
  // the id was none of the tasks. The error comes when both refuse.
  if (!SOURCES.some(handles)) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
}

function remindTaskAt(call: AlarmCall, itemId: string, time: number | undefined): boolean {
  const found = call.world.item(itemId, call.account);
  // Gives no task for an unknown id, for an item in another mailbox, and for an item that is not a
  // task. The caller then gets false and can ask the next source.
  const task = found?.folder.mailbox === call.account.mailbox && found.folder.itemsOf(taskKind).get(found.number);
  if (!task) return false;
  // `undefined` takes the reminder away, which is how `dismiss` uses this function.
  task.remindAt = time;
  call.write.changed(task);
  return true;
}

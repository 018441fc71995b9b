import type { Methods } from './call.ts';

/** Events, occurrences, invitations and reminders. */
export const calendar: Methods = {
  'Events.getEventUpdateList': () => ({ eventUpdates: [] }),
  'Events.getSharedEventUpdateList': () => ({ eventUpdates: [] }),
  'Alarms.get': () => ({ list: [] }),
};

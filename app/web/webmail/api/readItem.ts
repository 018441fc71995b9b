/*
 * Turns an id into one server call: the item type read from the id picks the method from a table,
 * and ids of events go to a reader of their own.
 */
import { callMethod, Events } from './api.ts';
import type { CallSettings } from './calls/types.ts';
import { itemTypeOf } from './catalogue/itemKind.ts';
import type { MethodName } from './catalogue/shape.ts';
import type { ItemType } from './catalogue/types.ts';

const READERS: Partial<Record<ItemType, MethodName>> = {
  itMail: 'Mails.getById',
  itContact: 'Contacts.getById',
  itCalendar: 'Occurrences.getById',
  itTask: 'Tasks.getById',
  itNote: 'Notes.getById',
};

/** Asks for a mail, contact, event, occurrence, task or note, whichever the id names. */
export function readItem(id: string, settings: CallSettings): Promise<{ result: object }> {
  // Must come before the table, which has no reader for events.
  if (id.startsWith('tavrostorage://event/')) return Events.getById({ id }, settings);
  return callMethod(READERS[itemTypeOf(id) ?? 'itMail'] ?? 'Mails.getById', { ids: [id] }, settings);
}

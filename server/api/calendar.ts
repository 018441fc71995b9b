/*
 * Answers the calendar calls of the API: it lists occurrences, reads and writes them, takes
 * answers to invitations and tells when people are free. Reads find an occurrence first and then
 * turn it into a record for the calling account. Changes go through the one write of the call, so
 * every item changed in a call shares its watermark. Ids that lead nowhere and values that can't
 * be read end in a ServerError.
 */
import { ErrorCodeNoSuchEntity, ErrorCodeNotPermitted } from '../../app/web/webmail/api/catalogue/consts.ts';
import { answer } from '../calendar/answers.ts';
import { allDetails, type StoredEvent } from '../calendar/event.ts';
import { availabilityOf } from '../calendar/freeBusy.ts';
import { eventFile } from '../calendar/ics.ts';
import { inboxMethods } from '../calendar/inbox.ts';
import { listOccurrences } from '../calendar/list.ts';
import { findOccurrence } from '../calendar/occurrences.ts';
import { occurrenceRecords, visibleDetails } from '../calendar/record.ts';
import { removeOccurrence } from '../calendar/remove.ts';
import { createEvent, setOccurrence } from '../calendar/write.ts';
import { readOnlyEvent, writeableOccurrence } from '../calendar/writeRights.ts';
import { seedEvents } from '../data/events.ts';
import type { ItemKind } from '../world/item.ts';
import { readStamp } from '../world/zone.ts';
import type { Call, Methods } from './call.ts';
import { each, eachOnly, ServerError } from './errors.ts';
import { withFields } from './itemList.ts';
import { written } from './items.ts';
import { pageOf } from './query.ts';

export const eventKind: ItemKind<StoredEvent> = {
  folderType: 'FCalendar',
  seed: seedEvents,
  toFile: eventFile,
  // One event can yield several sets of details, and visibleDetails is asked about each of them
  // for this reader.
  filesOf: (event, reader) => allDetails(event).flatMap((details) => visibleDetails(event, details, reader).files),
};

/** Events, their occurrences, invitations and availability. */
export const calendar: Methods = {
  ...inboxMethods,

  'Events.create': (call, { events }) => each(events, (given, index) => written(call, createEvent(call, given), index)),

  'Events.getById': (call, { id }) => {
    // Takes out the fields that describe an occurrence, so that the rest can stand for the event.
    // The id is replaced too: the answer carries the event's own id, even if an occurrence was
    // asked for.
    const { eventId, isException, hasReminder, isRecurrent, seqNumber, modification, ...event } = occurrenceOf(
      call,
      id,
    );
    return { result: { ...event, id: eventId } };
  },

  'Occurrences.get': (call, { folderIds, query = {} }) => {
    const found = listOccurrences(call, folderIds, query);
    const recordOf = occurrenceRecords(call);
    // The total counts what was found before the page is cut: 120 occurrences with a page of 50
    // give 50 records and a total of 120.
    return {
      list: pageOf(found, query).map((one) => withFields(recordOf(one), query.fields)),
      totalItems: found.length,
    };
  },

  'Occurrences.getById': (call, { ids }) => each(ids, (id) => occurrenceOf(call, id)),

  'Occurrences.set': (call, { occurrences }) =>
    each(occurrences, (given, inputIndex) => {
      const id = setOccurrence(call, given);
      // clients take an id in the answer for a change of the whole series, and read all calendars again
      return { inputIndex, ...(id === given.id ? {} : { id }), watermark: call.write.watermark };
    }),

  'Occurrences.remove': (call, { occurrences }) => eachOnly(occurrences, (given) => removeOccurrence(call, given)),

  'Occurrences.setPartStatus': (call, { id, response }) => {
    const { event, key, details } = writeableOccurrence(call, id);
    const status = response.status ?? '';
    // Only a guest's copy of an event that still takes place can be answered.
    if (!event.isGuestCopy || details.isCancelled) throw readOnlyEvent();
    // A missing status has become an empty text by now and is refused here as well, before
    // anything is written.
    if (status !== 'PartAccepted' && status !== 'PartTentative' && status !== 'PartDeclined') {
      throw new ServerError(ErrorCodeNotPermitted, "Value '%1' cannot be set.", status);
    }
    // An id with a "#" names one occurrence, so its key goes along. Without one the key is left
    // out, and the answer isn't tied to a single occurrence.
    answer(call.world, call.write, event, id.includes('#') ? key : undefined, { status, comment: response.message });
    return {};
  },

  'FreeBusy.get': ({ world, account: { timeZone } }, params) => {
    // Both ends are read in the account's time zone. A single unreadable one refuses the whole
    // call and is quoted in the error.
    const [start, end] = [params.start, params.end].map((text) => {
      const time = readStamp(text, timeZone);
      if (time === undefined) throw new ServerError(ErrorCodeNotPermitted, "Value '%1' cannot be set.", text);
      return time;
    });
    return { list: params.userAddresses.map((address) => availabilityOf(world, address, { start, end }, timeZone)) };
  },
};

function occurrenceOf(call: Call, id: string) {
  const occurrence = findOccurrence(call.world, id, call.account);
  if (!occurrence) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
  return occurrenceRecords(call)(occurrence);
}

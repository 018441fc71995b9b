/*
 * Builds the questions that are asked before events are deleted; showing them and acting on the
 * answer is left to the caller. One question covers events the user may not delete, one asks how
 * much of a series is meant, and one warns that others will be notified. The last two depend on
 * whether the user created the event and whether anybody else takes part in it.
 */
import { tr } from '../../locale/translate.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { Question, ScopeQuestion } from './questions.ts';

/**
 * A function, so that the text is translated when a question is built and not when the module
 * loads.
 */
const keep = () => tr("Don't Delete", 'calendar');

/** Public calendars send no notices. */
function notifiesOthers(record: Occurrence): boolean {
  // A record whose folder isn't found counts as not public, so its guests are assumed to be
  // notified.
  return record.t_getAttendeeCountWithoutCreator() > 0 && !record.t_getFolderRecord()?.folder.t_isPlacePublic();
}

export const deleteRestQuestion = (): Question => ({
  title: tr('Not allowed', 'calendar'),
  msg: tr(
    "You don't have rights to delete some of the selected events. Do you want to delete the rest of them?",
    'calendar',
  ),
  buttonText: {
    yes: tr('Delete all possible', 'calendar', { t_comment: 'a button: delete those events that the user may delete' }),
    no: keep(),
  },
});

export function deleteRepeatingQuestion(records: readonly Occurrence[]): ScopeQuestion {
  const cancel = tr('Cancel', 'common');
  const all = tr('All', 'calendar');
  // Several records share one question, so 'no' means whole series here, even for the user's own,
  // where a single record would offer this and future events.
  if (records.length > 1) {
    return {
      title: tr('Some repeating events selected', 'calendar'),
      msg: tr('Do you want to delete only the selected events or all events in the selected series?', 'calendar'),
      buttonText: { yes: tr('Selected Events', 'calendar'), no: all, cancel },
      scopes: { yes: 'modifyThis', no: 'modifyAll' },
    };
  }
  // An event without other attendees, or in a public calendar, is treated like the user's own even
  // if somebody else created it.
  const isInvitation = records.some((record) => notifiesOthers(record) && !record.t_isCreator());
  // `scopes` must match the button texts: 'no' reads "All" with `modifyAll` and "Future Events"
  // with `modifyAllFollowing`. Cancel has no scope, as nothing is deleted then.
  return {
    title: tr('Repeating event', 'calendar'),
    msg: isInvitation
      ? tr('Do you want to delete only this event or all events in the series?', 'calendar')
      : tr('Do you want to delete only this event or this and all future events?', 'calendar'),
    buttonText: { yes: tr('This Event', 'calendar'), no: isInvitation ? all : tr('Future Events', 'calendar'), cancel },
    scopes: { yes: 'modifyThis', no: isInvitation ? 'modifyAll' : 'modifyAllFollowing' },
  };
}

/** Undefined when nobody is notified of the removal. */
export function notifyQuestion(records: readonly Occurrence[]): Question | undefined {
  const meetings = records.filter(notifiesOthers);
  if (meetings.length === 0) return undefined;
  // Taken from `meetings`, so equal lengths below mean that every meeting is an invitation.
  const invitations = meetings.filter((record) => !record.t_isCreator());
  // Counts all records, not only meetings: an invitation selected together with a plain event is
  // asked about as "Decline meetings?".
  const isSeveral = records.length > 1;
  if (invitations.length === meetings.length) {
    const isReservation = invitations.every((record) => record.t_getFolderRecord()?.folder.t_isPlaceResource());
    return { ...declineTexts(isSeveral, isReservation), buttonText: { yes: tr('Decline', 'calendar'), no: keep() } };
  }
  const title = isSeveral ? tr('Delete meetings?', 'calendar') : tr('Delete meeting?', 'calendar');
  // Invitations and own meetings are mixed here, so the text names both consequences.
  if (invitations.length > 0) {
    return {
      title,
      msg: tr('Do you want to decline invitations and send cancellations of the selected events?', 'calendar'),
      buttonText: { yes: tr('Decline and Delete', 'calendar'), no: keep() },
    };
  }
  const msg = isSeveral
    ? tr(
        'You invited people or reserved resources for these meetings. If you delete them, they will be notified that you cancelled the events.',
        'calendar',
      )
    : tr(
        'You invited people or reserved resources for this meeting. If you delete it, they will be notified that you cancelled the event.',
        'calendar',
      );
  return { title, msg, buttonText: { yes: tr('Delete and Notify', 'calendar'), no: keep() } };
}

function declineTexts(isSeveral: boolean, isReservation: boolean): Pick<Question, 'title' | 'msg'> {
  if (isSeveral) {
    return {
      title: tr('Decline meetings?', 'calendar'),
      msg: tr(
        'You were invited to these events. If you delete them, the organizers will be notified that you declined the invitation.',
        'calendar',
      ),
    };
  }
  // Reached for a single record only; several reservations get the general text above.
  if (isReservation) {
    return {
      title: tr('Decline resource reservation?', 'calendar'),
      msg: tr('If you delete it, the organizer will be notified that you declined the reservation', 'calendar'),
    };
  }
  return {
    title: tr('Decline meeting?', 'calendar'),
    msg: tr(
      'You were invited to this event. If you delete it, the organizer will be notified that you declined the invitation.',
      'calendar',
    ),
  };
}

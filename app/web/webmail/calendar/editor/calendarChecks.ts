// The checks before an event is saved into a calendar, or moved to another one.

import type { Folder } from '../../common/folders/data/Folder.ts';
import { tr } from '../../locale/translate.ts';
import { ask } from '../commands/questions.ts';
import type { Messages } from '../context.ts';
import { Occurrence } from '../data/Occurrence.ts';
import type { OccurrenceValues } from '../data/occurrenceFields.ts';

/**
 * All that the checks need to know, so that saving and moving share one set of rules.
 */
export interface Placement {
  to: Folder;
  /** Missing for a new event. */
  from: Folder | undefined;
  values: OccurrenceValues;
  /** Without the organizer. */
  formerAttendeeCount: number;
  /** The user has chosen the reminder, or the event comes to the calendar with it. */
  isReminderNew: boolean;
  wantsPrivacy: boolean;
  isByCtxMenu?: boolean;
}

export interface Objection {
  title: string;
  msg: string;
  /** A notice only: the user may go on. */
  canContinue: boolean;
}

/**
 * Used for the former and the present count alike, since the two are compared.
 */
export const countAttendees = ({ attendees = [] }: OccurrenceValues) =>
  Occurrence.getAttendeeCountWithoutCreator(attendees);

/**
 * Returns the first objection that applies. Those that forbid the write come before the notices,
 * so nobody is asked to continue with something that is then refused.
 */
export function objectionTo(placement: Placement): Objection | undefined {
  const { to, from, values, formerAttendeeCount, isReminderNew, wantsPrivacy, isByCtxMenu = false } = placement;
  const count = countAttendees(values);
  // A new event has no former calendar and counts as staying with its owner.
  const isSameOwner = !from || from.emailAddress === to.emailAddress;
  const reminderCounts = isReminderNew && values.reminder?.isSet === true && !to.isPlaceMailbox();

  if (count > 0 && to.t_isPlaceResource() && !isByCtxMenu) {
    return cannotSave(
      tr(
        'You cannot create an event with attendees or resources in this calendar. Create the event in your own calendar, or in a delegated calendar.',
        'calendar',
      ),
    );
  }
  // An unchanged number of attendees passes, so an event that already has guests can still be
  // edited. With 2 before and 3 now, the target has to allow invitations, and so does the former
  // calendar if it has the same owner.
  if (count > 0 && count !== formerAttendeeCount && (cannotInvite(to) || (from && isSameOwner && cannotInvite(from)))) {
    return cannotSave(
      tr(
        'You do not have delegation rights to invite people on behalf of user %1. Use your own calendar.',
        'calendar',
        {
          t_args: [to.ownerName || to.emailAddress],
        },
      ),
    );
  }
  // Reached when inviting is no obstacle: an event with attendees still can't go to another owner.
  if (count > 0 && !isSameOwner) {
    const msg = tr(
      "This event cannot be moved into calendar '%1' because there are attendees. If you want to move this event, remove the attendees first.",
      'calendar',
      { t_args: [to.name] },
    );
    return { title: tr('Cannot move event', 'calendar'), msg, canContinue: false };
  }
  // The notices below concern calendars other than a mailbox's own, and events that have attendees
  // or a reminder that counts.
  if (to.isPlaceMailbox() || (!reminderCounts && count === 0)) return undefined;

  const isShared = to.t_isPlacePeople() && to.isWriteableFolder() && !to.isDelegated;
  const isPublic = to.t_isPlacePublic() && to.isWriteableFolder();
  // Conditions that don't hold leave a falsy entry, which the filter drops. The rest are shown
  // together, one on each line.
  const notices = [
    ((reminderCounts && isShared) || isPublic || isByCtxMenu) &&
      tr('The reminder will not appear because the event is not in your Calendar folder.', 'calendar'),
    wantsPrivacy && tr('Event will not be set as private because it is not in your Calendar folder.', 'calendar'),
    count > 0 &&
      !to.isDelegated &&
      tr('Invitation will not be sent to attendees because the event is not in your Calendar folder.', 'calendar'),
  ].filter(Boolean);
  return notices.length > 0 ? { title: placeName(to), msg: notices.join('\n'), canContinue: true } : undefined;
}

/** Shows a message or a question; true allows the write. */
export async function overrule(messages: Messages, { title, msg, canContinue }: Objection): Promise<boolean> {
  if (!canContinue) {
    messages.show({ title, msg, buttons: 'OK' });
    return false;
  }
  const buttonText = { yes: tr('Continue Anyway', 'calendar'), no: tr('Cancel', 'common') };
  // Any answer other than yes stops the write.
  return (await ask(messages, { title, msg, buttonText })) === 'yes';
}

/** For a move by the context menu. */
export async function controlDataBeforeMoveToCalendar(
  messages: Messages,
  to: Folder,
  from: Folder,
  values: OccurrenceValues,
): Promise<boolean> {
  // The former count equals the present one, as a move invites nobody new; the check of invitation
  // rights is thereby passed over. The reminder counts as new because it comes to the calendar
  // with the event.
  const objection = objectionTo({
    to,
    from,
    values,
    formerAttendeeCount: countAttendees(values),
    isReminderNew: true,
    wantsPrivacy: values.isPrivate === true,
    isByCtxMenu: true,
  });
  return !objection || overrule(messages, objection);
}

/**
 * True for a folder that is neither delegated, nor in a mailbox, nor public.
 */
const cannotInvite = (folder: Folder) => !folder.isDelegated && !folder.isPlaceMailbox() && !folder.t_isPlacePublic();

const cannotSave = (msg: string): Objection => ({
  title: tr('Cannot save event', 'calendar'),
  msg,
  canContinue: false,
});

/**
 * Only needed for the title of the notices, which a mailbox folder never reaches. What is neither
 * people nor resource is named as public.
 */
function placeName(folder: Folder): string {
  if (folder.t_isPlacePeople()) return tr('People', 'calendar', { t_comment: 'calendars of other people' });
  return folder.t_isPlaceResource()
    ? tr('Resources', 'calendar', { t_comment: 'calendars of rooms and equipment' })
    : tr('Public Calendars', 'calendar');
}

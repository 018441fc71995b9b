import {
  ErrorCodeAccessDenied,
  ErrorCodeNoSuchEntity,
  ErrorCodeNoSuchFolder,
  ErrorCodeNotPermitted,
} from '../../app/web/webmail/api/catalogue/consts.ts';
import type { Call } from '../api/call.ts';
import { ServerError } from '../api/errors.ts';
import { targetFolder } from '../api/items.ts';
import type { Folder } from '../world/folder.ts';
import { folderId, parseItemId } from '../world/ids.ts';
import { canWrite } from '../world/rights.ts';
import { EVENTS, type EventContent, hasGuests } from './event.ts';
import { actsFor } from './inbox.ts';
import { findOccurrence, type Occurrence } from './occurrences.ts';
import { isHidden } from './record.ts';

const WITHOUT_DELEGATION = {
  invite: "You do not have delegation rights to invite people on behalf of user '%1'.",
  cancel: "You do not have delegation rights to cancel meetings on behalf of user '%1'.",
} as const;

/** A calendar that the user may write to; the own default calendar when none is named. */
export function writeableCalendar(call: Call, id: string | undefined): Folder {
  if (id) needWriteAccess(call, id);
  return targetFolder(call, EVENTS, id);
}

/** An occurrence that the user may change, answer or delete. */
export function writeableOccurrence(call: Call, id = ''): Occurrence {
  const address = parseItemId(id);
  if (address) needWriteAccess(call, folderId(address.domain, address.user, address.segment));
  const occurrence = findOccurrence(call.world, id, call.account);
  if (!occurrence) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
  if (isHidden(occurrence.event, occurrence.details, call.account)) throw readOnlyEvent();
  return occurrence;
}

/**
 * Whether the guests are notified of a change; for events in a public calendar they aren't. Fails when the user may
 * write to another user's calendar, but not in their name.
 */
export function maySend(call: Call, calendar: Folder, what: 'invite' | 'cancel', ...events: EventContent[]): boolean {
  const owner = call.world.accounts.get(calendar.mailbox.user);
  if (!owner || !events.some(hasGuests)) return false;
  if (actsFor(call.account, owner)) return true;
  throw new ServerError(ErrorCodeAccessDenied, WITHOUT_DELEGATION[what], owner.fullName || owner.login);
}

export const readOnlyEvent = () => new ServerError(ErrorCodeNotPermitted, 'This is a read-only event.');

/** Clients need different errors for a deleted calendar, a deleted event and withdrawn rights. */
function needWriteAccess(call: Call, id: string): void {
  const calendar = call.world.folder(id);
  if (!calendar) throw new ServerError(ErrorCodeNoSuchFolder, "The folder doesn't exist.");
  if (canWrite(call.access(calendar))) return;
  throw new ServerError(
    ErrorCodeAccessDenied,
    "You don't have appropriate rights. It is possible that the owner of the folder has withdrawn permissions given to you.",
  );
}

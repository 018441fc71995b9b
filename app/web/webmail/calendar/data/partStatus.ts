import type * as api from '../../api/api.ts';
import { constants } from '../../frame/start/constants.ts';

/** The reply of a calendar's owner, or without one of the user; null when they aren't invited. */
export function partStatusOf(attendees: readonly api.Attendee[], owner: string | undefined): api.PartStatus | null {
  const addresses = (owner ? [owner] : constants.userEmails).map((address) => address.toLowerCase());
  return attendees.find(({ emailAddress = '' }) => addresses.includes(emailAddress.toLowerCase()))?.partStatus ?? null;
}

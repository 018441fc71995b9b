/*
 * Turns the addresses written for an event into attendee entries, linked to the user names of
 * local mailboxes where there are any. `readAttendees` looks up each address with `mailboxAt`,
 * expands groups and merges duplicates, while the organizer's entry is given to it ready-made.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Person } from '../world/account.ts';
import type { Mailbox } from '../world/folder.ts';
import type { World } from '../world/world.ts';
import type { Attendee } from './event.ts';

export function asOrganizer({ login, fullName, emails }: Person): Attendee {
  const emailAddress = emails[0];
  return {
    displayName: fullName,
    emailAddress,
    role: 'RoleOrganizer',
    isNotified: false,
    partStatus: 'PartAccepted',
    user: login,
  };
}

/** The mailbox of a person, a room or a thing, by any of its addresses in any letter case. */
export function mailboxAt(world: World, address: string): Mailbox | undefined {
  const wanted = address.trim().toLowerCase();
  // Text without an @ is not looked up as a person's address and can match a resource only.
  const account = wanted.includes('@') ? world.account(wanted) : undefined;
  if (account) return account.mailbox;
  return [...world.common.values()].find((mailbox) => isResource(mailbox) && mailbox.owner.mailAddress === wanted);
}

export const isResource = (mailbox: Mailbox) => mailbox.owner.type === 'ptResource';

/** The organizer and each guest once, without answers. A group is replaced by its members, who answer one by one. */
export function readAttendees(world: World, given: readonly ApiRecord<'Attendee'>[], organizer: Attendee): Attendee[] {
  // The organizer goes in first, so they lead the result and an invitation to themselves is
  // skipped as a duplicate.
  const attendees = new Map([[organizer.user ?? organizer.emailAddress.toLowerCase(), organizer]]);
  for (const { displayName, emailAddress, role, isNotified } of given) {
    if (!emailAddress || role === 'RoleOrganizer') continue;
    const { user, owner } = mailboxAt(world, emailAddress) ?? {};
    // An address with a user is a person already, so only other addresses are tried as groups. One
    // without members becomes a plain guest.
    const members = user ? [] : world.peopleAt(emailAddress);
    const people =
      members.length > 0
        ? members.map(({ fullName, address, login }) => ({ displayName: fullName, emailAddress: address, user: login }))
        : [{ displayName: displayName || owner?.displayName || '', emailAddress, user }];
    for (const person of people) {
      const key = person.user ?? person.emailAddress.toLowerCase();
      // The first entry wins: someone invited directly as optional and again through a group stays
      // optional.
      if (attendees.has(key)) continue;
      attendees.set(key, {
        ...person,
        role: role ?? 'RoleRequiredAttendee',
        isNotified: isNotified ?? false,
        partStatus: 'PartNotResponded',
      });
    }
  }
  return [...attendees.values()];
}

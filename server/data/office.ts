/*
 * Assembles the seed of a server: domain, kinds, groups and directory are plain values, while
 * accounts and common mailboxes are functions, because they can only be built once there is a
 * world to belong to.
 */
import { AREAS } from '../areas.ts';
import { Account } from '../world/account.ts';
import type { Seed } from '../world/world.ts';
import { accountData } from './accountData.ts';
import { commonMailboxes, mailboxOf } from './folders.ts';
import { DIRECTORY, DOMAIN, GROUPS, PEOPLE } from './people.ts';

/** The people, folders and items that every server starts with. */
export const officeSeed: Seed = {
  domain: DOMAIN,
  kinds: AREAS.flatMap((area) => area.kind ?? []),
  groups: GROUPS,
  directory: DIRECTORY,
  accounts: (world) => PEOPLE.map((person) => new Account(world, person, { data: accountData, mailbox: mailboxOf })),
  common: (world) => commonMailboxes(world),
};

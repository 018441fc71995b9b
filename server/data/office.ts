import { Account } from '../world/account.ts';
import type { Seed, World } from '../world/world.ts';
import { accountData } from './accountData.ts';
import { commonMailboxes, mailboxOf } from './folders.ts';
import { DIRECTORY, DOMAIN, GROUPS, PEOPLE } from './people.ts';

/** The people, folders and mails that every server starts with. */
export const officeSeed: Seed = {
  domain: DOMAIN,
  groups: GROUPS,
  directory: DIRECTORY,
  accounts: (world) => PEOPLE.map((person) => new Account(DOMAIN, person, seedOf(world))),
  common: (world) => commonMailboxes(world),
};

const seedOf = (world: World) => ({
  timeZone: world.timeZone,
  data: (account: Account) => accountData(account, world),
  mailbox: (account: Account) => mailboxOf(account, world),
});

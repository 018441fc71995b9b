/*
 * Lists and looks up the users, groups and domains that a client can choose from. They come from
 * the world's accounts and its directory, and the list of users also gets the caller's own crowd,
 * which peopleState fills.
 */
import { ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { StateSetters } from '../side/command.ts';
import { perAccount } from '../world/account.ts';
import type { Methods } from './call.ts';
import { ServerError } from './errors.ts';

/** Further users that only this user sees, to measure a large company. They have no accounts. */
export const crowdOf = perAccount((): ApiRecord<'Principal'>[] => []);

export const peopleState: StateSetters = {
  users(count: number, { account }) {
    const names = ['Ada', 'Björn', 'Carla', 'Dmitri', 'Élise', 'Farid', 'Greta', 'Hugo'];
    const crowd = crowdOf(account);
    // Emptied in place, because crowdOf hands out the array that the listing reads. A new count
    // thus replaces the former crowd, and 0 removes it.
    crowd.length = 0;
    for (let n = 0; n < count; n++) {
      // The multiplication scatters the numbers so that the crowd doesn't arrive sorted: with a
      // count of 10, n = 1 gives "Björn Colleague9" and n = 2 "Carla Colleague8". The numbers stay
      // distinct unless the count is a multiple of the prime 7919.
      const displayName = `${names[n % names.length]} Colleague${(n * 7919) % count}`;
      crowd.push({ id: `colleague${n}`, type: 'ptUser', displayName, mailAddress: `colleague${n}@${account.domain}` });
    }
  },
};

/** Users, groups and domains. */
export const people: Methods = {
  'Principals.get': ({ world, account }, { users, groups, domains }) => ({
    list: [
      ...(users ? [...world.accounts.values()].map(({ principal }) => principal) : []),
      ...(users ? crowdOf(account) : []),
      ...(groups ? world.directory.filter(({ type }) => type === 'ptGroup') : []),
      ...(domains ? world.directory.filter(({ type }) => type === 'ptDomain') : []),
    ],
  }),

  'Principals.getByEmail': ({ world }, { email }) => {
    const wanted = email.toLowerCase();
    const group = world.directory.find(({ mailAddress }) => mailAddress?.toLowerCase() === wanted);
    // An account wins over a directory entry with the same address.
    const principal = world.account(email)?.principal ?? group;
    if (!principal) throw new ServerError(ErrorCodeNoSuchEntity, 'User not found.');
    return { principal };
  },
};

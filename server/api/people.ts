import { ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { Methods } from './call.ts';
import { ServerError } from './errors.ts';

/** Users, groups and domains. */
export const people: Methods = {
  'Principals.get': ({ world }, { users, groups, domains }) => ({
    list: [
      ...(users ? [...world.accounts.values()].map((account) => account.principal) : []),
      ...(groups ? world.directory.filter(({ type }) => type === 'ptGroup') : []),
      ...(domains ? world.directory.filter(({ type }) => type === 'ptDomain') : []),
    ],
  }),

  'Principals.getByEmail': ({ world }, { email }) => {
    const wanted = email.toLowerCase();
    const group = world.directory.find(({ mailAddress }) => mailAddress?.toLowerCase() === wanted);
    const principal = world.account(email)?.principal ?? group;
    if (!principal) throw new ServerError(ErrorCodeNoSuchEntity, 'User not found.');
    return { principal };
  },
};

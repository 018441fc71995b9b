/*
 * Describes those who can be given rights, as records that a picker sorts and searches in the
 * browser. The proxy asks for users, groups and domains together, and two fields are then computed
 * from type, name and address. UserPrincipals orders by `sortValue` and compares the typed text,
 * in capitals, with the beginnings of `searchFields`.
 */
import type * as api from '../../../api/api.ts';
import type { Fields } from '../../../frame/data/fields.ts';
import { Model } from '../../../frame/data/Model.ts';
import type { RecordProxy } from '../../../frame/data/Operation.ts';
import type { RpcMethods } from '../../../frame/data/proxyTypes.ts';
import { ServerProxy } from '../../../frame/data/ServerProxy.ts';
import { latinize } from '../../../frame/utils/latinize.ts';
import { unspacedNames } from '../../../frame/utils/unspacedNames.ts';
import { tr } from '../../../locale/translate.ts';

export interface PrincipalFields {
  id: string;
  type?: api.PrincipalType;
  displayName: string;
  mailAddress: string;
  address?: string;
  /** One that is given stays. */
  sortValue: string;
  /** The texts, in capitals, by whose beginning it is found. Those that are given are kept beside the computed ones. */
  searchFields: string[];
}

/**
 * The leading space puts it before names that begin with a letter or digit.
 */
const SORTS_FIRST = ' 0';
const SORTS_LAST = 'Z'.repeat(17);

/** A user, group, resource or domain of the server, to which rights can be given. */
export class Principal extends Model<PrincipalFields> {
  static override readonly fields: Fields<PrincipalFields> = {
    id: {},
    type: {},
    displayName: { defaultValue: '', toDisplay: true },
    mailAddress: { defaultValue: '', toDisplay: true },
    address: {},
    sortValue: {
      persist: false,
      weakDependencies: true,
      // A domain ignores even a given value. For the others a given one wins, then the name in
      // capitals; the row of Z is for those without either.
      convert(given: string | undefined, principal) {
        if (principal.get('type') === 'ptDomain') return SORTS_FIRST;
        return given || principal.get('displayName').toUpperCase() || SORTS_LAST;
      },
    },
    searchFields: {
      defaultValue: [],
      persist: false,
      convert(given: string[], principal) {
        const name = principal.get('displayName').toUpperCase();
        const everyone =
          principal.get('type') === 'ptDomain'
            ? tr('EVERYONE', 'sharing', { t_comment: 'in capitals in most languages' }).toUpperCase()
            : '';
        // "Ann Lee" gives ANN, LEE and ANN LEE, so either word or the whole name finds her.
        const names = [...name.split(' '), name, ...unspacedNames(name)];
        const texts = [...names, principal.get('mailAddress').toUpperCase(), ...given, everyone];
        // Latinized forms are added, not substituted, so either spelling matches. Empty texts drop
        // out; a record left with none matches no key, not even the empty one.
        return [...new Set([...texts, ...texts.map(latinize)])].filter(Boolean);
      },
    },
  };

  protected static override createProxy(): RecordProxy {
    return new UserPrincipalProxy(Principal);
  }
}

export class UserPrincipalProxy extends ServerProxy<Principal> {
  protected override readonly rpcMethods: RpcMethods = { read: 'Principals.get' };
  protected override readonly defaultParams = { users: true, groups: true, domains: true, query: undefined };
}

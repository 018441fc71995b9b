/*
 * Signs users in and out and serves what belongs to their account: addresses, settings, quota,
 * languages and time zones. Settings form a tree of nested records. Reading follows each queried
 * path with valueAt, wraps what it finds with treeWith and merges the pieces into one reply;
 * writing merges the client's tree into the stored one.
 */
import { ErrorCodeAccessDenied, ErrorCodeOperationFailed } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { Settings } from '../world/account.ts';
import type { World } from '../world/world.ts';
import type { Call, Methods } from './call.ts';
import { ServerError } from './errors.ts';

/**
 * The account alone is enough for userDetails, so it can also be called where there is no full
 * call yet.
 */
type Owner = Pick<Call, 'account'>;

const ENGLISH = [
  { name: 'English (UK)', code: 'en-gb', shortCode: 'en' },
  { name: 'English (US)', code: 'en-us', shortCode: 'en' },
];

export const session: Methods = {
  'Session.logout': (call) => {
    call.world.sessions.close(call.session);
    return {};
  },

  'Session.getUserVoiceUrl': () => ({ accessUrl: '/feedback/' }),

  'Session.whoAmI': (call) => ({ userDetails: userDetails(call) }),

  'Session.setUserInfo': (call, { userDetails: { preferredAddress, replyToAddress } }) => {
    const { data } = call.account;
    // Only a missing address keeps the old one; an empty text replaces it.
    data.preferredAddress = preferredAddress ?? data.preferredAddress;
    data.replyToAddress = replyToAddress ?? data.replyToAddress;
    return {};
  },

  'Session.getSettings': (call, { query }) => {
    const settings: Settings = {};
    for (const path of query) {
      const value = valueAt(call.account.data.settings, path);
      // Paths that lead nowhere are left out. Two paths under one root share its branch:
      // ["webmail", "a"] and ["webmail", "b"] give a single "webmail" with both members.
      if (value !== undefined) merge(settings, treeWith(path, value));
    }
    return { settings };
  },

  'Session.setSettings': (call, { settings }) => {
    // Other roots are ignored without an error.
    for (const root of ['webmail', 'shared', 'admin']) {
      if (settings[root]) merge(call.account.data.settings, { [root]: settings[root] });
    }
    return {};
  },

  'Session.getQuotaInformation': (call) => {
    const { account } = call;
    let messagesUsed = 0;
    // Counted anew on each call from the folders, so there is no counter to keep in step.
    for (const folder of account.mailbox.folders.values()) messagesUsed += folder.mails.size;
    const { itemLimit = 0, limit } = account.data.quota;
    const limits = { messagesLimit: itemLimit, spaceLimit: limit, percentLimitForWarning: 80 };
    return { quotaInfo: { ...limits, messagesUsed, spaceUsed: account.used } };
  },

  'Session.getAvailableLanguages': (call) => ({
    // English is one table, but two locales
    languages: call.client.languages.flatMap((language) => (language.code === 'en' ? ENGLISH : [language])),
  }),

  'Session.getAvailableTimeZones': ({ account, world }) => ({
    zones: [...new Set([...Intl.supportedValuesOf('timeZone'), 'UTC', world.timeZone, account.timeZone])].sort(),
  }),
};

/** The user with this name and password; the only method that needs no session. */
export function findUser(world: World, userName: string, password: string) {
  const account = world.account(userName);
  // An unknown name and a wrong password give the same error, so the answer doesn't tell which
  // names exist. That an account is closed is told only after the password has matched.
  if (!account || account.data.password !== password) {
    throw new ServerError(ErrorCodeOperationFailed, 'The user name or the password is wrong.');
  }
  if (account.data.isDenied)
    throw new ServerError(ErrorCodeAccessDenied, 'Your administrator has closed this account.');
  return account;
}

export function userDetails({ account }: Owner) {
  const { preferredAddress, replyToAddress } = account.data;
  const { loginName, fullName, emails } = account;
  return { id: account.principal.id, loginName, fullName, emails, preferredAddress, replyToAddress };
}

/** Lays one tree over another: records member by member, lists and plain values whole. */
function merge(target: Settings, source: Settings): void {
  for (const [name, value] of Object.entries(source)) {
    // Reading this name would give the prototype shared by all plain objects, and merging into it
    // would change every one of them.
    if (name === '__proto__') continue;
    const old = target[name];
    // Laying { a: { y: 3 } } over { a: { x: 1, y: 2 } } gives { a: { x: 1, y: 3 } }. Members
    // missing from the source stay, so a merge can't remove any. Other values are cloned, so the
    // two trees don't share objects.
    if (isTree(value) && isTree(old)) merge(old, value);
    else target[name] = structuredClone(value);
  }
}

/**
 * Once a step misses or meets a list or plain value, the rest of the path stays undefined.
 * Inherited members don't count as found.
 */
function valueAt(tree: unknown, path: readonly string[]): unknown {
  return path.reduce<unknown>(
    (node, name) => (isTree(node) && Object.hasOwn(node, name) ? node[name] : undefined),
    tree,
  );
}

/**
 * Builds from the last name outwards: ["webmail", "list", "size"] with 5 becomes { webmail: {
 * list: { size: 5 } } }.
 */
function treeWith(path: readonly string[], value: unknown): Settings {
  return path.reduceRight<unknown>((inner, name) => ({ [name]: inner }), value) as Settings; // a path has a first name
}

/**
 * Null is tested because its typeof is "object" too; lists are kept out so that merge replaces
 * them whole.
 */
const isTree = (value: unknown): value is Settings =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

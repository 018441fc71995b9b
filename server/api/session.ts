import { createHash, randomBytes } from 'node:crypto';
import {
  ErrorCodeAccessDenied,
  ErrorCodeNoSuchEntity,
  ErrorCodeOperationFailed,
} from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Settings, SignatureImage } from '../world/account.ts';
import type { World } from '../world/world.ts';
import { readStamp, writeStamp } from '../world/zone.ts';
import type { Call, Methods } from './call.ts';
import { each, eachOnly, ServerError } from './errors.ts';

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

  'Session.whoAmI': (call) => ({ userDetails: userDetails(call) }),

  'Session.setUserInfo': (call, { userDetails: { preferredAddress, replyToAddress } }) => {
    const { data } = call.account;
    data.preferredAddress = preferredAddress ?? data.preferredAddress;
    data.replyToAddress = replyToAddress ?? data.replyToAddress;
    return {};
  },

  'Session.getSettings': (call, { query }) => {
    const settings: Settings = {};
    for (const path of query) {
      const value = valueAt(call.account.data.settings, path);
      if (value !== undefined) merge(settings, treeWith(path, value));
    }
    return { settings };
  },

  'Session.setSettings': (call, { settings }) => {
    const { webmail, shared } = settings;
    merge(call.account.data.settings, { ...(webmail ? { webmail } : {}), ...(shared ? { shared } : {}) });
    return {};
  },

  'Session.getOutOfOffice': (call) => ({ settings: outOfOffice(call) }),

  'Session.setOutOfOffice': (call, { settings }) => {
    // bounds without an offset mean the zone that the user has now
    call.account.data.outOfOffice = inZone(settings, call.account.timeZone);
    return {};
  },

  'Session.getSignatureImageList': (call) => ({ list: signatureImages(call) }),

  'Session.addSignatureImage': (call, { ids }) =>
    each(ids, (id) => {
      const upload = call.session.uploads.get(id);
      if (!upload) {
        throw new ServerError(ErrorCodeNoSuchEntity, 'The upload has expired. Please choose the file again.');
      }
      const image = signatureImage(randomBytes(16).toString('hex'), upload.name, upload);
      call.account.data.signatureImages.push(image);
      return { id: image.id, url: image.url };
    }),

  'Session.removeSignatureImage': (call, { ids }) =>
    eachOnly(ids, (id) => {
      const images = call.account.data.signatureImages;
      const index = images.findIndex((image) => image.id === id);
      if (index < 0) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
      images.splice(index, 1);
    }),

  'Session.getQuotaInformation': (call) => {
    const { account } = call;
    let messagesUsed = 0;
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

/** Signs somebody in; the only method that needs no session. */
export function findUser(world: World, userName: string, password: string) {
  const account = world.account(userName);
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

/** The automatic reply, with its bounds as the user's clock shows them. */
export function outOfOffice({ account }: Owner) {
  return inZone(account.data.outOfOffice, account.timeZone);
}

function inZone(reply: ApiRecord<'OutOfOfficeSettings'>, zone: string): ApiRecord<'OutOfOfficeSettings'> {
  const moved = { ...reply };
  for (const bound of ['timeRangeStart', 'timeRangeEnd'] as const) {
    const time = readStamp(reply[bound] ?? '', zone);
    if (time !== undefined) moved[bound] = writeStamp(time, zone);
  }
  return moved;
}

export function signatureImages({ account }: Owner) {
  return account.data.signatureImages.map(({ id, url }) => ({ id, url }));
}

/**
 * A picture of the signature. The signature names it by the last part of its id, put in as plain text, so these digits
 * may stand in no other id and in no address.
 */
export function signatureImage(
  digits: string,
  name: string,
  { contentType, content }: Pick<SignatureImage, 'contentType' | 'content'>,
): SignatureImage {
  const place = createHash('sha1').update(digits).digest('hex').slice(0, 16);
  const url = `/webmail/api/download/signature/${place}/${encodeURIComponent(name)}`;
  return { id: `signature/${digits}`, url, name, contentType, content };
}

/** Lays one tree over another: records member by member, lists and plain values whole. */
function merge(target: Settings, source: Settings): void {
  for (const [name, value] of Object.entries(source)) {
    if (name === '__proto__') continue;
    const old = target[name];
    if (isTree(value) && isTree(old)) merge(old, value);
    else target[name] = structuredClone(value);
  }
}

function valueAt(tree: unknown, path: readonly string[]): unknown {
  return path.reduce<unknown>(
    (node, name) => (isTree(node) && Object.hasOwn(node, name) ? node[name] : undefined),
    tree,
  );
}

function treeWith(path: readonly string[], value: unknown): Settings {
  return path.reduceRight<unknown>((inner, name) => ({ [name]: inner }), value) as Settings; // a path has a first name
}

const isTree = (value: unknown): value is Settings =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

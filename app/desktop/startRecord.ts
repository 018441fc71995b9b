/*
 * Fetches the data the client starts with, and tells a missing session from a server that can't be
 * used. The server's single address is tried first; if it answers 404, several calls run side by
 * side and their results are joined with default constants into a record of the same shape.
 * Failures come back as outcomes instead of exceptions. A separate probe asks merely whether the
 * server answers.
 */
import { QUIET, shellApi } from '../login/signIn.ts';
import { attempt } from '../web/webmail/api/api.ts';
import { ErrorCodeSessionExpired } from '../web/webmail/api/catalogue/consts.ts';
import type { ServerConstants, StartRecord } from '../web/webmail/frame/start/startRecord.ts';
import { type Look, themesOf } from '../web/webmail/styles/themes.ts';

export type RecordOutcome = StartRecord | 'noSession' | 'unreachable';

/** Milliseconds. */
const PROBE_TIMEOUT = 15_000;

/** What the client starts with. Not every server has an address for it: then it is put together from calls. */
export async function loadStartRecord(server: string, language: string): Promise<RecordOutcome> {
  try {
    const response = await fetch('/webmail/bootstrap', {
      headers: { 'X-Token': shellApi.ajax.getToken() ?? '' },
      signal: AbortSignal.timeout(QUIET.timeout),
    });
    // The `await` keeps a failure of the assembly inside this `try`; without it the caller would
    // get a rejected promise.
    if (response.status === 404) return await assembleRecord(server, language);
    const record = await response.json();
    // Checked before `userDetails`, which an error answer lacks too: an expired session would
    // otherwise pass for `unreachable`.
    if (record.error?.code === ErrorCodeSessionExpired) return 'noSession';
    return record.userDetails ? record : 'unreachable';
  } catch {
    return 'unreachable';
  }
}

/** Whether the server answers at all; without a session its refusal is an answer too. */
export async function isServerReachable(): Promise<boolean> {
  try {
    const response = await fetch(shellApi.endpoints.API_PATH, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'X-Token': shellApi.ajax.getToken() ?? '' },
      body: JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'Version.getProductVersion', params: {} }),
      signal: AbortSignal.timeout(PROBE_TIMEOUT),
    });
    // An error object counts as well, since it also carries `jsonrpc`. A proxy's HTML page does
    // not: parsing it throws, which gives false.
    return (await response.json()).jsonrpc !== undefined;
  } catch {
    return false;
  }
}

/** Empty when the record has none that can be read. */
export function serverVersionOf({ productVersion }: StartRecord): string {
  const { major, minor, revision = 0, build = 0 } = productVersion ?? {};
  const numbers = [major, minor, revision, build];
  return numbers.every(Number.isInteger) ? numbers.join('.') : '';
}

async function assembleRecord(server: string, language: string): Promise<RecordOutcome> {
  const { Certificates, Session, Version } = shellApi;
  const [user, settings, outOfOffice, images, store, version] = await Promise.all([
    attempt(Session.whoAmI(QUIET)),
    attempt(Session.getSettings({ query: [['webmail'], ['shared', 'webassist']] }, QUIET)),
    attempt(Session.getOutOfOffice(QUIET)),
    attempt(Session.getSignatureImageList(QUIET)),
    attempt(Certificates.getStatus(QUIET)),
    attempt(Version.getProductVersion(QUIET)),
  ]);
  // Has to come before the test of `ok` below, which would turn an expired session into
  // `unreachable`.
  if (user.errors.some(({ code }) => code === ErrorCodeSessionExpired)) return 'noSession';
  // without the pictures' list a saved signature would lose them
  if (!user.ok || !settings.ok || images.uncertain || outOfOffice.uncertain || version.uncertain) return 'unreachable';
  // `Object()` turns a missing section into an empty object, and the spread makes a copy.
  const webmail: Record<string, unknown> = { ...Object(settings.result.settings.webmail) };
  const { userDetails } = user.result;
  return {
    userDetails,
    settings: { webmail },
    outOfOffice: outOfOffice.result?.settings,
    signatureImageList: images.result?.list ?? [],
    certStoreStatus: store.result?.status ?? 'Uninitialized',
    productVersion: version.result?.productVersion,
    passwordPolicy: { isEnabled: false },
    publicTarget: `#public@${userDetails.loginName?.split('@')[1] ?? ''}`,
    plugins: [],
    constants: {
      ...defaultConstants(server, language, Number(webmail.webmailVersion) === 2 ? 'older' : 'newer'),
      IS_WEBASSIST_ENABLED: Object(settings.result.settings.shared).webassist === true,
    },
  };
}

/**
 * Constants for a server that supplies none. HTTPS is judged by the server's address, not the
 * page's; the time zone is the computer's; the language `en` becomes the locale `en-us`, while
 * others such as `de` stay as they are.
 */
function defaultConstants(server: string, language: string, look: Look): ServerConstants {
  return {
    LONG_POLL_TIMEOUT: 30,
    IS_NATIVE_HTML_PARSER_ENABLED: true,
    IS_RUNNING_HTTPS: server.startsWith('https:'),
    IS_INSTANT_MESSAGING_ENABLED: true,
    IS_FULLTEXT_ENABLED: true,
    IS_SPAM_LERNING_ENABLED: true,
    DISPLAY_MESSAGE_STATUS: true,
    POST_MAX_SIZE_MB: 50,
    REG_EXP_FOLDERNAME: '^[^/\\\\\\u0000-\\u001f]+$',
    THEMES: themesOf(look),
    DEFAULT_TIME_ZONE: Intl.DateTimeFormat().resolvedOptions().timeZone,
    DETECTED_LANGUAGE: language,
    DETECTED_LOCALES: language === 'en' ? 'en-us' : language,
  };
}

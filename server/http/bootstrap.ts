/*
 * Gathers the values that the client's pages start with: a large record for a signed-in session,
 * and a short set of languages plus a form token for the pages before that. Both take the
 * browser's languages from the same parser of Accept-Language, but only the record goes on to
 * settle on one locale. The record is put together anew at each call, so it shows account,
 * settings and ports as they stand at that moment.
 */
import type { IncomingMessage } from 'node:http';
import { themesOf } from '../../app/web/webmail/styles/themes.ts';
import { storeStatusOf } from '../api/certificateStore.ts';
import { FOLDER_NAME } from '../api/folders.ts';
import { automaticReplyOf } from '../api/outOfOffice.ts';
import { PASSWORD_POLICY } from '../api/passwords.ts';
import { userDetails } from '../api/session.ts';
import { signatureImageList } from '../api/signatureImages.ts';
import { GRAPH_PATH } from '../microsoft/graph.ts';
import { folderId, REMEMBERED_SEGMENT } from '../world/ids.ts';
import type { Session } from '../world/session.ts';
import { offsetAt } from '../world/zone.ts';
import { headerOf } from './answer.ts';
import { pluginList } from './plugins.ts';
import type { Services } from './services.ts';

export const UPLOAD_LIMIT_MB = 50; // of 1,000,000 bytes
const LONG_POLL_SECONDS = 30;

/** What the client starts with, so that it can show itself before it has asked for anything. */
export function bootstrapRecord(services: Services, session: Session, request: IncomingMessage) {
  const { world, client, constants, ports } = services;
  const { account } = session;
  const { data } = account;
  // An account without saved settings of either kind gets an empty object, so the reads of
  // `webmail.webmailVersion` and `shared.webassist` below don't throw and the record has both
  // keys.
  const { webmail = {}, shared = {} } = data.settings;
  const accepted = acceptedLanguages(request);
  const known = client.languages.map(({ code }) => code);
  const locale = pickLocale(accepted, known);
  // `constants` from the services is spread last, so a value set there replaces the one worked out
  // here. With IS_WEBASSIST_FORCED set to true there, the literal false gives way, and
  // IS_WEBASSIST_ENABLED turns true as well unless `constants` sets that too.
  return {
    userDetails: userDetails({ account }),
    settings: { webmail, shared },
    signatureImageList: signatureImageList(account),
    outOfOffice: automaticReplyOf(account),
    certStoreStatus: storeStatusOf(session),
    productVersion: world.productVersion,
    passwordPolicy: PASSWORD_POLICY,
    publicTarget: `#public@${world.domain}`,
    plugins: pluginList(services),
    constants: {
      USER_TIME_ZONE_OFFSET: offsetAt(account.timeZone, world.clock.now()),
      LONG_POLL_TIMEOUT: LONG_POLL_SECONDS,
      IS_NATIVE_HTML_PARSER_ENABLED: true,
      IS_MULTI_SERVER: services.isMultiServer,
      IS_PUBLIC_FOLDER_PER_DOMAIN: false,
      IS_RUNNING_HTTPS: ports.https !== undefined,
      HTTPS_PORT: ports.https,
      IS_WEBASSIST_ENABLED: shared.webassist === true || constants.IS_WEBASSIST_FORCED === true,
      IS_WEBASSIST_FORCED: false,
      IS_INSTANT_MESSAGING_ENABLED: true,
      IS_FONVEL_INTEGRATED: true,
      IS_FULLTEXT_ENABLED: true,
      IS_ARCHIVE_FULLTEXT_INDEXED: true,
      IS_SPAM_LERNING_ENABLED: true,
      DISPLAY_MESSAGE_STATUS: true,
      AUTO_COMPLETE_CONTACTS_FOLDER_ID: folderId(world.domain, account.login, REMEMBERED_SEGMENT),
      POST_MAX_SIZE_MB: UPLOAD_LIMIT_MB,
      REG_EXP_FOLDERNAME: FOLDER_NAME,
      THEMES: themesOf(webmail.webmailVersion === 2 ? 'older' : 'newer'),
      DEFAULT_TIME_ZONE: world.timeZone,
      DETECTED_LANGUAGE: locale.slice(0, 2),
      DETECTED_LOCALES: locale,
      CUSTOM_CLIENT_LOGO_URL: '',
      OS: 'Linux',
      MICROSOFT_GRAPH_URL: GRAPH_PATH,
      OSTREL_DEFAULT_ORIGIN: world.pictureOrigin,
      ...constants,
    },
  };
}

/** What the sign-in page starts with. */
export function signInValues(services: Services, request: IncomingMessage, csrfToken: string) {
  // A form is taken only if its `csrf_token` equals the token cookie (see `readForm`), so callers
  // must pass the value that the cookie holds or is about to get.
  return { ...languagesOf(services, request), csrfToken };
}

/** @param chosen the user's language, where a link of the client names it */
export function languagesOf({ client }: Services, request: IncomingMessage, chosen?: string | null) {
  // A chosen language goes ahead of the browser's and may then stand twice: "de" with "de,
  // en;q=0.5" gives de, de, en. Null and an empty string add nothing.
  return {
    SUPPORTED_LANGUAGES: client.languages.map(({ code }) => code),
    ACCEPT_LANGUAGES: [...(chosen ? [chosen] : []), ...acceptedLanguages(request)],
  };
}

/** The browser's languages as it wrote them, the preferred one first. */
function acceptedLanguages(request: IncomingMessage): string[] {
  // A missing header becomes one empty entry, which the pattern below drops, so the result is an
  // empty list.
  const entries = (headerOf(request, 'Accept-Language') ?? '').split(',').flatMap((entry) => {
    const [code, weight] = entry.trim().split(/\s*;\s*q=/);
    // An entry without a weight counts as 1. Entries that aren't plain codes, such as "*", are
    // left out.
    return /^[\w-]+$/.test(code) ? [{ code, weight: Number(weight ?? 1) }] : [];
  });
  // The sort is stable, so equal weights keep the browser's order. "de;q=0.7, fr, en;q=0.9" gives
  // fr, en, de.
  return entries.sort((a, b) => b.weight - a.weight).map(({ code }) => code);
}

/** "pt-BR" gives "pt". English is one table, but two locales. */
function pickLocale(accepted: readonly string[], known: readonly string[]): string {
  // Only the first two letters are compared, so `known` must hold lower-case codes of two letters.
  // The result is still the browser's full code, which the next line needs to tell the English
  // locales apart.
  const wanted = accepted.map((code) => code.toLowerCase()).find((code) => known.includes(code.slice(0, 2))) ?? 'en';
  // "en-AU" and the fallback "en" both end as "en-us".
  if (wanted.startsWith('en')) return wanted === 'en-gb' ? wanted : 'en-us';
  return wanted.slice(0, 2);
}

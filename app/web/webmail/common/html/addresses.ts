/** The class of mail links. Only the sanitizer and the linkifier give it. */
export const MAIL_CLS = 'mailto';

/** Where the server has the files of mails and uploads. */
export const DOWNLOADS = '/webmail/api/download/';

/** An absolute address. */
const ABSOLUTE = /^(?:https?|ftp|m-files):\/\//i;
const SCRIPT = /^javascript:/i;
const MAIL = /^mailto:/i;
const PHONE = /^tel:/i;
/** Takes the place of the scheme in script addresses. */
export const REMOVED_SCRIPT = '*Removed*By*QVc*';
/** The base for messages that have none; addresses below it lead nowhere. */
const NOWHERE = 'https://nowhere.invalid/';
/** Every relative address repeats the base, so a long one would turn a small message into gigabytes. */
const MAX_BASE_LENGTH = 500;

export function isAbsolute(address: string): boolean {
  return ABSOLUTE.test(address);
}

/** The address of a `base` element, if the message's relative addresses may be resolved against it. */
export function readBase(href: string | null | undefined): string | undefined {
  const address = href?.trim() ?? '';
  return isAbsolute(address) && address.length <= MAX_BASE_LENGTH ? address : undefined;
}

/** A picture in its own address. SVG isn't meant: few lines of it can keep the window busy for ever. */
export function isDataImage(address: string): boolean {
  return /^data:image\/[-\w.*]+[;,]/i.test(address);
}

/** The address of a picture that came with the message. */
export function isContentId(address: string): boolean {
  return /^\s*cid:/i.test(address);
}

/** The absolute address of a link; undefined when it is relative and the message has no base. */
export function resolveAddress(address: string, base?: string): string | undefined {
  if (isAbsolute(address)) return address;
  const cleaned = clean(address);
  if (isAbsolute(cleaned)) return cleaned;
  try {
    const url = new URL(cleaned, base ?? NOWHERE);
    return url.origin === new URL(NOWHERE).origin ? undefined : url.href;
  } catch {
    return undefined;
  }
}

export interface Picture {
  /** The address under which the picture loads. */
  loads?: string;
  /** The outside address that is kept for answers and drafts while the picture doesn't load. */
  held?: string;
  /** The picture would load if the user allowed it. */
  isWaiting?: boolean;
}

/**
 * What becomes of a picture that didn't come with the message. One on the client's own server never loads: its address
 * could be any call, and the browser would send the user's session with it.
 */
export function readPicture(address: string, base: string | undefined, showsOutside: boolean): Picture {
  if (isDataImage(address)) return { loads: address };
  if (isContentId(address) || /script:/i.test(address)) return {};
  const outside = address === '' ? undefined : resolveAddress(address, base);
  if (outside === undefined || !isAbsolute(outside)) return {};
  if (isOnOwnHost(outside)) return { held: outside };
  return showsOutside ? { loads: outside } : { held: outside, isWaiting: true };
}

/** By the host alone, since cookies know no ports, and browsers turn `http` into `https`. */
export function isOnOwnHost(address: string): boolean {
  return URL.canParse(address) && new URL(address).hostname.replace(/\.$/, '') === location.hostname;
}

export type Link =
  | { kind: 'web'; href: string }
  | { kind: 'mail'; href: string; address: string }
  /** A place in the same message. */
  | { kind: 'part'; name: string }
  | { kind: 'nowhere' };

/** What a click on a link of a message may do. Other schemes than these could start programs or open files. */
export function readLink(href: string, base?: string): Link {
  if (isAbsolute(href)) return { kind: 'web', href };
  const cleaned = clean(href);
  if (cleaned.startsWith('#')) return { kind: 'part', name: cleaned.slice(1) };
  if (SCRIPT.test(cleaned)) return { kind: 'web', href: disarmScript(cleaned) };
  if (MAIL.test(cleaned)) return { kind: 'mail', href: cleaned, address: cleaned.slice('mailto:'.length) };
  if (PHONE.test(cleaned)) return { kind: 'web', href: cleaned };
  const resolved = cleaned === '' ? undefined : resolveAddress(cleaned, base);
  return resolved !== undefined && isAbsolute(resolved) ? { kind: 'web', href: resolved } : { kind: 'nowhere' };
}

/**
 * Breaks the scheme of a script address and keeps the rest for the reader. Without its scheme it is a path of the
 * client's own server, so the rest may not climb to another place there.
 */
export function disarmScript(address: string): string {
  const cleaned = clean(address);
  if (!SCRIPT.test(cleaned)) return address;
  return REMOVED_SCRIPT + cleaned.slice('javascript:'.length).replace(/[/\\?#]/g, encodeURIComponent);
}

/** Without percent escapes, where they are well formed. */
export function decodeAddress(address: string): string {
  try {
    return decodeURIComponent(address);
  } catch {
    return address;
  }
}

/** Without the characters that browsers pass over when they read an address. */
function clean(address: string): string {
  return address.replace(/[\t\n\r]+/g, '').replace(/^[\0-\x20\s]+/, '');
}

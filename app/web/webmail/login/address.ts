import { plainSigns } from '../../ui/inputMethods.ts';

/** Names that the forms send themselves: a link must not be able to add a second one. */
const OWN_NAMES = new Set([
  'csrf_token',
  'dedov_username',
  'dedov_password',
  'dedov_remember',
  'dedov_sso',
  'dedov_2facode',
  'dedov_primaryemail',
  'hash',
]);

/** The parameters of an address, still encoded. Of two with one name the later one is used. */
export function readParameters(search: string): Map<string, string> {
  const parameters = new Map<string, string>();
  for (const piece of search.replace(/^\?/, '').split('&')) {
    const [name, value = ''] = piece.split('=');
    if (name) parameters.set(name, value);
  }
  return parameters;
}

/** The parameters that are sent to the server with the form; `reason` and `zoom` are for the page alone. */
export function parametersToPassOn(parameters: ReadonlyMap<string, string>): [name: string, value: string][] {
  return [...parameters].filter(([name]) => name !== 'reason' && name !== 'zoom' && !OWN_NAMES.has(plain(name)));
}

/** @param query pairs that are encoded already */
export function withQuery(action: string, query: readonly (readonly [name: string, value: string])[]): string {
  return query.reduce(
    (address, [name, value]) => `${address}${address.includes('?') ? '&' : '?'}${name}=${value}`,
    action,
  );
}

/** Servers refuse long addresses. */
const LONGEST_QUERY = 2000;

/** Lets the form take along where in the client the user wants to go, which the server doesn't see after the "#". */
export function withPlace(action: string, hash: string): string {
  if (hash.length < 2) return action;
  const address = withQuery(action, [['hash', encodeURIComponent(hash.slice(1))]]);
  // a long one the browser itself takes along, from one page to the next
  return address.length > LONGEST_QUERY ? action + hash : address;
}

/** Two slashes at the beginning would make the next word a server, to which the password would go. */
export const ownPath = (path: string): string => path.replace(/^\/+/, '/');

/** The scale of the preview that the administration shows in a frame; undefined for a real sign-in page. */
export function previewScale(parameters: ReadonlyMap<string, string>): number | undefined {
  const scale = Number(parameters.get('zoom') || Number.NaN);
  return scale > 0 && scale <= 1 ? scale : undefined;
}

/** The token against forged forms. The server may have renewed it since the page was loaded, from another tab. */
export function tokenFromCookie(cookies: string, name = 'TOKEN_QUORVEL_WEBMAIL'): string | undefined {
  for (const cookie of cookies.split(';')) {
    const [found, value = ''] = cookie.trim().split('=');
    const token = found.toLowerCase() === name.toLowerCase() && /^[a-z\d-]+/i.exec(value);
    if (token) return token[0];
  }
  return undefined;
}

/** Keeps the form's field `csrf_token` filled: from the cookie, else with the token that came with the page. */
export function sendTokenWith(form: HTMLElement, pageToken: string | undefined, cookieName?: string): void {
  const field = form.querySelector<HTMLInputElement>('#csrf_token');
  const fill = () => {
    if (field) field.value = tokenFromCookie(document.cookie, cookieName) ?? pageToken ?? field.value;
  };
  fill();
  form.addEventListener('submit', fill);
}

/** Sends names, addresses and codes in plain signs, without the blank that phones add. Passwords stay as they were typed. */
export function sendPlainSigns(form: HTMLElement): void {
  const fields = form.querySelectorAll<HTMLInputElement>('.textbox:not([type="password"])');
  form.addEventListener('submit', () => {
    for (const field of fields) field.value = plainSigns(field.value).trim();
  });
}

/** As a server reads it, whatever way a link spells it: to some "a.b[]" is another spelling of "a_b". */
function plain(name: string): string {
  try {
    const [whole] = decodeURIComponent(name.replaceAll('+', ' ')).trim().toLowerCase().split('[');
    return whole.replace(/[. ]/g, '_');
  } catch {
    return name;
  }
}

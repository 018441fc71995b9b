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

/** The parameters of an address as they stand there, still encoded. Of two with one name the later one counts. */
export function readParameters(search: string): Map<string, string> {
  const parameters = new Map<string, string>();
  for (const piece of search.replace(/^\?/, '').split('&')) {
    const [name, value = ''] = piece.split('=');
    if (name) parameters.set(name, value);
  }
  return parameters;
}

/** What goes on to the server with the form; `reason` and `zoom` are for the page alone. */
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

/** The scale of the preview that the administration shows in a frame; nothing for people who want to sign in. */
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

/** As a server reads it, whatever way a link spells it. */
function plain(name: string): string {
  try {
    return decodeURIComponent(name.replaceAll('+', ' ')).trim().toLowerCase();
  } catch {
    return name;
  }
}

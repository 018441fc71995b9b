import type { ComposeRecord } from '../channels.ts';

const ADDRESS_FIELDS = ['to', 'cc', 'bcc'] as const;
const TEXT_FIELDS = ['subject', 'body'] as const;

/** The fields of a mail link, still percent-encoded; nothing when it names none. */
export function parseMailto(address: string): ComposeRecord | undefined {
  const rest = /mailto:(.*)/is.exec(address)?.[1];
  if (rest === undefined) return undefined;
  // a later "?" is part of a value
  const parts = rest.replace('?', '&').split('&');
  const mail: ComposeRecord = {};
  for (const [n, part] of parts.entries()) {
    const [name, value] = fieldOf(part, n === 0);
    const addressField = ADDRESS_FIELDS.find((field) => field === name);
    const textField = TEXT_FIELDS.find((field) => field === name);
    if (addressField) mail[addressField] = [...(mail[addressField] ?? []), ...value.split(',')];
    else if (textField) mail[textField] ||= value;
  }
  return Object.keys(mail).length > 0 ? mail : undefined;
}

function fieldOf(part: string, isFirst: boolean): [name: string, value: string] {
  const equals = part.indexOf('=');
  if (equals <= 0) return ['to', part.slice(equals + 1)];
  const name = part.slice(0, equals).toLowerCase();
  const isKnown = [...ADDRESS_FIELDS, ...TEXT_FIELDS].some((field) => field === name);
  // the addresses of mailing lists often hold a "="
  return isFirst && !isKnown && part.includes('@') ? ['to', part] : [name, part.slice(equals + 1)];
}

/** The mail that the MAPI component describes. `headers` has the attachments' paths, an empty line and the subject. */
export function parseMapiMail(body: string, headers: string): ComposeRecord | undefined {
  const lines = headers.split('\r\n');
  const end = lines.includes('') ? lines.indexOf('') : lines.length;
  const attachments = lines.slice(0, end).map(encodeURIComponent);
  const subject = lines.slice(end).find(Boolean);
  const mail = {
    ...(attachments.length > 0 && { attachments }),
    ...(subject && { subject: encodeURIComponent(subject) }),
    ...(body && { body: encodeURIComponent(body) }),
  };
  return Object.keys(mail).length > 0 ? mail : undefined;
}

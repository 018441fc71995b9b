const ATOM = /[^\s\0-\x1f\x7f()<>@,;:\\".[\]]+/y;
const LABEL = /^[a-z\d](?:[-a-z\d]{0,61}[a-z\d])?$/i;

/** Whether a whole address is well formed; anything but a text is not. */
export function isAddressValid(address: unknown): boolean {
  if (typeof address !== 'string') return false;
  const at = address.indexOf('@');
  return at >= 0 && isValidMailbox(address.slice(0, at)) && isValidDomain(address.slice(at + 1));
}

/** A host name, or an IPv4 address in square brackets. */
export function isValidDomain(domain: string): boolean {
  const labels = domain.split('.');
  if (labels.every((label) => LABEL.test(label)) && /^[a-z]/i.test(labels.at(-1) ?? '')) return true;
  return domain.startsWith('[') && domain.endsWith(']') && isIpAddress(domain.slice(1, -1));
}

/** The part before the at sign: atoms and quoted texts, joined by single dots. */
export function isValidMailbox(mailbox: string): boolean {
  let at = 0;
  for (;;) {
    const end = mailbox[at] === '"' ? quotedEnd(mailbox, at) : atomEnd(mailbox, at);
    if (end === undefined) return false;
    if (end === mailbox.length) return true;
    if (mailbox[end] !== '.') return false;
    at = end + 1;
  }
}

function atomEnd(text: string, from: number): number | undefined {
  ATOM.lastIndex = from;
  return ATOM.test(text) ? ATOM.lastIndex : undefined;
}

function quotedEnd(text: string, from: number): number | undefined {
  for (let at = from + 1; at < text.length && text[at] !== '\n'; at++) {
    if (text[at] === '"') return at + 1;
    if (text[at] === '\\') at++;
  }
  return undefined;
}

function isIpAddress(text: string): boolean {
  const numbers = text.split('.');
  return numbers.length === 4 && numbers.every((number) => /^\d{1,3}$/.test(number) && Number(number) <= 255);
}

import { plainSigns } from '../../../ui/inputMethods.ts';
import { isShortMail } from '../../locale/mailCheck.ts';
import { MailAddressParser, type ParsedAddress } from './MailAddressParser.ts';

export interface NamedAddress {
  readonly name?: string;
  readonly address?: string;
}

/** Zero-width blanks and direction marks. Not the joiners, which are part of names in some scripts. */
const INVISIBLE = /[\u00ad\u200b\u200e\u200f\u202a-\u202e\u2060\u2066-\u2069\ufeff]/g;

/** Whatever could be typed, and the addresses that forms accept beyond that. */
export function isValidRecipient(address: string): boolean {
  return MailAddressParser.isAddressValid(address) || isShortMail(address);
}

/**
 * The text with plain signs in its addresses, and without blanks around it. Names stay as they were typed: a wide comma
 * parts people only beside an address.
 */
export function plainAddresses(text: string): string {
  const parts = text.trim().split(/("[^"]*")/);
  return parts.map((part, place) => (place % 2 === 0 ? plainUnquoted(part) : part)).join('');
}

/** What stands before a bracket is a name, though some have "＠" for "at". */
function plainUnquoted(text: string): string {
  return text
    .replace(/\s?[<＜]?[^\s,;，；、<＜]+(?=(\s*[<＜])?)/g, (part, bracket) =>
      !bracket && /^[^@＠]*[@＠].*[.．。]/.test(part) ? plainSigns(part) : part,
    )
    .replace(/(@[^\s@,;，；、]+\s*)[，；、]|[，；、](?=[^\s@，；、<]+@)/g, '$1,');
}

/** The addresses in a typed text, and the parts of it that are none. */
export function splitTypedText(
  text: string,
  isAddress = ({ valid }: ParsedAddress): boolean => valid,
): { recipients: NamedAddress[]; rest: string } {
  // text from web pages and documents brings these along, and the user couldn't see why the address is refused
  const parsed = MailAddressParser.parseAddresses(
    plainAddresses(text.replace(INVISIBLE, '').replaceAll('\u00a0', ' ')),
  );
  return {
    recipients: parsed
      .filter(isAddress)
      .map(({ domain, mailbox, name }) => ({ name, address: `${mailbox}@${domain}` })),
    rest: parsed
      .filter((entry) => !isAddress(entry))
      .map(({ source }) => source)
      .join(', '),
  };
}

/**
 * Contact files also bring addresses with blanks or a name around them, as in "Ann <ann@x.org>". What doesn't hold exactly
 * one address stays as it is, and is marked as wrong.
 */
export function withoutName({ address = '', name = '' }: NamedAddress): Required<NamedAddress> {
  if (isValidRecipient(address)) return { address, name };
  const { recipients, rest } = splitTypedText(address);
  const [found] = recipients;
  const isCertain = recipients.length === 1 && rest === '';
  return isCertain ? { address: found.address ?? '', name: name || (found.name ?? '') } : { address, name };
}

/** The lines and cells of a pasted table as a list. A text field would join them without a separator. */
export function joinLines(text: string): string {
  const cells = text.split(/[\r\n\t]+/).map((cell) => cell.trim());
  return cells.filter(Boolean).join(', ');
}

import { MailAddressParser } from '../../../common/addresses/MailAddressParser.ts';
import type { MailAddressModel } from '../../../frame/data/MailAddressModel.ts';
import { isShortMail } from '../../../locale/mailCheck.ts';

/** The value of one token. All texts are plain. */
export interface Recipient {
  name: string;
  address: string;
  /** The contact whose certificate applies; empty when there is none. */
  contactId: string;
}

/** A recipient as callers hand it in. */
export interface RecipientEntry extends Readonly<Partial<Recipient>> {
  readonly hasValidCertificate?: boolean;
}

/** All that a token holds, as it travels to another field or into the text of a mail. */
export interface TokenData extends Readonly<Recipient> {
  readonly isValid: boolean;
  readonly hasValidCertificate: boolean;
  /** It was there when the field's value was last set or accepted. */
  readonly isOriginal: boolean;
}

/** Zero-width blanks and direction marks. Not the joiners, which are part of names in some scripts. */
const INVISIBLE = /[\u00ad\u200b\u200e\u200f\u202a-\u202e\u2060\u2066-\u2069\ufeff]/g;

/** Whatever could be typed, and the addresses that forms accept beyond that. */
export function isValidRecipient(address: string): boolean {
  return MailAddressParser.isAddressValid(address) || isShortMail(address);
}

/** The addresses in a typed text, and the parts of it that are none. */
export function splitTypedText(text: string): { recipients: RecipientEntry[]; rest: string } {
  // text from web pages and documents brings these along, and the user couldn't see why the address is refused
  const parsed = MailAddressParser.parseAddresses(text.replace(INVISIBLE, '').replaceAll('\u00a0', ' '));
  return {
    recipients: parsed
      .filter(({ valid }) => valid)
      .map(({ domain, mailbox, name }) => ({ name, address: `${mailbox}@${domain}` })),
    rest: parsed
      .filter(({ valid }) => !valid)
      .map(({ source }) => source)
      .join(', '),
  };
}

/**
 * Contact files also bring addresses with blanks or a name around them, as in "Ann <ann@x.org>". What doesn't hold exactly
 * one address stays as it is, and is marked as wrong.
 */
export function withoutName({ address = '', name = '' }: RecipientEntry): Pick<Recipient, 'address' | 'name'> {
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

/** The address of a contact, or the members of a group. Never parsed from text, where a name could add a recipient. */
export function recipientsOf(record: MailAddressModel): RecipientEntry[] {
  if (!record.isDistributionList()) return [{ name: record.get('name'), address: record.get('mailAddress') }];
  return (record.get('emailAddresses') ?? []).map(({ address = '', name }) => ({
    name: name === address ? '' : name,
    address: address.trim(),
  }));
}

/** The text that copying tokens gives; pasting it makes the same tokens. */
export function formatForCopy(recipients: readonly Recipient[]): string {
  const format = ({ address, name }: Recipient) =>
    name ? `"${name.replace(/["\\]/g, '\\$&')}" <${address}>` : `<${address}>`;
  return recipients.map(format).join(', ');
}

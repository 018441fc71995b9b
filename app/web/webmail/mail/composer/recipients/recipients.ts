import type { MailAddressModel } from '../../../frame/data/MailAddressModel.ts';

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

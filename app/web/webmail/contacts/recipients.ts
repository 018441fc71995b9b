import { MailAddressParser } from '../common/addresses/MailAddressParser.ts';
import { MailAddressStore } from '../common/people/addresses/MailAddressStore.ts';
import type { ListedContact } from './data/ListedContact.ts';

export interface Recipient {
  name?: string;
  address?: string;
}

/** The preferred address of each person, and the members of each group, those of its nested groups included. */
export function recipientsOf(records: readonly ListedContact[]): Recipient[] {
  return records.flatMap((record): readonly Recipient[] => {
    if (record.isGroup) return MailAddressStore.getInstance().getById(record.id)?.get('emailAddresses') ?? [];
    return [{ name: record.contact.commonName, address: record.model.getPreferredEmailAddress().address }];
  });
}

/**
 * One entry for each recipient with an address, whatever its name or its address holds. What isn't an address is quoted,
 * so that the composer gets it as it is and can say so.
 */
export function formatRecipients(recipients: readonly Recipient[]): string {
  const quoted = (text: string) => `"${text.replace(/["\\]/g, '\\$&')}"`;
  return recipients
    .filter(({ address }) => address?.trim())
    .map(({ name, address = '' }) =>
      MailAddressParser.formatAddress(name, MailAddressParser.isAddressValid(address) ? address : quoted(address)),
    )
    .join(', ');
}

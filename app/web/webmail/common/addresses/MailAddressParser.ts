import { AddressReader, type ParsedAddress } from './AddressReader.ts';
import { isAddressValid, isValidDomain, isValidMailbox } from './validity.ts';

export type { ParsedAddress };

/** The client's one reader and writer of e-mail address lists. */
export const MailAddressParser = {
  /** The entries of a list in their order, also those that are no addresses. Every text can be read. */
  parseAddresses: (text: string): ParsedAddress[] => new AddressReader(text).read(),

  isAddressValid,
  isValidDomain,
  isValidMailbox,

  /** A display name, quoted where an address in angle brackets needs that. */
  escapeName: (name: string): string => (/[,@<;":()\\]/.test(name) ? `"${name.replace(/["\\]/g, '\\$&')}"` : name),

  formatAddress: (name: string | undefined, address: string): string =>
    name ? `${MailAddressParser.escapeName(name)} <${address}>` : `<${address}>`,
};

import { MailAddressParser } from '../../common/addresses/MailAddressParser.ts';
import { constants } from '../../frame/start/constants.ts';
import type { Occurrence } from '../data/Occurrence.ts';

/** The people of a meeting without the user, as recipients of a mail. Names and addresses may be a stranger's text. */
export function attendeeAddresses(record: Occurrence): string[] {
  const own = constants.userEmails.map((address) => address.toLowerCase());
  return record.t_getAttendees().flatMap(({ displayName = '', emailAddress = '' }) => {
    const address = emailAddress.toLowerCase();
    const [first, ...more] = MailAddressParser.parseAddresses(address);
    const isPlain = first?.valid && more.length === 0 && `${first.mailbox}@${first.domain}` === address;
    if (!isPlain || own.includes(address)) return [];
    return MailAddressParser.formatAddress(displayName.replace(/[\r\n]+/g, ' '), address);
  });
}

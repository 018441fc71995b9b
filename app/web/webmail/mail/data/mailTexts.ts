import { MailAddressParser } from '../../common/addresses/MailAddressParser.ts';
import { constants } from '../../frame/start/constants.ts';
import { directionOf, shownText } from '../../frame/utils/texts.ts';
import type { Email, MailColor } from './mailFields.ts';

/** The subject as it is shown. */
export function formatSubject(subject: string | undefined): string {
  return shownText(subject) || constants.noSubject;
}

/** In any language: "Re:", "AW: Fwd:", "RE :". */
const REPLY_PREFIXES = /^(?:\P{L}*\p{Script=Latin}{1,4}\s?:)+/u;

/** That of the words behind "Re:". */
export function subjectDirection(subject: string): 'ltr' | 'rtl' {
  return directionOf(subject.replace(REPLY_PREFIXES, ''));
}

/** An address as people write it: `"Smith, J." <j@example.com>`. */
export function createEmailString({ address = '', name }: Email): string {
  return MailAddressParser.formatAddress(name, address);
}

export function createEmailsString(emails: readonly Email[] = []): string {
  return emails.map(createEmailString).join(', ');
}

/** Reads a list of addresses; what is no address comes as it was typed. */
export function parseEmailAddresses(text: string): Email[] {
  return MailAddressParser.parseAddresses(text).map(({ domain, mailbox, name }) => ({
    name,
    address: [mailbox, domain].filter(Boolean).join('@'),
  }));
}

const NEXT_COLORS: Partial<Record<string, MailColor>> = { Blue: 'Red', Red: 'Yellow' };

/** What a click makes of the colour of a flag or of a priority mark. */
export function getNextColor(color: string | undefined): MailColor {
  return NEXT_COLORS[color ?? ''] ?? 'Blue';
}

export function formatColorClass(color: MailColor): string {
  return `mailColor${color}`;
}

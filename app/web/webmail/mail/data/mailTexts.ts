import { appInterface } from '../../frame/start/AppInterface.ts';
import { constants } from '../../frame/start/constants.ts';
import { base64Decode, quotedPrintableDecode, textIsBEncoded, wellFormed } from '../../frame/utils/encodedNames.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { MailAddressParser } from '../addresses/MailAddressParser.ts';
import type { Email, MailColor } from './mailFields.ts';

/** The subject as it is shown. */
export function formatSubject(subject: string | undefined): string {
  return shownText(subject) || constants.noSubject;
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

export function formatPriorityClass(priority: string): string {
  return priority === 'High' ? 'mailHighPriority' : 'mailNormalPriority';
}

/** Where an uploaded file can be had again; nothing for one without an id or a name. */
export function formatAttachmentUrl(
  { id, name }: { id?: string; name?: string },
  targetUser: string,
  forceName?: string,
): string | undefined {
  const fileName = forceName || name;
  if (!id || !fileName) return undefined;
  const plain = textIsBEncoded(fileName) ? base64Decode(fileName) : quotedPrintableDecode(fileName);
  // the name is one part of the path, whatever it holds; dots alone would lead elsewhere, even when they are encoded
  const path = encodeURIComponent(wellFormed(plain)).replace(/^\.{1,2}$/, '_');
  const url = `/webmail/api/download/tmp/${id}/${path}?target-user=${encodeURIComponent(targetUser)}`;
  return appInterface.getInlineAttachmentPath(url);
}

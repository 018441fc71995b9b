/*
 * Builds the texts that show a member of a group, and fits name and address into one line. The
 * name takes its room first and the address gets what is left.
 */
import type * as api from '../../api/api.ts';
import { shortened, shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';

/**
 * Counts the name and the address, but not the space between them.
 */
const MAX_DISPLAY_LENGTH = 60;

export function isNestedGroup({ type }: api.EmailAddress): boolean {
  return type === 'RefDistributionList';
}

export function getDisplayName({ name, address = '' }: api.EmailAddress): string {
  return shownText(name) || address.trim();
}

export function getDisplayAddress(member: api.EmailAddress): string {
  return isNestedGroup(member) ? `(${tr('Contact Group', 'contacts')})` : (member.address?.trim() ?? '');
}

/** Name and address in one short line. */
export function getContactName(member: api.EmailAddress): string {
  // A name of 50 characters leaves 10 for the address. One of 58 leaves 2, so a longer address
  // shrinks to the dots alone.
  const name = getDisplayName(member);
  if (name.length > MAX_DISPLAY_LENGTH) return cut(name, MAX_DISPLAY_LENGTH);
  return `${name} ${cut(getDisplayAddress(member), MAX_DISPLAY_LENGTH - name.length)}`;
}

/** The tooltip of such a line: the address, when the line has cut it. */
export function getTitle(member: api.EmailAddress): string {
  const [name, address] = [getDisplayName(member), getDisplayAddress(member)];
  return name && name.length + address.length > MAX_DISPLAY_LENGTH ? address : '';
}

function cut(text: string, length: number): string {
  // Dots need three places themselves, so shortened isn't asked to fit a longer text into fewer.
  return text.length > length && length < 3 ? '...' : shortened(text, length, '...');
}

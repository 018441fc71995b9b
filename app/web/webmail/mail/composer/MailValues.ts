import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import type { Email, MailFields } from '../data/mailFields.ts';

type Written =
  | 'from'
  | 'sender'
  | 'to'
  | 'cc'
  | 'bcc'
  | 'subject'
  | 'body'
  | 'css'
  | 'attachments'
  | 'priority'
  | 'notificationTo'
  | 'requestDSN'
  | 'sign'
  | 'encrypt';

/** A snapshot of the composer's form. */
export interface MailValues extends Readonly<Pick<MailFields, Written>> {
  /** The address that the user or the source has asked for. `from` differs while that identity is unknown. */
  readonly wantedFrom: string;
  /** What is no recipient yet in the address fields. A draft holds it as recipients. */
  readonly typedText: Readonly<Record<'to' | 'cc' | 'bcc', string>>;
}

/** Whether nothing that the user can change differs between two snapshots. */
export function isSameMail(one: MailValues, other: MailValues): boolean {
  const isSame = (name: keyof MailValues) => one[name] === other[name];
  return (
    (one.from.address === other.from.address || isSame('wantedFrom')) &&
    (['to', 'cc', 'bcc'] as const).every(
      (name) => isSameList(one[name], other[name], isSamePerson) && one.typedText[name] === other.typedText[name],
    ) &&
    (['subject', 'priority', 'requestDSN', 'sign', 'encrypt'] as const).every(isSame) &&
    Boolean(one.notificationTo.address) === Boolean(other.notificationTo.address) &&
    isSameList<MailAttachment>(one.attachments, other.attachments, Object.is) &&
    one.body.trim() === other.body.trim()
  );
}

export function isSamePerson(one: Email, other: Email): boolean {
  return one.address === other.address && one.name === other.name;
}

export function isSameList<T>(one: readonly T[], other: readonly T[], isSame: (a: T, b: T) => boolean): boolean {
  return one.length === other.length && one.every((entry, index) => isSame(entry, other[index]));
}

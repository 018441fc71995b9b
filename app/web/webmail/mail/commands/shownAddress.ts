import type { MailModel } from '../data/MailModel.ts';

/** A person in a mail's header. */
export interface ShownAddress {
  /** Of a mail whose signature is good: a contact made of the address takes the certificate from it. */
  mailId: string;
  address: string;
  displayName: string;
}

/** For the command `openContactMenu`: the person of the clicked element in the header. */
export function shownAddress(mail: MailModel, by: HTMLElement): ShownAddress {
  const { contactname = '', mailaddress = '' } = by.dataset;
  const isTrusted = mail.isSigned() && mail.get('signInfo')?.isValid;
  return { mailId: isTrusted ? mail.id : '', address: mailaddress.toLowerCase(), displayName: contactname };
}

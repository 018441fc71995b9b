/*
 * Puts the questions that come up when a mail can't be signed, encrypted or forwarded as it
 * stands, and shows the alert that refuses an encrypted send. Each question gives a promise of a
 * boolean, while the alert gives nothing back. The texts speak of saving to Drafts, a redirect or
 * an import, but the caller gets just the boolean and has to act on it. `isEncrypt` picks the
 * wording and the help topic, not the course of a question. The two questions whose "yes" gives
 * something up share `isWanted`, which has "no" as its default.
 */
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { InitCertStoreDialog } from '../../common/certificates/InitCertStoreDialog.ts';
import { unlockStore } from '../../common/certificates/OpenCertStoreDialog.ts';
import { SecureConnectionDialog } from '../../common/certificates/SecureConnectionDialog.ts';
import { helpLink } from '../../common/certificates/SecurityDialog.ts';
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { Email } from '../data/mailFields.ts';
import { encryptionNotice } from '../secure/EncryptedEmailBody.ts';

/**
 * Further recipients are summed up in one last line, so the list in the alert has at most four
 * entries.
 */
const MOST_LISTED = 3;

/** True when the user wants the secure connection. */
export function askForSecureConnection(isEncrypt: boolean): Promise<boolean> {
  // The variants are whole sentences because each one is a translation key of its own; a text put
  // together from parts would not be found.
  const need = isEncrypt
    ? tr('To encrypt messages, use secure HTTPS connection.', 'mail')
    : tr('To sign messages, use secure HTTPS connection.', 'mail');
  const step = tr(
    'Click "Login securely" to redirect to secure connection. Your message will be saved to "Drafts".',
    'mail',
  );
  // Every answer other than "yes" resolves to false, so the caller has one case for staying in the
  // composer.
  return new Promise((answered) =>
    SecureConnectionDialog.show({ msg: `${need}\n\n${step}`, fn: (answer) => answered(answer === 'yes') }),
  );
}

/** True when the user wants to make a certificate store. */
export function askToInitialize(isEncrypt: boolean): Promise<boolean> {
  const need = isEncrypt
    ? tr('To use encryption, you must initialize your certificate store and create a certificate.', 'mail')
    : tr('To use signing, you must initialize your certificate store and create a certificate.', 'mail');
  const step = tr('Click Initialize to save the message to Drafts and initialize your certificate store.', 'mail');
  const link = helpLink(tr('Learn more.', 'mail'), isEncrypt ? 'encryption' : 'signing');
  const dialog = new InitCertStoreDialog({ msg: html`<p>${need} ${link}</p><p>${step}</p>` });
  // Both handlers are in place before `show`, so no event of the dialog is missed. The promise
  // keeps the first answer it gets and ignores later ones.
  return new Promise((answered) => {
    dialog.on('beforegotoinitstore', () => {
      // Has to come before `close`: the `close` handler answers false, and if that came first, the
      // user's consent would be lost.
      answered(true);
      dialog.close();
      return false;
    });
    // Covers the ways of closing the dialog without going on. After `answered(true)` this call has
    // no effect.
    dialog.on('close', () => answered(false));
    dialog.show();
  });
}

/** True when the store has been opened. */
// biome-ignore format: a line for each text
export function askToUnlock(isEncrypt: boolean): Promise<boolean> {
  // Both texts of the matching case are translated, and `isEncrypt` picks one at the end. A store
  // that failed to open asks for the password of the last login, any other for the store's own
  // password.
  const [toEncrypt, toSign] = certStoreStatus.isFailedToOpen()
    ? [
        tr('After your last login to Halvern Quorvel® Client, you changed your password. To encrypt messages, you must verify your identity. Type the password you used for your last login to Halvern Quorvel® Client.', 'mail'),
        tr('After your last login to Halvern Quorvel® Client, you changed your password. To sign messages, you must verify your identity. Type the password you used for your last login to Halvern Quorvel® Client.', 'mail'),
      ]
    : [
        tr('To encrypt messages, enter the certificate store password to unlock the store.', 'mail'),
        tr('To sign messages, enter the certificate store password to unlock the store.', 'mail'),
      ];
  return unlockStore({ msg: isEncrypt ? toEncrypt : toSign });
}

/** True when the user wants to go to the certificate store. */
export async function askToImport(address: string, hasCertificates: boolean): Promise<boolean> {
  // Fills the `%1` of whichever text is chosen below.
  const named = { t_args: [address] };
  // `hasCertificates` changes just the wording: true means that certificates exist but none is
  // valid, false that there is none at all.
  const lack = hasCertificates
    ? tr(
        'No valid certificate was found for email address %1. This message cannot be signed or encrypted.',
        'mail',
        named,
      )
    : tr('No certificate was found for email address %1. This message cannot be signed or encrypted.', 'mail', named);
  const step = tr(
    'Click "Go to certificate store" to import your certificate. Your message will be saved to "Drafts".',
    'mail',
  );
  // "Yes" is the default here, unlike in `isWanted`: it leads to the certificate store and sends
  // nothing.
  const answer = await msg().askUser({
    title: tr('Certificate not found', 'mail'),
    msg: `${lack}\n\n${step}`,
    icon: 'question',
    buttons: 'YESNO',
    buttonText: { yes: tr('Go to certificate store', 'mail'), no: tr('Cancel', 'common') },
    defaultButton: 'yes',
  });
  return answer === 'yes';
}

/** True when the user wants to write what was decrypted without protection. */
export async function askToWriteOpenly(address: string, isSend: boolean): Promise<boolean> {
  const lack = tr(
    'No valid certificate was found for email address %1. This message cannot be signed or encrypted.',
    'mail',
    { t_args: [address] },
  );
  // Names what is at stake, since the missing certificate alone would not tell the user that
  // decrypted text goes out or is stored openly.
  const risk = tr('It contains text from an encrypted message, which would no longer be protected.', 'secureMessages');
  return isWanted(tr('Certificate not found', 'mail'), `${lack}\n\n${risk}`, isSend);
}

/** True when the user wants to forward a mail without its text, which can't be read here. */
export async function askToSendWithout(source: MailModel): Promise<boolean> {
  // Title and first paragraph come from the notice for this source, so the question gives the same
  // reason as the notice does.
  const { text, title } = encryptionNotice(source, 'EDIT_AS_NEW');
  const lack = tr('The forwarded text and its files are missing in your message.', 'secureMessages');
  // With an empty notice text the message would begin with two line breaks, which `trim` takes
  // off. The last argument is fixed to true because this question is about sending, so the button
  // reads "Send".
  return isWanted(title, `${text}\n\n${lack}`.trim(), true);
}

/**
 * Asks with "no" as the default and takes everything but "yes" as a refusal. `isSend` changes only
 * the label of the consenting button: "Send" or "Save".
 */
async function isWanted(title: string, text: string, isSend: boolean): Promise<boolean> {
  const answer = await msg().askUser({
    title,
    msg: text,
    icon: 'warning',
    buttons: 'YESNO',
    buttonText: { yes: isSend ? tr('Send', 'mail') : tr('Save', 'common'), no: tr('Cancel', 'common') },
    defaultButton: 'no',
  });
  return answer === 'yes';
}

/**
 * Tells the user which recipients lack a valid certificate. It offers no choice and returns
 * nothing, so the caller must not go on with the send by itself.
 */
export function refuseRecipients(recipients: readonly Email[]): void {
  // A recipient without a name is shown with the address in both places. The no-break space keeps
  // the name and the bracket on one line, and the angle brackets are part of the inserted value,
  // not of the template's markup.
  const line = ({ address, name }: Email): Markup => html`<li>${`${name || address}\u00a0<${address}>`}</li>`;
  // Five recipients give 2, so three names and "… and 2 more" are shown; with three or fewer this
  // is zero or negative and the last line is left out.
  const rest = recipients.length - MOST_LISTED;
  const more =
    rest > 0
      ? html`<li>${tr('… and %1 more', 'mail', { t_args: [rest], t_comment: 'ends a list of people' })}</li>`
      : nothing;
  const missing = tr('A valid certificate of the following recipients is missing:', 'secureMessages');
  const advice = tr(
    'You can solve it by removing recipients without valid certificate, adding certificate to recipients or send message unencrypted.',
    'secureMessages',
  );
  const list = html`<ul class="uncertifiedRecipients">${recipients.slice(0, MOST_LISTED).map(line)}${more}</ul>`;
  msg().alert(tr('Encrypted message cannot be sent', 'mail'), html`${missing}${list}${advice}`);
}

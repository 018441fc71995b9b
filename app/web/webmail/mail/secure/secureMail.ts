/*
 * Ties signed and encrypted mails to the commands, the reading view and the composer. The classes
 * behind them are loaded with `import()` when they are needed.
 */
import { forOneMail, type MailCommands } from '../commands/mailCommands.ts';
import type { ComposerFeature } from '../composer/composerFeatures.ts';
import type { ReadingPart } from '../reading/readingSlots.ts';

/** Opens an empty popover for a certificate beside an element, or closes the one that is open there. */
export async function toggleCertificatePanel(by: HTMLElement) {
  const { CertificateDetailsDialog } = await import('../../common/certificates/CertificateDetailsDialog.ts');
  return CertificateDetailsDialog.toggleBy(by);
}

export const signatureCommands: MailCommands = {
  signedLabel: forOneMail(async (mail, by) => {
    const signInfo = mail.get('signInfo');
    // The popover is missing when this click has closed it, and then there is nothing to fill.
    (await toggleCertificatePanel(by))?.setData(signInfo?.cert, signInfo);
  }),
};

export const encryptedMailPart: ReadingPart = {
  slot: 'instead',
  fits: (mail, view) => view.hidesText(mail),
  async make(view) {
    // Made without a kind, so the mail's folder decides on the wording.
    const body = new (await import('./EncryptedEmailBody.ts')).EncryptedEmailBody();
    // The card itself never shows the text; it hands the mail back to the view.
    body.on('decryptemail', (mail) => view.showDecrypted(mail));
    return body;
  },
};

export const signAndEncrypt: ComposerFeature = async (composer) =>
  composer.own(new (await import('../composer/ComposerSecurity.ts')).ComposerSecurity(composer));

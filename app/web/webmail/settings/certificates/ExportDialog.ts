/*
 * Asks for a new passphrase twice, has the server export the certificate under it and then starts
 * the download of the file. The dialog masks itself during the export, and closing it in the
 * meantime drops the result. After a failure it stays open with both fields emptied, ready for
 * another try.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { DisplayField } from '../../../ui/fields/DisplayField.ts';
import { passwordField } from '../../../ui/fields/passwordField.ts';
import { FloatingPanel } from '../../../ui/floating/FloatingPanel.ts';
import type { HandledKeys } from '../../../ui/panel/keys.ts';
import * as api from '../../api/api.ts';
import { Download } from '../../common/attachments/Download.ts';
import type { Certificate } from '../../common/certificates/Certificate.ts';
import { ErrorLine, IN_ERROR_LINE } from '../../common/certificates/SecurityDialog.ts';
import { tr } from '../../locale/translate.ts';
import { attemptEdit } from './attemptEdit.ts';
import { checkNewPassword } from './newPassword.ts';

/** Downloads a certificate with its private key, in a file that a new passphrase protects. */
export class ExportDialog extends FloatingPanel {
  static override readonly alias: string = 'exportcertdlg';
  static override readonly cls: string = 'panel floatingPanel securityDialog exportCertificate';
  static override readonly handleKeys: HandledKeys = true;

  readonly #password = passwordField('password1', tr('Set passphrase:', 'common'), IN_ERROR_LINE);
  readonly #confirmation = passwordField('password2', tr('Confirm passphrase:', 'common'), IN_ERROR_LINE);
  readonly #error = new ErrorLine();
  /**
   * Keeps a second press of Download from starting another export while one is running.
   */
  #isBusy = false;

  constructor({ firstAddress, id }: Certificate) {
    super({ constrainToElMargins: 10 });
    const label = tr('Personal certificate:', 'common');
    // For display only, as the export call sends just the id and the passphrase. A certificate
    // with no address shows as "certificate.p12".
    const value = `${firstAddress || 'certificate'}.p12`;
    const fileName = new DisplayField({ itemId: 'fileName', label, labelAbove: true, value });
    for (const item of [fileName, this.#password, this.#confirmation, this.#error]) this.add(item);
    this.footer.add(new Button({ text: tr('Download', 'common'), isDefault: true, run: () => this.#download(id) }));
    this.footer.add(new Button({ text: tr('Cancel', 'common'), isCancel: true, run: () => this.close() }));
    this.el.ariaLabel = tr('Download', 'secureMessages');
  }

  async #download(id: string): Promise<void> {
    // The busy test comes first, so a repeated press doesn't check the fields again.
    // `checkNewPassword` gets the error line to report to, and nothing is sent unless it passes.
    if (this.#isBusy || !checkNewPassword(this.#password, this.#confirmation, this.#error)) return;
    this.#isBusy = true;
    this.mask(tr('Loading…', 'common'));
    const { ok, result } = await attemptEdit(
      api.Certificates.exportPKCS12({ id, newPassword: this.#password.getValue() }),
    );
    this.#isBusy = false;
    // Must come before `unmask` and the resets, which would otherwise touch a dialog that is gone.
    if (this.destroyed) return; // cancelled
    this.unmask();
    // Emptied after success and failure alike, so the passphrase doesn't stay in the fields.
    for (const field of [this.#password, this.#confirmation]) field.reset();
    if (!ok) return;
    Download.download(result.fileDownload.url ?? '');
    this.close();
  }
}

declare global {
  interface ComponentAliases {
    exportcertdlg: ExportDialog;
  }
}

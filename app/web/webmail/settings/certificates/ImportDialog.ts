/*
 * Takes a .p12 or .pfx file and its passphrase, uploads the file and then asks the server to
 * import it by the upload's id. Success reloads the shared certificates and closes the dialog. A
 * wrong passphrase keeps the file for another try, while other failures clear it. Closing the
 * dialog aborts the upload and stops the import from starting.
 */
import { Container } from '../../../ui/Container.ts';
import { FileChooser } from '../../../ui/fields/FileChooser.ts';
import { passwordField } from '../../../ui/fields/passwordField.ts';
import * as api from '../../api/api.ts';
import type { Attempt } from '../../api/calls/attempt.ts';
import { Certificates } from '../../common/certificates/Certificates.ts';
import { ErrorLine, IN_ERROR_LINE, SecurityDialog } from '../../common/certificates/SecurityDialog.ts';
import { isWrongPassword, PASSWORD_CALL } from '../../common/certificates/storePassword.ts';
import { upload } from '../../common/uploads/Upload.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import { translateNormalizeServerErrors } from '../../frame/utils/errors.ts';
import { tr } from '../../locale/translate.ts';
import { Note } from '../sections.ts';
import { attemptEdit } from './attemptEdit.ts';

/**
 * The ending must follow a dot or be the whole name, in either case: "my.PFX" and "p12" pass,
 * "myp12" and "my.p12.txt" don't.
 */
const FILE_NAME = /(?:^|\.)(?:p12|pfx)$/i;

/** Uploads a file with a certificate and its private key, and has the server put them into the store. */
export class ImportDialog extends SecurityDialog {
  static override readonly alias: string = 'importcertdlg';

  readonly #chooser = new FileChooser({
    itemId: 'fileField',
    label: tr('Personal certificate:', 'common'),
    labelAbove: true,
    buttonText: tr('Browse…', 'common'),
    isSingle: true,
  });
  readonly #fileName = new Note('', { cls: 'chosenFile' });
  readonly #password = passwordField('password', tr('Passphrase:', 'common'), IN_ERROR_LINE);
  readonly #error = new ErrorLine();
  /**
   * Aborted when the dialog is destroyed; its signal is what ties the upload to the dialog.
   */
  readonly #closing = new AbortController();

  constructor() {
    super({ title: tr('Import certificate', 'settings'), action: { text: tr('Import', 'common') } });
    this.add(
      new Container({ itemId: 'uploadForm', cls: 'uploadForm', layout: 'row', items: [this.#chooser, this.#fileName] }),
    );
    this.add(this.#password);
    this.add(new Note(tr('The certificate has to be a .p12 or .pfx file.', 'settings')));
    this.add(this.#error);
    this.defaultFocus = this.#chooser;
    // `file` is undefined when the choice was emptied, which clears the name shown. The passphrase
    // is the next thing to type, so it gets the focus.
    this.#chooser.on('change', (_, [file]) => {
      this.#fileName.setText(file?.name);
      this.#error.clear();
      this.#password.focus();
    });
    this.own(() => this.#closing.abort());
  }

  protected async act(): Promise<void> {
    const [file] = this.#chooser.getFilelist();
    this.#error.clear();
    if (!file) return this.#chooser.focus();
    // Checks only the name, before any upload; whether the content is a certificate is for the
    // server to decide.
    if (!FILE_NAME.test(file.name)) {
      return this.#error.showError(tr('The selected file is not a valid .p12 or .pfx file.', 'secureMessages'));
    }
    const outcome = await this.during(tr('Loading…', 'common'), this.#import(file, this.#password.getValue()));
    if (outcome?.ok) {
      // Not awaited, so the dialog closes without waiting for the list.
      void Certificates.getInstance().load();
      this.close();
    }
    // Ends the method both after the close above and when the user cancelled during the import;
    // the fields below are needed only by an open dialog.
    if (this.destroyed) return;
    this.#password.reset();
    // `outcome` is undefined when the upload didn't finish, so it takes the other branch, where
    // the file is forgotten and has to be chosen again.
    if (outcome && isWrongPassword(outcome)) {
      // the file stays chosen for another passphrase
      this.#error.showError(translateNormalizeServerErrors(outcome.errors)[0], this.#password);
    } else {
      this.#chooser.reset();
      this.#fileName.setText('');
    }
  }

  /** Undefined when the upload has failed, which the user has been shown. */
  async #import(file: File, password: string): Promise<Attempt<unknown> | undefined> {
    const { signal } = this.#closing;
    // One file goes in, so the first result is the only one.
    const [sent] = await upload.xhrUpload([file], { targetUser: getMyMail().address, signal });
    // The signal is tested again because the dialog may have been closed just as the upload ended,
    // and then nothing must be imported.
    if (sent.status !== 'uploaded' || signal.aborted) return undefined;
    return attemptEdit(api.Certificates.importPKCS12({ fileId: sent.fileUpload.id, password }, PASSWORD_CALL));
  }
}

declare global {
  interface ComponentAliases {
    importcertdlg: ImportDialog;
  }
}

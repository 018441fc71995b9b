/*
 * Turns the certificates of the shared store into settings rows, each with a name, issuer,
 * validity and three commands. The rows are replaced whenever the store reports changed data, so
 * the list keeps no copy of its own to maintain. What a command does is left to the actions given
 * to the constructor.
 */
import { html, type Markup } from '../../../ui/render.ts';
import type { Certificate } from '../../common/certificates/Certificate.ts';
import { Certificates } from '../../common/certificates/Certificates.ts';
import { listTexts, validityLine, valueOrMarker } from '../../common/certificates/certificateMarkup.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { type RowCommand, type SettingsRow, SettingsRows } from '../SettingsRows.ts';

/** Each ends when what it has opened is closed. */
export type CertificateActions = Record<
  'showdetails' | 'exportcert' | 'deletecert',
  (certificate: Certificate, by: HTMLElement) => Promise<void>
>;

/** The certificates of the user's store. */
export class CertificateList extends SettingsRows<Certificate> {
  readonly #store = Certificates.getInstance();
  readonly #actions: CertificateActions;

  constructor(actions: CertificateActions) {
    super({ itemId: 'certificateList', cls: 'certificateList' });
    this.#actions = actions;
    // Bound through `listen`, not called at once: rows appear when the store next reports its
    // data, and until then the placeholder stands.
    this.listen(this.#store, 'datachanged', () => this.setData(this.#store.getRange()));
  }

  protected row(certificate: Certificate): SettingsRow {
    const { firstAddress, issuerName, subjectCommonName, validTo } = certificate;
    const texts = listTexts();
    // `filter(Boolean)` drops a missing part together with its space, so a certificate with only a
    // common name "Ann" gives "Ann". With neither part the name is empty, and the title goes
    // through `valueOrMarker` for that case.
    const name = [subjectCommonName, firstAddress && `<${firstAddress}>`].filter(Boolean).join(' ');
    return {
      iconCls: 'certificateIcon',
      name,
      title: valueOrMarker(name, texts),
      facts: html`<div class="certificateFacts">
          <span>${tr('Issued by:', 'secureMessages')} ${valueOrMarker(issuerName, texts)}</span>
          <span>${tr('Valid to:', 'secureMessages')} ${valueOrMarker(formatDate(validTo, 'date'), texts)}</span>
        </div>
        ${validityLine(certificate, texts)}`,
    };
  }

  /** A list that has failed to load mustn't pass for an empty one. */
  protected placeholder(): Markup {
    if (this.#store.isLoaded()) return tr('No certificate is imported', 'secureMessages');
    if (this.#store.isLoading()) return tr('Loading…', 'common');
    // Reached when the store is neither loaded nor loading, so the user gets a way to start the
    // load again.
    return html`${tr('The settings could not be loaded.', 'settings')}
      <button type="button" class="button" @click=${() => this.#store.load()}>${tr('Try again', 'common')}</button>`;
  }

  protected commands(certificate: Certificate): RowCommand[] {
    // The id serves as the row command's id and as the key of its action, and the `keyof` type
    // makes the compiler refuse a command that has no action.
    const command = (itemId: keyof CertificateActions, text: string, iconCls: string): RowCommand => ({
      ...{ itemId, text, iconCls },
      run: (by) => this.#actions[itemId](certificate, by),
    });
    return [
      command(
        'showdetails',
        tr('Details', 'secureMessages', { t_comment: 'a noun: button that shows a certificate' }),
        'about',
      ),
      command('exportcert', tr('Download', 'secureMessages'), 'download'),
      command('deletecert', tr('Delete', 'secureMessages'), 'removeIcon'),
    ];
  }
}

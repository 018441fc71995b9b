/*
 * Shows one certificate in a popover that is opened beside an element and filled separately.
 * `toggleBy` closes the popover it opened before and returns a new one, to which the caller hands
 * the data with `setData`; that call also renders the template again. A static field remembers the
 * popover and its element, so that a second call for the same element only closes it. Markers and
 * verdicts are drawn by the functions of certificateMarkup.
 */
import { componentOf } from '../../../ui/Component.ts';
import { FloatingPanel, type FloatingPanelConfig } from '../../../ui/floating/FloatingPanel.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import type * as api from '../../api/catalogue/types.ts';
import { translateError } from '../../frame/utils/errors.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { Certificate } from './Certificate.ts';
import { detailTexts, validityLine, valueOrMarker, verdictLine } from './certificateMarkup.ts';

/** The popover with a certificate's owner and validity. It may open before its data are there. */
export class CertificateDetailsDialog extends FloatingPanel {
  static override readonly alias: string = 'certificatedetails';
  static override readonly cls: string = 'panel floatingPanel certificateDetails';

  static #shown: { dialog: CertificateDetailsDialog; by: HTMLElement } | undefined;

  /** Opens an empty one beside an element. If it is open there already, it is closed, and nothing is returned. */
  static toggleBy(by: HTMLElement): CertificateDetailsDialog | undefined {
    // Read before closing, because the clean-up of the closed dialog empties the field. The new
    // entry is set only afterwards, or that clean-up would erase it.
    const before = CertificateDetailsDialog.#shown;
    before?.dialog.close();
    if (before?.by === by) return undefined;
    const dialog = new CertificateDetailsDialog({ constrainToElMargins: 10 });
    CertificateDetailsDialog.#shown = { dialog, by };
    dialog.own(() => {
      CertificateDetailsDialog.#shown = undefined;
    });
    // The component around the element owns the popover too, so that it doesn't outlive what it
    // stands beside.
    componentOf(by)?.own(dialog);
    return dialog.showBy(by, 'auto', undefined, true);
  }

  #certificate: Certificate | undefined;
  #signatureError: api.LocalizableMessage | undefined;

  constructor(config: FloatingPanelConfig = {}) {
    super(config);
    this.el.ariaLabel = tr('Certificate', 'contacts');
  }

  /** `signInfo`: the signature that was made with the certificate. */
  setData(data: Certificate | api.Certificate | undefined, signInfo?: api.SignInfo): void {
    // Undefined data become a Certificate with empty texts, so the popover then shows its markers
    // for empty values. It is blank only until the first call.
    this.#certificate = data instanceof Certificate ? data : new Certificate(data);
    // A call without `signInfo` clears the error of an earlier one.
    this.#signatureError = signInfo?.error;
    this.update();
    if (this.isOpen) this.settle();
  }

  protected override template(): Markup {
    const certificate = this.#certificate;
    if (!certificate) return nothing;
    const texts = detailTexts();
    const error = this.#signatureError;
    const rows = [
      [tr('Issued for', 'secureMessages', { t_comment: 'label: whose certificate it is' }), certificate.firstAddress],
      [tr('Valid from', 'secureMessages'), formatDate(certificate.validFrom, 'date')],
      [tr('Valid to', 'secureMessages'), formatDate(certificate.validTo, 'date')],
      [tr('Serial number', 'secureMessages'), certificate.serial],
    ];
    return html`<div class="selectable">
      ${error?.message ? html`<div class="signatureError">${verdictLine(translateError(error), false)}</div>` : nothing}
      <h3>${valueOrMarker(certificate.subjectCommonName, texts)}</h3>
      <p>${tr('Issued by:', 'secureMessages')} ${valueOrMarker(certificate.issuerName, texts)}</p>
      ${validityLine(certificate, texts)}
      <dl>${rows.map(([label, value]) => html`<dt>${label}</dt><dd>${valueOrMarker(value, texts)}</dd>`)}</dl>
    </div>`;
  }
}

declare global {
  interface ComponentAliases {
    certificatedetails: CertificateDetailsDialog;
  }
}

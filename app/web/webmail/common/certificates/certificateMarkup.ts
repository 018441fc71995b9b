/*
 * Renders the pieces that views of certificates share: a value or its marker, and a verdict with
 * its icon. A view takes the texts of its own translation context and passes them in, so the
 * functions need not know the context. `validityLine` picks the words for the server's verdict and
 * leaves the drawing to `verdictLine`.
 */
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { translateError } from '../../frame/utils/errors.ts';
import { tr } from '../../locale/translate.ts';
import type { Certificate } from './Certificate.ts';
import './certificates.css';

/** List and popover have the same texts, but in different contexts of the translator. */
export interface CertificateTexts {
  empty: string;
  valid: string;
  notValid: string;
}

export const listTexts = (): CertificateTexts => ({
  empty: tr('empty', 'certificate', { t_comment: "the value of a certificate's field is missing" }),
  valid: tr('The certificate is valid.', 'certificate'),
  notValid: tr('The certificate is not valid.', 'certificate'),
});

export const detailTexts = (): CertificateTexts => ({
  empty: tr('empty', 'common', { t_comment: "the value of a certificate's field is missing" }),
  valid: tr('The certificate is valid.', 'secureMessages'),
  notValid: tr('The certificate is not valid.', 'secureMessages'),
});

/**
 * The marker is inserted as a value, so its angle brackets appear as text.
 */
export function valueOrMarker(value: string, { empty }: CertificateTexts): Markup {
  return value ? html`<bdi>${value}</bdi>` : html`<span class="emptyValue">${`<${empty}>`}</span>`;
}

export function validityLine({ validity }: Certificate, texts: CertificateTexts): Markup {
  // A missing verdict is not a bad one, so nothing is shown.
  if (typeof validity?.isValid !== 'boolean') return nothing;
  const { error, isValid } = validity;
  // For a bad certificate, the server's reason goes before the general text.
  const text = isValid ? texts.valid : error?.message ? translateError(error) : texts.notValid;
  return verdictLine(text, isValid);
}

export function verdictLine(text: string, isGood: boolean): Markup {
  return html`<div class="certificateVerdict ${isGood ? 'valid' : 'invalid'}">
    <span class="icon ${isGood ? 'success' : 'error'}" aria-hidden="true"></span><span>${text}</span>
  </div>`;
}

import { html, type TemplateResult } from 'lit-html';
import { unsafeHTML } from 'lit-html/directives/unsafe-html.js';
import type { TranslatedMarkup } from './translate.ts';

/** Takes a text of `t_tr` into a template with its tags. It is the only way for a translated text. */
export function asMarkup(text: TranslatedMarkup): TemplateResult {
  return html`${unsafeHTML(text)}`;
}

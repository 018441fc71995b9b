import { environment } from '../../../ui/environment.ts';
import { html, nothing, type TemplateResult } from '../../../ui/render.ts';
import { shownName, shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import type { Email } from './mailFields.ts';

/** Longer names are cut, so that the address after them stays visible. */
const LONGEST_NAME = 150;

/**
 * A person as mail lists and headers show them: the name, with the address as its tooltip. In detail the address is seen
 * as well, and a click on the element can open the contact menu by its data.
 */
export function formatEmail(email: Email = {}, isDetail = false, cssClass = ''): TemplateResult {
  const name = shownName(email, LONGEST_NAME);
  const address = shownText(email.address, Number.POSITIVE_INFINITY);
  const shownAddress = address || tr('Unknown', 'mail');
  const cls = cssClass || nothing;
  const dir = isDetail ? 'auto' : nothing; // the cell of a list has it for the whole line
  const first = name
    ? html`<span class=${cls} dir=${dir} title=${address}>${name}</span>`
    : html`<span class=${cls} dir=${dir}>${shownAddress}</span>`;
  if (!isDetail) return first;
  const second = environment.look === 'older' ? `<${address}>` : address;
  // the blank is needed when the text is copied
  const detail = name && address ? html`<bdi class="detail"> ${second}</bdi>` : nothing;
  const data = name ? address : shownAddress;
  const label = name && address ? `${name} ${second}` : nothing; // browsers would join the two words
  return html`<span class="clickable" role="button" tabindex="0" aria-label=${label} data-mailaddress=${data} data-contactname=${name}>${first}${detail}</span>`;
}

/*
 * Builds the certificate mark for a mail address: a button when the panel hook is set, otherwise a
 * plain span with the same icon and title. A click opens the panel at the mark, masks it while the
 * certificate is fetched, and then fills or closes it.
 */
import { html, type Markup } from '../../../ui/render.ts';
import * as api from '../../api/api.ts';
import { tr } from '../../locale/translate.ts';
import { contactHooks } from '../public.ts';

/** Marks an address to which mail can be encrypted. It opens the certificate where the client can show one. */
export function certificateMark(id: string, email: string): Markup {
  const label = tr('Certificate', 'contacts');
  const icon = html`<span class="icon signed" role="img" aria-label=${label}></span>`;
  if (!contactHooks.openCertificatePanel) return html`<span class="hasValidCertificate" title=${label}>${icon}</span>`;
  const open = ({ currentTarget }: Event) =>
    currentTarget instanceof HTMLElement && showCertificate(currentTarget, id, email);
  return html`<button type="button" class="hasValidCertificate" title=${label} @click=${open}>${icon}</button>`;
}

async function showCertificate(mark: HTMLElement, id: string, email: string): Promise<void> {
  // The hook is read again at the click; if it is unset by then, or gives no panel, nothing is
  // requested.
  const panel = await contactHooks.openCertificatePanel?.(mark);
  if (!panel) return;
  panel.mask(tr('Loading certificate details…', 'contacts'));
  const { ok, result } = await api.attempt(api.Contacts.getCertificate({ id, email }));
  // The panel can be destroyed while the request runs, and must not be touched after that.
  if (panel.destroyed) return;
  panel.unmask();
  if (ok) panel.setData(result.cert);
  else panel.close();
}

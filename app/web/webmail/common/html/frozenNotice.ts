import { html, type Markup } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import './frozenNotice.css';

/** What stands in the place of a text at which a window has stopped (`frozenTexts`). */
export function frozenNotice(show: () => void): Markup {
  return html`<p class="frozenNotice">
    <span class="icon warning" aria-hidden="true"></span>
    <span role="status">${tr('The text is not displayed because it froze the window last time.', 'common')}</span>
    <button type="button" class="button small" @click=${show}>${tr('Display anyway', 'common')}</button>
  </p>`;
}

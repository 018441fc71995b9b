import { environment } from '../../../../ui/environment.ts';
import type { IconName } from '../../../../ui/icons/icons.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';

/** A field's label in the editor: words in the older look, an icon in the newer one. */
export function label(text: string, icon?: IconName): Markup {
  if (environment.look === 'older') return text;
  return html`${icon ? html`<span class="icon ${icon}" title=${text} aria-hidden="true"></span>` : nothing}${spoken(text)}`;
}

/** Text for screen readers only. */
export const spoken = (text: string): Markup => html`<span class="spokenLabel">${text}</span>`;

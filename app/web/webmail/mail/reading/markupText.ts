import { html, type Markup } from '../../../ui/render.ts';

/** Marks for the places of a translated text; no text holds these characters. */
export const PLACES = ['\u0001', '\u0002'];

/**
 * Puts markup into the places of a translated text:
 *
 *     fillPlaces(tr('%1 on behalf of %2', 'mail', { t_args: PLACES }), html`<b>Ann</b>`, html`<b>Ben</b>`)
 */
export function fillPlaces(text: string, ...markup: Markup[]): Markup {
  // the pieces around the marks take turns with the marks themselves
  return html`${text.split(/([\u0001\u0002])/).map((piece) => {
    const place = PLACES.indexOf(piece);
    return place < 0 ? piece : markup[place];
  })}`;
}

/*
 * Prints one sample sentence in each font of the design, then a muted line and a link.
 */
import { html } from '../../ui/render.ts';

export const title = 'Type';
export const order = 20;

/**
 * Each entry becomes the end of a variable name: large gives --font-large, and the empty entry
 * gives plain --font.
 */
const SIZES = ['large', 'title', 'strong', '', 'small', 'small-strong', 'mono'];

export const show = () => html`
  <div class="gallery-panel stacked">
    ${SIZES.map(
      (size) => html`
        <div style="font: var(--font${size && `-${size}`})">
          The quarterly figures are in: 1,204.50 € — Übersicht für Ängström &amp; Søn, Ελλάδα, Україна
        </div>`,
    )}
    <div style="color: var(--muted)">Second rank: 09:41, yesterday, 2 attachments</div>
    <div><a href="#">A link in a text</a></div>
  </div>`;

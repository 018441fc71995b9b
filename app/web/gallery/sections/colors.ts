/*
 * Shows the theme's colours as labelled swatches. Each name is at once the label and the name of a
 * CSS custom property, so the browser looks up the colour and a name here has to match one in the
 * styles.
 */
import { html } from '../../ui/render.ts';

export const title = 'Colours';
export const order = 30;

const GROUNDS = [
  'surface',
  'panel',
  'raised',
  'selected',
  'accent-soft',
  'danger-soft',
  'warning-soft',
  'success-soft',
];
const FILLS = ['fill', 'fill-hover', 'fill-pressed', 'danger-fill', 'badge'];
const MARKS = ['accent', 'danger', 'warning', 'success', 'flag', 'online', 'away', 'busy', 'offline'];
/**
 * These get a prefix: 'red' is labelled `tone-red` and reads `--tone-red`.
 */
const TONES = ['red', 'orange', 'yellow', 'green', 'teal', 'blue', 'purple', 'pink', 'grey'];

export const show = () => html`
  <div class="gallery-panel">
    ${GROUNDS.map((name) => swatch(name, `background: var(--${name}); box-shadow: inset 0 0 0 1px var(--line)`))}
    ${FILLS.map((name) => swatch(name, `background: var(--${name}); color: var(--on-fill)`))}
    ${MARKS.map((name) => swatch(name, `color: var(--${name}); font: var(--font-strong)`))}
    ${TONES.map((name) => swatch(`tone-${name}`, `color: var(--tone-${name}); font: var(--font-strong)`))}
  </div>`;

/**
 * The caller's style stands last, so its declarations win over the padding and radius given here.
 */
function swatch(name: string, style: string) {
  return html`<div style="padding: 12px 16px; border-radius: var(--radius-control); ${style}">${name}</div>`;
}

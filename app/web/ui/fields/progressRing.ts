import { html, type Markup } from '../render.ts';
import './progressRing.css';

/** How far a work has come, in the room of an icon. `value` is from 0 to 1, `label` the accessible name. */
export function progressRing(value: number, label: string): Markup {
  const percent = Math.round(100 * Math.min(1, Math.max(0, value)));
  return html`<svg class="circle-progress" viewBox="0 0 20 20" role="progressbar" aria-label=${label} aria-valuenow=${percent}>
    <circle cx="10" cy="10" r="8"></circle>
    <circle class="done" cx="10" cy="10" r="8" pathLength="100" stroke-dasharray="${percent} 100"></circle>
  </svg>`;
}

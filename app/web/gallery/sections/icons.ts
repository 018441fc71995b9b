/*
 * Draws every key of `ICONS` with its name as class, tooltip and caption, so a new icon appears
 * here by itself.
 */
import { ICONS } from '../../ui/icons/icons.ts';
import { html } from '../../ui/render.ts';
import './icons.css';

export const title = 'Icons';
export const order = 90;

export const show = () => html`
  <div class="gallery-panel gallery-icons">
    ${Object.keys(ICONS).map(
      (name) => html`<figure title=${name}><span class="icon ${name}"></span><figcaption>${name}</figcaption></figure>`,
    )}
  </div>`;

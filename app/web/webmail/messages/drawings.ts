/*
 * Builds decorative SVG pictures of speech bubbles. The exported functions take no input and
 * return new markup at each call, set in one shared frame of 160 by 104 units. The shapes carry
 * class names and no colours.
 */
import { html, svg } from '../../ui/render.ts';
import './drawings.css';

/**
 * Hidden from screen readers, so the meaning has to be told in text beside the drawing.
 */
const drawing = (shapes: unknown) =>
  html`<svg class="chatDrawing" viewBox="0 0 160 104" aria-hidden="true">${shapes}</svg>`;

/**
 * Drawn around its own origin and then moved, so x and y name a point between head and shoulders:
 * at 80, 33 the head's centre lies at y 28 and the shoulders end at y 44.
 */
const person = (x: number, y: number, cls: string) =>
  svg`<g class=${cls} transform="translate(${x} ${y})"><circle cy="-5" r="5.5" /><path d="M-10 11a10 8.5 0 0 1 20 0z" /></g>`;

export const twoBubbles = () =>
  drawing(svg`<path class="soft" d="M28 8h68a14 14 0 0 1 14 14v22a14 14 0 0 1-14 14H42L26 70V58a14 14 0 0 1-12-14V22A14 14 0 0 1 28 8z" />
    <path class="lines" d="M34 26h52M34 38h24" />
    <path class="strong" d="M80 42h52a14 14 0 0 1 14 14v16a14 14 0 0 1-12 14v12l-16-12H80a14 14 0 0 1-14-14V56a14 14 0 0 1 14-14z" />
    <g class="onStrong"><circle cx="92" cy="64" r="4" /><circle cx="106" cy="64" r="4" /><circle cx="120" cy="64" r="4" /></g>`);

export const firstMessage = () =>
  drawing(svg`<path class="soft" d="M44 14h72a16 16 0 0 1 16 16v32a16 16 0 0 1-16 16H62L44 92V78a16 16 0 0 1-16-16V30a16 16 0 0 1 16-16z" />
    <path class="strong" d="M102 28 56 45l17 7 5 15z" /><path class="fold" d="M102 28 73 52" />`);

export const threeBubbles = () =>
  drawing(svg`<path class="soft" d="M16 44h26a12 12 0 0 1 12 12v18a12 12 0 0 1-12 12H28L16 96V86A12 12 0 0 1 4 74V56a12 12 0 0 1 12-12zM118 44h26a12 12 0 0 1 12 12v18a12 12 0 0 1-12 12v10l-12-10h-14a12 12 0 0 1-12-12V56a12 12 0 0 1 12-12z" />
    <path class="strong" d="M64 8h32a14 14 0 0 1 14 14v22a14 14 0 0 1-14 14h-7l-9 11-9-11h-7a14 14 0 0 1-14-14V22A14 14 0 0 1 64 8z" />
    ${person(29, 65, 'onSoft')}${person(131, 65, 'onSoft')}${person(80, 33, 'onStrong')}`);

import { SCENES } from './scenes.ts';

/**
 * A scene as a camera would see it: soft edges, some haze, darker corners. It is drawn a little too large, because the haze
 * moves the border.
 */
export function photoSvg(scene: string): string {
  const drawing = SCENES[scene]();
  const effects =
    '<filter id="lens" x="0" y="0" width="100%" height="100%"><feGaussianBlur stdDeviation="0.9" result="soft"/>' +
    '<feTurbulence type="fractalNoise" baseFrequency="0.012 0.03" numOctaves="4" seed="7" result="air"/>' +
    '<feDisplacementMap in="soft" in2="air" scale="9" result="moved"/>' +
    '<feColorMatrix in="air" type="matrix" values="0 0 0 0 1  0 0 0 0 0.96  0 0 0 0 0.9  0.55 0 0 0 -0.18" result="haze"/>' +
    '<feBlend in="haze" in2="moved" mode="soft-light"/></filter>' +
    '<radialGradient id="corners" cx="0.5" cy="0.48" r="0.75"><stop offset="0.6" stop-color="#000" stop-opacity="0"/>' +
    '<stop offset="1" stop-color="#0b1020" stop-opacity="0.45"/></radialGradient>';
  return drawing
    .replace(/^(<svg[^>]*>)/, `$1${effects}<g filter="url(#lens)" transform="translate(-24 -16) scale(1.04)">`)
    .replace('</svg>', '</g><rect width="100%" height="100%" fill="url(#corners)"/></svg>');
}

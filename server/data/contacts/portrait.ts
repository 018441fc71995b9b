/*
 * Draws a head-and-shoulders SVG from a handful of colour lists and haircut paths. The name seeds
 * one generator, and each choice is a draw from it, so the face depends on the sequence of draws
 * as well as on the name. The size changes only the outer width and height, not the drawing.
 */
import { Random } from '../../world/random.ts';
import type { Picture } from '../pictures.ts';

const WALLS = ['#cfe0ea', '#e9dcc6', '#d5e4d0', '#e7d3d6', '#dad7ec', '#f0e3b8', '#c9dfdc'];
const SKINS = ['#f3d2b6', '#e8b994', '#cf9a72', '#a9714b', '#7c4f33'];
const HAIRS = ['#2b2320', '#4d3524', '#8a5a2b', '#c9a15a', '#9a9a9a', '#8f3d1f'];
const CLOTHES = ['#2f4f6f', '#7a3b3b', '#3f6b55', '#33363d', '#b9803a', '#5c5488'];
/** What lies behind the head, and what falls over the forehead. */
const HAIRCUTS = [
  ['M27 44c0-32 46-32 46 0l3 34H24z', 'M31 44c0-27 38-27 38 0-9-3-18-9-22-15-3 7-9 12-16 15z'],
  ['M28 44c0-31 44-31 44 0l1 17H27z', 'M31 41c1-24 37-24 38 0l-8-6H39z'],
  ['', 'M31 45c-4-31 42-31 38 0l-4-11c-10 1-21 0-29-2z'],
  ['M41 17a9 8 0 1 1 18 0a9 8 0 1 1-18 0', 'M31 44c0-28 38-28 38 0-4-8-11-13-19-14-8 1-15 6-19 14z'],
];

/** A drawn face, the same for a name at every start. */
export function portrait(name: string, width = 256, height = 256): Picture {
  const random = new Random(name);
  // Skin, hair, haircut, wall, clothes and glasses are drawn in this order. Another draw in
  // between, or a longer list, gives existing names other faces.
  const [skin, hair] = [random.pick(SKINS), random.pick(HAIRS)];
  const [behind, fringe] = random.pick(HAIRCUTS);
  const glasses = '<path d="M36 43h11v8H36zm17 0h11v8H53zm-6 3h6" fill="none" stroke="#333" stroke-linejoin="round"/>';
  // Later shapes cover earlier ones. The wall reaches 100 units past the view box on each side, so
  // a picture of 200 by 100, which shows x from -50 to 150, has no bare edges.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 100 100">
<path d="M-100-100h300v300h-300z" fill="${random.pick(WALLS)}"/>
<path d="${behind}" fill="${hair}"/>
<path d="M14 200V100c0-32 72-32 72 0v100z" fill="${random.pick(CLOTHES)}"/>
<path d="M43 60h14v17c-4 6-10 6-14 0z" fill="${skin}"/>
<ellipse cx="50" cy="46" rx="18" ry="22" fill="${skin}"/>
<path d="${fringe}" fill="${hair}"/>
<g fill="#2b2320"><circle cx="42" cy="47" r="1.7"/><circle cx="58" cy="47" r="1.7"/></g>
<path d="M44 57q6 5 12 0" fill="none" stroke="#6e3b2e" stroke-width="1.6" stroke-linecap="round"/>
${random.chance(0.3) ? glasses : ''}</svg>`;
  return { contentType: 'image/svg+xml', content: Buffer.from(svg) };
}

/*
 * Builds the text of a style sheet from the ICONS table. Each entry becomes an SVG data URL, and
 * its class name is filed in two maps, by image and by colour, so that names with the same drawing
 * share one rule. The text is only returned, not written, and a single missing drawing ends the
 * run with an error.
 */
import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { ICONS, type Icon } from './icons.ts';

const FOLDER = join(dirname(createRequire(import.meta.url).resolve('lucide-static/package.json')), 'icons');
const LINE = 'fill="none" stroke="#000" stroke-width="1.75" stroke-linecap="round" stroke-linejoin="round"';

/** The text of icons.css: one rule for each drawing, shared by all class names that use it. */
export function drawIcons(): string {
  const users = new Map<string, string[]>();
  const colors = new Map<string, string[]>();
  for (const [name, entry] of Object.entries<string | Icon>(ICONS)) {
    const icon = typeof entry === 'string' ? { glyph: entry } : entry;
    list(users, imageOf(icon)).push(name);
    if (icon.color) list(colors, icon.color).push(name);
  }
  return [
    '/* Drawn by `node tools/begin.js icons` from icons.ts. */\n',
    // the licence of the drawings asks for this line in every copy, so it stays in the built file
    '/*! Icons: Lucide, ISC License, Copyright (c) Lucide Icons and Contributors */\n',
    ...[...users].map(([image, names]) => `${selector(names)} {\n  --glyph: url('${image}');\n}\n`),
    ...[...colors].map(([color, names]) => `${selector(names)} {\n  color: var(--${color});\n}\n`),
  ].join('');
}

function imageOf({ glyph, filled }: Icon): string {
  const file = join(FOLDER, `${glyph}.svg`);
  if (!existsSync(file)) throw new Error(`The icon set has no drawing "${glyph}".`);
  const svg = readFileSync(file, 'utf8');
  // Keeps only what stands inside the svg element, so that the file's own attributes give way to
  // those of LINE. The search for ">" begins at "<svg" because a comment before it may hold one
  // too.
  const shapes = svg.slice(svg.indexOf('>', svg.indexOf('<svg')) + 1, svg.lastIndexOf('</svg>'));
  const line = filled ? LINE.replace('fill="none"', 'fill="#000"') : LINE;
  const whole = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" ${line}>${shapes}</svg>`;
  // A bare "#" would begin the URL's fragment and cut the image off, so "#000" becomes "%23000".
  return `data:image/svg+xml,${whole
    .replace(/\s*\n\s*/g, '')
    .replace(/ \/>/g, '/>')
    .replace(/#/g, '%23')}`;
}

function selector(names: string[]): string {
  return names.map((name) => `.icon.${name}`).join(',\n');
}

/**
 * Returns the array held by the map itself, so a caller's push is kept.
 */
function list(map: Map<string, string[]>, key: string): string[] {
  const found = map.get(key) ?? [];
  map.set(key, found);
  return found;
}

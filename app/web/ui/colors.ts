/** A colour by its channels from 0 to 255; `a` is its alpha from 0 to 1. */
export interface Rgb {
  r: number;
  g: number;
  b: number;
  a?: number;
}

const BY_COMMAS = /^\s*rgba?\(\s*([\d.]+)\s*,\s*([\d.]+)\s*,\s*([\d.]+)\s*(?:,\s*([\d.]+)\s*)?\)\s*$/;
const BY_SHARES = /^color\(srgb (\S+) (\S+) (\S+?)(?: \/ (\S+))?\)$/;
/** They depend on the element. */
const RELATIVE = /^\s*(?:currentcolor|inherit|initial|unset|revert|revert-layer)\s*$/i;
let converter: CanvasRenderingContext2D | null | undefined;

/** Reads a colour in any notation. A transparent one is no colour, nor is one that depends on the element. */
export function parseColor(text: string | undefined): Rgb | undefined {
  if (!text) return undefined;
  const [r, g, b, a = 1] = BY_COMMAS.exec(text)?.slice(1) ?? convert(text);
  if (r === undefined || Number(a) === 0) return undefined;
  return { r: Math.round(Number(r)), g: Math.round(Number(g)), b: Math.round(Number(b)), a: Number(a) };
}

/** Always opaque. */
export function toCss({ r, g, b }: Rgb): string {
  return `rgb(${Math.round(r)}, ${Math.round(g)}, ${Math.round(b)})`;
}

export function isSameColor(one: Rgb | undefined, other: Rgb | undefined): boolean {
  return one?.r === other?.r && one?.g === other?.g && one?.b === other?.b && (one?.a ?? 1) === (other?.a ?? 1);
}

/** What is seen of a colour that lies on an opaque one. */
export function blend(color: Rgb, ground: Rgb): Rgb {
  const { a = 1 } = color;
  if (a === 1) return color;
  const channel = (name: 'r' | 'g' | 'b') => Math.round(color[name] * a + ground[name] * (1 - a));
  return { r: channel('r'), g: channel('g'), b: channel('b'), a: 1 };
}

/** The relative luminance of WCAG 2.0. */
export function luminance({ r, g, b }: Rgb): number {
  return 0.2126 * linear(r) + 0.7152 * linear(g) + 0.0722 * linear(b);
}

export function contrast(one: Rgb, other: Rgb): number {
  const [first, second] = [luminance(one), luminance(other)];
  return (Math.max(first, second) + 0.05) / (Math.min(first, second) + 0.05);
}

function linear(channel: number): number {
  const share = channel / 255;
  return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
}

/** The channels and the alpha of any notation, from the browser: on a canvas that is never painted. */
function convert(text: string): readonly (string | number | undefined)[] {
  converter ??= document.createElement('canvas').getContext('2d');
  if (!converter || RELATIVE.test(text)) return [];
  converter.fillStyle = 'transparent';
  converter.fillStyle = `color-mix(in srgb, ${text}, ${text})`;
  const result = String(converter.fillStyle);
  const shares = BY_SHARES.exec(result)?.slice(1);
  if (shares) {
    // a channel may be `none`, or more vivid than the screen can show
    const [r, g, b, a = 1] = shares.map((share) => share && Math.min(Math.max(Number(share) || 0, 0), 1));
    return [...[r, g, b].map((share) => Number(share) * 255), a];
  }
  // Firefox answers in the notation of canvases
  const digits = /^#(..)(..)(..)$/.exec(result)?.slice(1);
  return digits?.map((pair) => Number.parseInt(pair, 16)) ?? BY_COMMAS.exec(result)?.slice(1) ?? [];
}

import type { Rgb } from '../../../ui/colors.ts';

/** "#rrggbb", where the "#" may be missing, "rgb(r, g, b)" or "rgba(r, g, b, a)". */
export type Color = string | Rgb;

/** Hue, saturation and lightness, each from 0 to 1. */
export type Hsl = [hue: number, saturation: number, lightness: number];

/** 1 only lowers a value, -1 only raises it. */
export type Direction = 1 | -1;

export const WHITE = '#ffffff';
export const BLACK = '#000000';

/** Whether a colour that came from outside may go into a style as it is. */
export const isHexColor = (text: string): boolean => /^#[\da-f]{6}$/i.test(text);

/** Reads the hexadecimal form; any other text gives black. */
export function getRgb(color: Color): Rgb {
  if (typeof color !== 'string') return color;
  const digits = /^#?([\da-f]{6})$/i.exec(color)?.[1] ?? '000000';
  const channel = (at: number) => Number.parseInt(digits.slice(at, at + 2), 16);
  return { r: channel(0), g: channel(2), b: channel(4) };
}

const FUNCTION_FORM = /rgba?\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*(?:,\s*(\d+(?:\.\d+)?)\s*)?\)/;

/** Reads all forms. Objects without alpha, or with 0, are opaque; a text may be transparent. */
export function getRgba(color: Color): Required<Rgb> {
  const [, r, g, b, a = 1] = (typeof color === 'string' && FUNCTION_FORM.exec(color)) || [];
  if (r !== undefined) return { r: Number(r), g: Number(g), b: Number(b), a: Number(a) };
  const channels = getRgb(color);
  return { ...channels, a: channels.a || 1 };
}

export function rgbToHsl({ r, g, b }: Rgb): Hsl {
  const [red, green, blue] = [r / 255, g / 255, b / 255];
  const max = Math.max(red, green, blue);
  const min = Math.min(red, green, blue);
  const lightness = (max + min) / 2;
  const range = max - min;
  if (range === 0) return [0, 0, lightness];
  const saturation = range / (lightness > 0.5 ? 2 - max - min : max + min);
  if (max === red) return [((green - blue) / range + (green < blue ? 6 : 0)) / 6, saturation, lightness];
  if (max === green) return [((blue - red) / range + 2) / 6, saturation, lightness];
  return [((red - green) / range + 4) / 6, saturation, lightness];
}

export function hslToRgb(hue: number, saturation: number, lightness: number): Rgb {
  if (saturation === 0 || lightness <= 0 || lightness >= 1) {
    const grey = Math.round(Math.min(Math.max(lightness, 0), 1) * 255);
    return { r: grey, g: grey, b: grey };
  }
  const q = lightness < 0.5 ? lightness * (1 + saturation) : lightness + saturation - lightness * saturation;
  const p = 2 * lightness - q;
  const channel = (offset: number) => {
    const t = offset < 0 ? offset + 1 : offset > 1 ? offset - 1 : offset;
    if (t < 1 / 6) return Math.round(255 * (p + (q - p) * 6 * t));
    if (t < 1 / 2) return Math.round(255 * q);
    if (t < 2 / 3) return Math.round(255 * (p + (q - p) * (2 / 3 - t) * 6));
    return Math.round(255 * p);
  };
  return { r: channel(hue + 1 / 3), g: channel(hue), b: channel(hue - 1 / 3) };
}

/** Moves a colour towards white by a fraction of the distance. */
export function lightenColor(color: Color, fraction = 0.6): string {
  return moveLightness(color, fraction || 0.6);
}

/** Moves a colour towards black by a fraction of the distance. */
export function darkenColor(color: Color, fraction = 0.6): string {
  return moveLightness(color, -(fraction || 0.6));
}

export function getLightness(color: Color): number {
  return rgbToHsl(getRgb(color))[2];
}

export function setLightness(color: Color, lightness: number, asText: true, direction?: Direction): string;
export function setLightness(color: Color, lightness: number, asText?: false, direction?: Direction): Rgb;
export function setLightness(color: Color, lightness: number, asText = false, direction?: Direction): Rgb | string {
  const [hue, saturation, current] = rgbToHsl(getRgb(color));
  const set = hslToRgb(hue, saturation, limited(current, lightness, direction));
  return asText ? rgb2string(set) : set;
}

export function adjustLightness(color: Rgb, amount: number): Rgb {
  return setLightness(color, getLightness(color) + amount);
}

export function setAlpha(color: Color, alpha: number, asText: true, direction?: Direction): string;
export function setAlpha(color: Color, alpha: number, asText?: false, direction?: Direction): Required<Rgb>;
export function setAlpha(color: Color, alpha: number, asText = false, direction?: Direction): Rgb | string {
  const rgba = getRgba(color);
  const set = { ...rgba, a: limited(rgba.a, alpha, direction) };
  return asText ? rgba2string(set) : set;
}

export function rgba2string({ r, g, b, a }: Required<Rgb>): string {
  return `rgba(${r},${g},${b},${a})`;
}

/** The hexadecimal form, or the function form. */
export function rgb2string({ r, g, b, a }: Rgb, asFunction = false): string {
  if (asFunction) return a ? `rgba(${r}, ${g}, ${b}, ${a})` : `rgb(${r}, ${g}, ${b})`;
  return `#${[r, g, b].map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
}

export function hex2string(color: string): string {
  return rgb2string(getRgb(color), true);
}

/** The colour in which text can be read on this one; a factor above 1 prefers black. */
export function getContrastColor(color: Color, factor = 1): string {
  const { r, g, b } = getRgb(color);
  return ((299 * r + 587 * g + 114 * b) / 1000) * factor >= 128 ? BLACK : WHITE;
}

export function canUseWhiteFor(color: Color, factor?: number): boolean {
  return getContrastColor(color, factor) === WHITE;
}

function moveLightness(color: Color, fraction: number): string {
  const lightness = getLightness(color);
  return setLightness(color, lightness + fraction * (fraction > 0 ? 1 - lightness : lightness), true);
}

function limited(current: number, value: number, direction: Direction | undefined): number {
  return direction === undefined || direction * (current - value) > 0 ? value : current;
}

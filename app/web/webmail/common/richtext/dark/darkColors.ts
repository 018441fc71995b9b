import { hslToRgb, type Rgb, rgbToHsl } from '../../../frame/utils/colors.ts';

export const PAGE_BACKGROUND: Rgb = { r: 45, g: 45, b: 45 };
export const PAGE_TEXT: Rgb = { r: 224, g: 224, b: 224 };
/** What WCAG asks of body text. */
export const MIN_TEXT_CONTRAST = 4.5;
/** Backgrounds and borders above this luminance are light. */
export const LIGHT_BACKGROUND = 0.4;
/** The luminance that the least light of the light backgrounds gets. */
export const DARK_BACKGROUND_MAX = 0.09;
export const BORDER_LUMINANCE = 0.13;

/** Below this luminance white has more contrast than black. */
const DARK_GROUND = 0.18;
const LIGHTNESS_STEP = 0.02;
const HALVINGS = 20;
const COMPUTED_COLOR = /^\s*rgba?\(\s*([\d.]+)\s*,\s*([\d.]+)\s*,\s*([\d.]+)\s*(?:,\s*([\d.]+)\s*)?\)\s*$/;

/** Reads a computed colour. A transparent one, and any other notation, is no colour. */
export function parseColor(text: string | undefined): Rgb | undefined {
  const [, r, g, b, a = '1'] = COMPUTED_COLOR.exec(text ?? '') ?? [];
  if (r === undefined || Number(a) === 0) return undefined;
  return { r: Math.round(Number(r)), g: Math.round(Number(g)), b: Math.round(Number(b)), a: Number(a) };
}

/** Always opaque. */
export function toCss({ r, g, b }: Rgb): string {
  return `rgb(${Math.round(r)}, ${Math.round(g)}, ${Math.round(b)})`;
}

export function isSameColor(one: Rgb | undefined, other: Rgb | undefined): boolean {
  return one?.r === other?.r && one?.g === other?.g && one?.b === other?.b;
}

/** The relative luminance of WCAG 2.0. */
export function luminance({ r, g, b }: Rgb): number {
  return 0.2126 * linear(r) + 0.7152 * linear(g) + 0.0722 * linear(b);
}

export function contrast(one: Rgb, other: Rgb): number {
  const [first, second] = [luminance(one), luminance(other)];
  return (Math.max(first, second) + 0.05) / (Math.min(first, second) + 0.05);
}

/** The colour of the same hue and saturation that has this luminance. */
export function toLuminance(color: Rgb, target: number): Rgb {
  const [hue, saturation] = rgbToHsl(color);
  let [low, high] = [0, 1];
  for (let step = 0; step < HALVINGS; step++) {
    const middle = (low + high) / 2;
    if (luminance(hslToRgb(hue, saturation, middle)) > target) high = middle;
    else low = middle;
  }
  return { ...hslToRgb(hue, saturation, (low + high) / 2), a: color.a ?? 1 };
}

/** White becomes the colour of the page, and a darker background contrasts more with it. Dark ones stay. */
export function mapBackground(color: Rgb): Rgb {
  const own = luminance(color);
  if (own <= LIGHT_BACKGROUND) return color;
  const page = luminance(PAGE_BACKGROUND);
  return toLuminance(color, page + ((1 - own) / (1 - LIGHT_BACKGROUND)) * (DARK_BACKGROUND_MAX - page));
}

/** The colour itself where it can be read on the background, else the nearest of its hue that can. */
export function adjustText(color: Rgb, background: Rgb): Rgb {
  if (contrast(color, background) >= MIN_TEXT_CONTRAST) return color;
  const [hue, saturation, own] = rgbToHsl(color);
  const lightens = luminance(background) < DARK_GROUND;
  let lightness = lightens ? Math.max(own, 1 - own) : Math.min(own, 1 - own);
  let adjusted = hslToRgb(hue, saturation, lightness);
  while (contrast(adjusted, background) < MIN_TEXT_CONTRAST && lightness > 0 && lightness < 1) {
    lightness += lightens ? LIGHTNESS_STEP : -LIGHTNESS_STEP;
    adjusted = hslToRgb(hue, saturation, lightness);
  }
  return adjusted;
}

function linear(channel: number): number {
  const share = channel / 255;
  return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
}

import { blend, contrast, luminance, type Rgb } from '../../../../ui/colors.ts';
import { hslToRgb, rgbToHsl } from '../../../frame/utils/colors.ts';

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

/** The colour of the same hue that has this luminance and is as far from grey: a pale one stays quiet when it is dark. */
export function toLuminance(color: Rgb, target: number): Rgb {
  const [hue, saturation, own] = rgbToHsl(color);
  const range = saturation * rangeAt(own);
  const withLightness = (lightness: number) => hslToRgb(hue, Math.min(range / rangeAt(lightness), 1), lightness);
  let [low, high] = [0, 1];
  for (let step = 0; step < HALVINGS; step++) {
    const middle = (low + high) / 2;
    if (luminance(withLightness(middle)) > target) high = middle;
    else low = middle;
  }
  return { ...withLightness((low + high) / 2), a: color.a ?? 1 };
}

/** How far the channels of the purest colour of a lightness lie apart. */
function rangeAt(lightness: number): number {
  return 1 - Math.abs(2 * lightness - 1);
}

/** White becomes the colour of the page, and a darker background contrasts more with it. Dark ones stay. */
export function mapBackground(color: Rgb): Rgb {
  const own = luminance(color);
  if (own <= LIGHT_BACKGROUND) return color;
  const page = luminance(PAGE_BACKGROUND);
  return toLuminance(color, page + ((1 - own) / (1 - LIGHT_BACKGROUND)) * (DARK_BACKGROUND_MAX - page));
}

/**
 * The colour itself where it can be read on the background, else the nearest of its hue that can. `opacity` is that of
 * the whole element.
 */
export function adjustText(color: Rgb, background: Rgb, opacity = 1): Rgb {
  const isReadable = (text: Rgb) =>
    contrast(blend({ ...text, a: opacity }, background), background) >= MIN_TEXT_CONTRAST;
  if (isReadable(color)) return color;
  const [hue, saturation, own] = rgbToHsl(color);
  const lightens = luminance(background) < DARK_GROUND;
  let lightness = lightens ? Math.max(own, 1 - own) : Math.min(own, 1 - own);
  let adjusted = hslToRgb(hue, saturation, lightness);
  while (!isReadable(adjusted) && lightness > 0 && lightness < 1) {
    lightness += lightens ? LIGHTNESS_STEP : -LIGHTNESS_STEP;
    adjusted = hslToRgb(hue, saturation, lightness);
  }
  return adjusted;
}

import { contrast, type Rgb } from '../../../../ui/colors.ts';
import type { Environment } from '../../../../ui/environment.ts';
import { adjustText, MIN_TEXT_CONTRAST } from '../../../common/richtext/dark/darkColors.ts';
import { constants } from '../../../frame/start/constants.ts';
import { BLACK, getRgb, getRgba, rgb2string, setAlpha, setLightness, WHITE } from '../../../frame/utils/colors.ts';

/** The four colours that a box derives from its calendar's colour, as CSS colours. */
export interface BoxColors {
  colorDefaultBkg: string;
  colorDefaultText: string;
  colorSelectedBkg: string;
  colorSelectedText: string;
}

/** For a calendar that has no colour. */
export const NEUTRAL_COLOR = '#999999';

const WHITE_SUBSTITUTE = '#f4f4f4';
const LIGHTNESS_MIN = 0.8;
const SELECTION_LIGHTNESS_MAX = 0.4;
const TEXT_LIGHTNESS = 0.3;
/** The older look in dark mode: a deep shade of the calendar's colour, on which light text can be read. */
const DARK_BOX_LIGHTNESS = 0.23;
const DARK_BOX_TEXT_LIGHTNESS = 0.9;
/** Of the shade that replaces white text on a light box. */
const DARK_TEXT_LIGHTNESS = 0.12;
/** What the style sheet lays below a half-transparent box, in light and in dark mode. */
const GROUNDS = [WHITE, BLACK].map(getRgb);

const cache = new Map<string, BoxColors>();

/** A colour that can't be read is treated as black. Texts reach a contrast of 4.5:1 in light and in dark mode. */
export function boxColorsOf(calendarColor: string, look: Environment['look']): BoxColors {
  const key = `${look} ${calendarColor}`;
  const colors = cache.get(key) ?? resolve(checkedColor(calendarColor), look);
  cache.set(key, colors);
  return colors;
}

/** A colour from outside, checked so that it can be used in a style. */
export function checkedColor(color: string): string {
  return rgb2string(getRgb(color));
}

/** A CSS colour for text on this background: the preferred one where it can be read, else a shade that can. */
export function readableOn(background: string, preferred: string = WHITE): string {
  const [light, dark] = GROUNDS.map((below) => textOn(background, below, preferred));
  return lightDark(light, dark);
}

/** The entry of the label table; nothing for "None" and for a label that the table lacks. */
export function labelEntry(label: string | undefined) {
  const entry = Object.entries(constants.calendarCategories).find(([name]) => name === label)?.[1];
  return entry?.iconClass === 'None' ? undefined : entry;
}

function resolve(color: string, look: Environment['look']): BoxColors {
  const base = color === WHITE ? WHITE_SUBSTITUTE : color;
  const colorSelectedBkg = setLightness(base, SELECTION_LIGHTNESS_MAX, true, 1);
  const selected = { colorSelectedBkg, colorSelectedText: readableOn(colorSelectedBkg) };
  if (look === 'newer') {
    const colorDefaultBkg = setAlpha(base, 0.5, true);
    return { ...selected, colorDefaultBkg, colorDefaultText: readableOn(colorDefaultBkg) };
  }
  const [white, black] = GROUNDS;
  const pastel = setAlpha(setLightness(base, LIGHTNESS_MIN, true, -1), 0.5, true);
  const deep = setLightness(base, DARK_BOX_LIGHTNESS, true, 1);
  return {
    ...selected,
    colorDefaultBkg: lightDark(pastel, deep),
    colorDefaultText: lightDark(
      textOn(pastel, white, setLightness(base, TEXT_LIGHTNESS, true)),
      textOn(deep, black, setLightness(base, DARK_BOX_TEXT_LIGHTNESS, true)),
    ),
  };
}

function lightDark(light: string, dark: string): string {
  return light === dark ? light : `light-dark(${light}, ${dark})`;
}

function textOn(background: string, below: Rgb, preferred: string): string {
  const color = getRgba(background);
  // browsers round the blend either way
  const grounds = [blend(color, below, Math.floor), blend(color, below, Math.ceil)];
  const text = getRgb(preferred);
  if (grounds.every((ground) => contrast(text, ground) >= MIN_TEXT_CONTRAST)) return rgb2string(text);
  // white has no hue to keep, so its replacement takes that of the box
  return rgb2string(grounds.reduce(adjustText, preferred === WHITE ? setLightness(color, DARK_TEXT_LIGHTNESS) : text));
}

function blend({ r, g, b, a }: Required<Rgb>, below: Rgb, round: (value: number) => number): Rgb {
  const mix = (top: number, bottom: number) => round(top * a + bottom * (1 - a));
  return { r: mix(r, below.r), g: mix(g, below.g), b: mix(b, below.b) };
}

/*
 * Checks the colours that boxColorsOf derives from a calendar's colour. A table pins exact
 * backgrounds, a second test pins two texts, and a sweep measures text against background over a
 * grid of colours in both looks. The sweep gathers its failures in a list, so one run reports them
 * all.
 */
import { expect, test } from 'vitest';
import { contrast } from '../../../../ui/colors.ts';
import { getRgb, getRgba, hslToRgb, rgb2string } from '../../../frame/utils/colors.ts';
import { boxColorsOf } from './boxColors.ts';

test.each([
  ['#E6BE03', 'older', 'light-dark(rgba(254,236,154,0.5), #746002)', '#c9a603'],
  ['#E6BE03', 'newer', 'rgba(230,190,3,0.5)', '#c9a603'],
  ['#FFFFFF', 'older', 'light-dark(rgba(244,244,244,0.5), #3b3b3b)', '#666666'],
  ['#0169A4', 'older', 'light-dark(rgba(154,218,254,0.5), #014b75)', '#0169a4'],
  ['red;background:url(//x)', 'newer', 'rgba(0,0,0,0.5)', '#000000'],
] as const)('the backgrounds of %s in the %s look', (color, look, colorDefaultBkg, colorSelectedBkg) => {
  expect(boxColorsOf(color, look)).toMatchObject({ colorDefaultBkg, colorSelectedBkg });
});

test('a text colour that can be read stays', () => {
  expect(boxColorsOf('#0169A4', 'newer').colorSelectedText).toBe('#ffffff');
  // White is first replaced by a light grey, whose text shade has lightness 0.3: 0.3 × 255 rounds
  // to 77, hex 4d.
  expect(boxColorsOf('#ffffff', 'older').colorDefaultText).toMatch(/^light-dark\(#4d4d4d,/);
});

test('the text can be read on every colour, in both looks, light and dark', () => {
  // Both ends count: steps(2) gives 0, 0.5 and 1, so the sweep takes 13 × 3 × 11 = 429
  // combinations.
  const steps = (count: number) => Array.from({ length: count + 1 }, (_, step) => step / count);
  const colors = steps(12).flatMap((hue) =>
    steps(2).flatMap((saturation) => steps(10).map((lightness) => rgb2string(hslToRgb(hue, saturation, lightness)))),
  );
  const weak: string[] = [];
  for (const look of ['newer', 'older'] as const) {
    for (const color of colors) {
      const { colorDefaultBkg, colorDefaultText, colorSelectedBkg, colorSelectedText } = boxColorsOf(color, look);
      for (const [background, text] of [
        [colorDefaultBkg, colorDefaultText],
        [colorSelectedBkg, colorSelectedText],
      ]) {
        // A light-dark() value gives two matches, light first; a plain colour gives one, which
        // then serves both modes.
        const texts = text.match(/#\w+/g) ?? [];
        const grounds = background.match(/#\w+|rgba\(.*?\)/g) ?? [];
        for (const [mode, panel] of ['#ffffff', '#000000'].map(getRgb).entries()) {
          const { r, g, b, a } = getRgba(grounds[mode] ?? grounds[0]);
          // A red of 230 at alpha 0.5 becomes 242.5 over white and 115 over black.
          const ground = { r: r * a + panel.r * (1 - a), g: g * a + panel.g * (1 - a), b: b * a + panel.b * (1 - a) };
          if (contrast(getRgb(texts[mode] ?? texts[0]), ground) < 4.5)
            weak.push(`${look} ${mode} ${text} on ${background}`);
        }
      }
    }
  }
  expect(weak).toEqual([]);
});

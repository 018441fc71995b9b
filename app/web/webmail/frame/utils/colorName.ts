import { tr, trLater } from '../../locale/translate.ts';
import { getRgb, rgbToHsl } from './colors.ts';

/** Names by the hue, in degrees, at which each ends. */
const HUES: readonly (readonly [end: number, name: () => string])[] = [
  [15, trLater('Red', 'common')],
  [45, trLater('Orange', 'common')],
  [70, trLater('Yellow', 'common')],
  [165, trLater('Green', 'common')],
  [195, trLater('Turquoise', 'common')],
  [255, trLater('Blue', 'common')],
  [295, trLater('Purple', 'common')],
  [340, trLater('Pink', 'common')],
  [361, trLater('Red', 'common')],
];

/** The name of a colour for screen readers. Two shades of a colour share a name. */
export function colorName(color: string): string {
  const [hue, saturation, lightness] = rgbToHsl(getRgb(color));
  if (lightness < 0.1) return tr('Black', 'common');
  if (lightness > 0.97) return tr('White', 'common');
  if (saturation < 0.1) return tr('Grey', 'common');
  const degrees = hue * 360;
  if (degrees >= 15 && degrees < 45 && lightness < 0.3) return tr('Brown', 'common');
  return HUES.find(([end]) => degrees < end)?.[1]() ?? '';
}

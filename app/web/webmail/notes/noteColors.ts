/*
 * Maps the names of note colours to the hex digits in the look's table and to translated names,
 * and builds the palette from both. The offered colours and their order come from the keys of
 * `constants.noteColors`, read anew at each call. Values from outside go through `hexOf`, which
 * tolerates unknown names.
 */
import type * as api from '../api/api.ts';
import { ColorPicker, type ColorPickerConfig } from '../frame/shell/ColorPicker.ts';
import { constants } from '../frame/start/constants.ts';
import { tr, trLater } from '../locale/translate.ts';

const NAMES: Readonly<Record<api.NoteColor, () => string>> = {
  White: trLater('White', 'notes'),
  Yellow: trLater('Yellow', 'notes'),
  Pink: trLater('Pink', 'notes'),
  Green: trLater('Green', 'notes'),
  Blue: trLater('Blue', 'notes'),
  Turquoise: trLater('Turquoise', 'notes'),
  Purple: trLater('Purple', 'notes'),
  Red: trLater('Red', 'notes'),
  Orange: trLater('Orange', 'notes'),
};

const offered = () => Object.keys(constants.noteColors) as api.NoteColor[]; // the look's table is keyed by these names

/**
 * The second key of the look's table, so reordering that table changes the default.
 */
export const defaultColor = (): api.NoteColor => offered()[1];

/** The six digits of a colour; empty for one that the look doesn't offer. */
export function hexOf(color: string | undefined): string {
  return color !== undefined && Object.hasOwn(constants.noteColors, color) ? constants.noteColors[color] : '';
}

/**
 * Compares the digits exactly, letter case included; undefined when no offered colour has them.
 */
export function colorOf(hex: string): api.NoteColor | undefined {
  return offered().find((color) => hexOf(color) === hex);
}

export const colorName = (color: api.NoteColor): string => NAMES[color]();

/** The value of a `style` attribute that sets `--note-color`. */
export function colorStyle(color: string | undefined): string {
  const hex = hexOf(color);
  // An unknown colour leaves the empty string, so no broken property gets into the attribute.
  return hex && `--note-color:#${hex}`;
}

export function createPalette(config: Omit<ColorPickerConfig, 'colors'>): ColorPicker {
  return new ColorPicker({
    ...config,
    cls: 'notePalette',
    label: tr('Color', 'notes'),
    colors: offered().map(hexOf),
    nameOf: (hex) => colorName(colorOf(hex) ?? 'White'),
  });
}

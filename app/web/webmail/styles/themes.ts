/** A colour theme: the name is what the picker shows and the server knows, the file what the user's settings keep. */
export interface Theme {
  name: string;
  file: string;
}

export type Look = 'newer' | 'older';

/** The colours people can choose from, as red, green and blue in hexadecimal digits. */
export const THEME_COLORS = [
  '133D69',
  '2EC9B7',
  '5DB559',
  '548C00',
  '063900',
  'BE5D0F',
  '753802',
  'CF6666',
  'A60000',
  '54071A',
  'CE64A3',
  'C42790',
  '6E237C',
  '7F7FC7',
  '808080',
  '424242',
  '121212',
] as const;

const PREFIX: Record<Look, string> = { older: 'webmail2color-', newer: 'webmail3color-' };

export function themesOf(look: Look): Theme[] {
  return THEME_COLORS.map((color) => ({ name: color, file: PREFIX[look] + color }));
}

/**
 * The style sheets of all themes by file name. Each holds the accent alone, from which both modes of both looks derive
 * the rest.
 */
export function themeFiles(): Map<string, string> {
  const files = new Map<string, string>();
  for (const look of ['older', 'newer'] as const) {
    for (const { name, file } of themesOf(look)) files.set(`${file}.css`, `:root{--accent-base:#${name}}\n`);
  }
  return files;
}

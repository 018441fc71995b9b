import { environment } from '../../../ui/environment.ts';

/** Names, which calendars store, with their codes: the same digits without the "#". A code may have a light variant. */
export type Palette = Readonly<Record<string, string | { normal: string; light?: string }>>;

const palettes = {
  older: ['#E6BE03', '#F52C68', '#4BB72E', '#0BA1F2', '#BF63D9', '#999999', '#F2861B'],
  newer: ['#E6BE03', '#D20909', '#01A42E', '#0169A4', '#7E00CC', '#999999', '#F2861B'],
};

/** Colours that calendars kept from an earlier palette, and what they are shown in. */
const oldDefaultColors: ReadonlyMap<string, string> = new Map(
  Object.entries({
    '#A2E3FC': '#8BDCFB',
    '#FCA7B1': '#FF495E',
    '#EBD176': '#E6C554',
    '#8CE773': '#6FE050',
    '#DCA0FF': '#D388FF',
    '#F5BB1E': '#CF9A09',
    '#71BEFA': '#4DAEF9',
    '#B5F93E': '#A3F80E',
    '#24E2B8': '#17B18F',
    '#CCCCCC': '#C6B9B9',
  }),
);

/** The palette of calendars. It counts the uses of each colour, so that a new calendar gets the least used one. */
export class ColorProvider {
  readonly #codes = new Map<string, string>();
  readonly #lightColors = new Map<string, string>();
  readonly #defaultColor: string;
  /** In the order of the last choice, which decides between colours that are used equally often. */
  #used: { name: string; count: number }[];

  constructor(palette: Palette = builtInPalette()) {
    for (const [name, code] of Object.entries(palette)) {
      this.#codes.set(name, typeof code === 'string' ? code : code.normal);
      if (typeof code === 'object' && code.light) this.#lightColors.set(name, code.light);
    }
    this.#used = [...this.#codes.keys()].map((name) => ({ name, count: 0 }));
    this.#defaultColor = this.#used[0]?.name ?? '';
  }

  /** The codes in the order of the palette, as the colour picker shows them. */
  t_getColorCodes(): string[] {
    return [...this.#codes.values()];
  }

  t_getColorName(code: string): string | undefined {
    return [...this.#codes].find(([, known]) => known === code)?.[0];
  }

  t_getColorCode(name: string): string | undefined {
    return this.#codes.get(name);
  }

  t_colorExists(name: string): boolean {
    return this.#codes.has(name);
  }

  /** The least used colour; it is counted as used once more. */
  t_getNotUsedColor(): string {
    this.#used.sort((one, other) => other.count - one.count);
    const least = this.#used.at(-1)?.count;
    const chosen = this.#used.find(({ count }) => count === least);
    if (!chosen) return this.#defaultColor;
    chosen.count++;
    return chosen.name;
  }

  t_changeColor(oldName: string | undefined, newName: string): void {
    this.#count(oldName, -1);
    this.#count(newName, 1);
  }

  /**
   * The colour of a calendar, and its light variant if the palette has one. `isCounted`: the calendar counts as a use
   * of it.
   */
  t_getColor(
    name: string | undefined,
    isDefaultCalendar = false,
    isCounted = false,
  ): string | { normal: string; light: string } | undefined {
    const stored = name || (isDefaultCalendar ? this.#defaultColor : undefined);
    if (!stored) return undefined;
    const normal = oldDefaultColors.get(stored) ?? stored;
    if (isCounted) this.#count(normal, 1);
    const light = name && this.#lightColors.get(name);
    return light ? { normal, light } : normal;
  }

  #count(name: string | undefined, change: number): void {
    const used = this.#used.find((entry) => entry.name === name);
    if (used) used.count += change;
  }
}

function builtInPalette(): Palette {
  return Object.fromEntries(palettes[environment.look].map((name) => [name, name.slice(1)]));
}

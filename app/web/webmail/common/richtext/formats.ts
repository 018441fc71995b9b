import { type Command, commandState, commandValue } from '../../../ui/fields/richText/commands.ts';

/** The formats at the caret. A member is undefined when the browser can't say. */
export interface Format {
  bold?: boolean;
  italic?: boolean;
  underline?: boolean;
  bullets?: boolean;
  numbering?: boolean;
  color?: string;
  fontSize?: string;
  indent?: string;
  outdent?: string;
  fontName?: string;
}

export type Action = keyof Format;

export const ACTIONS: Readonly<Record<Action, Command>> = {
  bold: 'bold',
  italic: 'italic',
  underline: 'underline',
  bullets: 'insertUnorderedList',
  numbering: 'insertOrderedList',
  color: 'foreColor',
  fontSize: 'fontSize',
  indent: 'indent',
  outdent: 'outdent',
  fontName: 'fontName',
};

const VALUE_ACTIONS: readonly string[] = ['color', 'fontSize', 'fontName', 'indent', 'outdent'];
/** The largest size in pixels of each step of the scale; everything larger is 6. */
const PIXEL_SIZES = [10, 13, 16, 18, 24];

export function readFormat(doc: Document): Format {
  return Object.fromEntries(
    Object.entries(ACTIONS).map(([action, command]) => [
      action,
      VALUE_ACTIONS.includes(action) ? commandValue(doc, command) : commandState(doc, command),
    ]),
  );
}

/** The members of a format that differ from the one before; all of them when there was none. */
export function formatChanges(before: Format | undefined, now: Format): Format {
  const known = new Map(Object.entries(before ?? {}));
  return Object.fromEntries(Object.entries(now).filter(([action, value]) => !before || known.get(action) !== value));
}

/** A size in pixels, or as the browser's commands report it, on their scale from 1 to 7. */
export function convertFontSize(size: string | undefined): number | undefined {
  const number = Number.parseInt(size ?? '', 10);
  if (Number.isNaN(number)) return undefined;
  return size?.includes('px') ? PIXEL_SIZES.filter((largest) => number > largest).length + 1 : number;
}

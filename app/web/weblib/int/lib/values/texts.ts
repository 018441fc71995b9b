import { lib } from '../namespace.ts';
import { t_htmlEncode } from '../start/helpers.ts';
import { isRecord } from './tree.ts';

/** Null for a text that is no JSON. */
export function t_jsonDecode(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

export function t_jsonEncode(value: unknown): string {
  return JSON.stringify(value);
}

/**
 * The attribute that gives an element a tooltip. It is encoded twice, because tooltips show markup.
 * @param isSecure the text is markup already
 */
export function t_buildTooltip(text: string | null | undefined, isSecure = false): string {
  if (!text) return '';
  const { t_ampRE, t_qouteRE } = lib._t_regularExpressions;
  const markup = isSecure ? text.replace(t_qouteRE, '&quot;') : t_htmlEncode(text);
  return ` data-tooltip="${markup.replace(t_ampRE, '&amp;')}"`;
}

export function t_addElipsis(text: string, length: number): string {
  return text.length > length ? `${text.slice(0, Math.max(length - 3, 0))}...` : text;
}

export function _t_addEllipsisToLongWords(text: string, longest?: number): string {
  return text.replace(/\w+|[^\w\s]+/g, (piece) => t_addElipsis(piece, longest || 50));
}

/** Each UTF-16 code unit counts alone, so a character outside the Basic Multilingual Plane has 6 bytes. */
export function t_getLengthInBytes(text: string, isAscii = false): number {
  if (isAscii === true) return text.length;
  let bytes = 0;
  for (let at = 0; at < text.length; at++) {
    const unit = text.charCodeAt(at);
    bytes += unit < 0x80 ? 1 : unit < 0x800 ? 2 : 3;
  }
  return bytes;
}

/** The characters that lie wholly between two byte positions, by the measure of `t_getLengthInBytes`. */
export function t_sliceInBytes(text: string, start = 0, end = Number.POSITIVE_INFINITY): string {
  let slice = '';
  let position = 0;
  for (const character of text) {
    const next = position + t_getLengthInBytes(character);
    if (next > end) break;
    if (position >= start) slice += character;
    position = next;
  }
  return slice;
}

export function _t_addClassName(classes: string | undefined, name: string): string {
  if (!classes) return name;
  return classes.split(' ').includes(name) ? classes : `${classes} ${name}`;
}

export function _t_removeClassName(classes: string | undefined, name: string): string {
  const names = (classes ?? '').split(' ');
  const at = names.indexOf(name);
  return at < 0 ? names.join(' ') : names.with(at, '').join(' ').replace('  ', ' ');
}

export function t_escapeRe(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&');
}

export function _t_sortNumbers(a: number, b: number): number {
  return a - b;
}

/** No value, an empty text, list or plain record; 0 and false are values. */
export function t_isEmpty(value: unknown): boolean {
  if (value === undefined || value === null || value === '') return true;
  if (Array.isArray(value)) return value.length === 0;
  const isPlain = isRecord(value) && [Object.prototype, null].includes(Object.getPrototypeOf(value));
  return isPlain && t_isEmptyObject(value);
}

export function t_isEmptyObject(record: object): boolean {
  return Object.keys(record).length === 0;
}

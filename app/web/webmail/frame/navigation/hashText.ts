import { wellFormed } from '../utils/texts.ts';

/** A place in the client as the parts of its address, such as ["calendar", "edit", "ev 1/2"]. */
export type Location = string[];

/** The text after "#" that names a location, with the "#"; the empty location has none. */
export function toHash(location: readonly string[]): string {
  return location.length > 0 ? `#${location.map(encodeComponent).join('/')}` : '';
}

/** Reads an address text. Empty pieces are no parts. */
export function toLocation(hash: string): Location {
  return hash.replace(/^#/, '').split('/').filter(Boolean).map(decodeComponent);
}

/** Percent-encoding with "$" for "%", so that no browser decodes a part on its own. */
export function encodeComponent(text: string): string {
  return encodeURIComponent(wellFormed(text)).replaceAll('%', '$');
}

/** A text that can't be decoded stays as it is: addresses can be typed. */
export function decodeComponent(text: string): string {
  try {
    return decodeURIComponent(text.replaceAll('$', '%'));
  } catch {
    return text;
  }
}

/** Lists of texts, or of lists, that travel in one part of a location. */
export type Packable = readonly (string | number | Packable)[];
export type Unpacked = (string | Unpacked)[];

export function packArray(list: Packable): string {
  return list
    .map(
      (element) =>
        typeof element === 'object'
          ? packArray(element).replaceAll(';', '\\;')
          : String(element).replaceAll('$', '$24').replaceAll(';', '$3B').replace(/\\$/, '$5C'), // would otherwise join the next element
    )
    .join(';');
}

/** Numbers come back as texts, a list of one element as that element. */
export function unpackArray(text: string): Unpacked {
  return text.split(/(?<!\\);/).map((packed) => {
    const element = packed.replaceAll('\\;', ';');
    if (element.includes(';')) return unpackArray(element);
    return element.replaceAll('$3B', ';').replaceAll('$5C', '\\').replaceAll('$24', '$');
  });
}

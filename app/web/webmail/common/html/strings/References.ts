const REFERENCE = /&(?:#\d+|#x[\da-f]+|[a-z][a-z\d]{1,31});?/gi;

/**
 * Decodes the character references of one document. The browser knows the two thousand names; it gets one reference at
 * a time, and never markup.
 */
export class References {
  readonly #known = new Map<string, string>();
  #reader: HTMLElement | undefined;

  readonly inText = (text: string): string =>
    text.includes('&') ? text.replace(REFERENCE, (reference) => this.#decode(reference)) : text;

  /** In an attribute a name must be whole and end with a semicolon: "?a=1&copy=2" is an address. */
  readonly inAttribute = (value: string): string =>
    value.includes('&')
      ? value.replace(REFERENCE, (reference) => {
          const decoded = this.#decode(reference);
          const isWhole = reference.endsWith(';') && (decoded === ';' || !decoded.endsWith(';'));
          return reference[1] === '#' || isWhole ? decoded : reference;
        })
      : value;

  #decode(reference: string): string {
    let decoded = this.#known.get(reference);
    if (decoded === undefined) {
      this.#reader ??= document.createElement('span');
      this.#reader.innerHTML = reference;
      decoded = this.#reader.textContent ?? '';
      this.#known.set(reference, decoded);
    }
    return decoded;
  }
}

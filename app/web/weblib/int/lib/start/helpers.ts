/** The arguments of a query, not decoded. An argument without "=" has no value. */
export function t_getUrlParams(query = location.search): Record<string, string | undefined> {
  const pieces = query.replace('?', '');
  return pieces ? Object.fromEntries(pieces.split('&').map((piece) => piece.split('='))) : {};
}

/** The page's hash, encoded so that it can be passed on in another address. */
export function t_getHash(): string {
  return location.hash ? `#${encodeURIComponent(location.hash.slice(1))}` : '';
}

/** A function that calls `first` and then `second`, also when `first` throws. */
export function _t_createFinallySequence<A extends unknown[], R>(
  first: (...args: A) => R,
  second?: (...args: A) => unknown,
  scope?: object,
): (...args: A) => R {
  if (!second) return first;
  return function (this: unknown, ...args) {
    try {
      return first.apply(this, args);
    } finally {
      second.apply(scope ?? this, args);
    }
  };
}

/** Plain text as markup, for the inside of elements and of attributes in double quotes. */
export function t_htmlEncode(value: string): string;
export function t_htmlEncode(value: unknown): unknown;
export function t_htmlEncode(value: unknown): unknown {
  if (!value) return value;
  return String(value)
    .replaceAll('&', '&amp;')
    .replaceAll('>', '&gt;')
    .replaceAll('<', '&lt;')
    .replaceAll('"', '&quot;');
}

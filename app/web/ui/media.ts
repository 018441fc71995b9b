const queries = new Map<string, MediaQueryList>();

/** The live answer to a question about the page, such as its width; one list serves all who ask the same. */
export function media(query: string): MediaQueryList {
  const known = queries.get(query) ?? matchMedia(query);
  queries.set(query, known);
  return known;
}

/** From this width on the buttons of module toolbars show their texts. */
export const ROOM_FOR_TEXTS = '(min-width: 1000px)';

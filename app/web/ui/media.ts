const queries = new Map<string, MediaQueryList>();

/** The live result of a media query, such as the page's width. All callers of one query share one list. */
export function media(query: string): MediaQueryList {
  const known = queries.get(query) ?? matchMedia(query);
  queries.set(query, known);
  return known;
}

/** The place of the bracket that closes the one at `start`, inner pairs counted; -1 when there is none. */
export function findEndCharInString(text: string, start: number, open: string, close: string): number {
  let depth = 0;
  for (let i = start + 1; i < text.length; i++) {
    if (text[i] === close && depth-- === 0) return i;
    if (text[i] === open) depth++;
  }
  return -1;
}

/**
 * The way to the first member that passes a test, searched depth first: names of members and places in lists. With a
 * name only members of that name are tested, without one every member and every entry of a list.
 */
export function _getPathToProperty(
  value: unknown,
  name: string | undefined,
  maxDepth: number,
  test: (value: unknown) => boolean,
): (string | number)[] | undefined {
  if (maxDepth <= 0 || typeof value !== 'object' || value === null) return undefined;
  for (const [key, member] of Object.entries(value)) {
    const step = Array.isArray(value) ? Number(key) : key;
    if ((name === undefined || name === step) && test(member)) return [step];
    const rest = _getPathToProperty(member, name, maxDepth - 1, test);
    if (rest) return [step, ...rest];
  }
  return undefined;
}

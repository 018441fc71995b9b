/** A colour as old attributes write it ("#FFF", "ffffff", "navy"), for a style; nothing when it isn't one. */
export function readColour(value: string): string | undefined {
  const colour = value.trim().toLowerCase();
  if (/^#?(?:[\da-f]{3}|[\da-f]{6})$/.test(colour)) return colour.startsWith('#') ? colour : `#${colour}`;
  const isNotation = /^(?:[a-z]{3,20}|(?:rgb|hsl)a?\([\d\s.,%/]{5,40}\))$/.test(colour);
  return isNotation && CSS.supports('color', colour) ? colour : undefined;
}

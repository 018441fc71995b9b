/** A colour as old attributes write it ("#FFF", "ffffff", "navy"), for a style; nothing when it isn't one. */
export function readColor(value: string): string | undefined {
  const color = value.trim().toLowerCase();
  if (/^#?(?:[\da-f]{3}|[\da-f]{6})$/.test(color)) return color.startsWith('#') ? color : `#${color}`;
  const isNotation = /^(?:[a-z]{3,20}|(?:rgb|hsl)a?\([\d\s.,%/]{5,40}\))$/.test(color);
  return isNotation && CSS.supports('color', color) ? color : undefined;
}

/** A colour as old attributes write it ("#FFF", "ffffff", "navy"), for a style; nothing when it isn't one. */
export function readColor(value: string): string | undefined {
  const color = value.trim().toLowerCase();
  if (/^#?(?:[\da-f]{3}|[\da-f]{6})$/.test(color)) return color.startsWith('#') ? color : `#${color}`;
  const isNotation = /^(?:[a-z]{3,20}|(?:rgb|hsl)a?\([\d\s.,%/]{5,40}\))$/.test(color);
  if (isNotation && CSS.supports('color', color)) return color;
  // browsers make a colour even of "none", but no sender intends that
  return /[#\d]|^[a-f]+$/.test(color) && !color.includes('(') ? legacyColor(color) : undefined;
}

/** HTML's rules for parsing a legacy colour value: any text is cut into three numbers, whatever its length. */
function legacyColor(color: string): string {
  const digits = color
    .slice(0, 128)
    .replace(/^#/, '')
    .replace(/[^\da-f]/g, '0');
  const length = Math.max(Math.ceil(digits.length / 3), 1);
  let channels = [0, 1, 2].map((at) =>
    digits
      .slice(at * length, (at + 1) * length)
      .padEnd(length, '0')
      .slice(-8),
  );
  while (channels[0].length > 2 && channels.every((channel) => channel.startsWith('0'))) {
    channels = channels.map((channel) => channel.slice(1));
  }
  return `#${channels.map((channel) => channel.slice(0, 2).padStart(2, '0')).join('')}`;
}

/** Small drawings: the studio's sign and the signs for the park. */
export const ICONS: Record<string, { width: number; height: number; drawing: string }> = {
  logo: {
    width: 240,
    height: 72,
    drawing:
      '<path d="M36 6l24 52-24-13-24 13z" fill="#0b6e70"/><path d="M36 6v39L12 58z" fill="#17a09b"/><text x="76" y="49" font-family="Inter, Arial, sans-serif" font-size="36" font-weight="700" fill="#12908c">North</text>',
  },
  mark: {
    width: 32,
    height: 32,
    drawing:
      '<circle cx="16" cy="16" r="15" fill="#d9a441"/><path d="M6 19q5-5 10 0t10 0M6 24q5-5 10 0t10 0" stroke="#17323a" stroke-width="2.5" fill="none"/><path d="M16 5v10M16 6l7 9h-7z" fill="#17323a" stroke="#17323a"/>',
  },
  bullet: {
    width: 14,
    height: 10,
    drawing: '<path d="M1 6q3-4 6 0t6 0" stroke="#0b6e70" stroke-width="2.2" fill="none"/>',
  },
  frame: {
    width: 30,
    height: 30,
    drawing:
      '<path d="M2 2h26v26H2z" fill="none" stroke="#d9a441" stroke-width="3"/><path d="M0 0h9v9H0zM21 0h9v9h-9zM0 21h9v9H0zM21 21h9v9h-9z" fill="#17323a"/>',
  },
  leaf: sign(
    '#5b9a57',
    '<path d="M96 42c-46 4-64 30-50 62 34 8 58-16 50-62z" fill="#fff"/><path d="M40 112c10-26 26-42 46-56" stroke="#5b9a57" stroke-width="5" fill="none"/>',
  ),
  boat: sign('#2f7f9d', '<path d="M36 92h72l-14 18H50zM70 36v50H42zM76 44l26 42H76z" fill="#fff"/>'),
  book: sign(
    '#c2693c',
    '<path d="M70 50q-16-10-34-6v56q18-4 34 6 16-10 34-6V44q-18-4-34 6z" fill="#fff"/><path d="M70 50v56" stroke="#c2693c" stroke-width="4"/>',
  ),
  cup: sign(
    '#7b5a94',
    '<path d="M42 60h48v26q0 20-24 20t-24-20z" fill="#fff"/><path d="M90 66h8q10 0 10 10t-18 12" stroke="#fff" stroke-width="6" fill="none"/><path d="M56 34q-6 8 0 16M74 34q-6 8 0 16" stroke="#fff" stroke-width="5" fill="none" stroke-linecap="round"/>',
  ),
};

/**
 * ICONS calls this while the module loads, above this line. That works because a function
 * declaration is hoisted; a const arrow function here would throw.
 */
function sign(color: string, inner: string) {
  // The tile is 136 wide and starts at 4, which leaves a margin of 4 on each side of the 144. The
  // inner shapes come after the tile, so they are painted on top of it.
  return {
    width: 144,
    height: 144,
    drawing: `<rect x="4" y="4" width="136" height="136" rx="30" fill="${color}"/>${inner}`,
  };
}

export function iconSvg(name: string): string | undefined {
  // The check for an own key keeps names such as "constructor", which any object inherits, from
  // being taken for an icon.
  const icon = Object.hasOwn(ICONS, name) ? ICONS[name] : undefined;
  if (!icon) return undefined;
  const { width, height, drawing } = icon;
  // The viewBox has the same numbers as the size, so one unit of a drawing is one pixel: bullet
  // gives 14 by 10. The xmlns is needed because the text is served as an image of its own, not
  // inside a page.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${drawing}</svg>`;
}

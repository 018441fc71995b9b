/**
 * Safari shows no letter below 9 pixels, however small the zoom is. This lets those of a zoomed element shrink like all
 * else, and gives the `font-size-adjust` that does it; "none" in browsers where they shrink by themselves.
 */
export function shrinkLetters(element: HTMLElement): string {
  const { style } = element;
  const { zoom } = style;
  const shown = getComputedStyle(element); // follows what is set
  const size = Number.parseFloat(shown.fontSize);
  Object.assign(style, { fontSizeAdjust: 'from-font', zoom: '1' });
  const share = Number.parseFloat(shown.fontSize) / size;
  const letters = share < 0.99 ? `${Number.parseFloat(shown.fontSizeAdjust) * share}` : 'none';
  Object.assign(style, { fontSizeAdjust: letters, zoom });
  return letters;
}

/** What says where a picture stands and whether it is seen, with the values that say nothing. */
const PLACING = Object.entries({
  width: 'auto',
  height: 'auto',
  'max-width': 'none',
  'max-height': 'none',
  margin: '0px',
  float: 'none',
  clear: 'none',
  'vertical-align': 'baseline',
  visibility: 'visible',
  opacity: '1',
});
/** Smaller pictures are spacers, or only count their readers. */
const SMALLEST = 12;

/** Puts a stand-in where a picture would be that is held back or didn't come. The letter stands in the page. */
export function replaceMissingPictures(
  letter: HTMLElement,
  pictures = [...letter.querySelectorAll<HTMLImageElement>('img:not([src])')],
): void {
  if (pictures.length === 0) return;
  // without a layout, styles tell what the sender asked for ("100%", "auto"), not the size of an empty picture
  letter.hidden = true;
  const standIns = pictures.map(standInFor);
  letter.hidden = false;
  for (const [at, picture] of pictures.entries()) {
    picture.before(standIns[at]);
    picture.style.setProperty('display', 'none', 'important');
  }
}

function standInFor(picture: HTMLImageElement): HTMLElement {
  const style = getComputedStyle(picture);
  const place = document.createElement('span');
  place.className = 'missingPicture';
  place.hidden = style.display === 'none';
  if (style.display === 'block') place.style.display = 'flex';
  for (const [name, usual] of PLACING) {
    const value = style.getPropertyValue(name);
    if (value !== usual) place.style.setProperty(name, value);
  }
  const sizes = [style.width, style.height, style.maxWidth, style.maxHeight];
  if (sizes.some((size) => size.endsWith('px') && Number.parseFloat(size) < SMALLEST)) return place;

  place.classList.add('described');
  place.title = picture.title || picture.alt;
  const icon = document.createElement('span');
  icon.className = 'icon mailIconImage';
  place.append(icon, picture.alt);
  return place;
}

import { PictureBudget, picturesInStyles } from './PictureBudget.ts';
import { isSlowToPaint, removeStyles } from './paintCost.ts';

/** The page doesn't wait longer for pictures, in milliseconds. */
const PICTURES_TIMEOUT = 5000;

/**
 * Makes foreign HTML safe to paint, for pages that are shown only when they are complete. `root` is laid out, but
 * hidden until this ends; its rules are in `sheets`. Pictures that are too large or too late lose their `src`.
 */
export async function removeCostlyParts(root: Element, sheets: readonly Element[]): Promise<void> {
  const css = sheets.map(({ textContent }) => textContent).join('');
  const pictures = [...root.querySelectorAll<HTMLImageElement>('img[src]')];
  const backgrounds = [...picturesInStyles(root, css)].map((src) => Object.assign(new Image(), { src }));
  await Promise.race([
    Promise.all([...pictures, ...backgrounds].map(whenLoaded)),
    new Promise((late) => setTimeout(late, PICTURES_TIMEOUT)),
  ]);
  const budget = new PictureBudget();
  const fits = (picture: HTMLImageElement) => picture.complete && budget.admits(picture);
  for (const picture of pictures) if (!fits(picture)) picture.removeAttribute('src');
  if (backgrounds.every(fits) && !isSlowToPaint(root, css + root.innerHTML)) return;
  for (const sheet of sheets) sheet.remove();
  removeStyles(root);
}

function whenLoaded(picture: HTMLImageElement): Promise<unknown> | undefined {
  if (picture.complete) return undefined;
  picture.loading = 'eager';
  return new Promise((done) => {
    picture.addEventListener('load', done);
    picture.addEventListener('error', done);
  });
}

import { cssTokens } from './css/tokens.ts';

/** In pixels: the largest cameras of phones, and two dozen usual photos. */
const LARGEST_PICTURE = 110_000_000;
const ALL_PICTURES = 300_000_000;

/** Counts the decoded pixels of the pictures in one mail, whatever the size of their files. */
export class PictureBudget {
  readonly #counted = new Set<string>();
  #pixels = 0;

  /** Whether a picture that has loaded may be painted. */
  admits({ naturalHeight, naturalWidth, src }: HTMLImageElement): boolean {
    if (this.#counted.has(src)) return true;
    const pixels = naturalWidth * naturalHeight;
    if (pixels > LARGEST_PICTURE || this.#pixels + pixels > ALL_PICTURES) return false;
    this.#pixels += pixels;
    this.#counted.add(src);
    return true;
  }
}

/** The sanitizer has left only addresses that may load. */
export function picturesInStyles(root: Element, css: string): Set<string> {
  const values = (selector: string, name: string) =>
    Array.from(root.querySelectorAll(selector), (element) => element.getAttribute(name) ?? '');
  const styles = [css, ...values('[style*="url("]', 'style')].filter((style) => style.includes('url('));
  const pictures = styles.flatMap(cssTokens).filter(({ kind }) => kind === 'url');
  return new Set([...values('[background]', 'background'), ...pictures.map(({ value }) => value)]);
}

import { narrow } from '../../frame/shell/narrow/narrow.ts';

/** Pixels. With less room the text would be read through a slit. */
const LEAST_TEXT = 240;

/**
 * The text of a mail scrolls alone, so that sender and files stay in sight. On phones, and where these leave it too
 * little room, everything scrolls together. What is being read keeps its place when that changes.
 *
 * @param view the reading view, whose class says how it scrolls
 * @param anchor what the user is looking at, and where on the screen it was
 */
export function chooseScroller(
  view: HTMLElement,
  text: HTMLElement,
  anchor: Element = text.firstElementChild ?? text,
  { top } = anchor.getBoundingClientRect(),
): void {
  const page = text.closest('.emailPreview-container');
  if (!page || text.offsetHeight === 0) return;
  const room = page.clientHeight - (page.scrollHeight - text.offsetHeight);
  const isTogether = view.classList.toggle('scrollsTogether', narrow.isOn || room < LEAST_TEXT);
  const moved = anchor.getBoundingClientRect().top - top;
  if (moved !== 0) (isTogether ? page : text).scrollBy(0, moved);
}

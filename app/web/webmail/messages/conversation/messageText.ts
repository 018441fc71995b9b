import { html, type Markup } from '../../../ui/render.ts';
import { linkedText } from '../../common/html/linkedText.ts';

/**
 * Browsers break a paragraph into lines in quadratic time when it has no blanks or mixes directions: the longest
 * message takes over a minute. So a long one is cut into pieces, each laid out only when it comes into view.
 */
const LONGEST_PIECE = 2000;
const LINE_LENGTH = 80;

/** The text of a message, with links for its web addresses. */
export function messageText(text: string): Markup {
  if (text.length <= LONGEST_PIECE) return html`<div class="messageText" dir="auto">${linkedText(text)}</div>`;
  return html`<div class="messageText long" dir="auto">${piecesOf(text).map(
    (piece) => html`<div style="--lines:${estimateLines(piece)}">${linkedText(piece)}</div>`,
  )}</div>`;
}

/** Cuts after a line break, where the cut doesn't show; else after a blank; never within a surrogate pair. */
function piecesOf(text: string): string[] {
  const pieces: string[] = [];
  let start = 0;
  while (text.length - start > LONGEST_PIECE) {
    const ahead = text.slice(start, start + LONGEST_PIECE);
    const length = ahead.lastIndexOf('\n') + 1 || ahead.lastIndexOf(' ') + 1 || ahead.search(/[\ud800-\udbff]?$/);
    pieces.push(ahead.slice(0, length));
    start += length;
  }
  return [...pieces, text.slice(start)];
}

function estimateLines(piece: string): number {
  const lines = piece.replace(/\n$/, '').split('\n');
  return lines.reduce((sum, { length }) => sum + Math.max(1, Math.ceil(length / LINE_LENGTH)), 0);
}

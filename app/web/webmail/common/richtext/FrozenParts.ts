import { render } from '../../../ui/render.ts';
import { frozenNotice } from '../html/frozenNotice.ts';
import { isInQuote } from './quotes.ts';

const MARKER = /<div data-frozen="([^"]+)"[\s\S]*?<\/div>/g;

/**
 * The parts of a text at which a window has stopped. A line stands for each of them in the document, and the value holds
 * them as ever, so that an answer can be written, saved and sent without showing what it quotes.
 */
export class FrozenParts {
  readonly #parts = new Map<string, string>();

  /** Takes the quotes out of a text, or all of it: where it has none, and if the window has stopped without them, too. */
  takeFrom(content: HTMLElement, isAll: boolean, show: () => void): void {
    const quotes = [...content.querySelectorAll('blockquote')].filter(
      (quote) => !isAll && isInQuote(quote) && !isInQuote(quote.parentNode),
    );
    if (quotes.length === 0) content.replaceChildren(this.#lineFor(content.innerHTML, show));
    for (const quote of quotes) quote.replaceWith(this.#lineFor(quote.outerHTML, show));
    // without a place beside it, letters that are typed there get into the line, or nowhere
    for (const line of content.querySelectorAll('[data-frozen]')) {
      if (!line.previousSibling) line.before(document.createElement('br'));
      if (!line.nextSibling) line.after(document.createElement('br'));
    }
  }

  putBack(markup: string): string {
    if (this.#parts.size === 0) return markup;
    return markup.replace(MARKER, (line, id) => this.#parts.get(id) ?? line);
  }

  #lineFor(markup: string, show: () => void): HTMLElement {
    const id = String(Math.random()); // a line that is pasted into another text must not bring this one along
    const line = document.createElement('div');
    line.dataset.frozen = id;
    line.contentEditable = 'false';
    render(frozenNotice(show), line);
    this.#parts.set(id, markup);
    return line;
  }
}

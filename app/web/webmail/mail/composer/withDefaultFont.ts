import { isElement } from '../../../ui/fields/richText/nodes.ts';
import { parseInert } from '../../../ui/fields/richText/passiveMarkup.ts';
import { DEFAULT_FONT_SIZE, defaultFont } from '../../common/richtext/defaultFont.ts';
import { isInQuote } from '../../common/richtext/quotes.ts';

/** A text for others, in the font in which its writer has seen it. Quotes keep the look that their senders gave them. */
export function withDefaultFont(markup: string): string {
  const font = defaultFont();
  if (font.fontSize === DEFAULT_FONT_SIZE) font.fontSize = '';
  if (!font.fontFamily && !font.fontSize) return markup;
  const text = parseInert(markup);
  const block = text.ownerDocument.createElement('div');
  Object.assign(block.style, font);
  wrapOwnText(text, block);
  // many mail programs work like old browsers, in which a table has a size of its own
  const tables = font.fontSize ? [...text.querySelectorAll('table')] : [];
  for (const table of tables) if (!isInQuote(table)) table.style.fontSize ||= 'inherit';
  return text.innerHTML;
}

function wrapOwnText(parent: Node, block: HTMLElement): void {
  let wrapper: Node | undefined;
  for (const node of [...parent.childNodes]) {
    if (isElement(node) && [node, ...node.querySelectorAll('blockquote')].some(isInQuote)) {
      wrapper = undefined;
      // between rows and cells there is no place for a block
      if (!isInQuote(node) && node.localName !== 'table') wrapOwnText(node, block);
    } else if (isElement(node) && node.getAttribute('style') === block.getAttribute('style')) {
      wrapper = undefined; // the text of a sent mail, which is edited as a new one
    } else {
      wrapper ??= parent.insertBefore(block.cloneNode(), node);
      wrapper.appendChild(node);
    }
  }
}

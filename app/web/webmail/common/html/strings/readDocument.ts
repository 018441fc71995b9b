import { readBase } from '../addresses.ts';
import { isForScreen } from '../css/styleSheet.ts';
import { ALLOWED_ELEMENTS } from '../elements.ts';
import { RENAMED_ELEMENTS } from '../renamedElements.ts';
import { SELF_CLOSING_TAGS } from './HTMLConstants.ts';
import { type HTMLElem, TreeBuilder } from './HTMLElem.ts';
import { References } from './References.ts';
import { parseTagAttributes, scanTags, type Tag } from './tags.ts';

/** A document's allowed elements and its own attributes, not checked yet. */
export interface ReadDocument {
  root: HTMLElem;
  styleSheets: string[];
  bodyAttributes?: Map<string, string>;
  base?: string;
}

type Position = 'unknown' | 'html' | 'head' | 'body';

export function readDocument(input: string): ReadDocument {
  const reader = new DocumentReader();
  scanTags(input, reader);
  return reader.document;
}

class DocumentReader {
  readonly #tree = new TreeBuilder();
  readonly document: ReadDocument = { root: this.#tree.root, styleSheets: [] };
  readonly #references = new References();
  #position: Position = 'unknown';
  /** Of an open `select`: the option that shows, and whether the present text is that option's. */
  #select: { shown?: string; isReading: boolean } | undefined;

  text(written: string): void {
    const text = this.#references.inText(written);
    if (!this.#select) this.#tree.addText(text);
    else if (this.#select.isReading) this.#select.shown += text;
  }

  css(text: string, { attributeText }: Tag): void {
    const media = parseTagAttributes(attributeText, this.#references.inAttribute).get('media') ?? '';
    if (isForScreen(media)) this.document.styleSheets.push(text);
  }

  tag(tag: Tag): void {
    const { isClosing, isSelfClosed, name: originalName } = tag;
    if (originalName === 'select' || originalName === 'option') {
      this.#readChoice(tag);
      return;
    }
    const standIn = originalName === 'font' ? 'span' : RENAMED_ELEMENTS.get(originalName);
    const name = standIn ?? (ALLOWED_ELEMENTS.has(originalName) ? originalName : undefined);
    if (name) this.#endSelect();
    if (isClosing) {
      if (!this.#readSkeleton(tag)) this.#tree.end(originalName);
      return;
    }
    const attributes = parseTagAttributes(tag.attributeText, this.#references.inAttribute);
    // an unknown element that is hidden stays in the tree, so that its content is left out with it
    const isKept = name !== undefined || (attributes.has('hidden') && !SELF_CLOSING_TAGS.has(originalName));
    if (this.#readSkeleton(tag, attributes) || !isKept) return;
    this.#tree.start({ name: name ?? 'span', originalName, attributes, children: [] }, isSelfClosed);
  }

  /**
   * Head and body are recognised only in a document that begins with `html`. True for the tags that make up this frame.
   */
  #readSkeleton({ isClosing, isSelfClosed, name }: Tag, attributes = new Map<string, string>()): boolean {
    const position = this.#position;
    if (name === 'base') {
      const base = readBase(attributes.get('href'));
      if ((position === 'head' || position === 'body') && base) this.document.base = base;
    } else if (name !== 'html' && name !== 'head' && name !== 'body') return false;
    else if (isSelfClosed) return true;
    else if (name === 'html') {
      if (position === (isClosing ? 'html' : 'unknown')) this.#position = isClosing ? 'unknown' : 'html';
    } else if (isClosing && position === name) this.#position = 'html';
    else if (position === 'html') {
      this.#position = name;
      if (name === 'body') {
        this.document.bodyAttributes ??= attributes;
        this.#tree.start({ name: 'div', originalName: 'div', attributes: new Map(), children: [] });
      }
    }
    return true;
  }

  #readChoice({ attributeText, isClosing, name }: Tag): void {
    const select = this.#select;
    if (name === 'select') {
      this.#endSelect();
      if (!isClosing) this.#select = { isReading: false };
    } else if (select) {
      const isChosen = () => select.shown === undefined || parseTagAttributes(attributeText, String).has('selected');
      select.isReading = !isClosing && isChosen();
      if (select.isReading) select.shown = '';
    }
  }

  #endSelect(): void {
    if (this.#select?.shown) this.#tree.addText(this.#select.shown);
    this.#select = undefined;
  }
}

import { outsideName } from '../../../../ui/fields/richText/passiveMarkup.ts';
import { cssUrl } from '../../../frame/utils/cssText.ts';
import { t_htmlEncode, tr } from '../../../locale/translate.ts';
import { isContentId, MAIL_CLS, type Picture, readLink, readPicture } from '../addresses.ts';
import { type Declarations, inlineDeclarations } from '../css/declarations.ts';
import { prefixedNames } from '../css/selectors.ts';
import { escapeText } from '../escape.ts';
import { findAddresses } from '../findAddresses.ts';
import { limitSpan } from '../limitSpan.ts';
import { readColor } from '../mailColors.ts';
import type { CSSProcessor } from './CSSProcessor.ts';
import {
  BLOCK_ELEMENTS,
  FONT_SIZES,
  PLACEHOLDER_IMAGE,
  PLAIN_ATTRIBUTES,
  SELF_CLOSING_TAGS,
  SELF_CONTENT_ELEMENTS,
} from './HTMLConstants.ts';
import type { HTMLElem } from './HTMLElem.ts';
import { filterUrl } from './URLFilter.ts';

export interface WriterOptions {
  /** The download address of a picture that came with the document, by the address that the document uses. */
  urlRemap?(address: string): string | undefined;
  /** The prefix for every class. */
  cssPrefix?: string;
  /** Holds outside pictures back. */
  catchExternalImages?: boolean;
  /** Addresses in the text don't become links. */
  textLinksStaysUntouched?: boolean;
}

/** The markup of an element's content, and whether that is nothing but blocks. */
interface Content {
  html: string;
  hasOnlyBlocks: boolean;
}

type Attributes = Map<string, string>;

/** Writes a tree as markup that holds nothing but what was put there by name, and leaves out what is empty. */
export class TreeWriter {
  /** Whether a picture waits for the user's word. */
  hasHeldBack = false;
  /** Takes the rules that attributes turn into; without it such attributes stay. */
  css: CSSProcessor | undefined;

  readonly #options: WriterOptions;
  readonly #prefix: string;
  readonly #base: string | undefined;
  /** Newsletters repeat few styles thousands of times. */
  readonly #styles = new Map<string, Declarations>();

  constructor(options: WriterOptions, base: string | undefined) {
    this.#options = options;
    this.#prefix = options.cssPrefix ?? '';
    this.#base = base;
  }

  /** The address under which a picture loads, or nothing as long as it mustn't. */
  readonly loadable = (address: string) => this.#picture(address).loads;

  toHtml(root: HTMLElem): string {
    return this.#content(root, !this.#options.textLinksStaysUntouched).html;
  }

  #content(parent: HTMLElem, makesLinks: boolean): Content {
    let html = '';
    let hasOnlyBlocks = true;
    for (const child of parent.children) {
      const written =
        typeof child === 'string'
          ? { html: makesLinks ? this.#linkedText(child) : escapeText(child), hasOnlyBlocks: false }
          : this.#element(child, makesLinks);
      if (!written?.html) continue;
      html += written.html;
      hasOnlyBlocks &&= written.hasOnlyBlocks;
    }
    return { html, hasOnlyBlocks };
  }

  #element(element: HTMLElem, makesLinks: boolean): Content | undefined {
    const { name } = element;
    if (element.attributes.has('hidden')) return undefined;
    const content = this.#content(element, makesLinks && name !== 'a');
    if (content.html === '' && !SELF_CONTENT_ELEMENTS.has(name)) return undefined;
    const attributes = this.#attributes(element);
    const isMereWrapper =
      name === 'div' && content.hasOnlyBlocks && !attributes.has('class') && !attributes.has('style');
    if (isMereWrapper) return content;
    return { html: elementHtml(name, attributes, content.html), hasOnlyBlocks: BLOCK_ELEMENTS.has(name) };
  }

  #linkedText(text: string): string {
    if (!/@|:\/\/|www\./i.test(text)) return escapeText(text);
    let html = '';
    let end = 0;
    for (const { href, index, text: shown } of findAddresses(text)) {
      const attributes: Attributes = new Map();
      this.#addLink(attributes, 'a', href);
      html += escapeText(text.slice(end, index)) + elementHtml('a', attributes, escapeText(shown));
      end = index + shown.length;
    }
    // the limits for long texts hold for the whole of it, not for each stretch between two links
    return escapeText(text, String) === text ? html + escapeText(text.slice(end)) : escapeText(text);
  }

  #attributes({ attributes: given, name: tag, originalName }: HTMLElem): Attributes {
    const kept: Attributes = new Map();
    if (originalName === 'font') this.#addStyle(kept, fontStyle(given));
    else if (originalName !== tag) addClass(kept, this.css?.classOfRenamed(originalName) ?? '');
    if (originalName === 'font' || given.size === 0) return kept;
    for (const [name, value] of given) {
      if (PLAIN_ATTRIBUTES.has(name)) kept.set(name, value);
      else if (name === 'colspan' || name === 'rowspan') kept.set(name, limitSpan(name, value, given.get('colspan')));
      else if (name === 'class') addClass(kept, prefixedNames(value, this.#prefix));
      else if (name === 'style') this.#addStyle(kept, value);
      else if ((name === 'id' || name === 'name') && value) kept.set(name, outsideName(value));
      else if (name === 'usemap') kept.set(name, `#${outsideName(value.replace(/^\s*#/, ''))}`);
    }
    const [href, src, background] = [given.get('href'), given.get('src'), given.get('background')];
    if (href && (tag === 'a' || tag === 'area')) this.#addLink(kept, tag, href);
    if (background) this.#addBackground(kept, background);
    if (src && tag === 'img') this.#addSource(kept, src);
    if (tag === 'table') this.#addTableLayout(kept);
    return kept;
  }

  #addStyle(attributes: Attributes, style: string): void {
    let checked = this.#styles.get(style);
    if (!checked) this.#styles.set(style, (checked = inlineDeclarations(style, this.loadable)));
    if (checked.text.trim()) attributes.set('style', checked.text);
    const held = checked.refusedBackground && this.#picture(checked.refusedBackground).held;
    if (held) attributes.set('extsrc', held);
  }

  #addLink(attributes: Attributes, tag: string, href: string): void {
    const link = readLink(filterUrl(href.replace(/^\s*https?:\/\/(?=mailto:)/i, ''), this.#base), this.#base);
    if (link.kind === 'nowhere') return;
    const address = link.kind === 'part' ? `#${outsideName(link.name)}` : link.href;
    attributes.set('href', address);
    // no target for a link within the document: the view scrolls there itself
    if (link.kind === 'part') return;
    attributes.set('target', '_blank');
    if (tag !== 'a') return;
    attributes.set(
      'title',
      link.kind === 'mail' ? tr('Send email to %1', 'mail', { t_args: [link.address] }) : address,
    );
    if (link.kind === 'mail') addClass(attributes, MAIL_CLS);
  }

  #addSource(attributes: Attributes, src: string): void {
    const { held, loads } = this.#picture(src);
    if (held !== undefined) {
      attributes.set('src', PLACEHOLDER_IMAGE).set('extsrc', held);
      addClass(attributes, 'extimg');
      return;
    }
    // on a picture `extsrc` would come back as its source
    attributes.delete('extsrc');
    if (loads !== undefined || isContentId(src)) attributes.set('src', loads ?? src);
  }

  #addBackground(attributes: Attributes, background: string): void {
    const { held, loads } = this.#picture(background);
    if (held !== undefined && !attributes.has('extsrc')) attributes.set('extsrc', held);
    if (loads === background) attributes.set('background', loads);
    else if (loads !== undefined) prependStyle(attributes, `background-image:${cssUrl(loads)};`);
  }

  #addTableLayout(attributes: Attributes): void {
    const spacing = Number.parseInt(attributes.get('cellspacing') ?? '', 10);
    const padding = Number.parseInt(attributes.get('cellpadding') ?? '', 10);
    if (!Number.isNaN(spacing)) {
      prependStyle(attributes, `border-spacing:${spacing}px;`);
      attributes.delete('cellspacing');
    }
    if (!Number.isNaN(padding) && this.css) {
      addClass(attributes, this.#prefix + this.css.addCellPadding(padding));
      attributes.delete('cellpadding');
    }
  }

  #picture(address: string): Picture {
    const own = this.#options.urlRemap?.(address.trim());
    if (own) return { loads: own };
    const picture = readPicture(filterUrl(address, this.#base), this.#base, !this.#options.catchExternalImages);
    if (picture.isWaiting) this.hasHeldBack = true;
    return picture;
  }
}

function elementHtml(name: string, attributes: Attributes, content: string): string {
  let tag = `<${name}`;
  for (const [attribute, value] of attributes) tag += ` ${attribute}="${t_htmlEncode(value)}"`;
  return SELF_CLOSING_TAGS.has(name) ? `${tag} />` : `${tag}>${content}</${name}>`;
}

function addClass(attributes: Attributes, cls: string): void {
  const present = attributes.get('class');
  if (cls && !` ${present} `.includes(` ${cls} `)) attributes.set('class', present ? `${present} ${cls}` : cls);
}

/** In front of the sender's declarations, whose end may be an open string that would swallow ours. */
function prependStyle(attributes: Attributes, declaration: string): void {
  attributes.set('style', declaration + (attributes.get('style') ?? ''));
}

/** What the attributes of a `font` are as declarations, not yet checked. */
function fontStyle(attributes: Attributes): string {
  let style = '';
  for (const [name, value] of attributes) {
    const size = name === 'size' && FONT_SIZES.get((value.includes('+') ? '+' : '') + Number.parseInt(value, 10));
    const color = name === 'color' && readColor(value);
    if (size) style += `font-size:${size};`;
    else if (color) style += `color:${color};`;
    else if (name === 'face' && value) style += `font-family:${value};`;
    else if (name === 'style' && value.trim()) style += value.trim().replace(/;?$/, ';');
  }
  return style;
}

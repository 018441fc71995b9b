import { outsideName } from '../../../ui/fields/richText/passiveMarkup.ts';
import { cssUrl } from '../../frame/utils/cssText.ts';
import { t_htmlEncode, tr } from '../../locale/translate.ts';
import type { AttachmentsFilter } from './AttachmentsFilter.ts';
import { isContentId, MAIL_CLS, type Picture, readLink, readPicture } from './addresses.ts';
import { inlineDeclarations } from './css/declarations.ts';
import { prefixedNames } from './css/selectors.ts';
import {
  attributeNames,
  attributeOf,
  isHtml,
  lastChildOf,
  localNameOf,
  nodeTypeOf,
  previousSiblingOf,
  STYLE_ATTRIBUTE,
  textOf,
} from './dom.ts';
import { ALLOWED_ELEMENTS, MAX_DEPTH } from './elements.ts';
import { escapeText } from './escape.ts';
import { endsOpenElement } from './impliedEnds.ts';
import { limitSpan } from './limitSpan.ts';
import { readColor } from './mailColors.ts';
import { RENAMED_ELEMENTS, renamedClass } from './renamedElements.ts';

export interface WriterOptions {
  /** The prefix for the message's classes. */
  prefix: string;
  /** The tooltip of pictures that can't be shown. */
  alternativeText?: string;
  /** Whether outside pictures load at once. */
  showsOutside: boolean;
  /** The message's own base address. */
  base?: string;
  /** Finds the pictures that came with the message. */
  attachments?: Pick<AttachmentsFilter, 'getInlineAttchPath'>;
}

const VOID_ELEMENTS = new Set(['area', 'br', 'col', 'hr', 'img']);
/** Their content is no text of the message: no browser shows it. */
const HIDDEN_ELEMENTS = new Set(['script', 'style', 'title', 'iframe', 'noembed', 'noframes', 'datalist']);

/** Kept as they came. */
const PLAIN_ATTRIBUTES = new Set(
  [
    'align alt border cellpadding clear color content coords dir face height hspace http-equiv nowrap',
    'shape size start type valign vspace width',
  ].flatMap((names) => names.split(' ')),
);
/** Attributes that can do harm, or mean something else in the client's page. */
const CHECKED_ATTRIBUTES = new Set([
  'background',
  'bgcolor',
  'cellspacing',
  'class',
  'colspan',
  'id',
  'name',
  'rowspan',
  'src',
  STYLE_ATTRIBUTE,
  'title',
  'usemap',
]);
/** Where browsers draw the attribute `background`. */
const BACKGROUND_ELEMENTS = new Set(['table', 'tbody', 'td', 'tfoot', 'th', 'thead', 'tr']);

/** What the client adds to the message's own attributes. */
export interface Additions {
  /** Declarations that the element's own style overrides. */
  hints?: string;
  /** A class of the client. */
  cls?: string;
}

/**
 * Writes the allowed elements of one message part anew. The markup holds nothing that was not put there by name, so a
 * browser that reads it again finds the same harmless elements, whatever it makes of their nesting.
 */
export class ElementWriter {
  /** Whether a picture waits for the user's word. */
  hasHeldBack = false;
  /** The selectors of the message's rules. A renamed element to which they refer gets its former name as a class. */
  selectors = '';

  readonly #options: WriterOptions;
  /** The written elements around the present one, from the outermost. */
  readonly #open: string[] = [];

  constructor(options: WriterOptions) {
    this.#options = options;
  }

  /** The address under which a picture of the message loads, or nothing as long as it mustn't. */
  readonly loadable = (address: string) => this.#picture(address).loads;

  /**
   * The markup of everything inside the node. It is read from the end, which gives `inlineAttachments` the order in
   * which answers and forwards send the pictures on.
   */
  content(parent: Node): string {
    const pieces: string[] = [];
    this.#collect(parent, pieces);
    return pieces.reverse().join('');
  }

  /** The attributes that an element keeps, each with a blank before it. */
  attributes(element: Element, tag: string, { hints = '', cls = '' }: Additions = {}): string {
    const link = tag === 'a' || tag === 'area' ? this.#linkAttributes(element) : undefined;
    let markup = link?.markup ?? '';
    let classes = link?.cls ?? '';
    let title = link?.title ?? '';
    let style = '';
    let picture: Picture | undefined;
    let background: Picture = {};
    let styledBackground: Picture = {};

    for (const name of attributeNames(element)) {
      const isPlain = PLAIN_ATTRIBUTES.has(name);
      if (!isPlain && !CHECKED_ATTRIBUTES.has(name)) continue;
      const value = attributeOf(element, name) ?? '';
      if (isPlain) markup += attribute(name, value);
      switch (name) {
        case 'class':
          classes = join(classes, this.#prefixedClasses(value));
          break;
        case 'colspan':
        case 'rowspan':
          markup += attribute(name, limitSpan(name, value, attributeOf(element, 'colspan')));
          break;
        case 'id':
        case 'name':
          if (value !== '') markup += attribute(name, outsideName(value));
          break;
        case 'usemap':
          markup += attribute(name, `#${outsideName(value.replace(/^\s*#/, ''))}`);
          break;
        case 'title':
          title ||= value;
          break;
        case 'bgcolor':
          hints += declare('background-color', readColor(value));
          break;
        case 'cellspacing':
          if (tag === 'table' && /^\s*\d/.test(value)) hints += `border-spacing:${Number.parseInt(value, 10)}px;`;
          break;
        case STYLE_ATTRIBUTE: {
          const declarations = this.#declarations(value);
          style = declarations.text;
          if (declarations.refusedBackground) styledBackground = this.#picture(declarations.refusedBackground);
          break;
        }
        case 'background':
          background = this.#picture(value);
          break;
        case 'src':
          if (tag !== 'img') break;
          picture = this.#picture(value);
          if (picture.loads !== undefined) markup += attribute(name, picture.loads);
          else if (isContentId(value)) markup += attribute(name, value);
          break;
      }
    }

    if (background.loads !== undefined) {
      // the body becomes a `div`, which has no such attribute
      if (tag === 'body') hints += `background-image:${cssUrl(background.loads)};`;
      else if (BACKGROUND_ELEMENTS.has(tag)) markup += attribute('background', background.loads);
    }
    const held = picture?.held ?? styledBackground.held ?? background.held;
    if (held !== undefined) markup += attribute('extsrc', held);
    if (picture && picture.loads === undefined && title === '' && this.#options.alternativeText) {
      title = this.#options.alternativeText;
      markup += attribute('data-err-title', 'true');
    }
    classes = join(classes, cls);
    if (classes !== '') markup += attribute('class', classes);
    if (title !== '') markup += attribute('title', title);
    if (hints + style !== '') markup += attribute('style', hints + style);
    return markup;
  }

  #collect(parent: Node, pieces: string[]): void {
    for (let node = lastChildOf(parent); node; node = previousSiblingOf(node)) {
      const type = nodeTypeOf(node);
      if (type === Node.TEXT_NODE) pieces.push(escapeText(textOf(node)));
      // by the node type, because `instanceof` is slower
      else if (type === Node.ELEMENT_NODE) this.#collectElement(node as ChildNode & Element, pieces);
    }
  }

  #collectElement(element: Element, pieces: string[]): void {
    const name = localNameOf(element);
    if (HIDDEN_ELEMENTS.has(name) || attributeOf(element, 'hidden') !== null) return;
    if (name === 'select' && element instanceof HTMLSelectElement) {
      pieces.push(escapeText(Array.from(element.selectedOptions, (option) => textOf(option).trim()).join(', ')));
      return;
    }
    const allowed = RENAMED_ELEMENTS.get(name) ?? name;
    const isVoid = VOID_ELEMENTS.has(allowed);
    if (!ALLOWED_ELEMENTS.has(allowed) || !isHtml(element) || (this.#open.length >= MAX_DEPTH && !isVoid)) {
      this.#collect(element, pieces);
      return;
    }
    const tag = endsOpenElement(allowed, this.#open) ? 'div' : allowed;
    if (!isVoid) {
      pieces.push(`</${tag}>`);
      this.#open.push(tag);
      this.#collect(element, pieces);
      this.#open.pop();
      // browsers drop the first line feed of a `pre`
      if (tag === 'pre' && pieces.at(-1)?.startsWith('\n')) pieces.push('\n');
    }
    const cls = allowed === name ? '' : this.#formerName(name);
    pieces.push(`<${tag}${this.attributes(element, tag, { cls })}>`);
  }

  #linkAttributes(element: Element): { markup: string; cls?: string; title?: string } {
    const href = attributeOf(element, 'href');
    const link = href === null ? undefined : readLink(href, this.#options.base);
    switch (link?.kind) {
      case 'part':
        // without a target: the reading view scrolls there
        return { markup: attribute('href', `#${outsideName(link.name)}`) };
      case 'mail':
        return {
          markup: attribute('href', link.href) + NEW_WINDOW,
          cls: MAIL_CLS,
          title: tr('Send email to %1', 'mail', { t_args: [link.address] }),
        };
      case 'web': {
        const isSaid = [textOf(element), attributeOf(element, 'title') ?? ''].some((text) => ADDRESS.test(text));
        return { markup: attribute('href', link.href) + NEW_WINDOW, title: isSaid ? link.href : undefined };
      }
      default:
        return { markup: NEW_WINDOW };
    }
  }

  #picture(value: string): Picture {
    const address = value.trim();
    const path = this.#options.attachments?.getInlineAttchPath(address);
    if (path) return { loads: path };
    const picture = readPicture(address, this.#options.base, this.#options.showsOutside);
    if (picture.isWaiting) this.hasHeldBack = true;
    return picture;
  }

  /** Newsletters repeat few styles and classes thousands of times. */
  readonly #declarations = remember((style: string) => inlineDeclarations(style, this.loadable));
  readonly #formerName = remember((name: string) => {
    const cls = renamedClass(name, this.#options.prefix);
    return this.selectors.includes(`.${cls}`) ? cls : '';
  });
  readonly #prefixedClasses = remember((names: string) => prefixedNames(names, this.#options.prefix));
}

function remember<T>(compute: (text: string) => T): (text: string) => T {
  const known = new Map<string, T>();
  return (text) => {
    let result = known.get(text);
    if (result === undefined) known.set(text, (result = compute(text)));
    return result;
  };
}

const NEW_WINDOW = attribute('target', '_blank');
/** The text of a link may be an address other than its real one, so its tooltip shows the real one. */
const ADDRESS = /^\s*(?:https?:\/\/|www\.)/i;

export function attribute(name: string, value: string): string {
  return ` ${name}="${t_htmlEncode(value)}"`;
}

function declare(property: string, value: string | undefined): string {
  return value === undefined ? '' : `${property}:${value};`;
}

function join(first: string, second: string): string {
  if (first === '' || ` ${second} `.includes(` ${first} `)) return second;
  return second ? `${first} ${second}` : first;
}

// Foreign HTML is rebuilt from allowed elements and styles, and costly effects are limited one by one
// (`css/paintLimits.ts`). Their sum can only be measured in the layout: code that puts such HTML into a page calls
// `isSlowToPaint` before it is painted, and then removes its styles if necessary, as `mail/reading/MessageBody.ts`
// does; a page that can wait for its pictures (printing, an attached file) calls `removeCostlyParts`. `npm run bench --
// hostileMails` times the known attacks.
//
// `strings/` is a second sanitizer that works without the browser's parser: for mails if the server switches that off,
// and for descriptions of events. Both share the rules in `addresses.ts`, `css/`, `elements.ts` and `escape.ts`, and
// `hostile.page.test.ts` tests both.

import { parseInert } from '../../../ui/fields/richText/passiveMarkup.ts';
import { SafeHtml } from '../../../ui/markup.ts';
import { cssUrl } from '../../frame/utils/cssText.ts';
import { tr } from '../../locale/translate.ts';
import type { AttachmentsFilter } from './AttachmentsFilter.ts';
import { isDataImage, readBase } from './addresses.ts';
import type { Scope } from './css/selectors.ts';
import { isForScreen, scopedRules } from './css/styleSheet.ts';
import { attributeOf, isHtml, textOf } from './dom.ts';
import { attribute, ElementWriter } from './ElementWriter.ts';
import { readColor } from './mailColors.ts';
import { parseMessage } from './parseMessage.ts';

export interface HTMLFilterOptions {
  /** The tooltip of pictures that can't be shown; true takes the usual one. */
  alternativeText?: boolean | string;
  /** The prefix for the classes of messages, so that they never match the client's own. */
  stylePrefix?: string;
  /** The selector of the element that holds the message; its style rules act only in there. */
  cssPrefix?: string;
}

/**
 * Protects the user's session from foreign mail: nothing in its result runs, loads while pictures are held back, has
 * the client's classes or styles anything outside the message.
 *
 * The page that shows the result puts it into an element that clips its content (`overflow`, `contain: paint`), since
 * margins and transforms pass; and it follows "#" links with `scrollToPart`.
 */
export class HTMLFilter {
  readonly ALTERNATIVE_TEXT: string | undefined;
  readonly PREFIX: string;
  readonly CSS_PREFIX: string;
  #showsOutside = false;
  #hasHeldBack = false;
  #hasOwnBody = false;
  #rules: string[] = [];

  constructor({ alternativeText, stylePrefix = 'mcnt', cssPrefix = '.email-body' }: HTMLFilterOptions = {}) {
    this.ALTERNATIVE_TEXT =
      alternativeText === true ? tr('This image cannot be displayed.', 'shared') : alternativeText || undefined;
    this.PREFIX = stylePrefix;
    this.CSS_PREFIX = cssPrefix;
  }

  /** Whether the following calls of `filterHtml` leave outside pictures in place. */
  showExternalImg(show: boolean): void {
    this.#showsOutside = show;
  }

  /**
   * One message part, ready to be shown. `getStyles` and `hasExternalImages` belong to the last call. Without a map no
   * attached picture is found. HTML that `wasFiltered` before keeps its class names and rules.
   */
  filterHtml(
    content: string,
    map: Pick<AttachmentsFilter, 'getInlineAttchPath'> | false,
    wasFiltered = false,
  ): SafeHtml {
    const root = parseMessage(content);
    const prefix = wasFiltered ? '' : this.PREFIX;
    const writer = new ElementWriter({
      prefix,
      alternativeText: this.ALTERNATIVE_TEXT,
      showsOutside: this.#showsOutside,
      base: baseOf(root),
      attachments: map || undefined,
    });
    const body = root.querySelector(':scope > body');
    this.#rules = body
      ? [
          ...this.#linkColors(body),
          ...this.#styleRules(root, writer, { container: this.CSS_PREFIX, prefix, isBound: wasFiltered }),
        ]
      : [];
    writer.selectors = this.#rules.map((rule) => rule.slice(0, rule.indexOf('{'))).join();
    this.#hasOwnBody = false;
    // a document of frames has no body
    const html = body ? this.#wrapped(body, writer, root.dir, wasFiltered) : '';
    this.#hasHeldBack = writer.hasHeldBack;
    return new SafeHtml(html);
  }

  /** The style rules of the last part, for a style sheet of the page. */
  getStyles(): string {
    return this.#rules.join('\n');
  }

  /** Whether the last part has outside pictures that wait for the user's word. */
  hasExternalImages(): boolean {
    return this.#hasHeldBack;
  }

  /** Whether the body of the last part was turned into a `div`. */
  hasOwnBody(): boolean {
    return this.#hasOwnBody;
  }

  /**
   * The same message with the pictures that were held back, but for those of its style rules: they come when the message
   * is filtered again with `showExternalImg(true)`.
   */
  enableExternalImages(html: SafeHtml): SafeHtml {
    const body = parseInert(html.html);
    for (const element of body.querySelectorAll<HTMLElement>('[extsrc]')) {
      const address = element.getAttribute('extsrc') ?? '';
      if (element instanceof HTMLImageElement) element.setAttribute('src', address);
      else restoreBackground(element.style, address);
      element.removeAttribute('extsrc');
      if (element.hasAttribute('data-err-title')) {
        element.removeAttribute('title');
        element.removeAttribute('data-err-title');
      }
    }
    return new SafeHtml(body.innerHTML);
  }

  #styleRules(root: Element, writer: ElementWriter, scope: Scope): string[] {
    // a rule's background could not come back with the others when the user allows them
    const loadable = (address: string, isBackground: boolean) =>
      isBackground && !isDataImage(address) ? undefined : writer.loadable(address);
    return Array.from(root.querySelectorAll('style'))
      .filter((style) => isHtml(style) && isForScreen(attributeOf(style, 'media') ?? ''))
      .flatMap((style) => scopedRules(textOf(style), scope, loadable));
  }

  /** They come first, so that the message's own rules override them. */
  #linkColors(body: Element): string[] {
    return Object.entries({ link: 'a', alink: 'a:active', vlink: 'a:visited' }).flatMap(([name, selector]) => {
      const color = readColor((attributeOf(body, name) ?? '').replace(/\}[\s\S]*/, ''));
      return color ? [`${this.CSS_PREFIX} ${selector} {color: ${color}}`] : [];
    });
  }

  /** The body as a `div`, if it has attributes or styles of its own. */
  #wrapped(body: Element, writer: ElementWriter, direction: string, wasFiltered: boolean): string {
    const isSelected = !wasFiltered && /\.body(?![-\w])/.test(writer.selectors);
    const inner = writer.content(body);
    let attributes = writer.attributes(body, 'body', { hints: bodyHints(body), cls: isSelected ? 'body' : '' });
    if (direction && !attributeOf(body, 'dir')) attributes += attribute('dir', direction);
    this.#hasOwnBody = attributes !== '';
    return this.#hasOwnBody ? `<div${attributes}>${inner}</div>` : inner;
  }
}

function baseOf(root: Element): string | undefined {
  const base = root.querySelector('base');
  return readBase(base && attributeOf(base, 'href'));
}

function bodyHints(body: Element): string {
  const color = readColor(attributeOf(body, 'text') ?? '');
  let hints = color ? `color:${color};` : '';
  for (const side of ['left', 'right', 'top', 'bottom']) {
    const margin = /^\s*(\d+(?:\.\d+)?)(px|pt|em|%)?\s*$/i.exec(attributeOf(body, `${side}margin`) ?? '');
    if (margin) hints += `margin-${side}:${margin[1]}${margin[2] ?? 'px'};`;
  }
  return hints;
}

/** The picture goes back to where `none` took its place, perhaps below a gradient. */
function restoreBackground(style: CSSStyleDeclaration, address: string): void {
  const layers = style.backgroundImage;
  const picture = cssUrl(address);
  const restored = /(?:^|, )none(?=,|$)/.test(layers)
    ? layers.replace(/(^|, )none(?=,|$)/, (_, before) => before + picture)
    : picture;
  style.setProperty('background-image', restored, style.getPropertyPriority('background-image'));
}

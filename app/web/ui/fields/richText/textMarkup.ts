import { isElement, isText } from './nodes.ts';
import { type TextStyle, TextStyles } from './textStyles.ts';

const setOf = (names: string) => new Set(names.split(' '));

/** The elements of a text that stand in a line, and those that begin one. */
const INLINE = setOf('a area b bdi bdo br em font i img map q rp rt ruby s span strike strong sub sup u wbr');
const BLOCKS = setOf(
  'blockquote caption center col colgroup dd div dl dt h1 h2 h3 h4 h5 h6 hr li ol p pre table tbody td tfoot th thead tr ul',
);
/** In a text these are mere blocks. */
const PAGE_BLOCKS = setOf(
  'address article aside details dialog dir fieldset figcaption figure footer form header hgroup legend main menu nav ' +
    'search section summary',
);
const ANY_BLOCK = [...BLOCKS, ...PAGE_BLOCKS].join();
const TABLE_PARTS = setOf('caption col colgroup table tbody td tfoot th thead tr');
/** Other elements in a line that are empty were icons. */
const WITHOUT_WORDS = setOf('a area br img map wbr');
const ATTRIBUTES = setOf(
  'align alt background bgcolor border cellpadding cellspacing cite colspan color coords dir extsrc face height href ' +
    'noshade reversed rowspan shape size span src start target title type usemap valign value width',
);
/** Those of quoted mails and their rules, and that by which Chromium knows a line which was copied with its end. */
const KEPT_CLASS = /^(?:mori$|mcnt|Apple-interchange-newline$)/;
/** Quoted mails, whose layout is theirs, and the editor's lines for texts that aren't shown. */
const KEPT_WHOLE = 'blockquote:is(.mori, .mcntmori), [data-frozen]';
/** Links and descriptions that would tell others the names of the writer's folders. Colleagues can open those to a server. */
const ON_DISK = /^(?:file:(?:\/\/\/)?(?![\\/])|[a-z]:[\\/])/i;
/** Wider pictures and tables may have to shrink. */
const NARROW = 300;
/** Amounts and dates, as spreadsheets mark them that say nothing of wrapping. */
const NUMBER = 'td:is([sdval], [data-sheets-numberformat])';
/** In letters. Spreadsheets let longer texts run over the empty cells beside them. */
const MAX_UNBROKEN = 30;
/** Of those that share an element. More would be a whole sheet, or an attack. */
const MAX_COLUMNS = 100;

/** `around`: in a line, but with paragraphs in it. Inserting it, browsers tear it apart and lose the place of the caret. */
type Role = 'block' | 'inline' | 'around';

/** Copies what belongs to a text: words and pictures, and what gives them their form. The rest made their page. */
export function textMarkup(root: HTMLElement): DocumentFragment {
  const text = root.ownerDocument.createDocumentFragment();
  const links = [...root.querySelectorAll('a[href^="#"], img[usemap]')];
  const places = links.map((link) => link.getAttribute('href') ?? link.getAttribute('usemap'));
  new TextCopier(root.ownerDocument, new Set(places)).copy(root, text);
  return text;
}

class TextCopier {
  readonly #doc: Document;
  readonly #styles: TextStyles;
  /** The ids and names to which the text refers, each with a "#". */
  readonly #places: ReadonlySet<string | null>;

  constructor(doc: Document, places: ReadonlySet<string | null>) {
    this.#doc = doc;
    this.#styles = new TextStyles(doc);
    this.#places = places;
  }

  copy(from: Element, to: Element | DocumentFragment, layout?: TextStyle['layout']): void {
    for (const child of from.childNodes) {
      // the gaps between the words were no letters
      if (layout && child.previousSibling) to.append(' ');
      if (isText(child) || (isElement(child) && child.matches(KEPT_WHOLE))) to.append(child.cloneNode(true));
      else if (isElement(child)) this.#copyElement(child, to, layout);
    }
  }

  #copyElement(element: HTMLElement, to: Element | DocumentFragment, outerLayout: TextStyle['layout']): void {
    const { localName } = element;
    const style = this.#styles.of(element);
    if (style.isHidden) return;
    const role = this.#roleOf(element, style.text);
    const copy = this.#doc.createElement(nameOfCopy(element, role));
    const link = role === 'around' && localName === 'a' ? this.#doc.createElement('a') : undefined;
    this.#copyAttributes(element, link ?? copy);
    const classes = [...element.classList].filter((name) => KEPT_CLASS.test(name));
    if (classes.length > 0) copy.className = classes.join(' ');
    const css = styleOfCopy(element, role, style, outerLayout);
    if (css) copy.setAttribute('style', css);
    if (/^(?:img|table)$/.test(localName) && !element.parentElement?.closest('table')) letShrink(copy);

    const isLine = !link && !style.display && outerLayout !== 'column';
    const isWrapper = (role === 'around' ? isLine : /^(?:span|font)$/.test(copy.localName)) && !copy.hasAttributes();
    this.copy(element, isWrapper ? to : copy, style.layout);
    if (link) {
      moveLink(copy, link);
      for (const name of ['color', 'text-decoration']) copy.style.removeProperty(name);
      if (copy.style.length === 0) copy.removeAttribute('style');
    }
    if (!isWrapper && (role === 'block' || copy.hasChildNodes() || WITHOUT_WORDS.has(localName)))
      to.append(...(copy.localName === 'col' ? columnsOf(copy) : [copy]));
  }

  #roleOf(element: Element, style: string): Role {
    const { localName } = element;
    if (BLOCKS.has(localName) || PAGE_BLOCKS.has(localName)) return 'block';
    const mayBeAround = !INLINE.has(localName) || mayBeBlock(localName, style);
    return mayBeAround && this.#hasParagraphs(element) ? 'around' : 'inline';
  }

  #copyAttributes(from: Element, to: Element): void {
    for (const name of from.getAttributeNames()) {
      const value = from.getAttribute(name) ?? '';
      if (name !== 'src' && ON_DISK.test(value)) continue;
      // a picture that was held back behind the words of a box, without what made them readable on it
      if (name === 'extsrc' && from.localName !== 'img' && !TABLE_PARTS.has(from.localName)) continue;
      if (ATTRIBUTES.has(name) || (/^(?:id|name)$/.test(name) && this.#places.has(`#${value}`)))
        to.setAttribute(name, value);
    }
  }

  /** Whether an element in a line breaks it. Pages also have blocks that stand in the line, or show only below the mouse. */
  #hasParagraphs(element: Element): boolean {
    if (!element.querySelector(ANY_BLOCK)) return false;
    return [...element.children].filter(isElement).some((child) => {
      const { display = child.matches(ANY_BLOCK) ? 'block' : 'inline', isHidden } = this.#styles.of(child);
      return !isHidden && (display === 'block' || (display === 'inline' && this.#hasParagraphs(child)));
    });
  }
}

function nameOfCopy({ firstElementChild, localName }: Element, role: Role): string {
  if (localName === 'colgroup' && !firstElementChild) return 'col';
  if (role !== 'around' && (BLOCKS.has(localName) || INLINE.has(localName))) return localName;
  return role === 'inline' ? 'span' : 'div';
}

function styleOfCopy(element: Element, role: Role, style: TextStyle, outerLayout: TextStyle['layout']): string {
  const { text } = style;
  // buttons and labels, which would cover the lines above and below
  const isBox = role !== 'block' && text.includes('padding') && (outerLayout || element.localName === 'button');
  const display = style.display ?? (outerLayout === 'column' ? 'block' : isBox ? 'inline-block' : undefined);
  const isUsual = role === 'around' ? display !== 'inline-block' : display === role;
  const isLong = text.includes('nowrap') && element.textContent.trim().length > MAX_UNBROKEN;
  const declarations = [isLong ? text.replace(/ ?white-space: nowrap;/, '') : text];
  if (element.matches(NUMBER)) declarations.push('white-space: nowrap;');
  if (display && !isUsual && !TABLE_PARTS.has(element.localName)) declarations.push(`display: ${display};`);
  if (isBox && display === 'block') declarations.push('width: fit-content;');
  return declarations.join(' ').trim();
}

/** The online word processors put all into a `b` that isn't bold. */
function mayBeBlock(name: string, style: string): boolean {
  return /^(?:a|span)$/.test(name) || (name === 'b' && style.includes('font-weight: normal'));
}

/** The reading view knows the widths only of columns that each have an element. */
function columnsOf(column: HTMLElement): Node[] {
  const count = Math.min(Number(column.getAttribute('span')) || 1, MAX_COLUMNS);
  column.removeAttribute('span');
  return Array.from({ length: count }, () => column.cloneNode());
}

/** Moves a link from a block to the words of each paragraph in it, which keep their colours. */
function moveLink(block: HTMLElement, link: HTMLElement): void {
  const { color, textDecoration } = block.style;
  if (color) link.style.color = color;
  if (textDecoration) link.style.textDecoration = textDecoration;
  let words: Node | undefined;
  for (const child of [...block.childNodes]) {
    if (isElement(child) && BLOCKS.has(child.localName)) {
      moveLink(child, link.cloneNode() as HTMLElement); // a copy of an element
      words = undefined;
    } else if (words || !(child.nodeName === 'BR' || (isText(child) && !child.data.trim()))) {
      words ??= block.insertBefore(link.cloneNode(), child);
      words.appendChild(child);
    }
  }
}

/** On its page a picture or table had the room that it needs; a mail may be read on a phone. */
function letShrink(element: HTMLElement): void {
  const { style } = element;
  const width = Number.parseFloat(style.width || (element.getAttribute('width') ?? ''));
  const hasHeight = Boolean(style.height) || element.hasAttribute('height');
  if (width <= NARROW || (!width && (hasHeight || element.localName === 'table'))) return;
  style.maxWidth = '100%';
  if (element.localName === 'img') style.height = 'auto';
}

// Formatted text. The editor is built on `ui/fields/richText/`: an editable frame driven by the browser's own commands,
// because editors with a document model drop what a quoted mail holds. Every change passes `TextEditing`, and what is
// pasted or dropped is cleaned before it gets in (`cleanInserted.ts`); scripts use `editor.edit(…)` for an undo step and
// `amend(…)` for attributes outside the undo history. Undo plays DOM mutations backwards. Nodes of the frame fail
// `instanceof`: use `nodes.ts`.
//
// `dark/DarkView` recolours editor and reading view in place. The colours never leave the client: the value is read
// without them, and they are off from before any edit, copy or drag until the next paint.

import { toCss } from '../../../ui/colors.ts';
import { environment } from '../../../ui/environment.ts';
import type { FileChooser } from '../../../ui/fields/FileChooser.ts';
import { commandValue, isSafari, keepLetterFormats, runCommand } from '../../../ui/fields/richText/commands.ts';
import { isNewLine } from '../../../ui/fields/richText/inputs.ts';
import { elementAt, isText } from '../../../ui/fields/richText/nodes.ts';
import {
  RichTextField,
  type RichTextFieldConfig,
  type RichTextFieldEvents,
} from '../../../ui/fields/richText/RichTextField.ts';
import { shortcutLetter } from '../../../ui/shortcuts.ts';
import { msg } from '../../frame/application/Msg.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { tr } from '../../locale/translate.ts';
import { frozenTexts } from '../html/frozenTexts.ts';
import { DarkContent } from './dark/DarkContent.ts';
import { DarkView } from './dark/DarkView.ts';
import { PAGE_BACKGROUND, PAGE_TEXT } from './dark/darkColors.ts';
import { DEFAULT_FONT_SIZE, defaultFont } from './defaultFont.ts';
import { FrozenParts } from './FrozenParts.ts';
import { PaintGuard } from './PaintGuard.ts';
import { keepOffOwnPlaces, picturesOf, pixelsOf } from './pastedPictures.ts';
import './Editor.css';
import { ACTIONS, type Action, convertFontSize, type Format, formatChanges, readFormat } from './formats.ts';
import { type InlineImage, InlineImages, type InsertedImage } from './InlineImages.ts';
import { EditorLinks } from './links/EditorLinks.ts';
import { isInColumns, isInQuote, splitQuote } from './quotes.ts';

export interface EditorEvents extends RichTextFieldEvents {
  /** Holds only what has changed since the last report. */
  formatChange: [editor: Editor, changes: Format];
  /** The pictures show their previews; after uploading them, call `updateInlineImgUrl`. */
  inlineimginserted: [editor: Editor, images: readonly InsertedImage[]];
}

export interface EditorConfig extends Omit<RichTextFieldConfig, 'linkTarget'> {
  /** Enter in a quoted message cuts it in two, for an answer between its lines; not in the columns of a table. */
  splitBlockquotes?: boolean;
  /** Pixels, or a padding as CSS writes it. */
  bodyPadding?: number | string;
  /** The message's own style rules. */
  cssText?: string;
  /** Listens to the keys of every document that the editor gets. */
  docListener?: { event: 'keydown' | 'keyup'; handler(event: KeyboardEvent): unknown };
  /** Errors only raise `errorchange`. */
  preventMark?: boolean;
}

const IFRAME_CSS_ID = 'mail-body-css';
const NO_BREAK_SPACE = '\u00a0';
const EDITOR_RULES = `
::-webkit-scrollbar { width: 12px; height: 12px; }
::-webkit-scrollbar-thumb { border: 3px solid transparent; border-radius: 6px; background: #86898f content-box; }
@supports not selector(::-webkit-scrollbar) { * { scrollbar-color: #86898f transparent; scrollbar-width: thin; } }
/* a phone, also one held sideways, zooms into smaller letters; the mail keeps its own size */
@media (pointer: coarse) and (max-device-width: 600px), (pointer: coarse) and (max-device-height: 600px) { body { font-size: 16px; } }
:where(blockquote blockquote) { margin-inline: 0.8ex 0; padding-inline-start: 1ex; } /* as in the reading view */
a { color: #116cd6; text-decoration: none; }
a:hover { color: #328df7; }
.frozenNotice { display: flex; gap: 12px; align-items: center; margin: 8px 0; padding: 8px 12px; border-radius: 6px; background: #e1ecfa; }
.frozenNotice > .icon { display: none; }
.frozenNotice > button { flex: none; padding: 4px 12px; font: inherit; }
html.dark > body { color: ${toCss(PAGE_TEXT)} !important; }
:where(html.dark hr) { border-style: solid none none; } /* as in the reading view */
html.dark ::selection { background: rgb(90 140 230 / 45%); }`;

/** The client's one editor of formatted text: for mails, the signature and descriptions of events. */
export class Editor extends RichTextField {
  static override readonly alias: string = 'thtmleditor';
  static override readonly cls: string = 'field richTextField htmlEditor';
  declare readonly events: EditorEvents;

  /** Otherwise Tab moves on to the next field. */
  protected readonly indentsByTab: boolean = true;

  /** The id by which `frozenTexts` knows the next value, if a stranger may have written it. */
  origin: string | undefined;
  /** Runs before a text is shown at which a window has stopped: this one may be lost with all that was typed. */
  saveFirst: (() => Promise<unknown>) | undefined;
  /** The font of text without one of its own; empty when the user has chosen none. */
  defaultFont = '';
  /** On the scale from 1 to 7. */
  defaultFontSize = 2;

  readonly #config: EditorConfig;
  readonly #links = this.own(new EditorLinks(this));
  readonly #images = this.own(new InlineImages(this));
  readonly #paintGuard = this.own(new PaintGuard(this, () => this.#dark?.restore()));
  #frozen = new FrozenParts();
  #dark: DarkView | undefined;
  #cssText: string;
  #format: Format | undefined;

  constructor(config: EditorConfig = {}) {
    super({ ...config, linkTarget: '_blank', msgTarget: config.preventMark ? 'none' : config.msgTarget });
    this.#config = config;
    this.#cssText = config.cssText ?? '';
    this.el.classList.toggle('preventMark', config.preventMark ?? false);
    this.el.style.setProperty('--text-padding', paddingOf(config));
    this.el.style.setProperty('--dark-paper', toCss(PAGE_BACKGROUND));
  }

  override reset(): void {
    super.reset();
    this.#format = undefined;
  }

  getCSS(): string {
    return this.#cssText;
  }

  /** Sets the message's own style rules, in place of those before. */
  setCSS(cssText: string): void {
    this.#cssText = cssText;
    this.frame.setRules(IFRAME_CSS_ID, cssText);
    this.#dark?.refresh();
    this.#paintGuard.check();
  }

  // --- formatting

  /** Switches a format on or off, or indents. */
  applyAction(action: Exclude<Action, 'color' | 'fontName' | 'fontSize'>): void {
    this.execCmd(ACTIONS[action]);
  }

  /** `digits` are six hexadecimal ones. */
  color(digits: string): void {
    this.execCmd('foreColor', `#${digits}`);
  }

  /** Without a family the text gets the default font. */
  fontName(family = ''): void {
    const body = this.getEditorBody();
    if (body) this.execCmd('fontName', family || getComputedStyle(body).fontFamily);
  }

  fontSize(size: number): void {
    this.execCmd('fontSize', String(Math.min(Math.max(size, 1), 7)));
  }

  bigger(): void {
    this.fontSize(this.getFontSize() + 1);
  }

  smaller(): void {
    this.fontSize(this.getFontSize() - 1);
  }

  getFontName(): string {
    const doc = this.getDoc();
    return (doc && commandValue(doc, 'fontName')) || this.defaultFont;
  }

  getFontSize(): number {
    const doc = this.getDoc();
    return convertFontSize(doc && commandValue(doc, 'fontSize')) ?? this.defaultFontSize;
  }

  override updateToolbar(): void {
    const doc = this.getDoc();
    const { selection } = this.frame;
    if (!doc || !selection?.rangeCount) return;
    const format = readFormat(doc);
    const { startContainer, startOffset } = selection.getRangeAt(0);
    const first = (!selection.isCollapsed && startContainer.childNodes[startOffset]) || startContainer;
    format.fontName ||= this.defaultFont;
    format.color &&= this.#dark?.getOriginalColor(format.color, first) ?? format.color;
    const changes = formatChanges(this.#format, format);
    this.#format = format;
    if (Object.keys(changes).length > 0) this.fire('formatChange', this, changes);
  }

  // --- links, pictures, addresses

  /** Opens the link editor for the selection, or for one link. */
  openLinkEditor(link?: HTMLAnchorElement): void {
    this.#links.openEditor(link);
  }

  /** Inserts the files that were chosen, unless one of them is refused, and empties the chooser. */
  selectImages(chooser: FileChooser): void {
    const files = chooser.getFilelist();
    chooser.resetInputValue();
    this.frame.focus();
    const inserted = this.#images.insertFiles(files);
    if (inserted.length > 0) this.fire('inlineimginserted', this, inserted);
  }

  insertImage(image: InlineImage): void {
    this.#images.insert(image);
  }

  /** Gives an inserted picture its final address; no undo step. */
  updateInlineImgUrl(internalId: string, address: string): void {
    this.#images.setFinalAddress(internalId, address);
  }

  /** Takes an inserted picture out again, as when its upload has failed. */
  removeInlineImg(internalId: string): void {
    this.#images.remove(internalId);
  }

  /** The addresses of all pictures in the text, also of those behind it. */
  getPictures(): string[] {
    return [...new Set(this.#images.elements.flatMap(picturesOf))];
  }

  /** Resolves when no pasted picture is being read any more, with false if one was refused; missing when there is none. */
  get picturesRead(): Promise<boolean> | undefined {
    return this.#images.read;
  }

  /** Takes the pictures with these addresses out of the text, also while it is read-only. */
  removePictures(addresses: readonly (string | undefined)[]): void {
    this.#images.removeAll(addresses);
  }

  /** Writes an address that was dropped on the editor at the caret; a comma divides those of one drop. */
  cloneAndAddItem({ address, name }: { name?: string; address: string }, index = 0): void {
    const text = name ? `${name} <${address}>` : address;
    if (text) this.execCmd('insertText', index > 0 ? `, ${text}` : text);
  }

  // --- the document

  protected override initEditor(body: HTMLElement): void {
    const { frame } = this;
    const doc = body.ownerDocument;
    const { docListener } = this.#config;
    body.className = 'mcont';
    body.style.padding = paddingOf(this.#config);
    const { fontFamily, fontSize } = defaultFont();
    const size = fontSize || DEFAULT_FONT_SIZE;
    // when browsers join lines, they would write an inline size into them, also where a rule shows another one
    frame.setRules('editor-css', `body { font-size: ${size}; }${EDITOR_RULES}${this.documentRules}`);
    frame.setRules(IFRAME_CSS_ID, this.#cssText);
    this.#setDefaultFont(body, fontFamily, size);
    this.#links.watch(body);

    frame.listenIn(body, 'keydown', (event) => this.#onKey(event));
    if (this.#config.splitBlockquotes) frame.listenIn(body, 'beforeinput', (event) => this.#splitQuoteOnEnter(event));
    if (docListener) frame.listenIn(doc, docListener.event, docListener.handler);
    // Ctrl+Enter is for the owner that sends the text; listens last, so only if the editor hasn't used the key
    frame.listenIn(doc.defaultView ?? doc, 'keydown', (event) => {
      if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) event.preventDefault();
    });
    frame.listenIn(doc, 'contextmenu', (event) => {
      const target = elementAt(event.target) ?? body;
      if (!appInterface.replaceNativeContextMenu({ scope: this, args: [event, target] })) event.preventDefault();
    });
    appInterface.addExtraHtmlEditorHandlers(body, frame.listenIn.bind(frame), this);

    this.#dark?.destroy();
    this.el.classList.remove('darkPaper');
    const setDarkPage = (isDark: boolean) => {
      body.parentElement?.classList.toggle('dark', isDark);
      this.el.classList.toggle('darkPaper', isDark);
    };
    this.#dark = this.own(new DarkView(body, { setDarkPage, untracked: (recolor) => this.untracked(recolor) }));
  }

  /** More fixed rules of the document. */
  protected get documentRules(): string {
    return '';
  }

  protected override showValue(value: string): void {
    this.#links.close();
    super.showValue(value);
    this.#paintGuard.check();
    // a text that is set again, as after a save, may still show previews
    if (!value.includes('blob:')) this.#images.clear();
  }

  protected override readMarkup(root: HTMLElement): string {
    return this.#frozen.putBack(DarkContent.getOriginalHtml({ root }));
  }

  protected override beforeShow(content: HTMLElement): void {
    const { origin } = this;
    const { body } = this.frame;
    if (!origin || !body) return;
    if (!frozenTexts.has(origin)) {
      frozenTexts.watch(origin, body);
      return;
    }
    const rest = `${origin} without quotes`;
    const isRestFrozen = frozenTexts.has(rest);
    this.#frozen.takeFrom(content, isRestFrozen, () => void this.#showFrozen(origin));
    if (!isRestFrozen) frozenTexts.watch(rest, body);
  }

  protected override beforeChange(nodes: readonly Node[]): void {
    this.#dark?.restore(nodes);
  }

  /** `beforeInsert` fills it. */
  protected override markupOf([file, ...others]: FileList): string {
    return others.length === 0 && /^image\/(?:gif|jpeg|png)$/.test(file?.type) ? '<img>' : '';
  }

  protected override beforeInsert(content: HTMLElement, transfer: DataTransfer): void {
    // Safari takes the addresses of files away. Drawings are mostly icons, and stay behind as those in the page's markup do
    const picture = isSafari() ? 'img' : 'img[src]';
    const pictures = [...content.querySelectorAll(`${picture}:not([src^="data:image/svg" i])`)];
    const pixels = pixelsOf(content, transfer);
    keepOffOwnPlaces(content, (address) => this.#images.isPreview(address));
    for (const [picture, file] of pixels) this.#images.showPixels(picture, file);
    for (const frame of content.querySelectorAll('img:not([src], [extsrc])')) frame.remove();
    if (!pictures.every((picture) => content.contains(picture))) showMissingPictures();
  }

  protected override afterChange(elements: readonly Element[]): void {
    this.#dark?.refresh(elements);
    if (elements.length > 0) this.#images.replacePreviews();
  }

  async #showFrozen(origin: string): Promise<void> {
    await this.saveFirst?.();
    if (origin !== this.origin) return;
    frozenTexts.allow(origin);
    this.showValue(this.getValue());
  }

  #onKey(event: KeyboardEvent): void {
    if (!this.isEditable) return;
    if (event.key === 'Tab' && this.indentsByTab && !event.shiftKey && !event.altKey) this.#insertTab();
    else if (shortcutLetter(event) === 'k') this.openLinkEditor();
    else return;
    event.preventDefault();
  }

  #splitQuoteOnEnter(event: InputEvent): void {
    const place = this.frame.range?.startContainer;
    if (!isNewLine(event) || !isInQuote(place) || isInColumns(place)) return;
    event.preventDefault();
    this.edit((range, body) => {
      const split = () => {
        const line = splitQuote(range, body);
        if (line) this.frame.selection?.collapse(line);
      };
      keepLetterFormats(body.ownerDocument, split, true);
    });
    this.frame.scrollToCaret();
  }

  #insertTab(): void {
    // several lines or cells
    if (/[\n\t]/.test(this.frame.selection?.toString() ?? '')) {
      this.applyAction('indent');
      return;
    }
    this.edit((_, body) => {
      // the browser inserts the blank: it replaces the selection, and uses a non-breaking one where a blank would
      // vanish
      runCommand(body.ownerDocument, 'insertText', ' ');
      const { range, selection } = this.frame;
      if (!range || !isText(range.startContainer) || range.startOffset === 0) return;
      const blank = range.startContainer.splitText(range.startOffset - 1);
      const gap = document.createElement('span');
      gap.setAttribute('style', 'white-space:pre');
      gap.textContent = NO_BREAK_SPACE.repeat(3);
      blank.before(gap);
      selection?.collapse(blank, 1);
    });
  }

  #setDefaultFont(body: HTMLElement, fontFamily: string, size: string): void {
    body.style.fontFamily = fontFamily;
    this.defaultFont = environment.look === 'newer' ? fontFamily : getComputedStyle(body).fontFamily;
    this.defaultFontSize = convertFontSize(size) ?? this.defaultFontSize;
    this.textarea.style.fontSize = size;
  }
}

function showMissingPictures(): void {
  const text = tr('Some pictures could not be pasted. Please insert them from their files.', 'htmlEditor');
  // for a time only: such a box leaves the keys to the user, who writes on behind what was pasted
  msg().showError(tr('Missing files', 'mail'), text, undefined, undefined, 10);
}

function paddingOf({ bodyPadding = 16 }: EditorConfig): string {
  return typeof bodyPadding === 'number' ? `${bodyPadding}px` : bodyPadding;
}

declare global {
  interface ComponentAliases {
    thtmleditor: Editor;
  }
}

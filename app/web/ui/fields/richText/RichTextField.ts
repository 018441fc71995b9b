import { environment } from '../../environment.ts';
import { child, html, type Markup } from '../../render.ts';
import type { Question } from '../../Source.ts';
import { BaseField, type BaseFieldEvents, type FieldConfig } from '../BaseField.ts';
import type { SetOptions } from '../Field.ts';
import type { Command } from './commands.ts';
import { EditableFrame } from './EditableFrame.ts';
import { elementAt } from './nodes.ts';
import { parsePassive, withoutFiller } from './passiveMarkup.ts';
import './RichTextField.css';
import { TextEditing } from './TextEditing.ts';

export interface RichTextFieldEvents extends BaseFieldEvents<string> {
  /** The document is ready and shows the value. Raised again after the browser has reloaded the frame. */
  initialize: [field: RichTextField];
  /** The edited markup is about to become the value. */
  beforesync: Question<[field: RichTextField, markup: string]>;
  sync: [field: RichTextField, markup: string];
  /** What was pasted or dropped is in the text. */
  inserted: [field: RichTextField];
  editmodechange: [field: RichTextField, isSource: boolean];
}

export interface RichTextFieldConfig extends FieldConfig<string> {
  /** The greatest length of the markup. */
  maxLength?: number;
  /** Given to every link of a value that is set. */
  linkTarget?: string;
}

/** Reading the value walks the whole text, so `change` waits for a pause in the typing. */
const SYNC_DELAY = 300;
const FORMAT_DELAY = 20;
/**
 * The greatest width of pictures is written in a way that nobody else uses: Chromium drops a style from a pasted picture
 * if a rule says the same, and the picture would leave without it.
 */
const FRAME_RULES = `
html { height: 100%; }
body { box-sizing: border-box; min-height: 100%; margin: 0; padding: 8px; outline: none; overflow-wrap: break-word; cursor: text; }
body { font: 13px / 1.5 -apple-system, "Segoe UI", Roboto, Helvetica, Arial, sans-serif; }
:where(img:not(table img)) { max-width: calc(100%); object-fit: contain; }`;

/**
 * HTML that is edited in a frame, or as its source. The value is the same before and after the document exists, and
 * `getValue` and `isDirty` are exact at any time. Scripts change the text through `edit`.
 */
export class RichTextField extends BaseField<string> {
  static override readonly alias: string = 'htmleditor';
  static override readonly cls: string = 'field richTextField';
  declare readonly events: RichTextFieldEvents;

  readonly frame = this.own(new EditableFrame());
  readonly textarea = document.createElement('textarea');

  readonly #config: RichTextFieldConfig;
  readonly #editing = this.own(
    new TextEditing(this.frame, {
      isEditable: () => this.isEditable,
      beforeChange: (nodes) => this.beforeChange(nodes),
      changed: (elements) => {
        this.#valueChanged();
        this.afterChange(elements);
      },
      markupOf: (files) => this.markupOf(files),
      beforeInsert: (content, transfer) => this.beforeInsert(content, transfer),
      inserted: () => this.fire('inserted', this),
      commandDone: () => this.updateToolbar(),
    }),
  );
  readonly #history = this.#editing.history;
  readonly #syncTimer = this.timer(() => this.syncValue());
  readonly #formatTimer = this.timer(() => this.updateToolbar());
  #isSource = false;
  #isValueStale = false;
  #hasContent = false;
  /** Handed from `toValue` to `showValue`, which saves parsing a long mail twice. */
  #parsed: HTMLElement | undefined;

  constructor(config: RichTextFieldConfig = {}) {
    super({ ...config, value: config.value && markupOf(parseValue(config.value, config.linkTarget)) }, '');
    this.#config = config;
    const { frame, textarea } = this;
    Object.assign(textarea, { name: this.name, hidden: true, spellcheck: false, autocomplete: 'off' });
    this.listen(textarea, 'input', () => this.#valueChanged());
    frame.el.id = this.entryId;
    frame.on('document', (body) => this.#takeDocument(body));
  }

  // --- the value

  override getValue(): string {
    this.syncValue();
    return super.getValue();
  }

  override setValue(value: string | null | undefined, options?: SetOptions): void {
    this.syncValue(); // `change` compares with what the text was
    super.setValue(value, options);
  }

  override isEqual(one: string, other: string): boolean {
    return one.trim() === other.trim();
  }

  override isDirty(): boolean {
    this.syncValue();
    return super.isDirty();
  }

  override reset(): void {
    // as initial value: links that the user has made since the last `setValue` get their target now
    this.setValue(this.originalValue, { initial: true });
    this.clearInvalid();
  }

  override resetOriginalValue(): void {
    this.syncValue();
    super.resetOriginalValue();
  }

  override getErrors(value = this.getValue()): string[] {
    const { maxLength = Number.POSITIVE_INFINITY } = this.#config;
    if (value.length <= maxLength) return super.getErrors(value);
    return [environment.texts.fields.maxLength.replace('{0}', String(maxLength))];
  }

  /** Takes what was edited as the value; costs nothing when there is no news. */
  syncValue(): void {
    const { body } = this.frame;
    if (!body) return;
    this.#history.commit();
    if (!this.#isValueStale) return;
    this.#isValueStale = false;
    this.#syncTimer.cancel();
    const markup = withoutFiller(this.#isSource ? parsePassive(this.textarea.value).innerHTML : this.readMarkup(body));
    if (!this.ask('beforesync', this, markup)) return;
    this.take(markup);
    this.fire('sync', this, markup);
  }

  // --- the document

  getEditorBody(): HTMLElement | undefined {
    return this.frame.body;
  }

  getDoc(): Document | undefined {
    return this.frame.body?.ownerDocument;
  }

  getWin(): Window | undefined {
    return this.frame.el.contentWindow ?? undefined;
  }

  getFocusEl(): HTMLElement | undefined {
    return this.#isSource ? this.textarea : this.frame.body;
  }

  override focus(): void {
    if (!this.ask('beforefocus', this)) return;
    this.update();
    if (this.#isSource) this.textarea.focus({ preventScroll: true });
    else this.frame.focus();
  }

  resetCaretPosition(): void {
    this.frame.clearSelection();
  }

  // --- changing the text

  /** The document is ready, visible and may be changed. */
  get isEditable(): boolean {
    return this.frame.body !== undefined && !this.#isSource && !this.readOnly && !this.isOff;
  }

  /** Changes the text at the selection, or at the given nodes, as one undo step. */
  edit(change: (range: Range, body: HTMLElement) => void, touched?: readonly Node[]): void {
    this.#editing.edit(change, touched);
  }

  /** Sets attributes without an undo step, such as the final address of a picture. The value follows. */
  amend(change: () => void): void {
    this.untracked(change);
    this.#valueChanged();
  }

  /** Applies one of the browser's commands to the selection, with the focus in the text. */
  execCmd(command: Command, value?: string): void {
    this.#editing.execCmd(command, value);
  }

  undo(): void {
    this.#editing.step('undo');
  }

  redo(): void {
    this.#editing.step('redo');
  }

  /** Shows the markup in place of the text, or the text again. What was changed in the source is one undo step. */
  toggleSourceEdit(isSource = !this.#isSource): void {
    const { body } = this.frame;
    if (isSource === this.#isSource || !body) return;
    const value = this.getValue();
    const hadFocus = this.el.contains(document.activeElement);
    this.#isSource = isSource;
    this.textarea.hidden = !isSource;
    this.el.classList.toggle('showsSource', isSource);
    if (isSource) {
      this.textarea.value = value;
      this.textarea.setSelectionRange(0, 0);
    } else if (value !== withoutFiller(this.readMarkup(body))) {
      this.beforeChange([...body.childNodes]);
      const content = parsePassive(value);
      this.beforeShow(content);
      this.#history.record(() => body.replaceChildren(...content.childNodes));
    }
    this.requestUpdate();
    if (hadFocus) this.focus();
    this.fire('editmodechange', this, isSource);
  }

  /** The format at the caret may have changed. */
  updateToolbar(): void {}

  // --- for derived classes

  /** A new document has its text; `initialize` hasn't been raised yet. */
  protected initEditor(_body: HTMLElement): void {}

  /** These nodes, and what is in them, are about to change in more than their letters. */
  protected beforeChange(_nodes: readonly Node[]): void {}

  /** This is about to be shown as the value. Nothing in it has loaded yet. */
  protected beforeShow(_content: HTMLElement): void {}

  /** The markup for pasted files that came without any; empty leaves them to the browser. */
  protected markupOf(_files: FileList): string {
    return '';
  }

  /** This was pasted or dropped, and is about to get into the text. Nothing in it has loaded yet. */
  protected beforeInsert(_content: HTMLElement, _transfer: DataTransfer): void {}

  /** These elements are new, or have other attributes. */
  protected afterChange(_elements: readonly Element[]): void {}

  protected readMarkup(body: HTMLElement): string {
    return body.innerHTML;
  }

  /** Sets attributes that are part neither of the value nor of the undo history. */
  protected untracked(change: () => void): void {
    this.#history.untracked(change);
  }

  protected get entry(): HTMLElement {
    return this.#isSource ? this.textarea : this.frame.el;
  }

  protected body(): Markup {
    return html`${child(this.frame.el)}${child(this.textarea)}`;
  }

  protected override toValue(value: string | null | undefined): string {
    this.#parsed = parseValue(value ?? '', this.#config.linkTarget);
    return markupOf(this.#parsed);
  }

  protected showValue(value: string): void {
    const parsed = this.#parsed;
    const { body } = this.frame;
    this.#parsed = undefined;
    if (this.#isSource) this.textarea.value = value;
    if (!body) return;
    const content = parsed ?? parsePassive(value);
    this.beforeShow(content);
    // Firefox would add it by itself, and once more with each undo
    if (!content.hasChildNodes()) content.append(content.ownerDocument.createElement('br'));
    this.untracked(() => body.replaceChildren(...content.childNodes));
    this.#history.clear();
    this.afterChange([...body.children]);
    this.#formatTimer.start(FORMAT_DELAY);
  }

  protected override syncEntry(isReadOnly: boolean, isDisabled: boolean): void {
    const { body } = this.frame;
    const editable = String(!isReadOnly && !isDisabled);
    this.textarea.readOnly = isReadOnly;
    this.textarea.disabled = isDisabled;
    if (body && body.contentEditable !== editable) body.contentEditable = editable;
    body?.setAttribute('aria-readonly', String(isReadOnly));
  }

  protected override afterFirstDraw(): void {
    super.afterFirstDraw();
    this.frame.open();
  }

  #takeDocument(body: HTMLElement): void {
    const { frame } = this;
    const doc = body.ownerDocument;
    const name = this.el.querySelector('.fieldLabel')?.textContent || this.#config.tooltip;
    doc.documentElement.lang = document.documentElement.lang;
    frame.setRules('frame-css', FRAME_RULES);
    body.setAttribute('role', 'textbox');
    body.setAttribute('aria-multiline', 'true');
    if (name) for (const entry of [frame.el, body, this.textarea]) entry.setAttribute('aria-label', name);
    this.syncEntry(this.readOnly, this.el.closest('[data-disabled]') !== null);
    this.#editing.attach(body);
    if (!this.#hasContent) this.showValue(super.getValue());
    this.#hasContent = true;

    frame.listenIn(doc, 'keydown', (event) => this.onKeyDown(event));
    frame.listenIn(doc, 'selectionchange', () => this.#formatTimer.start(FORMAT_DELAY));
    frame.listenIn(doc, 'click', (event) => this.#followLink(event));
    // a form in a quote or a draft would put the browser's error page in the place of the text
    frame.listenIn(doc, 'submit', (event) => event.preventDefault());
    this.initEditor(body);
    this.fire('initialize', this);
  }

  /** The frame itself never goes anywhere; a text that can only be read opens its links beside the client. */
  #followLink(event: MouseEvent): void {
    const link = elementAt(event.target)?.closest('a, area');
    if (!link) return;
    if (this.readOnly && /^(?:https?|mailto):/i.test(link.getAttribute('href') ?? '')) {
      Object.assign(link, { target: '_blank', rel: 'noopener noreferrer' });
    } else event.preventDefault();
  }

  #valueChanged(): void {
    this.#isValueStale = true;
    // the first change raises its event at once, because it enables Save
    this.#syncTimer.restart(super.isDirty() ? SYNC_DELAY : 0);
  }
}

function parseValue(markup: string, linkTarget: string | undefined): HTMLElement {
  const parsed = parsePassive(markup);
  if (linkTarget) for (const link of parsed.querySelectorAll('a')) link.setAttribute('target', linkTarget);
  return parsed;
}

function markupOf(parsed: HTMLElement): string {
  return withoutFiller(parsed.innerHTML);
}

declare global {
  interface ComponentAliases {
    htmleditor: RichTextField;
  }
}

import { Button } from '../buttons/Button.ts';
import type { Component } from '../Component.ts';
import { environment } from '../environment.ts';
import { reportFault } from '../faults.ts';
import { ProgressBar } from '../fields/ProgressBar.ts';
import { redraw } from '../redraw.ts';
import { child, html, type Markup, nothing } from '../render.ts';
import type { Off } from '../Source.ts';
import { focusedText, TYPED, TYPING_PAUSE, whenTypingPauses } from '../typing.ts';
import { holdBack } from '../unasked.ts';
import './MessageBox.css';
import { Window, type WindowEvents } from './Window.ts';

export type AnswerButton = 'ok' | 'yes' | 'no' | 'cancel';
/** `close`: no button was pressed. Esc, the time limit or the program closed the box. */
export type Answer = AnswerButton | 'close';
export type ButtonSet = 'OK' | 'CANCEL' | 'OKCANCEL' | 'YESNO' | 'YESNOCANCEL';

/** What a box is to show. Members of the caller's own come back with the answer. */
export interface Message {
  title?: Markup;
  /** Text with its line breaks; markup must be a template. */
  msg?: Markup;
  buttons?: ButtonSet | readonly AnswerButton[];
  /** Words for this box in place of the usual ones. */
  buttonText?: Partial<Record<AnswerButton, string>>;
  /** The button that Enter presses; by default the harmless one. */
  defaultButton?: AnswerButton;
  /** "Yes" destroys something, and is shown in the error colour. */
  isDestructive?: boolean;
  fn?(answer: Answer, text: string | undefined, message: this): void;
  scope?: unknown;
  /** The kind of message, shown as an icon. */
  icon?: 'info' | 'question' | 'warning' | 'error' | 'success';
  /** `error` also brings the icon of errors. */
  cls?: string;
  width?: number;
  minWidth?: number;
  /** In seconds; then the box closes by itself. It doesn't take the focus from a user who is typing. */
  validityDuration?: number | false;
  /** Above all other windows; true by default. */
  alwaysOnTop?: boolean;
  modal?: boolean;
  /** Asks for a line of text, or with `multiline` for several. */
  prompt?: boolean;
  multiline?: boolean;
  /** The text that the entry begins with. */
  value?: string;
  /** Shows a bar that `updateProgress` moves. The user can go on working: the box takes no focus, and stands in a corner. */
  progress?: boolean;
  progressText?: string;
  /** Shows a progress bar without a value. */
  wait?: boolean;
}

const SETS: Record<ButtonSet, { buttons: readonly AnswerButton[]; byEnter?: AnswerButton }> = {
  OK: { buttons: ['ok'], byEnter: 'ok' },
  CANCEL: { buttons: ['cancel'] },
  OKCANCEL: { buttons: ['ok', 'cancel'], byEnter: 'cancel' },
  YESNO: { buttons: ['yes', 'no'], byEnter: 'no' },
  YESNOCANCEL: { buttons: ['yes', 'no', 'cancel'], byEnter: 'yes' },
};
const ANSWERS = ['ok', 'yes', 'no', 'cancel'] as const;
/** Only mere notices are dropped beyond it: who gives a callback waits for the answer. */
const LONGEST_QUEUE = 10;

/**
 * Questions and messages, one box at a time: others are queued. Most of the client shares one instance; a box that must
 * not wait has its own. A message without a question doesn't interrupt the user's typing.
 */
export class MessageBox extends Window {
  static override readonly alias: string = 'msg';
  static override readonly cls: string = 'panel window messageBox';
  declare readonly events: WindowEvents;

  /** Wanted the focus while the box was open; gets it once a button has closed the box. */
  focusOnClose: Component | HTMLElement | undefined;

  readonly #queue: Message[] = [];
  /** The message that showed at the first press of a click. */
  #pressed: Message | undefined;
  readonly #buttons = new Map<AnswerButton, Button>();
  readonly #closing = this.timer(() => this.hide());
  /** Runs while a blank may still be meant for the text over which the box has come. */
  readonly #typing = this.timer();
  /** The same for the blank that is down, until its release. */
  #isTyped = false;
  /** Runs until the user pauses, and so may have read the question. */
  readonly #unseen = this.timer();
  /** The user types on over the question: Tab is meant for that text, too, and mustn't lead to another button. */
  #isTypedOn = false;
  /** Takes back a box that waits until the user stops typing. */
  #unhold: Off | undefined;
  #entry: HTMLInputElement | HTMLTextAreaElement | undefined;
  readonly #progress = this.own(new ProgressBar({ hidden: true }));
  #shownCls: string[] = [];

  constructor() {
    super({ closeAction: 'hide' });
    this.el.setAttribute('role', 'alertdialog');
    this.el.addEventListener('mousedown', ({ detail }) => {
      if (detail < 2) this.#pressed = this.#queue[0];
    });
    // before Tab goes round
    for (const type of ['keydown', 'keyup'] as const)
      this.el.addEventListener(type, (event) => this.#dropTyped(event), true);
    for (const itemId of ANSWERS) {
      const button = this.footer.add(new Button({ itemId }));
      button.on('click', (_, event) => {
        // the second click of a double click is no answer to a question that has just come
        const isSecond = event instanceof MouseEvent && event.detail > 1;
        if (!isSecond || this.#pressed === this.#queue[0]) this.#end(itemId);
      });
      this.#buttons.set(itemId, button);
    }
  }

  /** Shows a box, or puts it behind those that wait. Without a message it shows nothing new. */
  override show(message?: Message): void {
    if (!message || this.destroyed) return;
    const last = this.#queue.at(-1);
    const isKnown = last !== undefined && isSame(last, message);
    if (message.fn || (!isKnown && this.#queue.length < LONGEST_QUEUE)) this.#queue.push(message);
    if (this.#queue.length === 1) this.#showNext();
  }

  /** Shows a box, and gives the answer of its user. */
  askUser(question: Omit<Message, 'fn' | 'scope'>): Promise<Answer> {
    return new Promise((answered) => this.show({ ...question, fn: answered }));
  }

  alert(title: Markup, msg: Markup, fn?: Message['fn'], scope?: unknown): void {
    this.show({ title, msg, buttons: 'OK', fn, scope });
  }

  /** An error that the user has to see. A whole message can be given in place of the title. */
  showError(
    title: Markup | Message,
    msg?: Markup,
    fn?: Message['fn'],
    scope?: unknown,
    validityDuration?: number,
  ): void {
    const base: Message = { msg, buttons: 'OK', cls: 'error', fn, scope, validityDuration };
    this.show(isMessage(title) ? { ...base, ...title } : { ...base, title });
  }

  /** Says that something isn't possible, without the look of an error. */
  cantBeDone(title: Markup, msg: Markup, fn?: Message['fn'], scope?: unknown): void {
    this.alert(title, msg, fn, scope);
  }

  /** A box without buttons that stays until `hide`. */
  wait(msg: Markup, title: Markup = ''): void {
    this.show({ title, msg, buttons: [], wait: true });
  }

  /** Moves the bar of a progress box: a share from 0 to 1. */
  updateProgress(value: number, text = ''): void {
    this.#progress.updateProgress(value, text);
  }

  isVisible(): boolean {
    return this.isOpen;
  }

  /** Ends the present box with the answer `close`. */
  override hide(): void {
    if (this.isOpen || this.#unhold) this.#end('close');
  }

  override close(): void {
    this.hide();
  }

  protected override onEscKey(event: KeyboardEvent): void {
    event.preventDefault();
    event.stopPropagation();
    this.hide();
  }

  protected override template() {
    const [message] = this.#queue;
    if (!message) return html``;
    const icon = message.icon ?? (hasClass(message, 'error') ? 'error' : undefined);
    return html`${icon ? html`<span class="icon msgIcon ${icon}" aria-hidden="true"></span>` : nothing}
      <div class="msgContent">
        <div class="msgText selectable" id="${this.header.titleId}-text">${message.msg}</div>
        ${this.#entry ?? nothing} ${child(this.#progress)}
      </div>`;
  }

  /** Whoever types on hasn't seen the question yet. To some browsers the release of a blank alone is a click. */
  #dropTyped(event: KeyboardEvent): void {
    const { altKey, ctrlKey, key, metaKey, repeat, target, type } = event;
    const isRelease = type === 'keyup';
    if (key === ' ') {
      this.#isTyped = this.#typing.isPending || (this.#isTyped && (repeat || isRelease));
      if (this.#isTyped && target !== this.#entry) event.preventDefault();
    } else if (isRelease) return;
    else if (key.length === 1) {
      if (target === this.#entry || (ctrlKey && !altKey) || metaKey) return;
      this.#isTypedOn = true;
      this.#typing.restart(TYPING_PAUSE);
      if (!this.#unseen.isPending) return;
      this.#unseen.restart(TYPING_PAUSE);
      this.defaultFocus?.focus(); // the text may have begun with a Tab, and Enter ends its line
    } else if (key === 'Tab' && this.#isTypedOn && this.#typing.isPending) event.preventDefault();
    else if (key !== 'Shift' && !TYPED.test(key)) this.#typing.cancel(); // such as Tab, on the way to a button
  }

  #showNext(): void {
    const [message] = this.#queue;
    if (!message) return;
    const onlyTells = message.buttons === 'OK' && !message.prompt && !message.multiline && !message.validityDuration;
    if (!onlyTells || this.isOpen) this.#showFirst();
    else this.#unhold = whenTypingPauses(() => this.#showFirst());
  }

  #showFirst(): void {
    const [message] = this.#queue;
    this.#unhold = undefined;
    if (!message || this.destroyed) return;
    const set = typeof message.buttons === 'string' ? SETS[message.buttons] : { buttons: message.buttons ?? [] };
    // in a single line, Enter means OK
    const takesLine = message.prompt && !message.multiline && set.buttons.includes('ok');
    const byEnter = message.defaultButton ?? (takesLine ? 'ok' : (set as { byEnter?: AnswerButton }).byEnter);
    for (const [id, button] of this.#buttons) {
      button.setText(message.buttonText?.[id] || environment.texts[id]);
      button.setVisible(set.buttons.includes(id));
      button.setDefault(id === byEnter);
      button.el.classList.toggle('destructive', id === 'yes' && message.isDestructive === true);
    }
    this.footer.setVisible(set.buttons.length > 0);

    const isAgain = this.isOpen;
    if (!isAgain) this.#entry = makeEntry(message);
    this.#progress.setVisible(Boolean(message.progress || message.wait));
    this.#progress.updateProgress(message.wait ? undefined : 0, message.progressText ?? '');
    this.el.classList.remove(...this.#shownCls);
    this.#shownCls = message.cls?.split(/\s+/).filter(Boolean) ?? [];
    this.el.classList.add(...this.#shownCls);
    this.el.style.minWidth = message.minWidth === undefined ? '' : `min(${message.minWidth}px, 100%)`;
    this.contentEl.style.width = message.width === undefined ? '' : `${message.width}px`;
    this.el.setAttribute('aria-describedby', `${this.header.titleId}-text`);
    this.setTitle(message.title ?? '');
    this.requestUpdate();

    this.defaultFocus = this.#buttons.get(byEnter ?? set.buttons[0] ?? 'ok');
    if (this.#entry || set.buttons.length === 0) this.defaultFocus = undefined;
    // the box closes by itself and needs no answer, so it must not take the focus from a user who is typing; progress
    // lasts so long that he may begin to type
    const text = focusedText();
    this.#isTypedOn = false;
    this.#unseen.restart(TYPING_PAUSE);
    if (text) this.#typing.restart(TYPING_PAUSE);
    else this.#typing.cancel();
    const staysAside = message.progress || (message.validityDuration && text);
    const live = message.progress ? 'polite' : 'assertive';
    this.el.ariaLive = staysAside ? live : null;
    const { alwaysOnTop = true, modal = !staysAside, progress } = message;
    this.open({ alwaysOnTop, isPassive: progress && !modal, modal }, !staysAside);
    redraw(); // no box is seen with words of the one before
    if (hasClass(message, 'error')) holdBack(this.el);
    if (message.validityDuration) this.#closing.restart(message.validityDuration * 1000);
  }

  #end(answer: Answer): void {
    const [message] = this.#queue;
    if (!message || !(this.isOpen || this.#unhold)) return;
    this.#unhold?.();
    this.#unhold = undefined;
    const text = this.#entry?.value;
    this.#entry = undefined;
    this.#closing.cancel();
    super.hide();
    const wanted = this.focusOnClose;
    this.focusOnClose = undefined;
    if (answer !== 'close') wanted?.focus();
    try {
      message.fn?.call(message.scope as Message, answer, text, message);
    } catch (error) {
      reportFault(error); // the boxes that wait are shown all the same
    }
    this.#queue.shift();
    this.#showNext();
  }
}

function isMessage(value: Markup | Message): value is Message {
  // a template is an object too; it has its mark
  return typeof value === 'object' && value !== null && !Array.isArray(value) && ('msg' in value || 'title' in value);
}

function isSame(one: Message, other: Message): boolean {
  if (one.fn || other.fn) return false;
  return one.title === other.title && one.msg === other.msg && String(one.buttons) === String(other.buttons);
}

function hasClass(message: Message, name: string): boolean {
  return message.cls?.split(/\s+/).includes(name) ?? false;
}

function makeEntry({ multiline, prompt, value = '' }: Message): HTMLInputElement | HTMLTextAreaElement | undefined {
  if (!prompt && !multiline) return undefined;
  const entry = document.createElement(multiline ? 'textarea' : 'input');
  entry.className = 'textbox';
  entry.autocomplete = 'off';
  entry.value = value;
  return entry;
}

declare global {
  interface ComponentAliases {
    msg: MessageBox;
  }
}

import { Button } from '../../ui/buttons/Button.ts';
import { Container, type ContainerEvents } from '../../ui/Container.ts';
import { environment } from '../../ui/environment.ts';
import { TextArea } from '../../ui/fields/TextArea.ts';
import { resizableEdge } from '../../ui/panel/resizableEdge.ts';
import type { StatusModel } from '../common/people/roster/StatusModel.ts';
import { tr } from '../locale/translate.ts';
import './MessageEditor.css';

export interface MessageEditorEvents extends ContainerEvents {
  /** The user presses or types in the text. */
  userActivity: [thread: StatusModel];
  send: [text: string];
}

const LONGEST_TEXT = 200 * 1024;
/** Wrapping a word takes quadratic time, minutes for the longest text: one beyond this length stays on its line. */
const LONGEST_WRAPPED_WORD = 5000;

/** Where a message is typed. Each person has a draft of their own. */
export class MessageEditor extends Container {
  static override readonly alias: string = 'messageeditor';
  static override readonly cls: string = 'messageEditor';
  static override readonly bodyCls: string = 'editorFrame';
  declare readonly events: MessageEditorEvents;

  readonly #field = this.add(
    new TextArea({
      itemId: 'editor',
      cls: 'editorField',
      autoHeight: true,
      minHeight: 44,
      maxAutoHeight: 260,
      maxLength: LONGEST_TEXT,
      enforceMaxLength: true,
    }),
  );
  readonly #sendButton = this.add(
    new Button({
      itemId: 'send',
      cls: 'send',
      text: tr('Send', 'messaging'),
      iconCls: environment.look === 'newer' ? 'sendIcon' : undefined,
      isDefault: true,
      disabled: true,
      run: () => this.#send(),
    }),
  );
  #thread: StatusModel | undefined;
  #isSendable = true;

  constructor() {
    super({ itemId: 'messageEditor' });
    const field = this.#field;
    const { input } = field;
    resizableEdge(this, { edge: 'north', min: 66, label: tr('Height of the message field', 'messaging') });
    // a text of another height replaces the height that the user has set by dragging
    field.onAdjustHeight = () => this.el.style.removeProperty('height');
    field.on('change', (_, text) => {
      this.#updateSendButton();
      this.#chooseWrapping(text);
    });
    // a paste is drawn before its change event
    this.listen(input, 'beforeinput', ({ data }) => data && this.#chooseWrapping(input.value + data));
    // the focus stays in the text, and with it a phone's keyboard
    this.listen(this.#sendButton.el, 'mousedown', (event) => event.preventDefault());
    this.listen(input, 'mousedown', () => this.#notifyActivity());
    this.listen(input, 'input', () => input.value && this.#notifyActivity());
    this.listen(input, 'keydown', (event) => this.#onKey(event));
  }

  get thread(): StatusModel | undefined {
    return this.#thread;
  }

  /** While it is off, Enter leaves the text in the field. */
  setSendable(isSendable: boolean): void {
    this.#isSendable = isSendable;
    this.#updateSendButton();
  }

  getValue(): string {
    return this.#field.getValue();
  }

  /** Puts the text aside for the person it was typed for, and shows this one's. */
  setThread(thread: StatusModel): void {
    if (thread === this.#thread) return;
    this.#thread?.set('notSentMessage', this.getValue());
    this.#thread = thread;
    const draft = thread.get('notSentMessage');
    this.#chooseWrapping(draft + this.getValue());
    this.#field.setValue(draft, { initial: true });
    thread.set('notSentMessage', '');
    const label = tr('Message to %1', 'messaging', { t_args: [thread.get('displayName')] });
    this.#field.input.ariaLabel = label;
    this.#field.setEmptyText(label);
  }

  override focus(): void {
    this.#field.focus();
  }

  #updateSendButton(): void {
    this.#sendButton.setDisabled(!this.#isSendable || this.getValue() === '');
  }

  #chooseWrapping(text: string): void {
    const isTooLong = ({ length }: string) => length > LONGEST_WRAPPED_WORD;
    this.#field.el.classList.toggle('unwrapped', isTooLong(text) && text.split(/[ \n]/).some(isTooLong));
  }

  #notifyActivity(): void {
    if (this.#thread) this.fire('userActivity', this.#thread);
  }

  #onKey(event: KeyboardEvent): void {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    if (event.ctrlKey || event.shiftKey) {
      document.execCommand('insertText', false, '\n'); // as typed: with an undo step, and within the length limit
      this.#field.adjustHeight();
    } else this.#send();
  }

  #send(): void {
    if (!this.#isSendable) return;
    const text = this.getValue();
    this.focus();
    this.#field.setValue('');
    this.fire('send', text);
  }
}

declare global {
  interface ComponentAliases {
    messageeditor: MessageEditor;
  }
}

import { Component } from '../../ui/Component.ts';
import { Container } from '../../ui/Container.ts';
import { environment } from '../../ui/environment.ts';
import { Mask } from '../../ui/panel/Mask.ts';
import { html, nothing } from '../../ui/render.ts';
import type { StatusModel } from '../common/people/roster/StatusModel.ts';
import { folderColumnSize } from '../frame/shell/columnSizes.ts';
import { resizable } from '../frame/shell/ModuleFrame.ts';
import { narrow } from '../frame/shell/narrow/narrow.ts';
import { constants } from '../frame/start/constants.ts';
import { tr } from '../locale/translate.ts';
import { MessageView } from './conversation/MessageView.ts';
import type { Opening } from './conversation/Opening.ts';
import { twoBubbles } from './drawings.ts';
import { InfoDialog } from './InfoDialog.ts';
import { MessageThreadsList } from './list/MessageThreadsList.ts';
import { MessageEditor } from './MessageEditor.ts';
import './Messages.css';

/** The screen of the chat: the people beside the open conversation, or in a narrow window one of the two. */
export class Messages extends Container {
  static override readonly alias: string = 'messages';
  static override readonly cls: string = 'chatModule';
  static override readonly layout = 'row';

  selectedThread: StatusModel | undefined;
  readonly threadList = this.add(new MessageThreadsList());
  readonly messageView = new MessageView();
  readonly editor = new MessageEditor();
  readonly infoDialog = this.own(new InfoDialog());

  readonly #emptySpace = new EmptyChatSpace({ itemId: 'emptyChatSpace' });
  readonly #panel = new Container({ cls: 'messagePanel', layout: 'column', items: [this.messageView, this.editor] });
  readonly #chatContainer = this.add(
    new Container({
      itemId: 'chatContainer',
      cls: 'chatContainer fills',
      layout: 'cards',
      items: [this.#emptySpace, this.#panel],
    }),
  );
  readonly #mask = this.own(new Mask(this.#chatContainer, { text: tr('Loading…', 'common'), blocksAtOnce: true }));
  readonly #creatingMask = this.own(new Mask(this.messageView, { text: tr('Loading…', 'common'), blocksAtOnce: true }));

  constructor() {
    super();
    resizable(this.threadList, folderColumnSize(), 'messageThreadList', tr('Width of the list', 'common'));
    this.infoDialog.on('hide', () => this.focusChat());
    // a click on a message, as to copy its words, takes the focus from the text
    this.listen(this.messageView.list.el, 'keydown', ({ altKey, ctrlKey, key, metaKey, target }) => {
      const isCommand = (ctrlKey && !altKey) || metaKey; // both keys together type the third sign of a key
      const writes = isCommand ? key.toLowerCase() === 'v' : /^.$/u.test(key);
      const isPress = key === ' ' && target instanceof Element && target.matches('button, a');
      if (writes && !isPress) this.editor.focus();
    });
    // turning the device while typing mustn't close the conversation
    narrow.follow(this, () =>
      this.#showPane(this.editor.el.contains(document.activeElement) ? 'conversation' : 'list'),
    );
  }

  showConversation(opening: Opening): void {
    const { thread } = opening.store;
    this.selectedThread = thread;
    this.#showEditor(thread);
    this.messageView.setOpening(opening);
    this.threadList.markOpened(thread);
  }

  /** While a person's first conversation is being created, the user can already type for them, but not yet send. */
  showCreating(person: StatusModel | undefined): void {
    this.editor.setSendable(!person);
    if (person) {
      this.#showEditor(person);
      this.#creatingMask.show();
      return;
    }
    this.#creatingMask.hide();
    if (this.editor.thread === this.selectedThread) return;
    // the creation has failed: the draft stays with its person, and further keys must not reach the previous one
    if (this.selectedThread) this.editor.setThread(this.selectedThread);
    else this.#chatContainer.setActive(this.#emptySpace);
    this.#goBack();
  }

  /** While the chosen person isn't known yet. The mask stops no keys, which would write to the previous person. */
  setWaiting(isWaiting: boolean): void {
    this.#panel.el.inert = isWaiting;
    if (isWaiting) this.#mask.show();
    else this.#mask.hide();
  }

  #showEditor(thread: StatusModel): void {
    this.#chatContainer.setActive(this.#panel);
    this.#showPane('conversation');
    this.editor.setThread(thread);
    if (!this.infoDialog.isOpen) this.focusChat();
  }

  /** The user goes on in the open conversation. */
  focusChat(): void {
    const { thread } = this.editor;
    // the on-screen keyboard would cover a conversation that the user wants to read
    if (environment.isTouch && thread?.getConversation()) this.messageView.list.focus();
    else if (thread) this.editor.focus();
  }

  /** A wide window shows both, whichever is named. */
  #showPane(pane: 'list' | 'conversation'): void {
    this.threadList.setVisible(!narrow.isOn || pane === 'list');
    this.#chatContainer.setVisible(!narrow.isOn || pane === 'conversation');
    const back = {
      itemId: 'mobileNavbarChatBack',
      text: tr('Back', 'common', { t_comment: 'to the previous screen' }),
      run: () => this.#goBack(),
    };
    narrow.show(constants.MESSAGES, pane === 'list' ? { kind: 'list' } : { kind: 'titled', back });
  }

  #goBack(): void {
    this.#showPane('list');
    this.threadList.focus();
  }
}

class EmptyChatSpace extends Component {
  static override readonly cls: string = 'emptyChatSpace chatPlaceholder';

  protected override template() {
    const title = environment.look === 'older' && html`<h2>${tr('Your messenger is set up', 'messaging')}</h2>`;
    return html`${twoBubbles()}${title || nothing}<p>${tr('Select a contact and enjoy the conversation!', 'messaging')}</p>`;
  }
}

declare global {
  interface ComponentAliases {
    messages: Messages;
  }
}

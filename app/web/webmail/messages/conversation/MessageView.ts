/*
 * Draws the open conversation: a header for the partner, the message list, the date floating over
 * it, a text in place of missing messages, and an element from which screen readers announce. An
 * `Opening` is handed in through `setOpening`, and from then on its events and those of its store
 * decide when to redraw, scroll or announce. In the other direction, scrolling in the list and the
 * retry button call back into that opening. The template reads the present state on each draw, so
 * handlers change a field or a child and then request an update.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { environment } from '../../../ui/environment.ts';
import { Mask } from '../../../ui/panel/Mask.ts';
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import type { StatusModel } from '../../common/people/roster/StatusModel.ts';
import { StatusStore } from '../../common/people/roster/StatusStore.ts';
import { tr } from '../../locale/translate.ts';
import { firstMessage } from '../drawings.ts';
import { colleagueMarkup } from '../personMarkup.ts';
import { MessageList } from './MessageList.ts';
import type { MessageModel } from './MessageModel.ts';
import './MessageView.css';
import { dayText } from './messageRow.ts';
import type { Opening } from './Opening.ts';

export interface MessageViewEvents extends ComponentEvents {
  opencontactmenu: [person: { displayName: string; address: string }, by: HTMLElement];
}

const HEADER_PHOTO_SIZE = 45;
/** A screen reader reads no more of a message unasked. */
const LONGEST_ANNOUNCEMENT = 500;

/** The open conversation: the person, the messages, and a text while there are none. */
export class MessageView extends Component {
  static override readonly alias: string = 'messageview';
  static override readonly cls: string = 'messageView fills';
  declare readonly events: MessageViewEvents;

  readonly list = this.own(new MessageList());
  readonly muteButton = this.own(new Button({ itemId: 'muteBtnIcon', cls: 'muteBtn wraps', isFlat: true }));

  readonly #roster = StatusStore.started();
  readonly #mask = this.own(new Mask(this, { text: tr('Loading…', 'common'), cls: 'conversationMask' }));
  /**
   * Filled directly by `#announce` and not by the template. It stays the same element across
   * redraws, as a live region must be in place before its content changes.
   */
  readonly #voice = document.createElement('div');
  #opening: Opening | undefined;
  #floatingDate = '';
  /**
   * Written by each draw and read when messages change: the first message in an empty conversation
   * has to remove the text shown for it.
   */
  #showsPlaceholder = false;

  constructor() {
    super({ itemId: 'messageView' });
    Object.assign(this.#voice, { className: 'aloud', ariaLive: 'polite' });
    // Both handlers are registered once and look up `#opening` when they run, so they serve
    // whichever conversation is open by then.
    this.list.on('loadEarlierMessages', (cause) => this.#opening?.loadEarlierMessages(cause));
    this.list.on('firstvisible', (message) => this.#showFloatingDate(message));
    this.listen(this.#roster, 'update', (_, person, __, names) => this.#onPersonUpdate(person, names));
  }

  /** Follows an opening until it ends. */
  setOpening(opening: Opening): void {
    // Without this, setting the same opening again would register every handler twice and announce
    // each message twice.
    if (opening === this.#opening) return;
    this.#opening = opening;
    // Registered through the opening and not through this view, because the store goes on existing
    // when the opening has ended.
    opening.listen(opening.store, 'datachanged', () => {
      // only the placeholders depend on the messages, and a redraw searches the whole list for components
      if (this.#showsPlaceholder || opening.store.messages.length === 0) this.requestUpdate();
    });
    opening.on('statechange', () => this.#showState());
    opening.on('filled', () => this.list.scrollToUnread());
    opening.on('incoming', (messages) => this.#announce(messages));
    opening.listen(opening.store, 'sendfailed', (message) => this.#announce([message]));
    this.#voice.replaceChildren();
    this.list.bindStore(opening.store);
    this.#showMuted();
    // An opening starts out as `loading` and fires `statechange` only when that changes, so its
    // present state has to be read once here or the mask wouldn't appear.
    this.#showState();
  }

  protected override template() {
    const thread = this.#opening?.store.thread;
    if (!thread) return nothing;
    const placeholder = this.#placeholder();
    this.#showsPlaceholder = placeholder !== nothing;
    return html`<div class="conversationHeader">
        <button type="button" class="partner" aria-haspopup="dialog" @click=${this.#openCard}>
          ${colleagueMarkup(thread, HEADER_PHOTO_SIZE)}
        </button>
        ${child(this.muteButton)}
      </div>
      <div class="conversationBody">
        ${child(this.list)}
        <span class="firstVisibleDate" aria-hidden="true" ?hidden=${!this.#floatingDate}>${this.#floatingDate}</span>
        ${placeholder}
      </div>
      ${child(this.#voice)}`;
  }

  /**
   * A failure is shown whether or not there are messages: with none the box takes the place of the
   * list's content, with some it stands beside them. The invitation to write needs both the
   * `ready` state and an empty store. Unsent messages count too, so a single failed one is enough
   * to keep the invitation away.
   */
  #placeholder(): Markup {
    const opening = this.#opening;
    const isEmpty = opening?.store.messages.length === 0;
    if (opening?.state === 'failed') {
      return html`<div class="conversationError ${isEmpty ? 'chatPlaceholder' : 'besideMessages'}" role="alert">
        <span class="icon error" aria-hidden="true"></span>
        <p>${tr('The messages could not be loaded.', 'messages')}</p>
        <button type="button" class="button small" @click=${this.#retry}>${environment.texts.tryAgain}</button>
      </div>`;
    }
    if (opening?.state !== 'ready' || !isEmpty) return nothing;
    const words =
      environment.look === 'newer'
        ? html`<p>${tr('The chat is empty, send a message', 'messaging')}</p>`
        : html`<h2>${tr('This chat is empty.', 'messaging')}</h2>
            <p>${tr('Be the first one to start it.', 'messaging')}</p>`;
    return html`<div class="emptyMessageView chatPlaceholder">${firstMessage()}${words}</div>`;
  }

  /**
   * The focus has to move before `subscribe`, which leaves the `failed` state synchronously and so
   * requests the redraw without this button. Focus that was elsewhere is left alone.
   */
  readonly #retry = ({ currentTarget }: Event): void => {
    if (document.activeElement === currentTarget) this.list.focus(); // the button vanishes
    void this.#opening?.subscribe();
  };

  readonly #openCard = ({ currentTarget }: Event): void => {
    const thread = this.#opening?.store.thread;
    if (!thread || !(currentTarget instanceof HTMLElement)) return;
    const person = { displayName: thread.get('displayName'), address: thread.get('email') };
    this.fire('opencontactmenu', person, currentTarget);
  };

  #showState(): void {
    if (this.#opening?.state === 'loading') this.#mask.show();
    else this.#mask.hide();
    this.requestUpdate();
  }

  /**
   * Runs for everybody in the roster. The header and the mute button depend on the partner alone,
   * while the rows show the name and photo of both sides. They are therefore refreshed for the
   * user as well, but only if one of those two fields is named. An update with `null` or no names
   * leaves the list as it is.
   */
  #onPersonUpdate(person: StatusModel, names: readonly string[] | null = []): void {
    const isPartner = person === this.#opening?.store.thread;
    if (isPartner) {
      this.#showMuted();
      this.requestUpdate();
    }
    const looksDifferent = names?.includes('displayName') || names?.includes('photoUrl');
    if (looksDifferent && (isPartner || person === this.#roster.getMe())) this.list.refresh();
  }

  #showMuted(): void {
    const isMuted = Boolean(this.#opening?.store.thread.get('muted'));
    // The text offers what can be done next, so a muted partner gets the second of the two. The
    // icon and the classes below follow the same flag.
    const [mute, unmute] =
      environment.look === 'newer' && environment.isTouch
        ? [tr('Mute', 'messages', { t_comment: 'a verb: no more notices about this person' }), tr('Unmute', 'messages')]
        : [tr('Hide notifications', 'messages'), tr('Show notifications', 'messages')];
    const button = this.muteButton;
    button.setText(isMuted ? unmute : mute);
    button.setIconCls(isMuted ? 'muteBtnIcon' : 'reminders');
    button.el.classList.toggle('showNotifications', isMuted);
    button.el.classList.toggle('hideNotifications', !isMuted);
  }

  #showFloatingDate(message: MessageModel | undefined): void {
    // Compared as text, so that scrolling from a message of 10:00 to one of 15:00 on the same day
    // redraws nothing. Without a message the text is empty, which hides the element.
    const text = message ? dayText(message.time) : '';
    if (text === this.#floatingDate) return;
    this.#floatingDate = text;
    this.requestUpdate();
  }

  /** In a new element each time, so that the same words are read again. */
  #announce(messages: readonly MessageModel[]): void {
    const line = document.createElement('p');
    // The limit applies to all lines together: after a first line of 300 characters and the line
    // break, 199 remain for the second. Setting `textContent` keeps markup in a message from being
    // interpreted.
    line.textContent = messages
      .map(({ from, status, text }) => {
        // A failed message is the user's own, so the failure is read out in place of the sender's
        // name.
        const start = status === 'failed' ? tr('Failed', 'messaging') : this.#roster.getDisplayName(from);
        return `${start}: ${text}`;
      })
      .join('\n')
      .slice(0, LONGEST_ANNOUNCEMENT);
    this.#voice.replaceChildren(line);
  }
}

/**
 * The key has to equal the static `alias` of the class.
 */
declare global {
  interface ComponentAliases {
    messageview: MessageView;
  }
}

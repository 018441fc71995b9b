import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { Rows } from '../../../ui/Rows.ts';
import type { Off } from '../../../ui/Source.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { tr } from '../../locale/translate.ts';
import type { MessageModel } from './MessageModel.ts';
import type { MessageStore } from './MessageStore.ts';
import { messageRow, messageRowCls } from './messageRow.ts';

export interface MessageListEvents extends ComponentEvents {
  /** The first loaded message is in view: by the user's scrolling, or after the rows or the size have changed. */
  loadEarlierMessages: [cause: 'scroll' | 'layout'];
  resend: [message: MessageModel];
  /** The message at the upper edge; undefined while the list is scrolled to its top. */
  firstvisible: [message: MessageModel | undefined];
}

/**
 * What stays in view while rows come, go or change their height. A message is held by its lower edge, `offset` below
 * the top of the list: history takes the day line and the name from its upper end.
 */
type Place = 'bottom' | 'marker' | { message: MessageModel; offset: number };

/** Scaled displays stop a fraction of a pixel before the end. */
const SLACK = 2;
const DELIMITER_TOP_MARGIN = 30;

/** The scrolling rows of a conversation. It remembers its place, since a hidden list has no scroll position. */
export class MessageList extends Component {
  static override readonly alias: string = 'messagelist';
  static override readonly cls: string = 'messageList selectable';
  static override readonly bodyCls: string = 'messageRows';
  declare readonly events: MessageListEvents;

  #store: MessageStore | undefined;
  #unbind: Off | undefined;
  #place: Place = 'bottom';
  /** The scroll position when `#place` was set. */
  #top = 0;
  /** The size of the list then, in pixels. */
  #size = '';
  /** "Today" is out of date on another day. */
  #drawnOn = '';
  readonly #rows = new Rows<MessageModel>(this.contentEl, {
    key: (message) => message,
    template: (message) => this.#store && messageRow(message, this.#store),
    cls: (message) => (this.#store ? messageRowCls(message, this.#store) : ''),
  });

  constructor() {
    super({ itemId: 'dataview' });
    // with the role `log`, screen readers would read every loaded page of history: the view announces new messages
    // itself
    Object.assign(this.el, {
      role: 'log',
      ariaLive: 'off',
      ariaLabel: tr('Conversation', 'messages', { t_comment: 'the messages between two people' }),
      tabIndex: 0,
    });
    this.listen(this.el, 'scroll', () => this.#onScroll(), { passive: true });
    this.listen(this.el, 'click', ({ target }) => {
      const row = target instanceof Element && this.#rows.find(target.closest('.resend'));
      if (row) this.fire('resend', row.item);
    });
    // the rows too: the pieces of a long message get their real height when they come into view
    const sizes = new ResizeObserver(() => {
      this.#notePlace();
      this.#restorePlace();
    });
    for (const element of [this.el, this.contentEl]) sizes.observe(element);
    this.own(() => sizes.disconnect());
  }

  bindStore(store: MessageStore): void {
    this.#unbind?.();
    this.#store = store;
    this.#unbind = this.listen(store, 'datachanged', (changed) => this.#drawRows(changed));
    this.#drawRows();
    this.scrollDown();
  }

  /** Draws all rows anew, as after a change of a name. */
  refresh(): void {
    this.#drawRows(this.#store?.messages);
  }

  scrollDown(): void {
    this.#place = 'bottom';
    this.#restorePlace();
  }

  /** To "New messages", or without them to the bottom. */
  scrollToUnread(): void {
    this.#place = 'marker';
    this.#restorePlace();
  }

  #drawRows(changed: Iterable<MessageModel> = []): void {
    const messages = this.#store?.messages ?? [];
    const today = getCurrentDate().toDateString();
    this.#notePlace();
    this.#rows.show(messages, 0, today !== this.#drawnOn);
    this.#drawnOn = today;
    for (const message of changed) this.#rows.redraw(message);
    this.#restorePlace();
  }

  #onScroll(): void {
    if (!this.#notePlace()) return;
    this.#notifyFirstVisible();
    if (this.#top < 1) this.fire('loadEarlierMessages', 'scroll');
  }

  /** True when the user has scrolled since the place was last noted or restored. */
  #notePlace(): boolean {
    // a turned phone or an on-screen keyboard moves the rows too; their place is then restored
    if (!this.live || this.el.scrollTop === this.#top || this.#measureSize() !== this.#size) return false;
    this.#top = this.el.scrollTop;
    this.#place = this.#measurePlace();
    return true;
  }

  #measurePlace(): Place {
    const { clientHeight, scrollHeight, scrollTop } = this.el;
    const message = scrollHeight - scrollTop - clientHeight > SLACK ? this.#firstVisible() : undefined;
    return message ? { message, offset: this.#edgesOf(message)?.bottom ?? 0 } : 'bottom';
  }

  #measureSize(): string {
    return [this.el.clientWidth, this.el.clientHeight].join();
  }

  #restorePlace(): void {
    if (!this.live) return;
    const { el } = this;
    this.#size = this.#measureSize();
    const place = this.#place;
    const shift = this.#shiftTo(place);
    // setting the same position would stop a smooth scroll
    if (shift === undefined) el.scrollTop = el.scrollHeight;
    else if (Math.abs(shift) >= 0.5) el.scrollTop += shift;
    this.#top = el.scrollTop;
    if (place !== 'bottom') this.#place = this.#measurePlace();
    this.#notifyFirstVisible();
    // also messages that don't fill the list, where no scroll event comes
    if (this.#top < 1 && el.clientHeight > 0) this.fire('loadEarlierMessages', 'layout');
  }

  /** How far to scroll; undefined for the bottom. */
  #shiftTo(place: Place): number | undefined {
    if (place === 'bottom') return undefined;
    if (place === 'marker') {
      const edges = this.#edgesOf(this.#store?.getUnreadMarker());
      return edges && edges.top - DELIMITER_TOP_MARGIN; // below the floating date
    }
    const edges = this.#edgesOf(place.message);
    return edges && edges.bottom - place.offset;
  }

  #notifyFirstVisible(): void {
    this.fire('firstvisible', this.#top > DELIMITER_TOP_MARGIN ? this.#firstVisible() : undefined);
  }

  #firstVisible(): MessageModel | undefined {
    const rows = this.contentEl.children;
    const { top } = this.el.getBoundingClientRect();
    let low = 0;
    let high = rows.length - 1;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (rows[middle].getBoundingClientRect().bottom > top) high = middle;
      else low = middle + 1;
    }
    return this.#rows.find(rows[low] ?? null)?.item;
  }

  /** Measured from the top of the list. */
  #edgesOf(message: MessageModel | undefined): { top: number; bottom: number } | undefined {
    const row = message && this.#rows.elementOf(message)?.getBoundingClientRect();
    const { top } = this.el.getBoundingClientRect();
    return row && { top: row.top - top, bottom: row.bottom - top };
  }
}

declare global {
  interface ComponentAliases {
    messagelist: MessageList;
  }
}

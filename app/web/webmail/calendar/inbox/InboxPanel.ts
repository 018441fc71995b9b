import { Component } from '../../../ui/Component.ts';
import { Container } from '../../../ui/Container.ts';
import { FloatingPanel } from '../../../ui/floating/FloatingPanel.ts';
import { tips } from '../../../ui/floating/Tip.ts';
import { holdBack } from '../../../ui/unasked.ts';
import { appUnloadHandler } from '../../frame/navigation/navigation.ts';
import { tr } from '../../locale/translate.ts';
import type { InboxEntry } from './InboxEntry.ts';
import { InboxItem } from './InboxItem.ts';
import './InboxPanel.css';
import type { CalendarInbox } from './CalendarInbox.ts';

/** More cards than these scroll. */
const MAX_VISIBLE_ITEMS = 3;
/** So long an open comment may hold the cards still. Milliseconds. */
const POSTPONE_REFRESH_TIMEOUT = 60_000;

/** The popover of the Meetings button. Its cards only raise events. */
export class InboxPanel extends FloatingPanel {
  static override readonly alias: string = 'calendarinboxfloating';
  static override readonly cls: string = 'panel floatingPanel calendarInbox';

  readonly #list: CalendarInbox;
  readonly #view = this.add(new Container({ itemId: 'calInboxView', cls: 'inboxItems' }));
  readonly #emptyText = this.add(new Component({ cls: 'emptyText' }));
  readonly #items = new Map<InboxEntry, InboxItem>();
  readonly #postponed = this.timer(() => this.#comment?.close());
  #comment: FloatingPanel | undefined;
  #isRefreshOwed = false;

  constructor(list: CalendarInbox) {
    super({ autoFocus: false }, 'hide');
    this.#list = list;
    this.el.ariaLabel = tr('Meetings', 'calendar', {
      t_comment: 'button and heading: news of meetings that others have sent',
    });
    this.#view.el.role = 'list';
    this.#emptyText.el.textContent = tr('No meeting updates', 'calendar', {
      t_comment: 'the list of invitations and answers is empty',
    });
    tips(this);
    this.listen(list, 'datachanged', () => this.isOpen && this.#refresh());
    const onBeforeUnload = () => list.entries.every(({ replyComment }) => !replyComment);
    this.own(appUnloadHandler.addListener({ onBeforeUnload }));
  }

  override focus(): void {
    (this.#view.items[0] ?? this.el).focus();
  }

  override hide(): void {
    super.hide();
    this.#comment?.close();
    this.#keepItems([]);
  }

  protected override open(): void {
    this.#keepItems(this.#list.waiting);
    super.open();
    this.#fitHeight();
  }

  #refresh(): void {
    this.#isRefreshOwed = this.#comment !== undefined;
    if (this.#isRefreshOwed) {
      this.#postponed.start(POSTPONE_REFRESH_TIMEOUT);
      return;
    }
    const entries = this.#list.waiting;
    // it closes with its last entry; if it was opened empty, it stays and shows that
    if (entries.length === 0 && this.#items.size > 0) return void this.close();
    const focused = this.#view.items.findIndex(({ el }) => el.contains(document.activeElement));
    this.#keepItems(entries);
    this.#fitHeight();
    if (focused >= 0 && !this.el.contains(document.activeElement)) {
      this.#view.items.at(Math.min(focused, entries.length - 1))?.focus();
    }
  }

  #keepItems(entries: readonly InboxEntry[]): void {
    const listed = new Set(entries);
    for (const [entry, item] of this.#items) {
      if (listed.has(entry)) continue;
      this.#items.delete(entry);
      this.#view.remove(item);
    }
    const { isDelegated } = this.#list;
    for (const [index, entry] of entries.entries()) {
      const item = this.#items.get(entry) ?? this.#makeItem(entry);
      item.namesRecipient = isDelegated;
      if (this.#view.items[index] !== item) this.#view.add(item, index);
      item.update();
    }
    this.#view.setVisible(entries.length > 0);
    this.#emptyText.setVisible(entries.length === 0);
  }

  #makeItem(entry: InboxEntry): InboxItem {
    const item = new InboxItem(entry);
    this.#items.set(entry, item);
    if (this.isOpen) holdBack(item.el); // it may have come under the pointer
    item.on('showcomment', (marker, comment) => this.#toggleComment(marker, comment));
    return item;
  }

  #fitHeight(): void {
    const { items, el } = this.#view;
    const hidden = items.at(MAX_VISIBLE_ITEMS);
    el.style.maxHeight = hidden ? `${hidden.el.offsetTop - items[0].el.offsetTop + 1}px` : '';
  }

  #toggleComment(marker: HTMLElement, text: string): void {
    const comment = this.#comment ?? this.#makeComment(text);
    comment.showBy(marker, 'auto', undefined, marker);
  }

  #makeComment(text: string): FloatingPanel {
    const comment = this.own(
      new FloatingPanel({ cls: 'inboxItemComment', alignOrder: ['right', 'bottom', 'top', 'left'] }),
    );
    comment.add(new Component({ cls: 'commentText' })).el.textContent = text;
    comment.el.ariaLabel = text;
    comment.on('destroy', () => {
      this.#comment = undefined;
      this.#postponed.cancel();
      if (this.#isRefreshOwed && this.isOpen) this.#refresh();
    });
    return (this.#comment = comment);
  }
}

declare global {
  interface ComponentAliases {
    calendarinboxfloating: InboxPanel;
  }
}

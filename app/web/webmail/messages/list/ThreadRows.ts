/*
 * Draws the people of the store as rows with photo, mute mark and unread count, and lays the
 * filter's button between the two sections. The button and the text for an empty section live in a
 * bar of their own, which each draw places below the last recent row. A choice in the menu only
 * raises an event; the listener changes the store, and the next draw shows the new state.
 * Selection, opened conversation and scroll position are kept apart, so one may change without the
 * others.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { RowView, type RowViewEvents } from '../../../ui/lists/RowView.ts';
import { SelectionModel } from '../../../ui/lists/SelectionModel.ts';
import { child, html, type Markup, nothing, render } from '../../../ui/render.ts';
import { tr, trLater } from '../../locale/translate.ts';
import { colleagueMarkup, muteMark } from '../personMarkup.ts';
import type { ChainedStore, FilterState, Thread } from './ChainedStore.ts';

export interface ThreadRowsEvents extends RowViewEvents<Thread> {
  /** The user has chosen in the filter's menu. */
  filterchoice: [state: FilterState];
}

const PHOTO_SIZE = 38;

/**
 * The texts are functions, called when they are needed and not when the module loads.
 */
const FILTERS: Record<FilterState, { label(): string; emptyText(): string }> = {
  online: {
    label: trLater('Online', 'messaging', { t_comment: 'people who are online' }),
    emptyText: trLater('There is no one online', 'messages'),
  },
  all: { label: trLater('All contacts', 'messaging'), emptyText: trLater('No contacts', 'contacts') },
  offline: {
    label: trLater('Offline', 'messaging', { t_comment: 'people who are offline' }),
    emptyText: trLater('There is no one offline', 'messages'),
  },
};

/**
 * Both sections as one virtual list with one selection. The filter's button scrolls with the rows, over the empty title
 * of the second section. A list box may hold no button, so the rows alone have that role.
 */
export class ThreadRows extends RowView<Thread> {
  static override readonly cls: string = 'rowView threadRows fills';
  declare readonly events: ThreadRowsEvents;

  readonly #threads: ChainedStore;
  readonly #filterBar = document.createElement('div');
  /**
   * The menu offers two of the three states. When the stored state is 'offline', the button shows
   * that label and neither item is checked.
   */
  readonly #choices = (['online', 'all'] as const).map(
    (state) =>
      new MenuItem({
        itemId: state,
        text: FILTERS[state].label(),
        group: 'filter',
        checked: false,
        // Doesn't check the item itself; draw() sets the checks from the store's state.
        run: () => this.fire('filterchoice', state),
      }),
  );
  readonly #filterButton = this.own(
    new Button({
      itemId: 'statusFilterChooser',
      isFlat: true,
      showMenuArrow: true,
      menu: new Menu({ items: this.#choices }),
    }),
  );

  /**
   * Kept as an id because the thread objects are replaced when the roster is sorted again.
   */
  #openedId = '';
  /** The selected person, if the row is below the recent ones. */
  #selectedBelow: string | undefined;

  constructor(threads: ChainedStore) {
    super({
      itemId: 'scrollingArea',
      store: threads,
      isVirtual: true,
      label: tr('Contacts', 'common'),
      selection: new SelectionModel({ mode: 'SINGLE', wraps: true }),
      // The empty markup gives the second section a title without text, whose room the filter bar
      // covers. A search has no sections, so it gets undefined. The arrow reads the parameter
      // because #threads is set only after super() has returned.
      groupTitle: (name) =>
        name === 'recent'
          ? tr('Recent', 'messaging', { t_comment: 'people with whom the user has chatted lately' })
          : !threads.searchText
            ? html``
            : undefined,
    });
    this.#threads = threads;
    // ThreadSearch.attach() reads this id to tie its input to the list, so it must be set before a
    // search is attached.
    this.list.id = 'chatContacts';
    this.el.tabIndex = -1; // or Firefox, where Tab stops at whatever scrolls, would stop twice
    this.listen(this.el, 'focus', () => this.list.focus({ preventScroll: true }));
    this.#filterBar.className = 'statusFilterCt';
    this.el.append(this.#filterBar);
    // Both events are needed: the selection can change while the rows stay, and the selected row
    // can move while the selection stays.
    this.on('selectionchange', () => this.#followSelected());
    this.on('refresh', () => this.#followSelected());
  }

  /** Without the filter's button. */
  override get list(): HTMLElement {
    return this.painter.body;
  }

  get selected(): Thread | undefined {
    return this.selection.getSelection()[0];
  }

  /** Selects a person and scrolls there. A filter that hides the person is lifted, without being saved. */
  reveal(id: string): Thread | undefined {
    const threads = this.#threads;
    // Not listed can mean hidden by the filter, so the widest one is tried. Whoever is still
    // missing is unknown or the user, and the answer is undefined. A search text isn't lifted
    // here; callers end the search first.
    if (!threads.getById(id)) threads.setFilterState('all');
    const thread = threads.getById(id);
    if (!thread) return undefined;
    this.selection.select(thread);
    this.focusRow(thread);
    return thread;
  }

  markOpened(id: string): void {
    // The row opened before must lose its mark as well as the new one gain it. Either may be
    // hidden at the moment and is then skipped.
    const ids = [this.#openedId, id];
    // Set before the classes are renewed, as rowCls() compares with it.
    this.#openedId = id;
    for (const thread of ids.map((one) => this.#threads.getById(one))) if (thread) this.painter.updateClasses(thread);
  }

  protected override row({ person }: Thread): Markup {
    const count = person.get('unreadCount');
    const badge = html`<span class="unreadCount">${count}<span class="aloud"> ${tr('unread', 'messages', { t_comment: 'read aloud after the number of messages' })}</span></span>`;
    return html`${colleagueMarkup(person, PHOTO_SIZE)}${muteMark(person)}${count ? badge : nothing}`;
  }

  protected override rowCls({ person }: Thread): string {
    const isOpened = person.id === this.#openedId;
    // A count of 0 and false values fall out in the filter, so a plain row gets an empty string.
    return [person.get('unreadCount') && 'unread', person.get('muted') && 'muted', isOpened && 'openedConversation']
      .filter(Boolean)
      .join(' ');
  }

  protected override draw(): void {
    // The rows come first, because the bar's place is measured from them below.
    super.draw();
    const threads = this.#threads;
    const { filterState, recentCount, searchText } = threads;
    this.el.classList.toggle('searched', searchText !== '');
    this.#filterButton.setText(FILTERS[filterState].label());
    this.#filterButton.setVisible(!searchText);
    for (const choice of this.#choices) choice.setChecked(choice.itemId === filterState);
    // Concerns the second section alone: with 2 recent people and 2 rows in all, the text appears
    // below them. In a search the recent count is 0, so it appears only when nobody matches.
    const isEmpty = threads.getCount() === recentCount;
    // A search looks through everybody, so its text mustn't speak of the filter.
    const emptyText = html`<p class="noContacts" role="status">${FILTERS[searchText ? 'all' : filterState].emptyText()}</p>`;
    render(html`${child(this.#filterButton)}${isEmpty ? emptyText : nothing}`, this.#filterBar);
    // Before the roster is there, an empty list doesn't mean that there is nobody.
    this.#filterBar.hidden = !threads.isLoaded;
    // With 2 recent people the bar stands at the bottom edge of row 1. Without recent people, or
    // when that edge isn't known, it goes to the top.
    this.#filterBar.style.top = `${(recentCount > 0 && this.painter.edgesOf(recentCount - 1)?.bottom) || 0}px`;
  }

  /** A first message moves a person up among the recent ones; the selected one mustn't vanish that way. */
  #followSelected(): void {
    const { selected } = this;
    const isRecent = selected && this.#threads.getGroupString(selected) === 'recent';
    // Scrolls once per move: the person was below at the last look and is recent now. The next
    // line then forgets the id, so later refreshes leave the scroll position alone.
    if (isRecent && selected.id === this.#selectedBelow) this.focusRow(selected);
    this.#selectedBelow = isRecent ? undefined : selected?.id;
  }
}

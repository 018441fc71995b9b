import type { Query } from '../../../ui/fields/ListField.ts';
import { html } from '../../../ui/render.ts';
import { PageMenuPager } from '../../common/paging/PageMenuPager.ts';
import { locations, places } from '../../frame/application/Locations.ts';
import { Hints } from '../../frame/search/Hints.ts';
import type { HintRecord } from '../../frame/search/searchTypes.ts';
import { narrow } from '../../frame/shell/narrow/narrow.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import type { CalendarSearchStore, SearchHit } from './CalendarSearchStore.ts';
import './CalendarHints.css';

/** The agenda, which can show the result of a search in place of all events. */
export interface AgendaFilter {
  isShown(): boolean;
  getText(): string;
  /** An empty text ends the search. */
  setText(text: string): void;
}

const APPLY = 'apply';
const HIDE_DELAY = 200;

/** The hits of a search below the box. The calendar follows the chosen hit, while the focus stays in the box. */
export class CalendarHints extends Hints {
  static override readonly alias: string = 'calendarHints';
  static override readonly cls: string = 'searchHints calendarHints';

  override readonly queryDelay = 500;

  readonly #store: CalendarSearchStore;
  readonly #agenda: AgendaFilter;
  readonly #pager: PageMenuPager;

  constructor(store: CalendarSearchStore, agenda: AgendaFilter) {
    super();
    this.#store = store;
    this.#agenda = agenda;
    const pager = new PageMenuPager({ itemId: 'calendarSearchPagingToolbar', store, emptyMsg: '' });
    this.footer = this.#pager = this.own(pager);
    pager.on('change', (_, { total }) => pager.setVisible(total > 0));
    this.listen(store, 'load', (_, hits, isLoaded) => this.#showHits(hits, isLoaded));
    this.listen(this.el, 'focusout', () => this.comboBlur());
    this.listen(this.el, 'keydown', ({ key }) => key === 'Escape' && this.hide());
  }

  override searchFromHints(): boolean {
    return true;
  }

  override getLastSearchText(): string {
    return this.#agenda.getText();
  }

  override reset(): void {
    this.#agenda.setText('');
  }

  override hide(): void {
    super.hide();
    this.#store.resetQuickSearch();
  }

  override comboEnter(): boolean {
    if (!this.text) return true; // the box ends the search
    if (this.isVisible()) this.#followSelected();
    else this.comboKeyDown();
    return false;
  }

  override comboChanged(query: Query): void {
    super.comboChanged(query);
    if (!query.isAll && !query.text.trim()) this.reset();
  }

  /** The agenda itself shows the hits for the text. */
  override comboFocus(): void {
    if (this.#agenda.isShown() && this.text === this.#agenda.getText()) this.hideTask.cancel();
    else super.comboFocus();
  }

  /** The list stays while the user is in its pager. */
  override comboBlur(): void {
    this.hideTask.restart(HIDE_DELAY, () => this.isOwn(document.activeElement) || this.hide());
  }

  override comboTab(): boolean {
    const hasPages = this.isVisible() && this.#pager.getPageData().pageCount > 1;
    if (hasPages) this.#pager.displayItem.focus();
    return hasPages;
  }

  protected override fillStore(text: string): boolean {
    this.setRows([infoRow(tr('Searching', 'search'))]);
    return text !== '' && this.#store.search(text);
  }

  protected override changeSelected(step: 1 | -1): void {
    super.changeSelected(step);
    if (this.isVisible()) this.#followSelected();
  }

  /** In a narrow window the list covers the calendar, so it makes way for the hit that was tapped. */
  protected override onRecordAction(record: HintRecord): void {
    this.#follow(record);
    if (record.id !== APPLY && !(narrow.isOn && record.id)) return;
    this.hide();
    this.quicksearch?.field.input.blur();
  }

  #follow({ id }: HintRecord): void {
    if (id === APPLY) {
      this.#agenda.setText(this.#store.getLastSearchText() ?? '');
      this.hide(); // the focus stays in the box, where the user may still be typing
    } else if (id) locations.goToEvent(id, places.SELECT_EVENT_ACTION);
  }

  #followSelected(): void {
    if (this.selected) this.#follow(this.selected);
  }

  #showHits(hits: readonly SearchHit[], isLoaded: boolean): void {
    const isAgenda = this.#agenda.isShown();
    if (hits.length === 0) {
      this.setRows([infoRow(isLoaded ? tr('Not found', 'search') : tr('Server error', 'search'))]);
      // it may still show the hits for half the text
      if (isAgenda) this.#agenda.setText(this.#store.getLastSearchText() ?? '');
      return;
    }
    const now = getCurrentDate();
    const isUpcoming = ({ start }: SearchHit) => start !== undefined && start > now;
    const upcoming = isAgenda ? tr('Upcoming Events', 'search') : '';
    // upcoming hits may have no title, and below the past ones they would seem to be past too
    const rows = [
      ...hits.filter(isUpcoming).map((hit) => hitRow(hit, upcoming)),
      ...hits.filter((hit) => !isUpcoming(hit)).map((hit) => hitRow(hit, tr('Events in the past', 'search'))),
    ];
    const apply = { id: APPLY, category: '', cls: 'hintSummary', display: tr('Show results in Agenda', 'search') };
    this.setRows(isAgenda ? [apply, ...rows] : rows);
    this.selectFirst();
    this.#followSelected();
  }
}

function infoRow(text: string): HintRecord {
  return { category: '', cls: 'hintsInfo', display: text };
}

function hitRow({ id, summary, location, start, isAllDay }: SearchHit, category: string): HintRecord {
  const details = [formatDate(start, isAllDay ? 'date' : 'dateAndTime'), shownText(location)]
    .filter(Boolean)
    .join(', ');
  return {
    id,
    category,
    display: html`<div class="name">${shownText(summary)}</div><div class="details">${details}</div>`,
  };
}

declare global {
  interface ComponentAliases {
    calendarHints: CalendarHints;
  }
}

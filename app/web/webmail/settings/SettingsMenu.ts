/*
 * Draws the settings pages as a column of buttons and keeps track of which one is marked and which
 * groups are unfolded. An entry with `load` is a page, and a click on it only fires `select`: the
 * mark moves when the owner answers with `selectMenuItem`. An entry without `load` heads a group,
 * and a click folds or unfolds the entries whose `group` is its id. The methods change this state
 * and request an update; the next drawing then scrolls to the entry that was noted for it.
 */
import { Component, type ComponentEvents } from '../../ui/Component.ts';
import { environment } from '../../ui/environment.ts';
import { html, nothing } from '../../ui/render.ts';
import { tr } from '../locale/translate.ts';
import type { PageEntry } from './pages.ts';

export interface SettingsMenuEvents extends ComponentEvents {
  select: [menu: SettingsMenu, pageId: string];
}

/** The list of pages. It raises an event for a choice, and marks the page that was set. */
export class SettingsMenu extends Component {
  static override readonly alias: string = 'settingsmenu';
  static override readonly tag: string = 'nav';
  static override readonly cls: string = 'settingsPages';
  declare readonly events: SettingsMenuEvents;

  readonly entries: readonly PageEntry[];
  readonly #openGroups = new Set<string>();
  #selected: string | undefined;
  /** The entry that has to come into view with the next drawing. */
  #revealed: string | undefined;

  constructor(entries: readonly PageEntry[]) {
    super();
    // Each entry is copied because `showEntry` writes `hidden` into it, which must not reach the
    // caller's objects.
    this.entries = entries.map((entry) => ({ ...entry }));
    this.el.ariaLabel = tr('Settings', 'settings');
    this.el.addEventListener('keydown', (event) => this.#onKey(event));
  }

  getEntry(pageId: string | undefined): PageEntry | undefined {
    return this.entries.find(({ itemId }) => itemId === pageId);
  }

  /** Also unfolds the group of the page. */
  selectMenuItem(pageId: string): void {
    // An id that isn't in the list, or a page without a group, unfolds nothing.
    const group = this.getEntry(pageId)?.group;
    if (group) this.#openGroups.add(group);
    this.#selected = this.#revealed = pageId;
    this.requestUpdate();
  }

  /** For a page that only some users have. */
  showEntry(pageId: string, isShown: boolean): void {
    const entry = this.getEntry(pageId);
    if (entry) entry.hidden = !isShown;
    this.requestUpdate();
  }

  protected override draw(): void {
    super.draw();
    // The index fits the buttons because the template draws one for every entry in the same order,
    // hidden ones included. With nothing to reveal it is -1, which finds no button, so nothing
    // scrolls.
    const at = this.entries.findIndex(({ itemId }) => itemId === this.#revealed);
    this.#revealed = undefined;
    // the menu of a low window scrolls
    this.el.querySelectorAll('.settingsEntry')[at]?.scrollIntoView({ block: 'nearest' });
  }

  protected override template() {
    return this.entries.map((entry) => this.#entry(entry));
  }

  #entry({ group, hidden, iconCls, itemId, load, text }: PageEntry) {
    const isNewer = environment.look === 'newer';
    const isOpen = this.#openGroups.has(itemId);
    return html`<button
      type="button"
      class="settingsEntry ${isNewer && !iconCls ? 'secondLevel' : ''} ${itemId === this.#selected ? 'selected' : ''}"
      ?hidden=${hidden || (group !== undefined && !this.#openGroups.has(group))}
      aria-pressed=${load ? String(itemId === this.#selected) : nothing}
      aria-expanded=${load ? nothing : String(isOpen)}
      @click=${() => (load ? this.fire('select', this, itemId) : this.#toggleGroup(itemId))}
    >
      ${isNewer && iconCls ? html`<span class="icon ${iconCls}" aria-hidden="true"></span>` : nothing}
      <span>${text}</span>
      ${load ? nothing : html`<span class="icon arrowIcon ${isOpen ? 'collapse' : 'expand'}" aria-hidden="true"></span>`}
    </button>`;
  }

  #toggleGroup(id: string): void {
    // `delete` tells whether the group was open, and has closed it by then. When it opens instead,
    // its last entry is revealed, so that a group at the lower edge doesn't unfold out of sight.
    if (!this.#openGroups.delete(id)) {
      this.#openGroups.add(id);
      this.#revealed = this.entries.findLast(({ group }) => group === id)?.itemId;
    }
    this.requestUpdate();
  }

  #onKey(event: KeyboardEvent): void {
    const buttons = [...this.el.querySelectorAll<HTMLElement>('.settingsEntry:not([hidden])')];
    const at = event.target instanceof HTMLElement ? buttons.indexOf(event.target) : -1;
    const targets: Record<string, number | undefined> = { ArrowUp: at - 1, ArrowDown: at + 1, Home: 0, End: -1 };
    const target = targets[event.key];
    if (target === undefined) return;
    event.preventDefault();
    // The remainder makes the arrows wrap. With 5 buttons, down from the last gives 5 % 5 = 0, the
    // first; up from the first gives -1, which `at` counts from the end.
    buttons.at(target % buttons.length)?.focus();
  }
}

declare global {
  interface ComponentAliases {
    settingsmenu: SettingsMenu;
  }
}

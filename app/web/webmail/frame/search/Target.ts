/*
 * Shows one of two things at the start of the search box: a button with the magnifier, or a combo
 * of folders. Whether the combo is hidden decides which, and the template reads that state, so a
 * change of it needs an update of this component too. Both parts only report what the user did,
 * through events; nothing here runs a search.
 */
import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { child, html, nothing } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import { Combo } from './Combo.ts';
import type { SearchChoice, SearchTarget } from './searchTypes.ts';

export interface TargetEvents extends ComponentEvents {
  /** Another folder was picked. */
  runsearch: [];
  buttonclick: [];
}

/** The start of the search box: the magnifier or, during a search that has a choice of folders, their selector. */
export class Target extends Component {
  static override readonly alias: string = 'searchtarget';
  static override readonly cls: string = 'searchTarget';
  declare readonly events: TargetEvents;

  readonly #folder = this.own(
    new Combo<SearchTarget>({ itemId: 'searchFolder', cls: 'quicksearchfolder', hidden: true }),
  );
  #hasArrow = false;

  constructor() {
    super({ itemId: 'searchTarget' });
    this.#folder.on('selectionchange', () => this.fire('runsearch'));
  }

  showArrowIcon(hasArrow: boolean): void {
    this.#hasArrow = hasArrow;
    this.requestUpdate();
  }

  /** Shows the selector if there are targets, at `chosen` or at the first. */
  switchToFolder(targets: readonly SearchChoice<SearchTarget>[] = [], chosen?: SearchTarget): void {
    this.#folder.setChoices(targets, chosen);
    this.#folder.setVisible(targets.length > 0);
    this.requestUpdate();
  }

  /**
   * Without targets `switchToFolder` falls back to an empty list, which empties the combo and
   * hides it, and so the button returns.
   */
  switchToSearchButton(): void {
    this.#folder.collapse();
    this.switchToFolder();
  }

  /**
   * `false` is a real target, the open folder, so compare the result with `undefined` instead of
   * testing its truth.
   */
  getSearchTarget(): SearchTarget | undefined {
    return this.#folder.getSelected()?.value;
  }

  /**
   * Cancelling the mousedown leaves the focus where it was, such as in the search input; the click
   * still arrives.
   */
  protected override template() {
    return html`<button
        type="button"
        class="searchButton ${this.#hasArrow ? 'hasArrow' : ''}"
        tabindex="-1"
        aria-label=${tr('Search', 'mail')}
        ?hidden=${!this.#folder.hidden}
        @mousedown=${(event: Event) => event.preventDefault()}
        @click=${() => this.fire('buttonclick')}
      >
        <span class="icon search"></span>${this.#hasArrow ? html`<span class="icon menuArrow"></span>` : nothing}</button
      >${child(this.#folder)}`;
  }
}

declare global {
  interface ComponentAliases {
    searchtarget: Target;
  }
}

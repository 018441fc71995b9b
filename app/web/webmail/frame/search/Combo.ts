/*
 * Keeps a list of choices with one of them selected, and draws that one as the label of a button.
 * Opening builds a menu from the list as it is at that moment; picking an entry there stores it,
 * redraws the button and tells the listeners. The owner has to call `setChoices` first, or the
 * label and the menu stay empty.
 */
import { Component, type ComponentConfig, type ComponentEvents } from '../../../ui/Component.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { html } from '../../../ui/render.ts';
import type { SearchChoice } from './searchTypes.ts';

export interface ComboEvents extends ComponentEvents {
  /** The user has picked an entry. */
  selectionchange: [];
}

/** The small selector of bubbles and of the folder scope: shows the chosen entry, and the others on a click. */
export class Combo<V = string> extends Component {
  static override readonly alias: string = 'quicksearchcombo';
  static override readonly tag: string = 'button';
  static override readonly cls: string = 'searchSelector';
  declare readonly events: ComboEvents;

  #choices: readonly SearchChoice<V>[] = [];
  #selected: SearchChoice<V> | undefined;
  #menu: Menu | undefined;

  constructor(config: ComponentConfig = {}) {
    super(config);
    this.el.ariaHasPopup = 'menu';
    this.el.ariaExpanded = 'false';
    this.listen(this.el, 'click', () => (this.#menu?.isOpen ? this.collapse() : this.expand()));
    // A button turns Enter and Space into clicks by itself, but not this key. It is stopped here
    // so that it neither scrolls the page nor reaches handlers further out.
    this.listen(this.el, 'keydown', (event) => {
      if (event.key !== 'ArrowDown') return;
      event.preventDefault();
      event.stopPropagation();
      this.expand();
    });
  }

  /** Chooses the entry with exactly this value, else the first. */
  setChoices(choices: readonly SearchChoice<V>[], value?: V): void {
    this.#choices = choices;
    // With an empty list nothing is selected, and the text becomes empty.
    this.#select(choices.find((choice) => choice.value === value) ?? choices[0]);
  }

  getSelected(): SearchChoice<V> | undefined {
    return this.#selected;
  }

  get text(): string {
    return this.#selected?.display ?? this.#selected?.name ?? '';
  }

  expand(): void {
    // The menu isn't reused, because its entries and the check mark are fixed when it is made.
    this.#menu?.destroy();
    const items = this.#choices.map((choice) => ({
      text: choice.name,
      group: 'choice',
      checked: choice === this.#selected,
      run: () => {
        this.#select(choice);
        // Only a pick by the user is told; `setChoices` changes the selection silently.
        this.fire('selectionchange');
      },
    }));
    const menu = (this.#menu = this.own(new Menu({ cls: 'comboSelect', items })));
    // The menu can also close without `collapse`, so the attribute follows the menu's own event.
    menu.on('hide', () => (this.el.ariaExpanded = 'false'));
    menu.setActiveItem(menu.items.find((item): item is MenuItem => item instanceof MenuItem && item.checked));
    menu.toggleBy(this, true);
    this.el.ariaExpanded = 'true';
  }

  collapse(): void {
    this.#menu?.hide();
  }

  protected override template() {
    return html`<bdi class="text">${this.text}</bdi><span class="icon menuArrow" aria-hidden="true"></span>`;
  }

  /**
   * Takes an object from the current list, not a copy, since `expand` finds the checked entry by
   * identity.
   */
  #select(choice: SearchChoice<V> | undefined): void {
    this.#selected = choice;
    this.setTooltip(this.text);
    this.requestUpdate();
  }
}

declare global {
  interface ComponentAliases {
    quicksearchcombo: Combo<unknown>;
  }
}

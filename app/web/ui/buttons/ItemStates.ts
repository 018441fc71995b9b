import type { Component } from '../Component.ts';
import type { Off } from '../Source.ts';
import { Separator } from './Separator.ts';

/** The situation of a screen as named flags, such as `{ isSingleSelect: true, isFolderWriteable: false }`. */
export type Situation = Readonly<Record<string, unknown>>;

/** A missing member leaves that side of the item as it is. */
export interface ItemState {
  visible?: boolean;
  enabled?: boolean;
}

export interface StateEntry {
  /** Flags that must be equal; flags that the situation lacks are ignored. Missing: the entry always fits. */
  settings?: Situation;
  /** Missing: the `alternativeState` of the toolbar or menu. */
  state?: ItemState;
}

export interface ItemStateSettings {
  /** For items of which no entry fits. */
  defaultState?: ItemState;
  /** For entries that fit and have no state of their own. */
  alternativeState?: ItemState;
  /** Also the items in items, and in the menus of buttons. */
  deep?: boolean;
}

/** Shows and enables the items of a toolbar or menu by the table that each of them carries. */
export class ItemStates {
  current: Situation = {};
  previous: Situation = {};
  #isKnown = false;
  readonly #listeners: ((situation: Situation) => void)[] = [];
  readonly #itemsOf: () => readonly Component[];

  constructor(
    itemsOf: () => readonly Component[],
    readonly settings: ItemStateSettings,
  ) {
    this.#itemsOf = itemsOf;
  }

  /** A situation has been set. */
  get isKnown(): boolean {
    return this.#isKnown;
  }

  set(situation: Situation): void {
    this.previous = this.current;
    this.current = situation;
    this.#isKnown = true;
    this.apply(this.#itemsOf(), situation);
    for (const listener of [...this.#listeners]) listener(situation);
  }

  /** Brings items that came later into the known situation. */
  refresh(): void {
    if (this.#isKnown) this.apply(this.#itemsOf(), this.current);
  }

  onChange(listener: (situation: Situation) => void): Off {
    this.#listeners.push(listener);
    return () => {
      const place = this.#listeners.indexOf(listener);
      if (place >= 0) this.#listeners.splice(place, 1);
    };
  }

  /** A separator is seen only between two sections that each show an item with states. */
  apply(items: readonly Component[], situation: Situation): void {
    let hasSection = false;
    let between: Separator | undefined;
    for (const item of items) {
      const state = item.states && this.#stateFor(item.states, situation);
      if (item instanceof Separator) {
        item.hide();
        if (hasSection && !between && state?.visible !== false) between = item;
        continue;
      }
      if (state?.visible !== undefined) item.setVisible(state.visible);
      if (state?.enabled !== undefined) item.setDisabled(!state.enabled);
      if (state?.visible) {
        between?.show();
        between = undefined;
        hasSection = true;
      }
      if (this.settings.deep) this.apply(childrenOf(item), situation);
    }
  }

  #stateFor(entries: readonly StateEntry[], situation: Situation): ItemState | undefined {
    const entry = entries.find(({ settings = {} }) =>
      Object.entries(settings).every(([flag, value]) => !(flag in situation) || situation[flag] === value),
    );
    return entry ? (entry.state ?? this.settings.alternativeState) : this.settings.defaultState;
  }
}

/** The items of a container, or those of the menu that a button opens. */
function childrenOf(item: Component): readonly Component[] {
  const { items, menu } = item as { items?: readonly Component[]; menu?: { items?: readonly Component[] } };
  return items ?? menu?.items ?? [];
}

import type { Component } from '../Component.ts';
import { Container, type ContainerConfig, type ContainerEvents } from '../Container.ts';
import type { Off } from '../Source.ts';
import { type ItemStateSettings, ItemStates, type Situation } from './ItemStates.ts';
import './Toolbar.css';

export interface ToolbarEvents extends ContainerEvents {}

export interface ToolbarConfig extends ContainerConfig {
  itemStateSettings?: ItemStateSettings;
  /** The situation that the items begin with. */
  defaultSettings?: Situation;
}

/** A row of buttons. `setState` shows and enables them by the situation. */
export class Toolbar extends Container {
  static override readonly alias: string = 'webmailtoolbar';
  static override readonly cls: string = 'webmailToolbar';
  static override readonly layout = 'row' as const;
  declare readonly events: ToolbarEvents;

  readonly #states: ItemStates;

  constructor(config: ToolbarConfig = {}) {
    super(config);
    this.el.setAttribute('role', 'toolbar');
    this.#states = new ItemStates(() => this.items, {
      defaultState: { visible: true, enabled: true },
      ...config.itemStateSettings,
    });
    if (config.defaultSettings) this.setState(config.defaultSettings);
  }

  override add<T extends Component>(item: T, index?: number): T {
    super.add(item, index);
    if (#states in this) this.#states.refresh(); // not yet there while the first items are added
    return item;
  }

  get itemState(): Situation {
    return this.#states.current;
  }

  get previousItemState(): Situation {
    return this.#states.previous;
  }

  /** Tells the bar the situation: each item with `states` shows and is enabled as its table says. */
  setState(situation: Situation): void {
    this.#states.set(situation);
  }

  addStateListener(listener: (situation: Situation) => void): Off {
    return this.#states.onChange(listener);
  }

  /** The items by their item ids. */
  get buttons(): Readonly<Record<string, Component | undefined>> {
    return Object.fromEntries(this.items.flatMap((item) => (item.itemId ? [[item.itemId, item]] : [])));
  }
}

declare global {
  interface ComponentAliases {
    webmailtoolbar: Toolbar;
  }
}

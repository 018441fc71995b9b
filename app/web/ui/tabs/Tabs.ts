import { Component, type ComponentConfig, type ComponentEvents } from '../Component.ts';
import { Container } from '../Container.ts';
import { child, html, type Markup, nothing } from '../render.ts';
import type { Question } from '../Source.ts';
import './Tabs.css';

export interface Tab {
  title: Markup;
  iconCls?: string;
  /** Shown while its tab is chosen; it is drawn when it is first seen, and keeps its state meanwhile. */
  content: Component;
  disabled?: boolean;
}

export interface TabsEvents extends ComponentEvents {
  beforetabchange: Question<[tabs: Tabs, content: Component]>;
  tabchange: [tabs: Tabs, content: Component];
}

export interface TabsConfig extends ComponentConfig {
  tabs: readonly Tab[];
  /** Names the row of tabs for a screen reader. */
  label?: string;
}

let made = 0;

/** Several contents in one place, with a row of tabs to choose among them. Left, Right, Home and End choose too. */
export class Tabs extends Component {
  static override readonly alias: string = 'tabs';
  static override readonly cls: string = 'tabs';
  declare readonly events: TabsEvents;

  readonly #cards = this.own(new Container({ layout: 'cards', cls: 'tabContents' }));
  readonly #id = `tabs-${++made}`;
  readonly #label: string | undefined;
  readonly #tabs: Tab[];

  constructor(config: TabsConfig) {
    super(config);
    this.#label = config.label;
    this.#tabs = config.tabs.map((tab) => ({ ...tab }));
    for (const [n, { content }] of this.#tabs.entries()) {
      content.el.id ||= `${this.#id}-content-${n}`;
      content.el.setAttribute('aria-labelledby', `${this.#id}-${n}`);
      // a list keeps its own role
      if (!content.el.hasAttribute('role')) content.el.setAttribute('role', 'tabpanel');
      this.#cards.add(content);
    }
  }

  /** The content that is shown. */
  get active(): Component | undefined {
    return this.#cards.active;
  }

  /** Chooses a tab by its content, the content's item id, or its index, unless a listener refuses. */
  setActive(which: Component | string | number): void {
    const tab = this.#find(which);
    if (!tab || tab.disabled || tab.content === this.active) return;
    if (!this.ask('beforetabchange', this, tab.content)) return;
    this.#cards.setActive(tab.content);
    this.requestUpdate();
    this.fire('tabchange', this, tab.content);
  }

  override focus(): void {
    this.update();
    this.el.querySelector<HTMLElement>(':scope > .tabRow > [aria-selected="true"]')?.focus();
  }

  protected override template() {
    return html`<div class="tabRow" role="tablist" aria-label=${this.#label ?? nothing} @keydown=${this.#onKey}>
        ${this.#tabs.map(
          ({ content, disabled, iconCls, title }, n) =>
            html`<button type="button" class="tab" role="tab" id="${this.#id}-${n}" aria-controls=${content.el.id}
              aria-selected=${String(content === this.active)} aria-disabled=${disabled ? 'true' : nothing}
              tabindex=${content === this.active ? 0 : -1} @click=${() => this.setActive(n)}
            >${iconCls ? html`<span class="icon ${iconCls}" aria-hidden="true"></span>` : nothing}${title}</button>`,
        )}
      </div>
      ${child(this.#cards)}`;
  }

  #find(which: Component | string | number): Tab | undefined {
    return this.#tabs.find(({ content }, n) => which === n || which === content || which === content.itemId);
  }

  readonly #onKey = (event: KeyboardEvent): void => {
    const enabled = this.#tabs.filter((tab) => !tab.disabled);
    const at = enabled.findIndex((tab) => tab.content === this.active);
    const targets: Record<string, number | undefined> = { ArrowLeft: at - 1, ArrowRight: at + 1, Home: 0, End: -1 };
    const target = targets[event.key];
    const tab = target === undefined || event.altKey ? undefined : enabled.at(target % enabled.length);
    if (!tab) return;
    event.preventDefault();
    event.stopPropagation();
    this.setActive(tab.content);
    this.focus();
  };
}

declare global {
  interface ComponentAliases {
    tabs: Tabs;
  }
}

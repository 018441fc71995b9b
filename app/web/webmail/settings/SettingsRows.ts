import { Component, type ComponentConfig } from '../../ui/Component.ts';
import type { Floating } from '../../ui/floating/Floating.ts';
import { Menu } from '../../ui/floating/Menu.ts';
import { html, type Markup, nothing } from '../../ui/render.ts';
import { tr } from '../locale/translate.ts';
import './SettingsRows.css';

export interface SettingsRow {
  iconCls: string;
  /** The strong line. */
  title: Markup;
  facts: Markup;
  /** The accessible name of the row's button, different for each row. */
  name: string;
}

export interface RowCommand {
  itemId: string;
  text: string;
  iconCls: string;
  /** The row stays marked until the promise ends. `by` is the row's button. */
  run(by: HTMLElement): Promise<unknown>;
}

/** A short list on a settings page: an icon, a strong line, muted facts, and one button at the end of each row. */
export abstract class SettingsRows<T> extends Component {
  static override readonly cls: string = 'settingsRows';

  #entries: readonly T[] = [];
  /** A row is in here once for each menu or dialog that concerns it. */
  readonly #marked: T[] = [];

  constructor(config: ComponentConfig = {}) {
    super(config);
    this.el.tabIndex = -1;
  }

  get entries(): readonly T[] {
    return this.#entries;
  }

  setData(entries: readonly T[]): void {
    this.#entries = entries;
    this.requestUpdate();
  }

  protected abstract row(item: T): SettingsRow;

  /** The content while there are no rows. */
  protected abstract placeholder(): Markup;

  /** The entries of a row's menu. A single command is shown as an icon of its own in place of the menu. */
  protected abstract commands(item: T): RowCommand[];

  protected readonly hasMenu: boolean = true;

  protected override template(): Markup {
    if (this.#entries.length === 0) return html`<div class="noRows">${this.placeholder()}</div>`;
    return html`<ul>${this.#entries.map((item) => this.#row(item))}</ul>`;
  }

  protected override draw(): void {
    const hadFocus = this.el.contains(document.activeElement);
    super.draw();
    // the row with the focus has gone
    if (hadFocus && !this.el.contains(document.activeElement)) this.focus();
  }

  #row(item: T): Markup {
    const { facts, iconCls, name, title } = this.row(item);
    const button = this.hasMenu ? { text: tr('More', 'common'), iconCls: 'more' } : this.commands(item)[0];
    return html`<li class=${this.#marked.includes(item) ? 'menuOpened' : ''}>
      <span class="rowSymbol"><span class="icon ${iconCls}" aria-hidden="true"></span></span>
      <div class="rowText selectable"><div class="rowTitle">${title}</div><div class="rowFacts">${facts}</div></div>
      <button type="button" class="button flat iconOnly small" title=${button.text} aria-label=${button.text}
        aria-description=${name} aria-haspopup=${this.hasMenu ? 'menu' : nothing}
        @click=${({ currentTarget: by }: Event) => by instanceof HTMLElement && this.#press(item, by)}
      ><span class="icon ${button.iconCls}" aria-hidden="true"></span></button>
    </li>`;
  }

  #press(item: T, by: HTMLElement): void {
    const commands = this.commands(item);
    if (!this.hasMenu) {
      void this.#markDuring(item, commands[0].run(by));
      return;
    }
    const items = commands.map(({ run, ...entry }) => ({
      ...entry,
      // after the menu has closed, which gives the focus back to the row's button
      run: () => queueMicrotask(() => void this.#markDuring(item, run(by))),
    }));
    const menu = this.own(new Menu({ align: 'tr-br', closeAction: 'destroy', items }));
    void this.#markDuring(item, whenClosed(menu.showBy(by)));
  }

  async #markDuring(item: T, work: Promise<unknown>): Promise<void> {
    this.#marked.push(item);
    this.requestUpdate();
    try {
      await work;
    } finally {
      this.#marked.splice(this.#marked.indexOf(item), 1);
      this.requestUpdate();
    }
  }
}

export function whenClosed(floating: Floating | undefined): Promise<void> {
  return new Promise((closed) => (floating?.isOpen ? floating.own(() => closed()) : closed()));
}

import type { Component } from '../Component.ts';
import { Container, type ContainerConfig, type ContainerEvents } from '../Container.ts';
import { place } from '../place.ts';
import type { Markup } from '../render.ts';
import './Panel.css';
import { PanelHeader } from './PanelHeader.ts';
import { type ResizableEdge, resizableEdge } from './resizableEdge.ts';
import { ScrollKeeper } from './ScrollKeeper.ts';

export interface PanelEvents extends ContainerEvents {}

export interface PanelConfig extends ContainerConfig {
  /** Plain text, or a template; without title and tools there is no header. */
  title?: Markup;
  iconCls?: string;
  /** Components at the end of the header. */
  tools?: readonly Component[];
  /** Bars above and below the content, in their order from top to bottom. */
  top?: readonly Component[];
  bottom?: readonly Component[];
  /** A last row with these buttons at its end. */
  buttons?: readonly Component[];
  /** The content scrolls in here. */
  scrolls?: boolean;
  /** An edge that the user can drag. */
  resizable?: ResizableEdge;
}

/** Content with a header, bars and a row of buttons around it. Its items or its template are the content. */
export class Panel extends Container {
  static override readonly alias: string = 'panel';
  static override readonly cls: string = 'panel';
  static override readonly bodyCls: string = 'panelBody';
  static readonly scrolls: boolean = false;
  declare readonly events: PanelEvents;

  #header: PanelHeader | undefined;
  readonly #scrolling: ScrollKeeper | undefined;
  #footer: Container | undefined;

  constructor(config: PanelConfig = {}) {
    super(config);
    for (const tool of config.tools ?? []) this.header.tools.add(tool);
    if (config.title !== undefined) this.setTitle(config.title, config.iconCls);
    for (const bar of config.top ?? []) this.dock(bar, 'top');
    for (const bar of config.bottom ?? []) this.dock(bar, 'bottom');
    for (const button of config.buttons ?? []) this.footer.add(button);
    if (config.resizable) resizableEdge(this, config.resizable);
    if (config.scrolls ?? new.target.scrolls) {
      this.contentEl.classList.add('scrolls');
      this.#scrolling = this.own(new ScrollKeeper(this.contentEl));
    }
  }

  /** Comes with the first title or tool. */
  get header(): PanelHeader {
    if (!this.#header) {
      this.#header = this.own(new PanelHeader());
      place(this.el, this.#header.el, this.el.querySelector(':scope > .docked, :scope > .panelBody'));
      this.#header.wake();
    }
    return this.#header;
  }

  get title(): Markup {
    return this.#header?.title ?? '';
  }

  setTitle(title: Markup, iconCls?: string): void {
    this.header.setTitle(title, iconCls);
  }

  /** Adds a bar that stays while the content scrolls; bars keep the order in which they were added. */
  dock<T extends Component>(bar: T, side: 'top' | 'bottom'): T {
    this.own(bar);
    bar.el.classList.add('docked');
    place(this.el, bar.el, side === 'top' ? this.contentEl : (this.#footer?.el ?? null));
    bar.wake();
    return bar;
  }

  /** The last row, with buttons at its end. */
  get footer(): Container {
    if (!this.#footer) {
      const footer = this.own(new Container({ layout: 'row', cls: 'panelFooter' }));
      place(this.el, footer.el);
      this.#footer = footer;
    }
    return this.#footer;
  }

  /** Shows exactly one of the footer's buttons, by its item id; none when there is no such button. */
  showOnlyButton(itemId: string | undefined): void {
    for (const button of this.footer.items) button.setVisible(button.itemId === itemId);
  }

  /** Starts at the top again, where the content is another one. */
  clearSavedScroll(): void {
    this.#scrolling?.clear();
  }

  /** While true, redraws leave the vertical offset to the caller. */
  ignoreTopScroll(ignore: boolean): void {
    if (this.#scrolling) this.#scrolling.ignoresTop = ignore;
  }

  protected override draw(): void {
    if (this.#scrolling) this.#scrolling.over(() => super.draw());
    else super.draw();
  }
}

declare global {
  interface ComponentAliases {
    panel: Panel;
  }
}

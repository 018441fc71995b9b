import { Component } from '../Component.ts';
import { Container } from '../Container.ts';
import { child, html, type Markup, nothing } from '../render.ts';

let lastId = 0;

/** The title of a panel with its tools at the end; the title may hold living components too. */
export class PanelHeader extends Component {
  static override readonly alias: string = 'panelheader';
  static override readonly cls: string = 'panelHeader';

  /** The id by which the panel's element gets its accessible name. */
  readonly titleId = `panel-title-${++lastId}`;
  readonly tools = this.own(new Container({ layout: 'row', cls: 'panelTools' }));
  #title: Markup = '';
  #iconCls = '';

  get title(): Markup {
    return this.#title;
  }

  /** Plain text; markup must be a template. */
  setTitle(title: Markup, iconCls = this.#iconCls): void {
    this.#title = title;
    this.#iconCls = iconCls;
    this.requestUpdate();
  }

  protected override template() {
    return html`${this.#iconCls ? html`<span class="icon ${this.#iconCls}" aria-hidden="true"></span>` : nothing}
      <h2 class="panelTitle" id=${this.titleId}>${this.#title}</h2>
      ${child(this.tools)}`;
  }
}

declare global {
  interface ComponentAliases {
    panelheader: PanelHeader;
  }
}

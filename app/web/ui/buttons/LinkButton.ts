import { Component, type ComponentConfig, type ComponentEvents } from '../Component.ts';
import { html, type Markup, nothing } from '../render.ts';
import './LinkButton.css';

export interface LinkButtonEvents extends ComponentEvents {
  click: [button: LinkButton, event: Event | undefined];
}

export interface LinkButtonConfig extends ComponentConfig {
  text?: Markup;
  iconCls?: string;
  href?: string;
  target?: string;
  /** The browser follows the link; else only the event is raised. */
  opensLink?: boolean;
}

/** A button that looks like a link in a text. It isn't reached by Tab: what it does can be done elsewhere too. */
export class LinkButton extends Component {
  static override readonly alias: string = 'linkbutton';
  static override readonly tag: string = 'a';
  static override readonly cls: string = 'linkButton';
  declare readonly events: LinkButtonEvents;

  readonly #iconCls: string | undefined;
  readonly #text: Markup;

  constructor(config: LinkButtonConfig = {}) {
    super(config);
    this.#text = config.text ?? '';
    this.#iconCls = config.iconCls;
    this.el.tabIndex = -1;
    this.el.setAttribute('href', config.href ?? '#');
    if (config.target) this.el.setAttribute('target', config.target);
    if (!config.opensLink) this.el.setAttribute('role', 'button');
    this.el.addEventListener('click', (event) => {
      if (!config.opensLink || this.disabled) event.preventDefault(); // the address of the page stays as it is
      this.click(event);
    });
  }

  click(event?: Event): void {
    if (!this.disabled) this.fire('click', this, event);
  }

  protected override template() {
    const icon = this.#iconCls ? html`<span class="icon ${this.#iconCls}" aria-hidden="true"></span>` : nothing;
    return html`${icon}<span class="linkButton-inner">${this.#text}</span>`;
  }
}

declare global {
  interface ComponentAliases {
    linkbutton: LinkButton;
  }
}

/*
 * Shows the address of a clicked link with two actions, and keeps the link so that both act on the
 * latest one. `setLink` stores it and renders again; the handlers in the template then lead to
 * `#visit` or `#change`. Visiting goes through the host application, which receives the normal
 * behaviour as a function, while changing is left to whoever listens for `changeLink`.
 */
import { FloatingPanel, type FloatingPanelEvents } from '../../../../ui/floating/FloatingPanel.ts';
import { html } from '../../../../ui/render.ts';
import { locations } from '../../../frame/application/Locations.ts';
import { appInterface } from '../../../frame/start/AppInterface.ts';
import { tr } from '../../../locale/translate.ts';
import { disarmScript } from '../../html/addresses.ts';
import { encodeAddress, getAnchorHref } from './linkAddress.ts';
import './links.css';

export interface LinkTooltipEvents extends FloatingPanelEvents {
  changeLink: [link: HTMLAnchorElement];
}

const MAX_LINK_VISIBLE_LENGTH = 50;
const ELLIPSIS = '...';

/** Offers to visit or change a link that was clicked. The caret stays in the text. */
export class LinkTooltip extends FloatingPanel {
  static override readonly alias: string = 'linkTooltip';
  static override readonly cls: string = 'panel floatingPanel linkTooltip';
  static override readonly autoFocus: boolean = false;
  declare readonly events: LinkTooltipEvents;

  #link: HTMLAnchorElement | undefined;

  constructor() {
    super({ keepsFocusOutside: true, alignOrder: ['bottom', 'top'] }, 'hide');
    // Pressing the mouse would by default move the focus and could drop the selection in the text;
    // the click still arrives.
    this.listen(this.el, 'mousedown', (event) => event.preventDefault());
  }

  setLink(link: HTMLAnchorElement): void {
    this.#link = link;
    this.update();
  }

  protected override template() {
    const href = this.#link ? getAnchorHref(this.#link) : '';
    const isLong = href.length > MAX_LINK_VISIBLE_LENGTH;
    // An address of 60 characters is cut to 47 plus the dots, which makes 50. Encoding comes after
    // the cut and can lengthen the result; it also copes with half a surrogate pair left by the
    // cut.
    const shown = encodeAddress(isLong ? href.slice(0, MAX_LINK_VISIBLE_LENGTH - ELLIPSIS.length) + ELLIPSIS : href);
    return html`${tr('Visit URL: ', 'mail')}<a class="address" href=${disarmScript(href)} title=${href}
        @click=${this.#visit}>${shown}</a> - <a class="change" href="#" @click=${this.#change}>${tr('Change', 'mail', { t_comment: 'a verb: edit the link' })}</a>`;
  }

  readonly #visit = (event: MouseEvent): void => {
    // Has to be read before the `preventDefault` below, which sets the same flag.
    const isOpened = event.defaultPrevented; // by a host that takes all links first
    event.preventDefault();
    event.stopPropagation();
    const defaultFn = (_event: MouseEvent, link: EventTarget | null) => {
      if (link instanceof HTMLAnchorElement && !isOpened) openLink(link);
      this.hide();
    };
    // `currentTarget` is null once the event has been dispatched, so its value is passed along
    // now. Hiding is part of `defaultFn`, so the tooltip closes only when that runs.
    appInterface.openLinkFromTooltip({ defaultFn, scope: this, args: [event, event.currentTarget] });
  };

  readonly #change = (event: MouseEvent): void => {
    event.preventDefault();
    event.stopPropagation();
    this.hide();
    if (this.#link) this.fire('changeLink', this.#link);
  };
}

/** An address that isn't absolute opens nothing: it would be a place in the client. */
export function openLink(link: Element): void {
  // A place such as `#top` can't be parsed without a base, so nothing happens for it.
  const href = getAnchorHref(link);
  if (URL.canParse(href)) locations.openInNewWindow(href);
}

declare global {
  interface ComponentAliases {
    linkTooltip: LinkTooltip;
  }
}

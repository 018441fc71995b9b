/*
 * Draws a search field with nothing behind it. The methods that `QuickSearchBox` asks for have
 * empty bodies, so a caller can use it like the real one, but no call changes what is shown.
 */
import { Component } from '../../ui/Component.ts';
import { html } from '../../ui/render.ts';
import type { QuickSearchBox } from '../../webmail/frame/application/ModuleDefinition.ts';

/** Takes the place of the quick search. */
export class DemoSearch extends Component implements QuickSearchBox {
  static override readonly cls: string = 'demoSearch';

  setStore(): void {}
  setHints(): void {}
  setSearchTarget(): void {}
  showArrowIcon(): void {}
  enable(): void {}
  clear(): void {}
  reset(): void {}
  returnBackLastSearchText(): void {}

  protected override template() {
    return html`<span class="icon search"></span><input aria-label="Search" placeholder="Search in Inbox" />`;
  }
}

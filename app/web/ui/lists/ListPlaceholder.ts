import { environment } from '../environment.ts';
import { html, type Markup, render } from '../render.ts';

/** What a list shows in place of its rows: that it is empty, or that it failed to load and can try again. */
export class ListPlaceholder {
  readonly el = document.createElement('div');

  /** The role attributes of the list, put aside while it holds a text and no rows. */
  #listRole: [name: string, value: string | null][] = [];
  readonly #list: HTMLElement;

  constructor(list: HTMLElement) {
    this.#list = list;
    this.el.className = 'emptyText';
    this.el.hidden = true;
    // Enter and Space press the button; the list would take them for its rows
    this.el.addEventListener('keydown', (event) => {
      if (event.key === 'Enter' || event.key === ' ') event.stopPropagation();
    });
  }

  showText(text: Markup): void {
    this.#show(text, false);
  }

  showError(text: Markup, retry?: () => void): void {
    const button =
      retry && html`<button type="button" class="button small" @click=${retry}>${environment.texts.tryAgain}</button>`;
    this.#show(html`<span class="icon error" aria-hidden="true"></span><p>${text}</p>${button}`, true);
  }

  hide(): void {
    if (this.el.hidden) return;
    if (this.el.contains(document.activeElement)) this.#list.focus({ preventScroll: true });
    this.el.hidden = true;
    for (const [name, value] of this.#listRole) if (value !== null) this.#list.setAttribute(name, value);
  }

  #show(content: Markup, isError: boolean): void {
    render(content, this.el);
    this.el.classList.toggle('loadError', isError);
    if (!this.el.hidden) return;
    this.el.hidden = false;
    // screen readers skip whatever isn't a row in a list box or a tree
    this.#listRole = ['role', 'aria-multiselectable'].map((name) => [name, this.#list.getAttribute(name)]);
    this.#list.setAttribute('role', 'group');
    this.#list.removeAttribute('aria-multiselectable');
  }
}

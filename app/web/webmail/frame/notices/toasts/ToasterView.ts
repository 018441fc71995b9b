import { Component, type ComponentEvents } from '../../../../ui/Component.ts';
import { environment } from '../../../../ui/environment.ts';
import { media } from '../../../../ui/media.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import { holdBack } from '../../../../ui/unasked.ts';
import type { Toast } from './Toast.ts';
import './ToasterView.css';

export interface ToasterEvents extends ComponentEvents {
  dismiss: [view: ToasterView, toast: Toast];
  actionclick: [view: ToasterView, toast: Toast];
}

/** The length of `changeToast` in the style sheet. */
const FOLDING = 300;

/** Shows one toast, or none and takes no room. Another toast unfolds when the one before has folded away. */
export class ToasterView extends Component {
  static override readonly alias: string = 'toaster';
  static override readonly cls: string = 'toaster';
  declare readonly events: ToasterEvents;

  #shown: Toast | undefined;
  #wanted: Toast | undefined;
  /** Reads the toast aloud, also while a dialog takes the strip out of reach. */
  readonly #voice = document.createElement('div');
  /** Where the user was before the buttons of the strip. */
  #focusedBefore: EventTarget | null = null;
  // not the end of the animation: a page in the background has none
  readonly #folding = this.timer(() => this.#change());

  constructor() {
    super({ itemId: 'toaster' });
    this.#voice.className = 'aloud';
    this.#voice.dataset.notices = '';
    this.#voice.setAttribute('aria-live', 'polite');
    document.body.append(this.#voice);
    this.own(() => this.#voice.remove());
    this.listen(this.el, 'focusin', ({ relatedTarget }) => {
      if (!(relatedTarget instanceof Node && this.el.contains(relatedTarget))) this.#focusedBefore = relatedTarget;
    });
  }

  getModel(): Toast | undefined {
    return this.#shown;
  }

  setModel(toast: Toast | undefined): void {
    this.#wanted = toast;
    this.el.classList.toggle('open', toast !== undefined);
    if (this.#folding.isPending) return;
    if (toast?.id === this.#shown?.id) return;
    if (this.#shown && !media('(prefers-reduced-motion: reduce)').matches) {
      this.el.classList.add('folding');
      this.#folding.restart(FOLDING);
    } else this.#change();
  }

  #change(): void {
    this.#shown = this.#wanted;
    this.el.classList.remove('folding');
    // an error can't wait until the reader has finished
    this.#voice.setAttribute('aria-live', this.#shown?.type === 'error' ? 'assertive' : 'polite');
    const hadFocus = this.#hasFocus;
    this.update();
    holdBack(this.el);
    if (hadFocus && !this.#hasFocus && this.#focusedBefore instanceof HTMLElement) this.#focusedBefore.focus();
  }

  get #hasFocus(): boolean {
    return this.el.contains(document.activeElement);
  }

  protected override draw(): void {
    super.draw();
    const text = this.el.querySelector('.toastMsg')?.textContent ?? '';
    if (this.#voice.textContent !== text) this.#voice.textContent = text;
  }

  protected override template(): Markup {
    const toast = this.#shown;
    if (!toast) return nothing;
    const { buttonText, hasDismissBtn, icon, msg, type } = toast;
    const iconCls = icon === true ? `defaultIcon ${type}` : icon;
    return html`<div class="toast ${type} ${icon ? 'hasIcon' : ''}">
      ${iconCls ? html`<span class="icon ${iconCls}" aria-hidden="true"></span>` : nothing}
      <span class="toastMsg selectable">${msg}</span>
      ${
        buttonText
          ? html`<button type="button" class="toastAction" @click=${() => this.#raise('actionclick')}>
              ${buttonText}
            </button>`
          : nothing
      }
      ${
        hasDismissBtn
          ? html`<button
              type="button"
              class="toastDismiss"
              aria-label=${environment.texts.close}
              title=${environment.texts.close}
              @click=${() => this.#raise('dismiss')}
            >
              <span class="icon closeIcon"></span>
            </button>`
          : nothing
      }
    </div>`;
  }

  #raise(event: 'dismiss' | 'actionclick'): void {
    // a toast that is just closing raises no more events
    if (this.#shown && !this.#folding.isPending) this.fire(event, this, this.#shown);
  }
}

declare global {
  interface ComponentAliases {
    toaster: ToasterView;
  }
}

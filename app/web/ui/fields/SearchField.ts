import { environment } from '../environment.ts';
import { child, html, type Markup } from '../render.ts';
import type { BaseFieldEvents } from './BaseField.ts';
import './SearchField.css';
import { TextField, type TextFieldConfig } from './TextField.ts';

export interface SearchFieldEvents extends BaseFieldEvents<string> {
  /** The user has emptied the field by its cross. */
  clear: [field: SearchField];
}

/** A text to look for, between a magnifier and a cross that empties it. Its empty text also names it. */
export class SearchField extends TextField {
  static override readonly alias: string = 'searchfield';
  static override readonly cls: string = 'field textField searchFieldWithRemove';
  declare readonly events: SearchFieldEvents;

  constructor(config: TextFieldConfig = {}) {
    super(config);
    Object.assign(this.input, { role: 'searchbox', ariaLabel: config.emptyText ?? null, spellcheck: false });
    this.on('change', () => this.requestUpdate());
  }

  protected override body(): Markup {
    // the cross is no tab stop: the keyboard has its own ways to empty a field
    return html`<span class="icon search" aria-hidden="true"></span>${child(this.input)}<button
        type="button"
        class="remove"
        tabindex="-1"
        aria-label=${environment.texts.clear}
        ?hidden=${this.getValue() === ''}
        @click=${() => this.#clear()}
      ><span class="icon close"></span></button>`;
  }

  #clear(): void {
    this.setValue('');
    this.focus();
    this.fire('clear', this);
  }
}

declare global {
  interface ComponentAliases {
    searchfield: SearchField;
  }
}

/*
 * Builds a text field with a search icon and a clear button around one input, and presents it to
 * screen readers as a combobox that stays expanded.
 */
import { TextField } from '../../../../ui/fields/TextField.ts';
import { child, html, type Markup } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';

/** The search field of the address book. It keeps the focus while the list below it is used. */
export class SearchAddressBook extends TextField {
  static override readonly alias: string = 'searchAddressBook';
  static override readonly cls: string = 'field searchAddressBook';

  constructor() {
    super({ itemId: 'searchField', emptyText: tr('Search', 'search', { t_comment: 'a verb' }), isFormField: false });
    this.input.ariaLabel = this.emptyText;
    this.input.role = 'combobox';
    this.input.ariaExpanded = 'true';
    this.input.spellcheck = false;
    // Pressing the mouse on the icon or the clear button would take the focus off the input by
    // default, so that is stopped and the input focused. A press on the input itself passes
    // through, or it could no longer place the caret.
    this.listen(this.el, 'mousedown', (event) => {
      if (event.target === this.input) return;
      event.preventDefault();
      this.focus();
    });
  }

  protected override body(): Markup {
    return html`<span class="icon search"></span>${child(this.input)}<span
        class="removeBtn"
        title=${tr('Clear', 'search', { t_comment: 'a verb: empty the search field' })}
        @click=${() => this.setValue('')}
        ><span class="icon close"></span
      ></span>`;
  }
}

declare global {
  interface ComponentAliases {
    searchAddressBook: SearchAddressBook;
  }
}

/*
 * Extends the shared formatting bar by a filler and two labels, one for signed and one for
 * encrypted mail. Both start hidden, and `setLabelVisibility` switches one at a time without
 * touching the other, so none, one or both may show.
 */
import { Filler } from '../../../ui/buttons/Separator.ts';
import { Component } from '../../../ui/Component.ts';
import { html, type Markup } from '../../../ui/render.ts';
import { EditorToolbar } from '../../common/richtext/EditorToolbar.ts';
import { tr } from '../../locale/translate.ts';

/** The formatting bar of the composer. At its end it shows how the mail will be protected. */
export class EmailHtmlToolbar extends EditorToolbar {
  static override readonly alias: string = 'mailhtmleditortoolbar';

  readonly #signed = new ProtectionLabel(
    'signedLabel',
    'signed',
    tr('Signed', 'mail', { t_comment: 'the mail bears a digital signature' }),
  );
  readonly #encrypted = new ProtectionLabel('encryptLabel', 'encMailIcon', tr('Encrypted', 'mail'));

  constructor() {
    super({ itemId: 'editorToolbar' });
    for (const item of [new Filler(), this.#signed, this.#encrypted]) this.add(item);
  }

  setLabelVisibility(isEncrypt: boolean, isVisible: boolean): void {
    (isEncrypt ? this.#encrypted : this.#signed).setVisible(isVisible);
  }
}

class ProtectionLabel extends Component {
  static override readonly cls: string = 'protectionLabel';

  readonly #markup: Markup;

  constructor(itemId: string, iconCls: string, text: string) {
    super({ itemId, hidden: true });
    // Set only once `super` has returned, so `template` must not run before that: reading the
    // private field would throw. The icon is hidden from screen readers, as the text beside it
    // says the same.
    this.#markup = html`<span class="icon ${iconCls}" aria-hidden="true"></span>${text}`;
  }

  protected override template(): Markup {
    return this.#markup;
  }
}

declare global {
  interface ComponentAliases {
    mailhtmleditortoolbar: EmailHtmlToolbar;
  }
}

/*
 * Lets the user enter, change or clear the address of a link and reports the outcome as an event,
 * leaving the text itself to the listener. One panel serves many showings: `setParams` stores the
 * selection and fills the field, and must come before the panel is shown. Typing and the cross
 * then change the field and two flags, from which `#showState` derives the hint and the cross.
 * `#confirm` turns all of that into `insertLink`, `removeLink` or nothing.
 */
import { Button } from '../../../../ui/buttons/Button.ts';
import { TextField } from '../../../../ui/fields/TextField.ts';
import { FloatingPanel, type FloatingPanelEvents } from '../../../../ui/floating/FloatingPanel.ts';
import { child, html, type Markup } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';
import type { LinkChange, LinkSelection } from './ContainsLinks.ts';
import { completeAddress, encodeAddress } from './linkAddress.ts';
import './links.css';

export interface LinkEditorEvents extends FloatingPanelEvents {
  insertLink: [change: LinkChange];
  removeLink: [selection: LinkSelection];
}

/** A text field with a cross at its end. */
class LocationField extends TextField {
  readonly cross = this.own(new Button({ cls: 'removeBtn', iconCls: 'close', isFlat: true }));

  protected override body(): Markup {
    return html`${super.body()}${child(this.cross)}`;
  }
}

/** The popover with the address of a link. It only raises events. */
export class LinkEditor extends FloatingPanel {
  static override readonly alias: string = 'linkeditor';
  static override readonly cls: string = 'panel floatingPanel linkEditor';
  static override readonly autoFocus: boolean = false;
  declare readonly events: LinkEditorEvents;

  readonly location = this.add(new LocationField({ itemId: 'linkHref', cls: 'linkHref', flex: 1, trimValue: true }));
  readonly ok = this.add(
    new Button({
      itemId: 'btnLinkOk',
      cls: 'btnLinkOk',
      text: tr('OK', 'common'),
      minWidth: 65,
      isDefault: true,
      run: () => this.#confirm(),
    }),
  );

  #selection: LinkSelection | undefined;
  #isMultiple = false;
  /**
   * Tells a field cleared with the cross from one emptied by hand: confirming an empty field
   * removes links only after the cross was used.
   */
  #removes = false;

  constructor() {
    super({ layout: 'row', width: 350, handleKeys: ['Enter'], alignOrder: ['bottom', 'top'] }, 'hide');
    const { location } = this;
    this.defaultFocus = location;
    this.el.setAttribute('aria-label', tr('Insert a link or edit the selected link', 'mail'));
    location.input.setAttribute('aria-label', tr('Enter link location', 'mail'));
    location.input.spellcheck = false;
    location.on('change', () => this.#showState());
    location.cross.on('click', () => {
      this.#removes = true;
      // With this flag off and the field empty, `#showState` hides the cross and no longer shows
      // the hint for several links.
      this.#isMultiple = false;
      location.setValue('');
      location.focus();
      this.#showState();
    });
  }

  /** Prepares the next showing. */
  setParams(selection: LinkSelection): void {
    this.#selection = selection;
    this.#isMultiple = selection.multiEdit ?? false;
    // A cross pressed in an earlier showing that was then cancelled must not count in this one.
    this.#removes = false;
    // an address may run over several lines
    this.location.setValue(selection.text.replace(/[\r\n]/g, ''));
    // Two showings can both start with an empty text and differ only in `#isMultiple`, so the
    // state can't be left to a change of the text.
    this.#showState();
  }

  override focus(): void {
    super.focus();
    // Typing then replaces the present address instead of adding to it.
    this.location.selectText();
  }

  #showState(): void {
    const { location } = this;
    location.setEmptyText(this.#isMultiple ? tr('Multiple links', 'mail') : tr('Enter link location', 'mail'));
    location.cross.setTooltip(tr('Remove [link|links]', 'mail', { t_pluralityBy: this.#isMultiple ? 2 : 1 }));
    // Several links come with an empty text, so the text alone would hide the cross although there
    // is something to remove.
    location.cross.setVisible(this.#isMultiple || location.getValue() !== '');
  }

  #confirm(): void {
    const selection = this.#selection;
    const typed = this.location.getValue().trim();
    this.close();
    if (!selection) return;
    // Typed text wins over an earlier use of the cross. For `new/a b` the `href` gets the prefix
    // and keeps its space, while `text`, which a link at a caret will read, becomes `new/a%20b`
    // without a prefix.
    if (typed) this.fire('insertLink', { ...selection, href: completeAddress(typed), text: encodeAddress(typed) });
    else if (this.#removes) this.fire('removeLink', selection);
  }
}

declare global {
  interface ComponentAliases {
    linkeditor: LinkEditor;
  }
}

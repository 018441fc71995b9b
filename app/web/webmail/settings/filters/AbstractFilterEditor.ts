import { Button } from '../../../ui/buttons/Button.ts';
import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { environment } from '../../../ui/environment.ts';
import type { TextField } from '../../../ui/fields/TextField.ts';
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import type { EditorMode, EditorValues, RuleEditor, RuleRow } from './editorTypes.ts';
import { limitedField } from './fields.ts';
import './FilterEditor.css';

export interface FilterEditorEvents extends ComponentEvents {
  saveEdit: [];
  cancelEdit: [];
  /** The user has left the name field while only that was open. */
  saveDescription: [];
  /** "Edit" and "Edit Source". */
  filterEdit: [];
  viewSource: [];
  editBack: [];
}

type ButtonEvent = Exclude<keyof FilterEditorEvents, keyof ComponentEvents>;

const LONGEST_NAME = 256;

/** What both editors of a rule share: the name field for the row's header, the modes, Save and Cancel. They only ask. */
export abstract class AbstractFilterEditor extends Component implements RuleEditor {
  static override readonly cls: string = 'ruleEditor';
  declare readonly events: FilterEditorEvents;

  abstract readonly isSieveEditor: boolean;
  /** In the row's header while the name can be changed. */
  readonly nameField: TextField;

  protected readonly row: RuleRow;
  protected mode: EditorMode = 'name';
  protected readonly saveButton = this.button(tr('Save', 'common'), 'saveEdit');
  /** Leads from viewing to editing, and has the focus until then. */
  protected abstract readonly editButton: Button;
  readonly #cancelButton = this.button(tr('Cancel', 'common'), 'cancelEdit');

  constructor(row: RuleRow) {
    super({ hidden: true });
    this.row = row;
    this.saveButton.setDefault();
    const hint = tr('description', 'Filters', { t_comment: 'placeholder: the name of the rule' });
    this.nameField = this.own(limitedField(hint, row.rule.description ?? '', LONGEST_NAME, { emptyText: hint }));
    this.nameField.on('blur', () => {
      // a message box takes the focus too: that of a refused save must not cause the next one
      if (this.mode === 'name' && !this.nameField.el.closest('[inert]')) this.fire('saveDescription');
    });
  }

  /** The part of the row's header after the name. */
  get headerPart(): Markup {
    return nothing;
  }

  setMode(mode: EditorMode): void {
    this.mode = mode;
    if (mode === 'view') this.nameField.reset();
    this.el.classList.toggle('readOnly', mode !== 'edit');
    this.nameField.setVisible(mode !== 'view');
    this.editButton.setVisible(mode !== 'edit');
    for (const button of [this.saveButton, this.#cancelButton]) button.setVisible(mode === 'edit');
    this.requestUpdate();
    this.setVisible(mode !== 'name');
  }

  getValues(): EditorValues {
    return { description: this.nameField.getValue() };
  }

  abstract validate(): boolean;

  override focus(): void {
    if (this.mode === 'view') this.editButton.focus();
    else this.nameField.focus();
    if (this.mode === 'name' || this.mode === 'renaming') this.nameField.selectText();
  }

  protected button(text: string, event: ButtonEvent): Button {
    return this.own(new Button({ itemId: event, text, run: () => this.fire(event) }));
  }

  /**
   * The last line, which ends with Save and Cancel. Modes only hide its buttons: when one is moved away from under the
   * pointer, Chromium leaves the row hovered for good.
   */
  protected bar(start: Button, end: Button): Markup {
    const pair = [this.saveButton, this.#cancelButton];
    const ending = environment.look === 'older' ? pair : pair.reverse();
    return html`<div class="ruleEditorBar">
      <div>${child(start)}</div>
      <div>${child(end)}${ending.map((button) => child(button))}</div>
    </div>`;
  }
}

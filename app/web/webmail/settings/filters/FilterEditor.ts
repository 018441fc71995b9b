/*
 * Builds the form for one filter rule from condition rows and action rows, and reads it back as
 * the values to save. The constructor fills the rows from the rule; from then on the two
 * containers are the only record of which rows exist. Adding or removing a row or changing its
 * type ends in #arrange, which adjusts what the rows offer in view of each other. environment.look
 * selects between two layouts of the same form.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { ComboBox } from '../../../ui/fields/ComboBox.ts';
import { RadioButtonGroup } from '../../../ui/fields/RadioButtonGroup.ts';
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import type * as api from '../../api/api.ts';
import { msg } from '../../frame/application/Msg.ts';
import { FormMsg } from '../../frame/notices/FormMsg.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractFilterEditor } from './AbstractFilterEditor.ts';
import type { AbstractFilterRow } from './AbstractFilterRow.ts';
import { type ActionType, actionsByRow, allowedTypes, hasAddress } from './actions.ts';
import type { EditorMode, EditorValues, RuleRow } from './editorTypes.ts';
import { FilterActionRow } from './FilterActionRow.ts';
import { FilterConditionRow } from './FilterConditionRow.ts';
import { named } from './fields.ts';

type EvaluationMode = NonNullable<api.FilterRule['evaluationMode']>;

/**
 * A function, so that the translation is looked up at each use and not while the module loads.
 */
const evaluationText = () =>
  tr('of the following conditions must be met', 'Filters', { t_comment: 'follows the choice between "Any" and "All"' });

/** Shows and edits a rule as rows of conditions and actions. It is filled once, when it is made. */
export class FilterEditor extends AbstractFilterEditor {
  static override readonly alias: string = 'filterEditor';

  readonly isSieveEditor = false;
  protected readonly editButton = this.button(tr('Edit', 'Filters'), 'filterEdit');

  readonly #sourceButton = this.button(
    tr('View Source', 'Filters', { t_comment: 'a verb: show the rule as a script' }),
    'viewSource',
  );
  /**
   * evaluationField decides by the look which of the two it is, so the code here may use only what
   * both have in common.
   */
  readonly #evaluation: ComboBox<EvaluationMode> | RadioButtonGroup<EvaluationMode>;
  readonly #conditionArea = this.own(new Container({ cls: 'filterRows' }));
  readonly #actionArea = this.own(new Container({ cls: 'filterRows' }));
  readonly #stop: Checkbox;
  readonly #addCondition = this.#addButton(tr('Condition', 'Filters'), undefined, () => this.#appendCondition());
  /**
   * In the newer look this labelled button is offered as long as a type is free. In the older one
   * it only helps when no action row is left, because the rows bring their own add buttons.
   */
  readonly #addAction =
    environment.look === 'newer'
      ? this.#addButton(tr('Action', 'Filters'), tr('Add Action', 'Filters'), () => this.#appendFreeAction())
      : this.#addButton(undefined, tr('Add row', 'Filters'), () => this.#appendFreeAction());

  constructor(row: RuleRow) {
    super(row);
    // Parts that the rule lacks are read as empty lists and as "any of".
    const { actions = [], conditions = [], evaluationMode = 'EmAnyOf' } = row.rule;
    this.#evaluation = this.own(evaluationField(evaluationMode));
    // A stored 'FaStop' appears as this check box, and getValues turns the tick back into an
    // action at the end of the list.
    const stops = actions.some(({ type }) => type === 'FaStop');
    this.#stop = this.own(
      new Checkbox({
        cls: 'skipOthers',
        boxLabel: tr('Skip other rules', 'Filters', { t_comment: "check box: the rules after this one don't run" }),
        value: stops,
      }),
    );
    // A rule without conditions still gets one row: [undefined] lets the loop run once, with
    // nothing stored.
    for (const condition of conditions.length > 0 ? conditions : [undefined]) this.#addConditionRow(condition);
    for (const stored of actionsByRow(actions)) this.#addActionRow(stored);
    if (row.state === 'new') this.#addActionRow('FaFileInto');
    // Once is enough, but only after all rows are in, since the limits of a row depend on the
    // others.
    this.#arrange();
  }

  /**
   * Places the evaluation line in the rule's head in the newer look only. The template places it
   * in the older look only, so the one field never stands in both.
   */
  override get headerPart(): Markup {
    return environment.look === 'newer' && this.mode !== 'name' ? this.#evaluationLine() : nothing;
  }

  /**
   * In every mode but 'edit' the fields are read-only, also while just the name is being changed.
   */
  override setMode(mode: EditorMode): void {
    for (const part of [this.#evaluation, this.#stop, ...this.#conditions, ...this.#actions])
      part.setReadOnly(mode !== 'edit');
    super.setMode(mode);
  }

  /**
   * Leaves out the condition rows that #arrange has disabled. With 'CtAll' in the first row and
   * 'CtFrom' in the second, only the first condition is returned. An action row can give several
   * records, and the stop action comes after them.
   */
  override getValues(): EditorValues {
    const stop: api.FilterAction[] = this.#stop.checked ? [{ type: 'FaStop', parameters: [] }] : [];
    return {
      ...super.getValues(),
      evaluationMode: this.#evaluation.getValue(),
      conditions: this.#conditions.flatMap((row) => (row.disabled ? [] : row.getRowRecord())),
      actions: [...this.#actions.flatMap((row) => row.getRowRecords()), ...stop],
    };
  }

  validate(): boolean {
    if (this.mode !== 'edit') return true; // only the name is saved
    // filter calls validate on each row and doesn't stop at the first failure.
    const invalid: AbstractFilterRow[] = [...this.#conditions, ...this.#actions].filter((row) => !row.validate());
    // Only one message is shown, in this order: a bad row with an address, no action at all, other
    // invalid fields. A ticked stop box counts as an action.
    const addressRow = this.#actions.find((row) => invalid.includes(row) && hasAddress(row.type));
    const title = tr('Invalid filter', 'Filters');
    if (addressRow) {
      // The focus is set in the callback, as the alert would otherwise still be in front of the
      // field.
      msg().alert(title, tr('Invalid email address.', 'mail'), () => addressRow.addressField.focus());
    } else if (this.#actions.length === 0 && !this.#stop.checked) {
      msg().alert(title, tr('You have to fill at least one action.', 'Filters'));
    } else if (invalid.length > 0) FormMsg.showInvalidFieldWarning(this.el);
    else return true;
    return false;
  }

  /**
   * Only the newer look has a separate button for a further condition; in the older one the add
   * buttons of the rows do this.
   */
  protected override template() {
    const actionsText = tr('Perform the following actions', 'Filters');
    return html`${environment.look === 'newer' ? nothing : this.#evaluationLine()}
      ${child(this.#conditionArea)}
      ${environment.look === 'newer' ? html`<div class="ruleLine">${child(this.#addCondition)}</div>` : nothing}
      <p class="ruleActionsTitle">${actionsText}</p>
      ${child(this.#actionArea)}
      <div class="ruleLine">${child(this.#stop)}${child(this.#addAction)}</div>
      ${this.bar(this.#sourceButton, this.editButton)}`;
  }

  /**
   * Read from the container each time, so there is no second list that adding and removing would
   * have to keep in step.
   */
  get #conditions(): FilterConditionRow[] {
    return this.#conditionArea.items.filter((row) => row instanceof FilterConditionRow);
  }

  get #actions(): FilterActionRow[] {
    return this.#actionArea.items.filter((row) => row instanceof FilterActionRow);
  }

  #evaluationLine(): Markup {
    return html`<div class="ruleEvaluation">${child(this.#evaluation)}<span>${evaluationText()}</span></div>`;
  }

  #addButton(text: string | undefined, tooltip: string | undefined, run: () => void): Button {
    return this.own(
      new Button({ text, tooltip, run, cls: 'editOnly secondaryButton', iconCls: 'addIcon', isFlat: true }),
    );
  }

  #addConditionRow(stored?: api.FilterCondition): FilterConditionRow {
    return this.#addRow(this.#conditionArea, new FilterConditionRow(stored), () => this.#appendCondition());
  }

  #addActionRow(content: readonly api.FilterAction[] | ActionType): FilterActionRow {
    return this.#addRow(this.#actionArea, new FilterActionRow(content), () => this.#appendFreeAction());
  }

  /**
   * Connects the row's events before it joins the area. `append` isn't told which row asked, so
   * the new row goes where area.add puts it and not beside that row.
   */
  #addRow<R extends AbstractFilterRow>(area: Container, row: R, append: () => void): R {
    const heard: AbstractFilterRow = row;
    heard.on('typechange', () => this.#arrange());
    heard.on('addrow', append);
    heard.on('removerow', () => this.#removeRow(area, row));
    return area.add(row);
  }

  #appendCondition(): void {
    const row = this.#addConditionRow();
    this.#arrange();
    row.focusText();
  }

  #appendFreeAction(): void {
    // Takes the first type that the present rows leave free. #arrange then withdraws it from the
    // others as needed.
    const [type] = allowedTypes(this.#actions.map((row) => row.type));
    const row = this.#addActionRow(type);
    this.#arrange();
    row.focus();
  }

  #removeRow(area: Container, row: AbstractFilterRow): void {
    // The index must be read before the removal. Of rows A, B and C, removing B (1) focuses C,
    // which is now at 1; removing C (2) finds nothing at 2 and focuses B. With no row left the add
    // button gets the focus.
    const at = area.items.indexOf(row);
    area.remove(row);
    this.#arrange();
    (area.items[at] ?? area.items[at - 1] ?? this.#addAction).focus();
  }

  /** Limits each row to the choices that the others leave, and shows where a row can be added. */
  #arrange(): void {
    const [conditions, actions] = [this.#conditions, this.#actions];
    const targets = conditions.map((row) => row.target);
    // A first condition that matches all mails makes further ones pointless, so the later rows are
    // disabled and no row can be added. The rows themselves stay, and come back into use when the
    // first target changes.
    const testsAll = targets[0] === 'CtAll';
    for (const [at, row] of conditions.entries()) {
      // toSpliced returns a copy without this row's own entry and leaves `targets` whole for the
      // next turn: of 'CtFrom' and 'CtTo', row 0 gets only 'CtTo'.
      row.restrict(at, targets.toSpliced(at, 1));
      row.setDisabled(testsAll && at > 0);
      // The last condition row can't be removed, so the form keeps at least one.
      offer(row.removeButton, conditions.length > 1);
      offer(row.addButton, !testsAll);
    }
    offer(this.#addCondition, !testsAll);

    const types = actions.map((row) => row.type);
    const hasFreeType = allowedTypes(types).length > 0;
    for (const [at, row] of actions.entries()) {
      row.restrict(types.toSpliced(at, 1));
      // Only the last action row offers to add another, and only while a type is free.
      offer(row.addButton, hasFreeType && at === actions.length - 1);
    }
    offer(this.#addAction, environment.look === 'newer' ? hasFreeType : actions.length === 0);
  }
}

/** A button that isn't offered keeps its place, so that the columns stay aligned. */
function offer(button: Button | undefined, isOffered: boolean): void {
  // The second argument sets the class instead of flipping it, so repeated calls with the same
  // value change nothing. A row without such a button is passed over.
  button?.el.classList.toggle('notOffered', !isOffered);
}

function evaluationField(value: EvaluationMode): ComboBox<EvaluationMode> | RadioButtonGroup<EvaluationMode> {
  const choices = [
    {
      value: 'EmAnyOf',
      text: tr('Any', 'Filters', { t_comment: '"of the following conditions must be met" follows' }),
    },
    {
      value: 'EmAllOf',
      text: tr('All', 'Filters', { t_comment: '"of the following conditions must be met" follows' }),
    },
  ] as const;
  if (environment.look === 'newer')
    return new RadioButtonGroup<EvaluationMode>({ value, options: choices, label: evaluationText() });
  return named(evaluationText(), new ComboBox<EvaluationMode>({ value, choices }));
}

declare global {
  interface ComponentAliases {
    filterEditor: FilterEditor;
  }
}

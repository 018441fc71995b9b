/*
 * Lets the user edit one condition of a mail filter rule through five fields, where the chosen
 * target decides which of them are visible. A stored condition is split into field values by
 * conditionValues, and buildCondition puts the fields together again when the row is read. A
 * change of target first corrects the comparator, then switches the visible fields, and last fires
 * 'typechange' so that the owner can adapt the other rows. The option lists are made once and
 * shared by the rows.
 */
import { environment } from '../../../ui/environment.ts';
import { type Choice, ComboBox } from '../../../ui/fields/ComboBox.ts';
import type { Field } from '../../../ui/fields/Field.ts';
import { NumberField } from '../../../ui/fields/NumberField.ts';
import type { TextField } from '../../../ui/fields/TextField.ts';
import type * as api from '../../api/api.ts';
import { constants } from '../../frame/start/constants.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractFilterRow } from './AbstractFilterRow.ts';
import {
  buildCondition,
  type Comparator,
  comparatorsOf,
  conditionValues,
  isTargetAllowed,
  KB,
  kindOf,
  lacksText,
  MB,
  type Target,
} from './conditions.ts';
import { limitedField, named } from './fields.ts';

/** Beyond it the size in bytes would be no exact number. */
const LARGEST_COUNT = 1_000_000_000;

/** One condition of a rule: what is tested, how, and against which value. */
export class FilterConditionRow extends AbstractFilterRow {
  static override readonly alias: string = 'filterConditionRow';

  /**
   * Undefined for a new row. Otherwise the same object must be kept, because isUnchanged compares
   * by identity.
   */
  readonly #stored: api.FilterCondition | undefined;
  readonly #target: ComboBox<Target>;
  readonly #comparator: ComboBox<Comparator>;
  readonly #text: TextField;
  readonly #count: NumberField;
  readonly #unit: ComboBox<number>;

  constructor(stored?: api.FilterCondition) {
    super();
    this.#stored = stored;
    const { comparator, count, testedTarget, text, unit } = conditionValues(stored);
    // The first row builds the lists, and later rows take the same arrays.
    const { comparators, targets, units } = (choices ??= makeChoices());
    const combo = <V>(label: string, name: string, value: V, offered: readonly Choice<V>[]) =>
      named(label, new ComboBox({ name, cls: name, value, choices: offered, matchLongestValueWidth: true }));

    this.#target = this.add(combo(tr('Condition', 'Filters'), 'testedTarget', testedTarget, targets));
    this.#comparator = this.add(
      combo(
        tr('Comparison', 'Filters', { t_comment: 'the choice between "Equals", "Contains" and others' }),
        'comparator',
        comparator,
        comparators,
      ),
    );
    this.#text = this.add(
      limitedField(tr('text', 'Filters'), text, constants.filterFieldsMaxLength, {
        name: 'conditionParameters',
        cls: 'conditionParameters',
        emptyText: tr('text', 'Filters'),
        // True accepts the text, and a string is the error to show. A stored condition that nobody
        // has touched passes even if its text is lacking.
        validator: () => this.isUnchanged || !lacksText(this.getRowRecord()) || environment.texts.fields.blank,
      }),
    );
    this.#count = this.add(
      named(
        tr('Message size', 'Filters'),
        new NumberField({
          name: 'conditionParametersNumber',
          value: count,
          allowBlank: false,
          allowDecimals: true,
          minValue: 1,
          maxValue: LARGEST_COUNT,
        }),
      ),
    );
    this.#unit = this.add(combo(tr('Unit', 'Filters'), 'sizeUnits', unit, units));
    this.defaultFocus = this.#target;
    // Sets the first display without going through #onTargetChange, so a stored comparator isn't
    // replaced and no 'typechange' goes out while the row is being made.
    this.#showFields();
    this.#target.on('change', () => this.#onTargetChange());
    for (const list of [this.#target, this.#comparator]) list.on('rowclick', () => this.focusText());
    // Error marks that were set under the former comparison are dropped here, just as after a
    // change of target.
    this.#comparator.on('change', () => this.clearInvalid());
  }

  get target(): Target {
    return this.#target.getValue();
  }

  /** Offers the targets that the other rows leave for this position. */
  restrict(position: number, others: readonly Target[]): void {
    // The caller leaves this row's own target out of `others`, otherwise the row would compete
    // with itself. FilterEditor does so with toSpliced.
    this.#target.setFilter(({ value }) => isTargetAllowed(value, position, others));
  }

  /**
   * Reads all five fields, hidden ones included, and leaves it to buildCondition to decide which
   * values count for the target.
   */
  getRowRecord(): api.FilterCondition {
    const values = {
      testedTarget: this.target,
      comparator: this.#comparator.getValue(),
      text: this.#text.getValue(),
      count: this.#count.getValue(),
      unit: this.#unit.getValue(),
    };
    return buildCondition(values, this.#stored);
  }

  protected get allFields(): readonly Field[] {
    return [this.#target, this.#comparator, this.#text, this.#count, this.#unit];
  }

  /**
   * True only when buildCondition hands back the stored object itself, not an equal copy. A new
   * row is never unchanged, as its built condition can't be undefined.
   */
  protected get isUnchanged(): boolean {
    return this.getRowRecord() === this.#stored;
  }

  #onTargetChange(): void {
    // A comparator that the new target also knows is kept. If it doesn't fit, a size target falls
    // back to 'CcOver' and the others to 'CcContain', even where the comparator is then hidden.
    if (!comparatorsOf(this.target).includes(this.#comparator.getValue())) {
      this.#comparator.setValue(kindOf(this.target) === 'size' ? 'CcOver' : 'CcContain');
    }
    // Has to follow the correction above, because it narrows the comparator list to the new target
    // and the selected value should be among those offered.
    this.#showFields();
    this.clearInvalid();
    this.fire('typechange');
  }

  #showFields(): void {
    // Kind 'text' shows the comparator and the text, 'size' shows the comparator, number and unit,
    // and 'none' leaves the target alone in the row.
    const kind = kindOf(this.target);
    this.#comparator.setFilter(({ value }) => comparatorsOf(this.target).includes(value));
    this.#comparator.setVisible(kind !== 'none');
    this.#text.setVisible(kind === 'text');
    this.#count.setVisible(kind === 'size');
    this.#unit.setVisible(kind === 'size');
  }
}

/**
 * May stand below the class, since it is read only when a row is made and the module has run by
 * then.
 */
let choices: { targets: Choice<Target>[]; comparators: Choice<Comparator>[]; units: Choice<number>[] } | undefined;

/**
 * Calls tr when the first row is made, not while the module loads. Later rows keep the texts of
 * that moment.
 */
function makeChoices(): NonNullable<typeof choices> {
  return {
    targets: [
      { value: 'CtFrom', text: tr('From', 'Filters', { t_comment: 'the sender, as a condition of a rule' }) },
      { value: 'CtCc', text: tr('Cc', 'Filters') },
      { value: 'CtTo', text: tr('To', 'Filters', { t_comment: 'the recipients, as a condition of a rule' }) },
      { value: 'CtSubject', text: tr('Subject', 'Filters') },
      { value: 'CtRecipient', text: tr('Recipient (To or Cc)', 'Filters') },
      { value: 'CtSender', text: tr('Sender header', 'Filters') },
      { value: 'CtAttachment', text: tr('Has an attachment', 'Filters') },
      { value: 'CtSize', text: tr('Message size', 'Filters') },
      { value: 'CtSpam', text: tr('Spam', 'Filters', { t_comment: 'a condition: the mail is spam' }) },
      { value: 'CtAll', text: tr('All messages', 'Filters'), startsGroup: true },
    ],
    comparators: [
      { value: 'CcEqual', text: tr('Equals', 'Filters') },
      { value: 'CcContain', text: tr('Contains', 'Filters') },
      { value: 'CcNotContain', text: tr('Does not contain', 'Filters') },
      { value: 'CcNotEqual', text: tr('Does not equal', 'Filters') },
      {
        value: 'CcOver',
        text: tr('Over', 'Filters', { t_comment: 'the mail is bigger than the number that follows' }),
      },
      {
        value: 'CcUnder',
        text: tr('Under', 'Filters', { t_comment: 'the mail is smaller than the number that follows' }),
      },
    ],
    units: [
      { value: 1, text: tr('B', 'common') },
      { value: KB, text: tr('kB', 'common') },
      { value: MB, text: tr('MB', 'common') },
    ],
  };
}

declare global {
  interface ComponentAliases {
    filterConditionRow: FilterConditionRow;
  }
}

/*
 * Edits one action of a mail rule: a box for the type, and beside it a column with the fields that
 * this type needs. Stored actions are unpacked into the fields by `actionValues`, and
 * `buildActions` turns the fields back into actions. A change of type shows other fields and fires
 * `typechange`, so that the other rows can be restricted anew.
 */
import { Container } from '../../../ui/Container.ts';
import { type Choice, ComboBox } from '../../../ui/fields/ComboBox.ts';
import type { Field } from '../../../ui/fields/Field.ts';
import { TextArea } from '../../../ui/fields/TextArea.ts';
import type { TextField } from '../../../ui/fields/TextField.ts';
import type * as api from '../../api/api.ts';
import { plainAddresses } from '../../common/addresses/typedAddresses.ts';
import { FilterFoldersCombo } from '../../common/folders/picker/FilterFoldersCombo.ts';
import { constants } from '../../frame/start/constants.ts';
import { tr, trLater } from '../../locale/translate.ts';
import { AbstractFilterRow } from './AbstractFilterRow.ts';
import {
  type ActionType,
  actionValues,
  allowedTypes,
  buildActions,
  DEFAULT_NOTIFICATION,
  fieldsOf,
  isAddressList,
} from './actions.ts';
import { limitedField, named } from './fields.ts';

const LONGEST_ADDRESSES = 256;
const LONGEST_TEXT = 16 * 1024;

/**
 * Functions, so that the translation is looked up when a hint is shown and not when the module
 * loads.
 */
const TEXT_HINTS: Partial<Record<ActionType, () => string>> = {
  FaReject: trLater('reason', 'Filters', { t_comment: 'placeholder: why a mail is rejected' }),
  FaAutoReply: trLater('reply text', 'Filters', { t_comment: 'placeholder of an automatic reply' }),
};

/** One action of a rule, or several that differ in their address only. */
export class FilterActionRow extends AbstractFilterRow {
  static override readonly alias: string = 'filterActionRow';

  readonly addressField: TextField;

  /**
   * What the row was filled with, empty for a new row. `isUnchanged` compares by identity, so this
   * array must be kept as it came and not copied.
   */
  readonly #stored: readonly api.FilterAction[];
  readonly #type: ComboBox<ActionType>;
  readonly #subject: TextField;
  readonly #text: TextArea;
  readonly #column = new Container({ cls: 'actionFieldsColumn' });
  /** Made when it is first shown: it lists all folders. */
  #folder: FilterFoldersCombo | undefined;

  /** A new row has a type in place of stored actions. */
  constructor(content: readonly api.FilterAction[] | ActionType) {
    super();
    this.#stored = typeof content === 'string' ? [] : content;
    const { address, subject, text, type } = actionValues(this.#stored);
    this.#type = this.add(
      named(
        tr('Action', 'Filters'),
        new ComboBox({
          name: 'type',
          cls: 'actionType',
          value: type,
          choices: typeChoices(),
          matchLongestValueWidth: true,
        }),
      ),
    );
    this.addressField = limitedField(tr('address', 'Filters'), address, LONGEST_ADDRESSES, {
      name: 'actionParameters',
      emptyText: tr('address', 'Filters'),
      read: plainAddresses,
      // A stored address passes as long as it is unchanged, even if it would be refused today. An
      // empty text gets no such exemption and goes on to `isAddressList`.
      validator: (typed) =>
        (typed && typed === address) || isAddressList(typed) || tr('Email address is not valid', 'contacts'),
    });
    this.#subject = limitedField(tr('Subject', 'Filters'), subject, constants.filterFieldsMaxLength, {
      name: 'notifySubject',
      emptyText: tr('original subject', 'Filters', {
        t_comment: 'placeholder: the subject of the mail, unless another is typed',
      }),
    });
    this.#text = new TextArea({
      name: 'notifyText',
      value: text,
      maxLength: Math.max(LONGEST_TEXT, text.length),
    });
    // All three fields are added at once, and `#showFields` later just shows or hides them.
    for (const field of [this.addressField, this.#subject, this.#text]) this.#column.add(field);
    this.add(this.#column);
    this.defaultFocus = this.#type;
    this.#type.on('change', () => this.#onTypeChange());
    // Choosing from the list moves the focus on to the text that the choice is about.
    this.#type.on('rowclick', () => this.focusText());
    if (typeof content === 'string') this.#type.setValue(content);
    // Has to come after the type is set, because it reads `this.type` to decide on the fields.
    this.#showFields();
  }

  get type(): ActionType {
    return this.#type.getValue();
  }

  /**
   * Offers the types that the other rows don't use. A stored rule may have one twice, so the row's own always stays.
   */
  restrict(others: readonly ActionType[]): void {
    // If another row has 'FaKeep', this one stops offering it, unless it is 'FaKeep' itself. The
    // filter reads `this.type` when it runs, so it follows a later choice.
    const allowed = allowedTypes(others);
    this.#type.setFilter(({ value }) => value === this.type || allowed.includes(value));
  }

  /**
   * Hands over the values of hidden fields as well; `buildActions` has the type to tell which of
   * them matter. The path is empty as long as no folder picker was made.
   */
  getRowRecords(): readonly api.FilterAction[] {
    const values = {
      type: this.type,
      path: this.#folder?.realPath ?? '',
      address: this.addressField.getValue(),
      subject: this.#subject.getValue(),
      text: this.#text.getValue(),
    };
    return buildActions(values, this.#stored);
  }

  protected get allFields(): readonly Field[] {
    // The folder picker is included once it exists, so validation and read-only mode don't create
    // it.
    return [this.#type, this.addressField, this.#subject, this.#text, ...(this.#folder ? [this.#folder] : [])];
  }

  protected get isUnchanged(): boolean {
    // Relies on `buildActions` giving back the very array it was passed when the values still
    // match it.
    return this.getRowRecords() === this.#stored;
  }

  #onTypeChange(): void {
    // A text written for one type must not go out under another: a notification starts with the
    // default text, other types with text start empty. Types without a text leave the field as it
    // is.
    if (fieldsOf(this.type).includes('text')) this.#text.setValue(this.type === 'FaNotify' ? DEFAULT_NOTIFICATION : '');
    this.#showFields();
    // Marks from the former type would otherwise remain on the fields. This follows `#showFields`,
    // so a picker made there is covered too.
    this.clearInvalid();
    this.fire('typechange');
  }

  #showFields(): void {
    const shown = fieldsOf(this.type);
    // Made once and then merely hidden, so the chosen folder is still there when the user switches
    // to another type and back.
    if (shown.includes('path') && !this.#folder) {
      const picker = new FilterFoldersCombo({ name: 'actionParametersFolders', path: actionValues(this.#stored).path });
      this.#folder = this.#column.add(named(tr('Select destination folder', 'Filters'), picker));
    }
    // A type without a hint gets an empty placeholder, while the field's name falls back to the
    // general 'text', so that it is never nameless.
    const hint = TEXT_HINTS[this.type]?.() ?? '';
    named(hint || tr('text', 'Filters', { t_comment: 'placeholder: the words to look for' }), this.#text).setEmptyText(
      hint,
    );
    this.#folder?.setVisible(shown.includes('path'));
    this.addressField.setVisible(shown.includes('address'));
    this.#subject.setVisible(shown.includes('subject'));
    this.#text.setVisible(shown.includes('text'));
    // A type that needs no further fields hides the whole column, not just its contents.
    this.#column.setVisible(shown.length > 0);
  }
}

function typeChoices(): Choice<ActionType>[] {
  return [
    { value: 'FaFileInto', text: tr('Move to', 'Filters') },
    { value: 'FaRedirect', text: tr('Forward to', 'Filters') },
    { value: 'FaDiscard', text: tr('Discard', 'Filters', { t_comment: 'a verb: the rule throws the mail away' }) },
    { value: 'FaKeep', text: tr('Keep in INBOX', 'Filters') },
    { value: 'FaNotify', text: tr('Send notification', 'Filters') },
    { value: 'FaReject', text: tr('Reject', 'Filters') },
    { value: 'FaSetReadFlag', text: tr('Mark as read', 'Filters') },
    { value: 'FaAutoReply', text: tr('Send auto reply', 'Filters') },
  ];
}

declare global {
  interface ComponentAliases {
    filterActionRow: FilterActionRow;
  }
}

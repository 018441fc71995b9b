/*
 * Creates the single-value fields of a person's form and describes them for their other uses. The
 * keys of the object from createContactFields tie it together: the form finds a contact's values
 * by them, OPTIONAL_ITEMS groups fields by them, and editedFieldsOf turns them into descriptions
 * with a label, a way to merge and a text for the value. Dates get special treatment in both
 * functions, as fields with a pattern for a hint and as text in the user's format.
 */
import { DateField } from '../../../ui/dates/DateField.ts';
import { TextArea } from '../../../ui/fields/TextArea.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import type * as api from '../../api/api.ts';
import type { EditedField } from '../../common/items/EditedRecord.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { region } from '../../locale/region.ts';
import { tr, trLater } from '../../locale/translate.ts';
import { byLook } from './entryKinds.ts';

/**
 * Derived from the returned object, so a field added there is known here at once, and a wrong name
 * in OPTIONAL_ITEMS fails to compile.
 */
export type ContactFields = ReturnType<typeof createContactFields>;

/**
 * 100 × 1024; as a maxLength it counts UTF-16 units, not bytes.
 */
const LONGEST_NOTES = 102_400;

/** Hidden while the contact has no value for them, and offered by "Add Field" instead. By their item ids. */
export const OPTIONAL_ITEMS = {
  profession: { text: trLater('Job title', 'contacts'), names: ['profession'] },
  IMAddress: { text: trLater('IM address', 'contacts'), names: ['IMAddress'] },
  nickName: { text: trLater('Nickname', 'contacts'), names: ['nickName'] },
  birthdayAnniversary: { text: trLater('Birthday/Anniversary', 'contacts'), names: ['birthDay', 'anniversary'] },
  // hosts use the spellings of these two
  oficeDepartment: { text: trLater('Department/Office', 'contacts'), names: ['departmentName', 'officeNumber'] },
  managerAssistent: { text: trLater('Manager/Assistant', 'contacts'), names: ['managerName', 'assistantName'] },
} as const satisfies Record<string, { text(): string; names: readonly (keyof ContactFields)[] }>;

/** The fields with a single value, by the names of the contact's own. */
export function createContactFields() {
  // The item id serves as the CSS class too.
  const text = (itemId: string, label: string, emptyText?: string) =>
    new TextField(byLook({ itemId, cls: itemId, label, emptyText }));
  // Uses the label as the placeholder as well.
  const hinted = (itemId: string, label: string) => text(itemId, label, label);
  const { locales, patterns } = region();
  // The date pattern is set after the spread on purpose: it replaces whatever placeholder byLook
  // returns, so the expected format shows in either look.
  const day = (itemId: string, label: string) =>
    new DateField({
      ...byLook({ itemId, label, emptyText: '' }),
      emptyText: locales.getHumanReadablePattern(patterns.date),
      looksBack: true,
    });
  // The item id differs from the member of the contact: this field is `comment` in the object
  // below and "notes" only as an item.
  const comment = new TextArea(
    byLook({
      itemId: 'notes',
      label: tr('Notes', 'contacts', { t_comment: 'remarks on a person' }),
      emptyText: tr('Fill your notes', 'contacts', { t_comment: 'placeholder: write remarks on the person' }),
      autoHeight: true,
      minHeight: 60,
      maxAutoHeight: 300,
    }),
  );
  // limits typing and pasting only: a longer text of another program doesn't keep the contact from being saved
  comment.input.maxLength = LONGEST_NOTES;
  // Apart from officeNumber, which is worked out from the postal addresses, the keys must be the
  // contact's own member names. ContactEdit's fill looks values up by field name, and getData
  // sends most changes under the same names.
  return {
    firstName: text('firstName', tr('First name', 'contacts')),
    surName: text('surName', tr('Last name', 'contacts')),
    titleBefore: text('titleBefore', tr('Prefix', 'contacts', { t_comment: 'part of a name, such as "Dr."' })),
    titleAfter: text('titleAfter', tr('Suffix', 'contacts', { t_comment: 'part of a name, such as "Jr."' })),
    middleName: text('middleName', tr('Middle name', 'contacts')),
    companyName: text(
      'companyName',
      tr('Company', 'contacts', { t_comment: 'a firm; also the phone number of one' }),
      tr('Company name', 'contacts'),
    ),
    profession: hinted('profession', tr('Job title', 'contacts')),
    comment,
    IMAddress: text('IMAddress', tr('IM address', 'contacts'), tr('Instant messenger address', 'contacts')),
    nickName: hinted('nickName', tr('Nickname', 'contacts')),
    birthDay: day('birthDay', tr('Birthday', 'contacts')),
    anniversary: day('anniversary', tr('Anniversary', 'contacts')),
    departmentName: hinted('departmentName', tr('Department', 'contacts')),
    officeNumber: hinted('officeNumber', tr('Office', 'contacts', { t_comment: 'the room in which somebody works' })),
    managerName: hinted('managerName', tr('Manager', 'contacts', { t_comment: 'the person to whom somebody reports' })),
    assistantName: hinted(
      'assistantName',
      tr('Assistant', 'contacts', { t_comment: 'a person; also a phone number of one' }),
    ),
  };
}

/** Without the office, which is part of an address. */
export function editedFieldsOf({ officeNumber: _, ...fields }: ContactFields): EditedField<api.Contact>[] {
  // Object.keys returns plain strings, hence the cast. The order is that of the object above.
  const names = Object.keys(fields) as (keyof typeof fields)[]; // the object is a literal without further keys
  // The label is copied now, while the form is being built; a later setLabel, such as the one for
  // the first name in a narrow layout, doesn't reach it. Only the notes can be merged, line by
  // line.
  return names.map((name) => ({
    names: [name],
    label: String(fields[name].label),
    merge: name === 'comment' ? 'lines' : undefined,
    // A missing member reads as '', so an absent value and an emptied one come out the same.
    inWords: (contact) => {
      const value = contact[name] ?? '';
      return name === 'birthDay' || name === 'anniversary' ? dayInWords(value) : value;
    },
  }));
}

function dayInWords(value: string): string {
  // A text that can't be read as a date is returned unchanged, so the user still sees what is
  // stored.
  const date = ContactsUtils.parseDate(value);
  return date ? formatDate(date, 'date') : value;
}

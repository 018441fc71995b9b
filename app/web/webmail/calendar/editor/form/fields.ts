// The fields of the event editor. `EditorPanel` arranges them, and the parts fill them.

import { DateTime } from '../../../../ui/dates/DateTime.ts';
import { environment } from '../../../../ui/environment.ts';
import { Checkbox } from '../../../../ui/fields/Checkbox.ts';
import { type Choice, ComboBox } from '../../../../ui/fields/ComboBox.ts';
import { DisplayField, IconDisplayField } from '../../../../ui/fields/DisplayField.ts';
import { ExpandDisplayField } from '../../../../ui/fields/ExpandDisplayField.ts';
import { NumberField } from '../../../../ui/fields/NumberField.ts';
import { TextArea } from '../../../../ui/fields/TextArea.ts';
import { TextField } from '../../../../ui/fields/TextField.ts';
import { html } from '../../../../ui/render.ts';
import type * as api from '../../../api/api.ts';
import { linkedText } from '../../../common/html/linkedText.ts';
import { AutoHeightEditor } from '../../../common/richtext/AutoHeightEditor.ts';
import { Editor } from '../../../common/richtext/Editor.ts';
import { constants } from '../../../frame/start/constants.ts';
import { tr } from '../../../locale/translate.ts';
import { MeetingReplyField } from '../../MeetingReplyField.ts';
import type { ReminderChoice } from '../times/reminderChoices.ts';
import { label, spoken } from './label.ts';
import { ResourceCombo } from './ResourceCombo.ts';

/**
 * Derived from the function, so a field that is added to one of the groups below is known to the
 * panel and the parts at once, with its exact type.
 */
export type EditorFields = ReturnType<typeof createFields>;
/**
 * The values of the `travelUnit` box; the texts that the user sees are translated and differ
 * between the looks.
 */
export type TravelUnit = 'minutes' | 'hours';

/** Five days, in minutes. */
const LONGEST_TRAVEL = 7200;

/** Tab moves to the next field of the form. */
class DescriptionEditor extends Editor {
  protected override readonly indentsByTab = false;
}

/** Each field's key is also its item id. */
export function createFields() {
  // Read once for each form: labels and check boxes are built for one look and don't change with
  // it afterwards.
  const isNewer = environment.look === 'newer';
  // The keys have to differ across all four groups. With a duplicate, the later group would
  // silently replace the field of the earlier one.
  const fields = { ...generalFields(isNewer), ...settingFields(isNewer), ...textFields(isNewer), ...readOnlyFields() };
  // `fields.roWhen`, for example, gets the item id "roWhen". Renaming a key therefore also changes
  // the id by which a query finds the field.
  for (const [name, field] of Object.entries(fields)) field.itemId = name;
  // Limits the typing only. Five digits still allow 99999, so it is `maxValue` that sets the bound
  // of 7200.
  fields.travelMinutes.input.maxLength = 5;
  // The unit has no label of its own beside the number, so screen readers get the name of the
  // pair.
  fields.travelUnit.input.setAttribute('aria-label', tr('Travel time', 'calendar'));
  // The summary has no visible label either; its placeholder doubles as its name.
  fields.summary.input.setAttribute('aria-label', fields.summary.emptyText);
  return fields;
}

/**
 * What the event is, where and when. The looks differ in wording and in where a text stands: the
 * newer one puts "All day" beside the box as `boxLabel`, the older one uses an ordinary label.
 */
function generalFields(isNewer: boolean) {
  // Both looks need this word. The older one shows it as the label; the newer one shows "to"
  // between the two times, hides that from screen readers and has "End" spoken instead.
  const end = tr('End', 'calendar');
  return {
    summary: new TextField({ emptyText: tr('Event summary', 'calendar') }),
    location: new ResourceCombo({
      cls: 'editorLocation',
      label: label(tr('Where', 'calendar'), 'location'),
      emptyText: isNewer ? tr('Location', 'calendar') : undefined,
    }),
    isAllDay: isNewer
      ? new Checkbox({ cls: 'editorIsAllDay', boxLabel: tr('All day', 'calendar') })
      : new Checkbox({ cls: 'editorIsAllDay', label: tr('All day event', 'calendar') }),
    start: new DateTime({ cls: 'startField', label: label(tr('Start', 'calendar'), 'eventTime') }),
    end: new DateTime({
      cls: 'endField',
      label: isNewer
        ? html`<span class="editorToLabel" aria-hidden="true">${tr('to', 'calendar', { t_comment: 'between the start and the end of an event' })}</span>${spoken(end)}`
        : end,
    }),
  };
}

/**
 * The user's own settings and the reply to an invitation. The values here are only a start, to be
 * replaced when an event is filled in. `reminder` and `folderId` are created without choices,
 * because these depend on the event; `DetailsPart`, for one, sets the calendars anew on each
 * `fill` and `follow`. `myResponse` starts with an empty value that none of its choices has, so no
 * answer is preselected.
 */
function settingFields(isNewer: boolean) {
  return {
    travelMinutes: new NumberField({
      cls: 'travelMinutes',
      label: label(tr('Travel time', 'calendar'), 'travelTimeTip'),
      value: 0,
      minValue: 0,
      maxValue: LONGEST_TRAVEL,
      selectOnFocus: true,
    }),
    travelUnit: new ComboBox<TravelUnit>({
      cls: 'travelUnit',
      value: 'minutes',
      choices: [
        { value: 'minutes', text: isNewer ? tr('Minutes', 'calendar') : tr('minutes', 'calendar') },
        { value: 'hours', text: isNewer ? tr('Hours', 'calendar') : tr('hours', 'calendar') },
      ],
    }),
    reminder: new ComboBox<ReminderChoice>({
      cls: 'editorReminder',
      label: label(tr('Reminder', 'calendar'), 'reminder'),
      value: 15,
      matchLongestValueWidth: true,
    }),
    defaultReminder: new Checkbox({ cls: 'defaultReminder', hidden: true }),
    label: new ComboBox<api.EventLabel>({
      cls: 'calLabel',
      pickerCls: 'calLabelList',
      label: label(tr('Label', 'calendar'), 'eventLabel'),
      value: 'None',
      choices: choicesOf(constants.calendarCategories, ({ displayText, color }) => ({
        text: displayText,
        color,
      })),
    }),
    freeBusy: new ComboBox<api.FreeBusyStatus>({
      cls: 'freeBusy',
      label: label(tr('Show As', 'calendar'), 'showAs'),
      value: 'Busy',
      choices: choicesOf(constants.calendarFreeBusyStates, (text) => ({ text })),
    }),
    folderId: new ComboBox<string>({
      cls: 'calFolderId',
      pickerCls: 'folderIdList',
      label: label(tr('Calendar', 'calendar'), 'calendar'),
      value: '',
    }),
    isPrivate: isNewer
      ? new Checkbox({ cls: 'isPrivate', boxLabel: tr('Make Private', 'calendar') })
      : new Checkbox({
          cls: 'isPrivate',
          label: tr('Private', 'calendar', { t_comment: "check box: others don't see what the event is about" }),
        }),
    myResponse: new ComboBox<api.PartStatus | ''>({
      cls: 'myResponse',
      label: tr('Reply', 'calendar', { t_comment: "a noun: label before the user's answer to an invitation" }),
      value: '',
      choices: [
        { value: 'PartAccepted', text: tr('Accept', 'calendar'), iconCls: 'PartAccepted' },
        { value: 'PartTentative', text: tr('Maybe', 'calendar'), iconCls: 'PartTentative' },
        { value: 'PartDeclined', text: tr('Decline', 'calendar'), iconCls: 'PartDeclined' },
      ],
    }),
    replyComment: new MeetingReplyField({ cls: 'replyComment', maxAutoHeight: 120 }),
  };
}

/**
 * Two pairs for one description: plain text and HTML, each with a field for editing and one for
 * reading. The panel puts all four into the same block.
 */
function textFields(isNewer: boolean) {
  // A function, so that each of the four fields gets a label of its own instead of sharing one.
  const described = () => label(tr('Description', 'calendar'), 'eventNotes');
  return {
    description: new TextArea({
      label: described(),
      emptyText: isNewer ? tr('Notes', 'calendar') : undefined,
      autoHeight: true,
      minHeight: 65,
    }),
    roDescription: new ExpandDisplayField({ label: described(), maxLines: 5, detectLinks: linkedText }),
    descriptionHtml: new DescriptionEditor({
      cls: 'descriptionHtml',
      label: described(),
      height: 190,
      bodyPadding: 10,
    }),
    roDescriptionHtml: new AutoHeightEditor({
      cls: 'roDescriptionHtml',
      label: described(),
      readOnly: true,
      height: 190,
      maxHeight: 2000,
      bodyPadding: 10,
    }),
  };
}

/**
 * The text twins of the fields above, for users who may not edit them. `EditorPanel` puts the
 * first three among the general texts and the others among the setting texts. Only `cancelled` has
 * its value from the start, as its wording is the same for every event; the others stay empty
 * until they are given one.
 */
function readOnlyFields() {
  return {
    cancelled: new DisplayField({ cls: 'calEditPanelCancelled', value: tr('Cancelled by organizer', 'calendar') }),
    roWhere: new ExpandDisplayField({
      cls: 'roWhere',
      label: label(tr('Where', 'calendar'), 'location'),
      detectLinks: linkedText,
    }),
    roWhen: new DisplayField({ cls: 'roWhen', label: label(tr('When', 'calendar'), 'eventTime') }),
    roTravelTime: new DisplayField({ label: label(tr('Travel time', 'calendar'), 'travelTimeTip') }),
    roReminder: new DisplayField({ label: label(tr('Reminder', 'calendar'), 'reminder') }),
    roFolderId: new IconDisplayField({ label: label(tr('Calendar', 'calendar'), 'calendar'), iconCls: 'folderIdIcon' }),
    roLabel: new IconDisplayField({ label: label(tr('Label', 'calendar'), 'eventLabel'), iconCls: 'labelIcon' }),
    roCategories: new DisplayField({ label: label(tr('Categories', 'calendar'), 'eventCategories') }),
    roFreeBusy: new DisplayField({ label: label(tr('Show As', 'calendar'), 'showAs') }),
  };
}

/**
 * Makes one choice of each table entry, in the order of the table. The key becomes the value and
 * `describe` supplies the rest: the label entry "None" becomes a choice with the value "None", its
 * `displayText` as the text, and its color. The type of `describe` leaves out `value`, since a
 * value from there would replace the key.
 */
function choicesOf<K extends string, T>(table: Record<K, T>, describe: (entry: T) => Omit<Choice<K>, 'value'>) {
  // `Object.keys` is typed as plain strings, hence the cast. It holds only while a table has no
  // keys beyond its type; an extra one would turn up as a choice.
  const keys = Object.keys(table) as K[]; // the tables are literals without further keys
  return keys.map((value): Choice<K> => ({ value, ...describe(table[value]) }));
}

/*
 * Keeps the reminder and the travel time of the open event in step with its start, its all-day box
 * and its rule. `fill`, `follow` and `restore` turn a stored reminder into an entry of the list
 * through `choiceOf`, and `getValues` and `getChanges` turn the entry back through `reminderOf`,
 * with the times and the rule that the form holds at that moment. Changes of the times or the
 * travel fields lead to `#refresh`, which renews the list and its texts.
 */
import { environment } from '../../../../ui/environment.ts';
import type { Choice } from '../../../../ui/fields/ComboBox.ts';
import type { ItemReminder } from '../../../common/items/reminderField.ts';
import { isSameDeep } from '../../../frame/data/mapping.ts';
import { settings } from '../../../frame/start/SettingsManager.ts';
import { tr } from '../../../locale/translate.ts';
import type { EventRule, OccurrenceValues } from '../../data/occurrenceFields.ts';
import { type EditedEvent, EditorPart, fillField, type Invalid } from '../EditorPart.ts';
import type { EditorPanel } from '../form/EditorPanel.ts';
import type { EditorFields } from '../form/fields.ts';
import { showWhen } from '../form/readOnlyTexts.ts';
import { DAY_BEFORE, NO_REMINDER, ON_LEAVING, ReminderFormatter } from './ReminderFormatter.ts';
import {
  type CustomReminder,
  choiceOf,
  customText,
  defaultCodeOf,
  type ReminderChoice,
  reminderOf,
} from './reminderChoices.ts';
import type { StartEndFields } from './StartEndFields.ts';

const USUAL_MINUTES = 15;

/** The reminder and the travel time, which a relative reminder includes. */
export class ReminderPart extends EditorPart {
  readonly #panel: EditorPanel;
  readonly #fields: EditorFields;
  readonly #times: StartEndFields;
  readonly #getRule: () => EventRule | undefined;
  #event: EditedEvent | undefined;
  #storedChoice: ReminderChoice = NO_REMINDER;
  /** Stays in the list while the event is open, so that the user can return to it. */
  #custom: CustomReminder | undefined;
  /** The switch to all-day has turned "When I need to leave" into "On event start". */
  #leaveTimeInReminder = false;

  constructor(panel: EditorPanel, times: StartEndFields, getRule: () => EventRule | undefined) {
    super();
    this.#panel = panel;
    this.#fields = panel.fields;
    this.#times = times;
    this.#getRule = getRule;
    const { reminder, travelMinutes, travelUnit } = panel.fields;
    // Arrives before the `timechange` of the same switch, when the box already has its new state.
    this.listen(times, 'alldayswitch', (isAllDay) => this.#switchAllDay(isAllDay));
    this.listen(times, 'timechange', () => this.#refresh());
    this.listen(travelMinutes, 'change', () => this.#refresh());
    this.listen(travelUnit, 'change', () => this.#refresh());
    this.listen(reminder, 'change', () => this.#offerAsDefault());
  }

  /** The code that the user wants for new events, where "Set as default" is ticked. */
  get newDefault(): number | undefined {
    const { defaultReminder, reminder } = this.#fields;
    return defaultReminder.checked ? defaultCodeOf(reminder.getValue()) : undefined;
  }

  /**
   * Compared by content, as `choiceOf` builds a new object for a custom reminder each time.
   */
  get isChoiceChanged(): boolean {
    return !isSameDeep(this.#fields.reminder.getValue(), this.#storedChoice);
  }

  fill(event: EditedEvent): void {
    this.#take(event);
    this.#custom = undefined;
    this.#leaveTimeInReminder = false;
    this.#showTravel(event.record.get('travelMinutes'));
    this.#showChoice(this.#storedChoice);
  }

  follow(event: EditedEvent): void {
    // Must be read before `#take`, which replaces the stored values that both are compared with.
    const [keepsTravel, keepsChoice] = [this.#isTravelChanged || !this.#isTravelValid, this.isChoiceChanged];
    this.#take(event);
    if (!keepsTravel && this.#isTravelChanged) this.#showTravel(event.record.get('travelMinutes'));
    if (!keepsChoice && this.isChoiceChanged) this.#showChoice(this.#storedChoice);
    this.#refresh();
  }

  restore({ reminder, travelMinutes }: OccurrenceValues): void {
    // The travel time goes first because `choiceOf` subtracts it: a reminder of 45 minutes with 30
    // minutes of travel is the entry "15 minutes".
    if (travelMinutes !== undefined) this.#showTravel(travelMinutes);
    if (reminder) this.#showChoice(choiceOf({ ...this.#times.getValues(), reminder, travelMinutes: this.#travel }));
    this.#refresh();
  }

  getValues(): OccurrenceValues {
    return { travelMinutes: this.#travel, reminder: this.#reminder };
  }

  getChanges(): OccurrenceValues {
    const record = this.#event?.record;
    // Unchanged times give no start here, which would differ from the record's, hence the second
    // test. A change of the end alone is no move.
    const isMoved = this.#times.getChanges().start?.getTime() !== record?.start.getTime() && this.#times.isChanged();
    // A repeating event stores a relative reminder where a single one stores a date, so gaining or
    // losing the rule rewrites the reminder under the same choice.
    const repeatsAsBefore = this.#isRepeating === Boolean(record?.get('rule').isSet);
    // Both values go out together, as a relative reminder may include the travel time.
    if (this.#isTravelChanged) return this.getValues();
    // A move matters even with the same choice: "a day before" is a date worked out from the
    // start.
    return this.isChoiceChanged || isMoved || !repeatsAsBefore ? { reminder: this.#reminder } : {};
  }

  override isChanged(): boolean {
    return this.isChoiceChanged || this.#isTravelChanged || !this.#isTravelValid;
  }

  override validate(): Invalid {
    // A stored time beyond the limit returns here, before the field's own check could reject it.
    if (this.#isTravelValid) return { count: 0 };
    this.#fields.travelMinutes.validate();
    return { count: 1 };
  }

  get #reminder(): ItemReminder {
    const { start } = this.#times.getValues();
    return reminderOf(this.#fields.reminder.getValue(), {
      start,
      travelMinutes: this.#travel,
      isRepeating: this.#isRepeating,
    });
  }

  /**
   * A rule from `getRule` wins even if it is one that isn't set; the record's counts only where
   * there is none.
   */
  get #isRepeating(): boolean {
    return Boolean((this.#getRule() ?? this.#event?.record.get('rule'))?.isSet);
  }

  get #isAllDay(): boolean {
    return this.#fields.isAllDay.checked;
  }

  /**
   * Zero for an all-day event, like `#travel`, so that opening one doesn't count as a change.
   */
  get #storedTravel(): number {
    const record = this.#event?.record;
    return !record || record.isAllDay ? 0 : record.get('travelMinutes');
  }

  /** In minutes; the stored time while the field is invalid. */
  get #travel(): number {
    if (this.#isAllDay) return 0;
    return this.#fields.travelMinutes.isValid() ? this.#typedTravel : this.#storedTravel;
  }

  /**
   * An empty field counts as 0, and 2 with the unit "hours" as 120.
   */
  get #typedTravel(): number {
    const { travelMinutes, travelUnit } = this.#fields;
    return (travelMinutes.getValue() ?? 0) * (travelUnit.getValue() === 'hours' ? 60 : 1);
  }

  get #isTravelChanged(): boolean {
    return this.#travel !== this.#storedTravel;
  }

  /** A stored time beyond the field's limit doesn't prevent other changes from being saved. */
  get #isTravelValid(): boolean {
    const { travelMinutes } = this.#fields;
    // An empty field would equal a stored 0, so the null test leaves the verdict on it to the
    // field itself.
    const isAsStored = travelMinutes.getValue() !== null && this.#typedTravel === this.#storedTravel;
    return this.#isAllDay || isAsStored || travelMinutes.isValid();
  }

  #take(event: EditedEvent): void {
    // Set before the choice is worked out, because `#storedTravel` reads the record from it.
    this.#event = event;
    this.#storedChoice = choiceOf({ ...event.record.getData(), travelMinutes: this.#storedTravel });
  }

  #showTravel(minutes: number): void {
    // 120 shows as 2 hours, while 90 and 0 stay in minutes.
    const isHours = minutes > 0 && minutes % 60 === 0;
    fillField(this.#fields.travelUnit, isHours ? 'hours' : 'minutes');
    fillField(this.#fields.travelMinutes, isHours ? minutes / 60 : Math.trunc(minutes));
  }

  #showChoice(choice: ReminderChoice): void {
    // Remembered before the refresh, so that the list has the entry by the time the field is
    // filled with it.
    if (typeof choice !== 'number') this.#custom = choice;
    this.#refresh();
    fillField(this.#fields.reminder, choice);
    this.#offerAsDefault();
  }

  /** Renews all that depends on the travel time and the all-day box. */
  #refresh(): void {
    if (!this.#event) return;
    const hasTravel = this.#travel > 0;
    const choices = ReminderFormatter.getStoreReminders(hasTravel)
      .filter(([code]) => code !== ON_LEAVING || !this.#isAllDay)
      .map(([value, text]): Choice<ReminderChoice> => ({ value, text }));
    if (this.#custom) choices.push({ value: this.#custom, text: customText(this.#custom, hasTravel) });
    this.#fields.reminder.setChoices(choices);
    this.#panel.travelContainer.setVisible(!this.#isAllDay && this.#event.rights.mode !== 'readonly');
    if (!this.#event.rights.isCreator) showWhen(this.#fields, this.#event, this.#travel);
  }

  #switchAllDay(isAllDay: boolean): void {
    const choice = this.#fields.reminder.getValue();
    const wasOnLeaving = this.#leaveTimeInReminder;
    this.#leaveTimeInReminder = isAllDay && choice === ON_LEAVING;
    // Switching to all-day turns 15 minutes into "a day before", and switching back reverses that.
    // An "On event start" that the user chose stays, as the flag is then false.
    if (this.#leaveTimeInReminder) this.#showChoice(0);
    else if (isAllDay && choice === USUAL_MINUTES) this.#showChoice(DAY_BEFORE);
    else if (!isAllDay && choice === DAY_BEFORE) this.#showChoice(USUAL_MINUTES);
    else if (!isAllDay && choice === 0 && wasOnLeaving) this.#showChoice(ON_LEAVING);
  }

  #offerAsDefault(): void {
    const { defaultReminder, reminder } = this.#fields;
    if (environment.look !== 'newer') return;
    const stored = settings.get('webmail.remainder.minutesBeforeStart');
    // Without a text for the stored value, the label is shown without the present default.
    const preset = typeof stored === 'number' && ReminderFormatter.getStoreReminderFor(stored);
    const text = tr('Set as default', 'calendar', { t_comment: 'check box: use this reminder for new events' });
    defaultReminder.setBoxLabel(
      preset
        ? `${text} ${tr('(%1 is set)', 'calendar', { t_args: [preset], t_comment: 'follows "Set as default"; %1 is the present default, such as "15 minutes"' })}`
        : text,
    );
    // Each new choice clears the tick, so that it can't apply to a reminder other than the one it
    // was set for.
    defaultReminder.setValue(false);
    // Hidden for choices without a default code, such as the nine o'clock presets or a fixed date.
    defaultReminder.setVisible(defaultCodeOf(reminder.getValue()) !== undefined);
  }
}

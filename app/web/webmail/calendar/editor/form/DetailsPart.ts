import type { BaseField } from '../../../../ui/fields/BaseField.ts';
import type { Choice } from '../../../../ui/fields/ComboBox.ts';
import type { OccurrenceValues } from '../../data/occurrenceFields.ts';
import type { WriteableCalendar } from '../../folders/CalendarFolders.ts';
import { type EditedEvent, EditorPart, fillField, followField, isTouched } from '../EditorPart.ts';
import type { EditorFields } from './fields.ts';

const NAMES = ['summary', 'location', 'label', 'freeBusy', 'folderId', 'isPrivate'] as const;
type Name = (typeof NAMES)[number];

/** The fields that hold one value of the event each, with the rules between calendar and "Private". */
export class DetailsPart extends EditorPart {
  readonly #fields: EditorFields;
  #event: EditedEvent | undefined;
  /** In a calendar without private events the box is cleared; in the next one with them it gets this value back. */
  #lastPrivateValue = false;

  constructor(fields: EditorFields) {
    super();
    this.#fields = fields;
    this.listen(fields.folderId, 'select', () => this.#followCalendar());
    this.listen(fields.isPrivate, 'change', (_, value) => (this.#lastPrivateValue = value));
    for (const name of NAMES) this.listen(this.#field(name), 'change', () => this.notifyChange());
  }

  /** Missing where the event's own calendar isn't one that the user may write to. */
  get calendar(): WriteableCalendar | undefined {
    return this.#event?.options.t_folders.find(({ id }) => id === this.#fields.folderId.getValue());
  }

  /** The user wants the event to be private, and has chosen a calendar in which it can't be. */
  get losesPrivacy(): boolean {
    return this.#lastPrivateValue && isTouched(this.#fields.folderId) && !this.#fields.isPrivate.checked;
  }

  fill(event: EditedEvent): void {
    this.#take(event);
    for (const name of NAMES) fillField(this.#field(name), event.record.get(name));
    this.#lastPrivateValue = this.#fields.isPrivate.checked;
    this.#applyRights(event);
  }

  follow(event: EditedEvent): void {
    const { isPrivate } = this.#fields;
    const keepsPrivate = isTouched(isPrivate) || isTouched(this.#fields.folderId);
    this.#take(event);
    for (const name of NAMES) followField(this.#field(name), event.record.get(name));
    if (!keepsPrivate) this.#lastPrivateValue = isPrivate.checked;
    this.#applyRights(event);
  }

  restore(typed: OccurrenceValues): void {
    for (const name of NAMES) if (typed[name] !== undefined) this.#field(name).setValue(typed[name]);
    if (isTouched(this.#fields.folderId)) this.#followCalendar();
  }

  getValues(): OccurrenceValues {
    return this.#read(NAMES);
  }

  getChanges(): OccurrenceValues {
    return this.#read(NAMES.filter((name) => isTouched(this.#field(name))));
  }

  #read(names: readonly Name[]): OccurrenceValues {
    return Object.fromEntries(names.map((name) => [name, this.#field(name).getValue()]));
  }

  #field(name: Name): BaseField<unknown> {
    return this.#fields[name] as BaseField<unknown>; // each is only given the event's value of the same name
  }

  #take(event: EditedEvent): void {
    const { t_folders, t_calendarNames } = event.options;
    const { folderId } = event.record;
    const choices = t_folders.map(
      ({ id, nameFormated, color, checked }): Choice<string> => ({
        value: id,
        text: nameFormated,
        color: color ?? '',
        borderColor: t_calendarNames.get(id)?.borderColor,
        cls: checked ? 'checked' : 'unchecked',
      }),
    );
    const own = t_folders.some(({ id }) => id === folderId) ? undefined : t_calendarNames.get(folderId);
    if (own) {
      const { borderColor, calendarName: text, color = '' } = own;
      choices.unshift({ value: folderId, text, color, borderColor });
    }
    this.#event = event;
    this.#fields.folderId.setChoices(choices);
  }

  #applyRights({ record, rights }: EditedEvent): void {
    const { summary, location, folderId, isPrivate } = this.#fields;
    for (const field of [summary, location, folderId]) field.setReadOnly(!rights.isCreator);
    summary.setTooltip(rights.isCreator ? '' : record.shownSummary);
    folderId.setDisabled(rights.isCreator && rights.isException);
    isPrivate.setDisabled(!this.#knowsPrivacy || (rights.isCreator && rights.isException));
  }

  get #knowsPrivacy(): boolean {
    return this.calendar?.placeType === 'FPlaceMailbox';
  }

  #followCalendar(): void {
    const { folderId, isPrivate } = this.#fields;
    // an event that stays in a colleague's calendar keeps its flag
    const elsewhere = !isTouched(folderId) && isPrivate.originalValue;
    isPrivate.setDisabled(!this.#knowsPrivacy);
    isPrivate.setValue(this.#knowsPrivacy ? this.#lastPrivateValue : elsewhere, { silent: true });
  }
}

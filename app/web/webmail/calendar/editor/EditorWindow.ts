// The event editor, which loads on first use. The form is a list of `EditorPart`s (`parts.ts`): each fills its own
// fields, follows changes on the server where the user hasn't touched them, and knows what has changed. Of an existing
// event only those changes and the times are saved. `form/EditorPanel` only arranges the fields for each look.
// Attendees are one list (`attendees/AttendeeList`); their statuses are derived from availability that is kept by range
// of time, and dropped with it. A new attachment carries its `File`, which `EventWrites` uploads again when the server
// has lost it.

import { Source } from '../../../ui/Source.ts';
import type { EditedField } from '../../common/items/EditedRecord.ts';
import { whileSaving } from '../../common/items/whileSaving.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { msg } from '../../frame/application/Msg.ts';
import { FormMsg } from '../../frame/notices/FormMsg.ts';
import { tr } from '../../locale/translate.ts';
import type { EditorOptions, EventEditor, EventEditorEvents } from '../commands/editorSeam.ts';
import { findCalendar } from '../data/calendarFolders.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { EventAttendee, OccurrenceValues } from '../data/occurrenceFields.ts';
import { countAttendees, type Objection, objectionTo, overrule } from './calendarChecks.ts';
import type { EditedEvent } from './EditorPart.ts';
import { EventForm } from './EventForm.ts';
import { EditorView } from './form/EditorView.ts';
import { editedFields } from './form/editedFields.ts';
import { Reply } from './Reply.ts';
import { RecurrenceRule } from './repeat/RecurrenceRule.ts';
import { routeOf, saveTextOf } from './saveRules.ts';
import { outlastsFrequency } from './times/timeRules.ts';

/**
 * The controller of the event editor. It joins window, form and reply, and turns Save into a refusal, a question or
 * the values to write. The calendar does the writing.
 */
export class EditorWindow extends Source implements EventEditor {
  declare readonly events: EventEditorEvents;

  readonly view = new EditorView();
  readonly form = this.own(new EventForm(this.view.panel));
  readonly #reply = this.own(new Reply(this.view));
  /** A save that waits for uploads; closing the editor cancels it. */
  #waitingSave: Promise<boolean> | undefined;
  /** After a failed duration check the marks follow every change. */
  #isIncorrectEventDuration = false;

  constructor() {
    super();
    const { view, form } = this;
    const { folderId, descriptionHtml, roDescriptionHtml } = view.panel.fields;
    // the window has no owner, so that queries find it as a root
    this.own(() => view.destroy());

    view.btnSave.on('click', () => this.save());
    view.btnCancel.on('click', () => this.#cancel());
    view.btnDelete.on('click', () => this.#delete());
    view.btnPrint.on('click', () => this.#print());
    folderId.on('change', (_, id) => form.isFilling || this.#raise.fire('folderchange', id));
    // keys don't rise out of a frame
    for (const editor of [descriptionHtml, roDescriptionHtml]) {
      editor.on(
        'specialkey',
        (_, { key, defaultPrevented }) => key === 'Escape' && !defaultPrevented && view.btnCancel.click(),
      );
    }
    form.on('change', () => this.#refresh());
    form.groups.times.on('timechange', ({ start }) => {
      if (form.isFilling) return;
      this.#raise.fire('startchange', start);
      this.#raise.fire('meetingtimechanged', start);
    });
    this.#reply.on('change', () => form.isFilling || this.#refresh());
    this.#reply.on('declined', (record) => this.#raise.fire('declineevent', record));
    this.#reply.on('accepted', (record, isStillOpen) => {
      view.fire('partstatusset', record);
      if (isStillOpen) this.#raise.fire('saveandcloseeditpanel');
    });
  }

  setData(record: Occurrence, options: EditorOptions): void {
    const isUpdate = options.previousRecord !== undefined;
    if (!isUpdate) this.beforeWindowClose();
    this.form.setData(record, options, (event) => {
      if (isUpdate) {
        this.view.applyRights(event.rights);
        this.#reply.follow(event);
      } else {
        this.view.reset(event.rights);
        this.view.panel.fields.folderId.setVisible(!this.#raise.ask('beforefoldercomboshow'));
        this.#reply.fill(event);
      }
    });
  }

  get editedFields(): EditedField<OccurrenceValues>[] {
    const { event, groups } = this.form;
    const people = [this.form.getValues(), event?.record.getData()].flatMap((values) => values?.attendees ?? []);
    return editedFields({
      hasRoom: people.some(({ role }) => role === 'RoleRoom'),
      isReminderChosen: groups.reminder.isChoiceChanged,
    });
  }

  getEditedRecord(): Occurrence | undefined {
    return this.form.event?.record;
  }

  isEventChanged(): boolean {
    return this.form.isChanged() || this.#reply.isUnsent;
  }

  prepareData(): OccurrenceValues {
    const { form } = this;
    return form.event?.rights.isNew ? form.getValues() : { ...form.groups.times.getValues(), ...form.getChanges() };
  }

  async save(): Promise<void> {
    if (this.#waitingSave || this.#reply.isPending) return;
    if (this.#reply.hasCommentOnly) this.view.panel.fields.replyComment.focus();
    else if (this.#reply.isChanged) await this.#reply.sendChosen();
    else await this.#save(false);
  }

  showTexts(texts: OccurrenceValues): boolean {
    this.form.restore(texts);
    return this.#validate();
  }

  getPendingWork(): Promise<boolean> | undefined {
    return this.form.getPendingWork();
  }

  whileSaving<T>(work: Promise<T>): Promise<T> {
    return whileSaving(this.view, work);
  }

  setStartEndFields(start: Date, end: Date): void {
    this.form.groups.times.setStartEndFields(start, end);
  }

  exchangeOrganizer(organizer: EventAttendee): void {
    for (const part of this.form.groups.all) part.exchangeOrganizer(organizer);
  }

  open(): void {
    this.view.show();
  }

  beforeWindowClose(): void {
    this.#waitingSave = undefined;
    this.#isIncorrectEventDuration = false;
    this.#reply.close();
    this.form.close();
  }

  close(): void {
    this.view.hide();
  }

  /** `fire` and `ask` need the class's own type for their arguments. */
  get #raise(): EditorWindow {
    return this;
  }

  #cancel(): void {
    if (!this.#reply.hasCommentOnly) this.#raise.fire(this.isEventChanged() ? 'confirmcloseedit' : 'canceledit');
    else FormMsg.showChangesWillBeLostConfirm((answer) => answer === 'yes' && this.#raise.fire('canceledit'));
  }

  async #save(isConfirmed: boolean): Promise<void> {
    const { event, groups } = this.form;
    if (!event || !this.#validate()) return;
    const work = this.form.getPendingWork();
    // while uploads run or a message is open, the form may change, so every check runs again afterwards
    if (work) return (await this.#waitFor(work)) ? this.#save(isConfirmed) : undefined;

    const { newDefault } = groups.reminder;
    if (newDefault !== undefined && !isConfirmed) this.#raise.fire('updatedefaultreminder', newDefault);
    if (!event.rights.isNew && !this.isEventChanged()) {
      if (!this.form.hasRefused) return this.#raise.fire('canceledit');
      // the server has taken the values after all, but others may have deleted the event since
      return this.#raise.fire('updateevent', this.prepareData(), 'modifyThis');
    }

    const objection = isConfirmed ? undefined : this.#checkCalendar(event);
    if (!objection) return this.#handOn(event);
    const isOverruled = await overrule(msg(), objection);
    if (isOverruled && this.form.event?.record.id === event.record.id) await this.#save(true);
  }

  async #waitFor(work: Promise<boolean>): Promise<boolean> {
    this.#waitingSave = work;
    this.#refresh();
    const hasSucceeded = await work;
    if (this.#waitingSave !== work) return false;
    this.#waitingSave = undefined;
    this.#refresh();
    return hasSucceeded;
  }

  #validate(): boolean {
    const { count, texts } = this.form.validate();
    if (count > 0) {
      if (!this.view.panel.fields.travelMinutes.isValid()) this.view.showMoreFields(true);
      this.view.el.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus(); // the box gives the focus back to it
      const text = tr('The highlighted [field is|fields are] incorrect.', 'common', { t_pluralityBy: count });
      msg().alert(tr('Validation Warning', 'common'), [text, ...texts].join('\n'));
      return false;
    }
    if (this.#markDuration()) return true;
    this.#isIncorrectEventDuration = true;
    msg().alert(tr('Incorrect event duration', 'calendar'), incorrectDuration());
    return false;
  }

  /** Whether an occurrence ends before the next one starts. */
  #markDuration(): boolean {
    const { event, groups } = this.form;
    const times = groups.times.getTimes();
    if (!times || !event?.rights.isCreator || event.rights.isException) return true;
    const rule = new RecurrenceRule(this.form.getValues().rule);
    const isTooLong = rule.isSet() && rule.isCompatible && outlastsFrequency(times, rule.frequency);
    const { start, end } = this.view.panel.fields;
    for (const field of [start, end]) field.markInvalid(isTooLong ? incorrectDuration() : []);
    return !isTooLong;
  }

  #checkCalendar({ record, rights }: EditedEvent): Objection | undefined {
    const { details, reminder } = this.form.groups;
    const values = this.form.getValues();
    const to = findCalendar(values.folderId)?.folder;
    return (
      to &&
      objectionTo({
        to,
        from: rights.isNew ? undefined : record.t_getFolderRecord()?.folder,
        values,
        formerAttendeeCount: rights.isNew ? 0 : countAttendees(record.getData()),
        isReminderNew: rights.isNew || reminder.isChoiceChanged,
        wantsPrivacy: details.losesPrivacy,
      })
    );
  }

  #handOn({ record, rights }: EditedEvent): void {
    const { attendees = [], rule, folderId } = this.form.getValues();
    const people = attendees.filter(({ creator }) => !creator);
    void MailAddressStore.getInstance().checkAndCreateUnknown(
      people.map(({ emailAddress, displayName }) => ({ address: emailAddress, name: displayName })),
    );
    const route = rights.isNew ? undefined : routeOf(record, this.form.getChanges());
    const ownerOf = (id: string | undefined) => findCalendar(id)?.folder.emailAddress.toLowerCase();
    const editor = this.#raise;
    if (!route) editor.fire('addevent', this.prepareData());
    else if (route === 'askRule') editor.fire('openconfirmchangerule');
    else if (route === 'askPrivate') editor.fire('openconfirmchangeprivateevent');
    else if (route === 'askScope') editor.fire('openconfirmrepeatevent', record.t_isCreator());
    else if (route !== 'askCalendar') editor.fire('updateevent', this.prepareData(), route);
    else
      editor.fire(
        'openconfirmchangecalendarevent',
        rule?.isSet === true,
        ownerOf(folderId) !== ownerOf(record.folderId),
      );
  }

  #delete(): void {
    if (this.form.event?.rights.isCancelled) this.#raise.fire('removecancelledevent');
    else this.#raise.fire('removeevent');
  }

  #print(): void {
    const copy = this.getEditedRecord()?.copy();
    if (!copy) return;
    copy.set(this.form.getChanges());
    this.#raise.fire('printevent', copy);
  }

  #refresh(): void {
    const { event, groups } = this.form;
    if (!event) return;
    const { btnSave } = this.view;
    const isPublic = groups.details.calendar?.placeType === 'FPlacePublic';
    if (this.#reply.isChanged) btnSave.setText(tr('Send', 'common'));
    else if (isPublic) btnSave.setText(tr('Save', 'common'));
    else btnSave.setText(saveTextOf(event, this.form.getValues(), this.form.getChanges()));
    btnSave.setDisabled(this.#waitingSave !== undefined || this.#reply.isPending);
    if (this.#isIncorrectEventDuration) this.#markDuration();
  }
}

const incorrectDuration = () =>
  tr(
    'This event ends after the next occurrence starts. Please shorten the event or change the repeat frequency.',
    'calendar',
  );

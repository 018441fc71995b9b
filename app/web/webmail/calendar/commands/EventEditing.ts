import { startOfDay } from '../../../ui/dates/days.ts';
import { LazyPart } from '../../../ui/LazyPart.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import type { EditQuestions } from '../../common/items/EditedRecord.ts';
import type { askToSave } from '../../frame/application/askToSave.ts';
import { isSameDeep } from '../../frame/data/mapping.ts';
import type { FormMsg } from '../../frame/notices/FormMsg.ts';
import { saveSettings } from '../../frame/start/saveSettings.ts';
import type { CalendarContext } from '../context.ts';
import { Occurrence } from '../data/Occurrence.ts';
import { removedWith } from '../data/OccurrenceStore.ts';
import type { EventAttendee, OccurrenceValues } from '../data/occurrenceFields.ts';
import type { EventTimes } from '../data/times.ts';
import { EventEdit } from './EventEdit.ts';
import type { EventRemoval } from './EventRemoval.ts';
import type { EventWrites, Retry } from './EventWrites.ts';
import type { EditorFeature, EditorOptions, EventEditor } from './editorSeam.ts';
import { hasNewFiles } from './eventUploads.ts';
import { drawnEventValues, getOrganizerData, newEventValues } from './eventValues.ts';
import {
  askScope,
  changeCalendarQuestion,
  changeFutureQuestion,
  changeRepeatingQuestion,
  type ScopeQuestion,
} from './questions.ts';

export interface EventEditingEvents extends SourceEvents {
  /** The editor is wanted: a name that is being typed in a grid is completed first. */
  beforeopen: [];
  /** The views dim the occurrence that the editor holds. */
  recordchange: [record: Occurrence | undefined, previous: Occurrence | undefined];
  beforeclose: [];
  close: [];
  /** A copy with the form's unsaved values. */
  printevent: [record: Occurrence];
}

export interface EditingParts {
  writes: EventWrites;
  removal: EventRemoval;
  feature: EditorFeature;
  prompts: EditQuestions & { askToSave: typeof askToSave } & Pick<typeof FormMsg, 'showFinishChangesMsg'>;
}

/** A write that was refused. `edit` is the one that had sent it. */
interface Refused extends Retry {
  edit?: EventEdit;
}

/** Opens and closes the event editor, and writes what it hands over. After a refusal it opens again with what was typed. */
export class EventEditing extends Source {
  declare readonly events: EventEditingEvents;

  readonly #context: CalendarContext;
  readonly #parts: EditingParts;
  readonly #editor: LazyPart<EventEditor>;
  /** The editor, while it is open. */
  #open: EventEditor | undefined;
  /** Of a stored event. */
  #edit: EventEdit | undefined;
  /** The new event in the editor, when it has been refused before. */
  #refused: Occurrence | undefined;
  /** Refused while the editor held other changes; each gets its turn when the editor closes. */
  readonly #retries: Refused[] = [];
  #unansweredSaves = 0;
  /** What becomes of the values that the editor has handed over last. */
  #handedOver: Promise<void> = Promise.resolve();
  #isAsking = false;

  constructor(context: CalendarContext, parts: EditingParts) {
    super();
    this.#context = context;
    this.#parts = parts;
    const { feature, removal } = parts;
    this.#editor = this.own(new LazyPart(async () => this.#bind(await feature.create())));
    this.listen(context.store, 'update', (_, record, __, names) => {
      if (record === this.record && names.length > 0) this.#edit?.follow();
    });
    this.listen(context.store, 'datachanged', () => this.#edit?.findAgain());
    this.listen(removal, 'removing', (records, scope) => {
      const held = this.record;
      if (held && records.some((record) => removedWith(record, scope)(held))) this.close();
    });
  }

  /** The stored occurrence of which the editor holds a copy. */
  get record(): Occurrence | undefined {
    return this.#edit?.record;
  }

  get isOpen(): boolean {
    return this.#open !== undefined;
  }

  get hasChanges(): boolean {
    return this.#open?.isEventChanged() ?? false;
  }

  /** The editor has closed, but what was typed in it may still be refused. */
  get isSaving(): boolean {
    return this.#unansweredSaves > 0;
  }

  prefetch(): void {
    this.#editor.prefetch();
  }

  newItem(given: OccurrenceValues = {}, attendees: readonly EventAttendee[] = []): void {
    const { calendars } = this.#context;
    if (!calendars.isLoaded) this.listen(calendars, 'load', () => this.newItem(given, attendees), { once: true });
    else this.#whenFree((editor) => this.#showNew(editor, given, attendees));
  }

  async editEvent(given: Occurrence): Promise<void> {
    const [record, open, { store, navigation }] = [given.parentRecord ?? given, this.record, this.#context];
    if (record === open || !record.isPublic()) return;
    // the server gives new files other ids than their uploads had
    if (hasNewFiles(record.getData()))
      await store.whenWritten([record]).then(() => store.refresh([record.id], record, true));
    if (open !== this.record) return;
    this.#whenFree((editor) => this.#show(editor, record));
    navigation.setVisibleDay(record.start);
  }

  /** Creates an event of a range that was drawn and named in a grid. Without a writable calendar nothing happens. */
  async addDrawnEvent(times: EventTimes, summary: string): Promise<void> {
    const { calendars, navigation } = this.#context;
    const folder = calendars.getDefault()?.folder;
    navigation.setVisibleDay(times.start);
    if (folder) this.#retry(await this.#parts.writes.addEvent(drawnEventValues(times, summary, folder)));
  }

  /** A drag is about to give the occurrence these times. */
  showTimes(record: Occurrence, start: Date, end: Date): void {
    if (record === this.record) this.#open?.setStartEndFields(start, end);
  }

  /** True when everything is saved. After a refusal, by whomever, the editor is open. */
  async saveItem(): Promise<boolean> {
    await this.#open?.save();
    await this.#handedOver;
    return !this.isOpen;
  }

  /** Asks first when changes would be lost. */
  leave(): void {
    this.#edit?.interrupt();
    if (!this.hasChanges) this.discard();
    if (!this.#open || this.#isAsking) return;
    this.#isAsking = true;
    this.#parts.prompts.askToSave((answer) => {
      this.#isAsking = false;
      if (answer === 'save') void this.saveItem();
      else if (answer === 'discard') this.discard();
    });
  }

  /** Without a question. A new event that may have been created after all is deleted. */
  discard(): void {
    const refused = this.#refused;
    this.close();
    if (refused) void this.#parts.removal.removeDiscarded(refused);
  }

  close(): void {
    const editor = this.#open;
    if (!editor) return;
    this.fire('beforeclose');
    this.#open = undefined;
    this.#hold(undefined);
    editor.beforeWindowClose();
    editor.close();
    this.fire('close');
    this.#retry(this.#retries.shift());
  }

  #whenFree(show: (editor: EventEditor) => void): void {
    this.fire('beforeopen');
    this.#editor.use((editor) => {
      if (this.hasChanges) this.#parts.prompts.showFinishChangesMsg(summaryIn(editor));
      else show(editor);
    });
  }

  #retry(retry: Refused | undefined): void {
    if (!retry) return;
    this.#editor.use((editor) => {
      if (this.hasChanges) this.#retries.push(retry);
      else if (retry.record) this.#show(editor, retry.record, retry);
      else this.#showNew(editor, retry.values, [], retry);
    });
  }

  #showNew(editor: EventEditor, given: OccurrenceValues, attendees: readonly EventAttendee[], retry?: Retry) {
    const { calendars, navigation } = this.#context;
    const values = newEventValues(given, attendees, calendars.getDefault()?.folder);
    this.#hold(undefined);
    editor.setData(new Occurrence(values), { ...this.#options(true), t_typed: retry?.values });
    this.#refused = retry?.refused;
    this.#open = editor;
    editor.open();
    navigation.setVisibleDay(values.start);
  }

  #show(editor: EventEditor, record: Occurrence, { edit, values }: Partial<Refused> = {}): void {
    this.#open = editor;
    this.#hold(edit ?? this.#createEdit(editor, record));
    this.#edit?.open(values);
  }

  #createEdit(editor: EventEditor, record: Occurrence): EventEdit {
    const parts = {
      store: this.#context.store,
      editor,
      questions: this.#parts.prompts,
      options: () => this.#options(false),
      onReplaced: (now: Occurrence, former: Occurrence) => this.fire('recordchange', now, former),
    };
    return new EventEdit(parts, record);
  }

  #options(t_isNew: boolean): EditorOptions {
    const { writable, names } = this.#context.calendars;
    return { t_isNew, t_folders: writable, t_calendarNames: names };
  }

  #hold(edit: EventEdit | undefined): void {
    const previous = this.record;
    this.#edit?.interrupt();
    this.#edit = edit;
    this.#refused = undefined;
    if (this.record !== previous) this.fire('recordchange', this.record, previous);
  }

  #bind(editor: EventEditor): EventEditor {
    const { calendars, navigation } = this.#context;
    const { removal } = this.#parts;
    const withRecord = (run: (record: Occurrence) => unknown) => this.record && run(this.record);
    const take = (work: Promise<void>) => {
      this.#handedOver = work;
    };
    const confirm = (question: ScopeQuestion) => take(this.#confirm(editor, question));
    editor.on('addevent', (values) => take(this.#add(values)));
    editor.on('updateevent', (_, scope) => take(this.#update(editor, scope, true)));
    editor.on('openconfirmchangerule', () => confirm(changeFutureQuestion(true)));
    editor.on('openconfirmchangeprivateevent', () => confirm(changeFutureQuestion(false)));
    editor.on('openconfirmchangecalendarevent', (repeats, differ) => confirm(changeCalendarQuestion(repeats, differ)));
    editor.on('openconfirmrepeatevent', (isCreator) => confirm(changeRepeatingQuestion(isCreator)));
    editor.on('canceledit', () => this.discard());
    editor.on('confirmcloseedit', () => this.leave());
    editor.on('saveandcloseeditpanel', () => take(this.#saveAfterReply(editor)));
    editor.on('removeevent', () => withRecord((record) => removal.removeEvent([record])));
    editor.on('removecancelledevent', () =>
      withRecord((record) => removal.removeEventFromStore([record], 'modifyAll')),
    );
    editor.on('declineevent', (record) =>
      removal.removeEventFromStore([record], record.followsSeries() ? 'modifyAll' : 'modifyThis'),
    );
    editor.on('printevent', (record) => this.fire('printevent', record));
    editor.on('updatedefaultreminder', (code) =>
      saveSettings({ 'webmail.remainder.minutesBeforeStart': code, 'webmail.remainder.isSet': code >= 0 }),
    );
    editor.on('folderchange', (id) => editor.exchangeOrganizer(getOrganizerData(calendars.get(id)?.folder)));
    editor.on('startchange', (start) => navigation.isDayDisplayed(start) || navigation.changeDate(start));
    editor.on('meetingtimechanged', (start) => navigation.setVisibleDay(startOfDay(start)));
    editor.on('beforefoldercomboshow', () => calendars.writable.length === 1);
    return editor;
  }

  async #add(values: OccurrenceValues): Promise<void> {
    if (!values.folderId) return;
    await this.#closeWith(this.#parts.writes.addEvent(values, { reveal: true, refused: this.#refused }));
  }

  async #closeWith(write: Promise<Refused | undefined>): Promise<void> {
    this.#unansweredSaves++;
    this.close();
    this.#retry(await write.finally(() => this.#unansweredSaves--));
  }

  async #confirm(editor: EventEditor, question: ScopeQuestion): Promise<void> {
    const edit = this.#edit;
    const asked = edit?.record.copy();
    const scope = await askScope(this.#context.messages(), question);
    if (scope && edit === this.#edit) await this.#update(editor, scope, false, undefined, asked);
  }

  /** The reply has set the user's availability: "tentative" is what the form showed before it. */
  async #saveAfterReply(editor: EventEditor): Promise<void> {
    if (!this.hasChanges) return this.close();
    this.#edit?.accept(); // what came with the reply is no news
    await this.#update(editor, 'modifyThis', true, () => {
      const { freeBusy, ...values } = editor.prepareData();
      return freeBusy === undefined || freeBusy === 'Tentative' ? values : { ...values, freeBusy };
    });
  }

  async #update(
    editor: EventEditor,
    modification: api.ModificationType,
    selectUpdated: boolean,
    getData = () => editor.prepareData(),
    asked?: Occurrence,
  ): Promise<void> {
    const edit = this.#edit;
    const changes = await edit?.settle(getData, modification);
    if (!edit || !changes) return;
    const { record } = edit;
    if (changes === 'new') return this.#add(edit.newValues(getData(), modification));
    // the server moves and stretches a series as much as this day, which others may have moved alone
    const isMovedAlone =
      asked &&
      record.get('isException') &&
      (asked.get('isException') || !isSameDeep([asked.start, asked.end], [record.start, record.end]));
    this.#hold(undefined);
    const write = (values: OccurrenceValues, scope: api.ModificationType) =>
      this.#parts.writes.updateEvent(record, { ...values, modification: scope }, { selectUpdated, reveal: true });
    const writeApart = async ({ start, end, isAllDay, ...others }: OccurrenceValues) => {
      const retry = (await write({ start, end, isAllDay }, 'modifyThis')) ?? (await write(others, modification));
      return retry && { ...retry, values: { ...changes, ...retry.values } };
    };
    const written = isMovedAlone && changes.start ? writeApart(changes) : write(changes, modification);
    await this.#closeWith(written.then((retry) => retry && { ...retry, edit }));
  }
}

const summaryIn = (editor: EventEditor) => editor.prepareData().summary ?? editor.getEditedRecord()?.shownSummary;

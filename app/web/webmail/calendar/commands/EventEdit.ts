import { addDays, daysBetween } from '../../../ui/dates/days.ts';
import type * as api from '../../api/api.ts';
import { EditedRecord, type EditQuestions, Missing } from '../../common/items/EditedRecord.ts';
import { findAgain, findRest, readAgain, remainsOf } from '../data/findAgain.ts';
import { namedRule } from '../data/movedRule.ts';
import { Occurrence } from '../data/Occurrence.ts';
import type { OccurrenceStore } from '../data/OccurrenceStore.ts';
import type { EventAttachment, OccurrenceValues } from '../data/occurrenceFields.ts';
import type { EditorOptions, EventEditor } from './editorSeam.ts';
import { addOrganizerToAttendees, completeChange, withoutIdentity } from './eventValues.ts';

export interface EventEditParts {
  store: OccurrenceStore;
  editor: EventEditor;
  questions: EditQuestions;
  options(): EditorOptions;
  /** The occurrence has another record in the store. */
  onReplaced(record: Occurrence, former: Occurrence): void;
}

/** The editor with one stored occurrence, with all attempts to save it: after a refusal it opens again. */
export class EventEdit {
  readonly #parts: EventEditParts;
  readonly #edited: EditedRecord<OccurrenceValues>;
  #record: Occurrence;
  /** The stored files that the server no longer has. */
  #lostFiles: readonly EventAttachment[] = [];
  /** The copy that the editor had when its values were sent. */
  #sentCopy: Occurrence | undefined;
  /** Save has been pressed, and the event is being read or asked about. */
  #comparison: AbortController | undefined;

  constructor(parts: EventEditParts, record: Occurrence) {
    this.#parts = parts;
    this.#edited = new EditedRecord(parts.editor, parts.questions);
    this.#record = record;
  }

  /** The stored occurrence of which the editor holds a copy. */
  get record(): Occurrence {
    return this.#record;
  }

  /** `refused`: shown as unsaved changes over the values of then. What has come since follows. */
  open(refused?: OccurrenceValues): void {
    const { editor, options } = this.#parts;
    editor.setData(this.#sentCopy ?? copyOf(this.record), { ...options(), t_typed: refused });
    editor.open();
    if (!refused) this.accept();
    else if (!this.findAgain()) this.follow();
  }

  /** The present values count as known. */
  accept(): void {
    this.#edited.follow(savedValues(this.record), copyOf(this.record).getData());
  }

  /** The store has changed. True when it holds the occurrence as another record, which the form then shows. */
  findAgain(): boolean {
    const record = findAgain(this.#parts.store, this.#record);
    if (!record || record === this.record) return false;
    this.#replace(record);
    return true;
  }

  /** The record has changed. */
  follow(): void {
    const { editor, options } = this.#parts;
    const [typed, copy, previousRecord] = [editor.prepareData(), copyOf(this.record), editor.getEditedRecord()];
    // changes stay in an editable form, though the user may only read the event by now: the server's refusal keeps them
    if (previousRecord && editor.isEventChanged()) copy.put('access', previousRecord.get('access'));
    editor.setData(copy, { ...options(), previousRecord });
    this.#edited.follow(savedValues(this.record), copy.getData(), typed);
  }

  /** What is to be written; nothing when the user goes on editing, or has left. */
  async settle(
    getData: () => OccurrenceValues,
    scope: api.ModificationType,
  ): Promise<OccurrenceValues | 'new' | undefined> {
    if (this.#comparison) return undefined;
    const { editor } = this.#parts;
    const { signal } = (this.#comparison = new AbortController());
    const form = {
      get editedFields() {
        return editor.editedFields;
      },
      getData,
      showTexts: (texts: OccurrenceValues) => editor.showTexts(texts),
    };
    try {
      const changes = await editor.whileSaving(
        this.#edited.settle(form, () => this.#read(getData, scope, signal), signal),
      );
      this.#sentCopy = editor.getEditedRecord();
      return changes;
    } finally {
      this.#comparison = undefined;
    }
  }

  /** Of a new event in place of one that is gone. Files that have gone with it are left out, as the user has been told. */
  newValues(typed: OccurrenceValues, modification: api.ModificationType): OccurrenceValues {
    const { values } = completeChange(this.record, { ...typed, modification });
    if (modification === 'modifyThis') values.rule = { isSet: false };
    const { attachments = [], ...others } = withoutIdentity({ ...this.record.getData(), ...values });
    return { ...others, attachments: attachments.filter(({ id }) => !this.#lostFiles.some((lost) => lost.id === id)) };
  }

  /** Gives up an attempt to save: nothing is written afterwards. */
  interrupt(): void {
    this.#comparison?.abort();
  }

  async #read(
    getData: () => OccurrenceValues,
    scope: api.ModificationType,
    signal: AbortSignal,
  ): Promise<object | Missing> {
    const { editor, store } = this.#parts;
    const found = await readAgain(store, this.record);
    const isForSeries = scope !== 'modifyThis' && this.record.followsSeries();
    const rest = found || !isForSeries ? undefined : await findRest(store, this.record, scope);
    if (signal.aborted) return {};
    if (found && found !== this.record) this.#replace(found);
    if (rest && rest !== this.record) this.#goOnWith(rest);
    await editor.getPendingWork(); // the form has followed what was read
    // a guest can't make it anew, and the write will tell
    if (found || rest || !this.record.t_isCreator()) return savedValues(this.record);
    const { attendees, attachments } = { ...this.record.getData(), ...getData() };
    const { isDeleted, files } = await remainsOf(store, this.record);
    this.#lostFiles = attachments.filter(({ id, file }) => !file && !files.some((stored) => stored.id === id));
    return new Missing({
      isDeleted,
      invitesGuests: Occurrence.getAttendeeCountWithoutCreator(attendees) > 0,
      lostFiles: this.#lostFiles.map(({ name = '' }) => name),
    });
  }

  /** The opened day is gone, but not the rest of its series, to which the changes go. */
  #goOnWith(rest: Occurrence): void {
    const { editor } = this.#parts;
    const { start, end, isAllDay } = this.record;
    const typed = { start, end, isAllDay, ...editor.prepareData() };
    const days = daysBetween(start, rest.start);
    editor.showTexts({ start, end, isAllDay }); // the other day's times are no change
    this.#replace(rest);
    editor.showTexts({
      start: addDays(typed.start, days),
      end: addDays(typed.end, days),
      isAllDay: typed.isAllDay,
      rule: typed.rule && namedRule(typed.rule, typed.start),
    });
  }

  #replace(record: Occurrence): void {
    const former = this.#record;
    this.#record = record;
    this.#parts.onReplaced(record, former);
    this.follow();
  }
}

function copyOf(record: Occurrence): Occurrence {
  const copy = record.copy();
  copy.put('attendees', addOrganizerToAttendees(record.get('attendees'), record.t_getFolderRecord()?.folder));
  return copy;
}

/** Without what the user has changed and the server hasn't accepted yet. */
const savedValues = (record: Occurrence) => copyOf(record.savedVersion() ?? record).getData();

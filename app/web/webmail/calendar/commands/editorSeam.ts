// How the calendar and the event editor meet. The editor never writes: it works on a copy and hands its values over.

import type { Question, Source, SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import type { EditedField } from '../../common/items/EditedRecord.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { EventAttendee, OccurrenceValues } from '../data/occurrenceFields.ts';
import type { CalendarNames, WriteableCalendar } from '../folders/CalendarFolders.ts';

export interface EditorOptions {
  t_isNew: boolean;
  t_folders: readonly WriteableCalendar[];
  t_calendarNames: ReadonlyMap<string, CalendarNames>;
  /** The server has refused these values: they are put into the form over the stored ones, as unsaved changes. */
  t_typed?: OccurrenceValues;
  /**
   * The open occurrence has changed, by a drag or on the server; this is the copy that the editor had. Fields that the
   * user has touched keep their values. The others have to follow, or Save would write their old values back.
   */
  previousRecord?: Occurrence;
}

export interface EventEditorEvents extends SourceEvents {
  addevent: [values: OccurrenceValues];
  /** Of an occurrence that needs no question. */
  updateevent: [values: OccurrenceValues, scope: api.ModificationType];
  /** These four ask for the scope; after a yes, what `prepareData` gives is written. */
  openconfirmchangerule: [];
  openconfirmchangeprivateevent: [];
  openconfirmchangecalendarevent: [isRecurrent: boolean, areOwnersDiffer: boolean];
  openconfirmrepeatevent: [isCreator: boolean];
  /** Ends the edit without a write. */
  canceledit: [];
  /** Cancel with changes in the form: the user is asked whether to save them. */
  confirmcloseedit: [];
  /** The server has accepted the user's reply to an invitation; other changes are yet to be written. */
  saveandcloseeditpanel: [];
  removeevent: [];
  /** Without any question. */
  removecancelledevent: [];
  /** The server has accepted a decline, which may come after the editor has gone on to another event. */
  declineevent: [record: Occurrence];
  /** A copy with the form's unsaved values. */
  printevent: [record: Occurrence];
  /** The code of the reminder field, which is to be the default of new events. */
  updatedefaultreminder: [code: number];
  /** The user has chosen another calendar; `exchangeOrganizer` follows. */
  folderchange: [folderId: string];
  /** The start field has a new value; the views follow it. */
  startchange: [start: Date];
  /** The user has changed the meeting's time. */
  meetingtimechanged: [start: Date];
  /** Refused while there is more than one calendar to choose from; otherwise the editor hides its field. */
  beforefoldercomboshow: Question<[]>;
}

export interface EventEditor extends Source {
  readonly events: EventEditorEvents;
  /** What can be in a question when others have changed it, too. */
  readonly editedFields: readonly EditedField<OccurrenceValues>[];
  /** A new event comes as a record without an id. */
  setData(record: Occurrence, options: EditorOptions): void;
  /** What `setData` gave last, until the editor closes. */
  getEditedRecord(): Occurrence | undefined;
  isEventChanged(): boolean;
  /** All values of a new event; of an existing one the times, and what the user has changed. */
  prepareData(): OccurrenceValues;
  /** Puts texts into their fields, as unsaved changes. False when they can't be saved so, of which the user is told. */
  showTexts(texts: OccurrenceValues): boolean;
  /** As the Save button does. Ends when the values are handed over, or the editor has refused. */
  save(): Promise<void>;
  /** Work that the form has still to do before its values hold; missing when nothing runs. */
  getPendingWork(): Promise<boolean> | undefined;
  /** Masks the editor and takes no input until the work is done. */
  whileSaving<T>(work: Promise<T>): Promise<T>;
  setStartEndFields(start: Date, end: Date): void;
  /** Removes the former organizer's row and any other with this address, and adds this one. */
  exchangeOrganizer(organizer: EventAttendee): void;
  open(): void;
  /** Forgets the edited record; `close` follows. */
  beforeWindowClose(): void;
  close(): void;
}

export interface EditorFeature {
  /** Loads the editor's code and makes it, at its first use. */
  create(): Promise<EventEditor>;
  /**
   * The checks before a move by the context menu; they show their messages and questions themselves. True allows the
   * move.
   */
  controlDataBeforeMoveToCalendar(to: Folder, from: Folder, values: OccurrenceValues): Promise<boolean>;
}

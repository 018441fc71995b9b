import type { BaseField } from '../../../ui/fields/BaseField.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import type { EditorOptions } from '../commands/editorSeam.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { EventAttendee, OccurrenceValues } from '../data/occurrenceFields.ts';
import type { Rights } from './form/Rights.ts';

/** The event that the editor shows. */
export interface EditedEvent {
  /** The editor's own copy, as the server holds it. A new event has no id. */
  record: Occurrence;
  rights: Rights;
  options: EditorOptions;
  /** The attachments without the pictures of the description. The controller adds those again at a save. */
  files: readonly api.Attachment[];
}

export interface Invalid {
  /** The number of fields that are marked. */
  count: number;
  /** Further lines for the warning. */
  texts?: readonly string[];
}

export interface EditorPartEvents extends SourceEvents {
  /** The user has changed something; the controller renews the text of the Save button. */
  change: [];
}

/**
 * One group of the editor's fields with its own state. The controller calls all parts in the order of `parts.ts`; a
 * part shows, hides and disables its own fields by `event.rights`.
 */
export abstract class EditorPart extends Source {
  declare readonly events: EditorPartEvents;

  /** Shows an event in place of the one before, as the unchanged state. */
  abstract fill(event: EditedEvent): void;

  /** The open event has changed on the server. What the user has touched stays; the rest follows. */
  abstract follow(event: EditedEvent): void;

  /**
   * After `fill`: puts values into the form that the server has refused. Those that differ from the event's are unsaved
   * changes.
   */
  abstract restore(typed: OccurrenceValues): void;

  /** All its values, for a new event, the checks and the print. Called at every change, so it must be cheap. */
  abstract getValues(): OccurrenceValues;

  /** Only what the user has changed; nothing else of an existing event is written. */
  abstract getChanges(): OccurrenceValues;

  /** Also true for input that is no value yet, such as half an address. */
  isChanged(): boolean {
    return Object.keys(this.getChanges()).length > 0;
  }

  /** Save is about to read the form: input that still waits is taken in. */
  commit(): void {}

  /** Marks the fields that can't be saved. */
  validate(): Invalid {
    return { count: 0 };
  }

  /** Work that Save must wait for, if there is any. False keeps the editor open. */
  getPendingWork(): Promise<boolean> | undefined {
    return undefined;
  }

  /** The user has chosen a calendar, whose owner organizes the event from now on. */
  exchangeOrganizer(_organizer: EventAttendee): void {}

  /** The edit has ended: timers, requests and popovers end, and late answers are dropped. */
  close(): void {}

  protected notifyChange(): void {
    this.fire('change');
  }
}

/** Unlike `isDirty`, this also holds for a field that is hidden or disabled by now. */
export function isTouched<V>(field: BaseField<V>): boolean {
  return !field.isEqual(field.getValue(), field.originalValue);
}

/** Gives the field the server's new value as its baseline, and shows it unless the user has entered another. */
export function followField<V>(field: BaseField<V>, value: V): void {
  if (isTouched(field)) field.setOriginalValue(value);
  else if (!field.isEqual(field.getValue(), value)) field.setValue(value, { initial: true, silent: true });
}

export function fillField<V>(field: BaseField<V>, value: V): void {
  field.setValue(value, { initial: true, silent: true });
  field.clearInvalid();
}

export function valuesOf(parts: readonly EditorPart[]): OccurrenceValues {
  return Object.assign({}, ...parts.map((part) => part.getValues()));
}

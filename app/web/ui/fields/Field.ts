import type { Component, ComponentEvents } from '../Component.ts';
import type { Question } from '../Source.ts';

export interface FieldEvents<V = unknown> extends ComponentEvents {
  /** The value has changed, by the user or by code that didn't ask for silence. */
  change: [field: Field<V>, value: V, before: V];
  dirtychange: [field: Field<V>, isDirty: boolean];
  validitychange: [field: Field<V>, isValid: boolean];
}

export interface SetOptions {
  /** The value becomes the one from which changes are counted. */
  initial?: boolean;
  /** No event is raised. */
  silent?: boolean;
}

/**
 * What a form needs of a field. `BaseField` has all of it; a component that is a field beside other things implements
 * it itself.
 */
export interface Field<V = unknown> extends Component {
  readonly events: FieldEvents<V>;
  /** False, or a name that begins with `ignore:`, keeps the field out of the form's values. */
  readonly isFormField?: boolean;
  /** The key in the values of its form, unless the form names it. */
  name: string;
  getValue(): V;
  /** No value empties the field. */
  setValue(value: V | null | undefined, options?: SetOptions): void;
  /** Differs from the value that was last loaded, saved or reset. A disabled field never does. */
  isDirty(): boolean;
  reset(): void;
  /** Takes the present value as unchanged. */
  resetOriginalValue(): void;
  /** Takes another value as the unchanged one, and leaves the present one alone. */
  setOriginalValue?(value: V): void;
  /** What is stored isn't known: every value is a change, until one is loaded, saved or reset. */
  forgetOriginalValue?(): void;
  /** The verdict alone; nothing is seen of it. */
  isValid(): boolean;
  /** The verdict, shown at the field. */
  validate(): boolean;
  clearInvalid(): void;
  setReadOnly(isReadOnly: boolean): void;
}

export interface KeyEvents<F> {
  keydown: [field: F, event: KeyboardEvent];
  keyup: [field: F, event: KeyboardEvent];
  /** A key that moves or ends instead of writing: Enter, Esc, Tab, arrows and their like. */
  specialkey: [field: F, event: KeyboardEvent];
}

export interface FocusEvents<F> {
  /** A refusal keeps the focus where it is, as while a message is open. */
  beforefocus: Question<[field: F]>;
  focus: [field: F, event: FocusEvent];
  /** The user has left the field. Not raised when another window comes to the front, or when the field vanishes. */
  blur: [field: F, event: FocusEvent];
}

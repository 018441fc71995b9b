import type { Field } from '../../ui/fields/Field.ts';
import type { Form } from '../../ui/fields/Form.ts';

/** What a form held when its save went out. The user may go on typing until the answer comes. */
export class SentValues {
  readonly #values: Map<Field, unknown>;

  constructor(form: Form | undefined) {
    // the value of a disabled field isn't sent
    const fields = form?.getFields().filter((field) => !field.hidden && !field.el.closest('[data-disabled]')) ?? [];
    this.#values = new Map(fields.map((field) => [field, field.getValue()]));
    // until the server has confirmed them, it may hold the old values or these
    for (const field of fields) if (field.isDirty()) field.forgetOriginalValue?.();
  }

  get haveChangedSince(): boolean {
    return [...this.#values.keys()].some((field) => this.#hasChanged(field));
  }

  /** The server has them: what was typed since stays, as a change. */
  markAsSaved(): void {
    for (const [field, value] of this.#values) {
      if (this.#hasChanged(field)) field.setOriginalValue?.(value);
      else field.resetOriginalValue();
    }
  }

  #hasChanged(field: Field): boolean {
    return JSON.stringify(field.getValue()) !== JSON.stringify(this.#values.get(field));
  }
}

import { Button } from '../../../ui/buttons/Button.ts';
import { Container, type ContainerEvents } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import type { Field } from '../../../ui/fields/Field.ts';
import { ListField } from '../../../ui/fields/ListField.ts';
import { tr } from '../../locale/translate.ts';

export interface FilterRowEvents extends ContainerEvents {
  /** The user has chosen another target or action type, which changes the choices of the other rows. */
  typechange: [];
  addrow: [];
  removerow: [];
}

/** A line of the structured editor: its fields, then its buttons. */
export abstract class AbstractFilterRow extends Container {
  static override readonly cls: string = 'filterRow';
  static override readonly bodyCls: string = 'filterRowFields';
  declare readonly events: FilterRowEvents;

  readonly removeButton = this.#button('removeRemoveRow', 'cancelIcon', tr('Remove row', 'Filters'), 'removerow');
  /** The newer look has one button below all rows instead. */
  readonly addButton =
    environment.look === 'older'
      ? this.#button('filterAddRow', 'addIcon', tr('Add row', 'Filters'), 'addrow')
      : undefined;

  constructor() {
    super();
    const items = this.addButton ? [this.removeButton, this.addButton] : [this.removeButton];
    this.own(new Container({ cls: 'filterRowTools editOnly', items })).mount(this.el);
  }

  /** Shown or not. */
  protected abstract get allFields(): readonly Field[];

  /** Gives back what it was filled with. */
  protected abstract get isUnchanged(): boolean;

  setReadOnly(isReadOnly: boolean): void {
    for (const field of this.allFields) field.setReadOnly(isReadOnly);
  }

  /** Marks the fields that are wrong. What is stored already isn't judged. */
  validate(): boolean {
    if (this.isUnchanged) {
      this.clearInvalid();
      return true;
    }
    return this.allFields.filter((field) => !field.validate()).length === 0;
  }

  /** The text that the choices are about. What is typed after a press on one would else go on in another row. */
  focusText(): void {
    this.allFields.find((field) => !(field instanceof ListField || field.hidden))?.focus();
  }

  protected clearInvalid(): void {
    for (const field of this.allFields) field.clearInvalid();
  }

  #button(itemId: string, iconCls: string, tooltip: string, event: 'addrow' | 'removerow'): Button {
    return new Button({ itemId, iconCls, tooltip, isFlat: true, run: () => this.fire(event) });
  }
}

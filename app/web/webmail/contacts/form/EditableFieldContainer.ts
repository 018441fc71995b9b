import { Button } from '../../../ui/buttons/Button.ts';
import type { Component } from '../../../ui/Component.ts';
import { Container, type ContainerEvents } from '../../../ui/Container.ts';
import type { TextField } from '../../../ui/fields/TextField.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { ContactsUtils, type TypedEntry } from '../../common/people/cache/ContactsUtils.ts';
import { isSameDeep } from '../../frame/data/mapping.ts';
import { tr } from '../../locale/translate.ts';

/** What a row edits its entry with. */
export interface RowInput<E> {
  readonly component: Component;
  readonly fields: readonly TextField[];
  /** The entry with what the fields hold; nothing when it has become empty. */
  read(): E | undefined;
}

/** One list of a contact: e-mail addresses, phone numbers, web or postal addresses. */
export interface EntryKind<E extends TypedEntry> {
  itemId: string;
  /** Those that can be added; an empty list shows a row of the first. */
  types: readonly NonNullable<E['type']>[];
  /** Entries of this type bring their own label. */
  customType: string;
  createInput(entry: E, label: string): RowInput<E>;
  /** Entries without a row are saved as they came. */
  hasRow?(entry: E): boolean;
}

export interface EditableFieldContainerEvents extends ContainerEvents {
  change: [];
}

/** Typed entries as rows. A row keeps the entry that it was made of and changes only its value; an empty row is dropped. */
export class EditableFieldContainer<E extends TypedEntry> extends Container {
  static override readonly alias: string = 'editablefieldcontainer';
  static override readonly cls: string = 'editableFieldContainer';
  declare readonly events: EditableFieldContainerEvents;

  readonly #kind: EntryKind<E>;
  #rows: { entry: E; input: RowInput<E> }[] = [];
  #loaded: readonly E[] = [];
  #originalValue: readonly E[] = [];

  constructor(kind: EntryKind<E>) {
    super({ itemId: kind.itemId });
    this.#kind = kind;
  }

  get fields(): TextField[] {
    return this.#rows.flatMap(({ input }) => input.fields);
  }

  /** The fields of the row that shows a loaded entry. */
  fieldsOf(entry: E | undefined): readonly TextField[] {
    return this.#rows.find((row) => row.entry === entry)?.input.fields ?? [];
  }

  /** Sets the unchanged state. */
  setValue(entries: readonly E[] = []): void {
    this.removeAll();
    this.#rows = [];
    this.#loaded = entries;
    const shown = entries.filter((entry) => this.#kind.hasRow?.(entry) ?? true);
    for (const entry of shown.length > 0 ? shown : [newEntry<E>(this.#kind.types[0])]) this.#addRow(entry);
    this.#originalValue = this.getValue();
  }

  getValue(): E[] {
    const entries = this.#rows.flatMap(({ input }) => input.read() ?? []);
    this.#loaded.forEach((entry, place) => {
      if (this.#kind.hasRow?.(entry) === false) entries.splice(place, 0, entry);
    });
    return entries;
  }

  isDirty(): boolean {
    return !isSameDeep(this.getValue(), this.#originalValue);
  }

  #addRow(entry: E, index = this.#rows.length): RowInput<E> {
    const { customType, createInput, types } = this.#kind;
    const [{ labelName }] = ContactsUtils.addToModelItemLabelName([entry], customType);
    const label = labelName ?? tr('Other', 'contacts', { t_comment: 'another kind of phone number or address' });
    const input = createInput(entry, label);
    const row = { entry, input };
    const addBelow = (type: E['type']) => {
      menu.hide(); // gives the focus back to its button
      const [first] = this.#addRow(newEntry<E>(type), this.#rows.indexOf(row) + 1).fields;
      first.focus();
      first.el.scrollIntoView({ block: 'nearest' });
    };
    const menu = new Menu({
      items: types.map((type) => ({
        itemId: type,
        text: ContactsUtils.getNameByType(type),
        run: () => addBelow(type),
      })),
    });
    const add = new Button({
      cls: 'addIcon',
      iconCls: 'addIcon',
      tooltip: tr('Add', 'common'),
      isFlat: true,
      isTabStop: false, // Tab goes from field to field; Alt+Down does what the button does
      menu,
    });
    add.setSubject(label);
    for (const field of input.fields) {
      field.on('change', () => this.fire('change'));
      field.input.setAttribute('aria-keyshortcuts', 'Alt+ArrowDown');
      field.on('keydown', (_, event) => {
        if (event.key !== 'ArrowDown' || !event.altKey || !add.el.checkVisibility()) return;
        event.preventDefault();
        menu.toggleBy(add, true);
      });
    }
    this.#rows.splice(index, 0, row);
    this.add(new Container({ cls: 'editableField', items: [input.component, add] }), index);
    return input;
  }
}

function newEntry<E extends TypedEntry>(type: E['type']): E {
  return { type, extension: { label: '', groupId: '' } } as unknown as E; // all other members of an entry are optional
}

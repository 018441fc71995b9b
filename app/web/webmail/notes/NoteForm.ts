/*
 * Provides the form in which a note is written or edited: a text area and a colour palette whose
 * choice also tints the form. setData fills both and remembers the colour it began with, isChanged
 * compares against that, and getData reads the values back for saving. The look decides whether
 * the palette sits in the toolbar or in the form itself.
 */
import { Filler } from '../../ui/buttons/Separator.ts';
import { environment } from '../../ui/environment.ts';
import { TextArea } from '../../ui/fields/TextArea.ts';
import type { EditedField } from '../common/items/EditedRecord.ts';
import { createItemEditor, ItemForm } from '../common/items/itemEditor.ts';
import { msg } from '../frame/application/Msg.ts';
import { tr } from '../locale/translate.ts';
import './NoteForm.css';
import type { NoteModel } from './NoteModel.ts';
import type { NoteValues } from './NotesStore.ts';
import { colorName, colorOf, colorStyle, createPalette, defaultColor, hexOf } from './noteColors.ts';

/**
 * Compared with the trimmed text's length in UTF-16 units, so an emoji such as 😀 counts as two.
 * Exactly 30,000 still passes; 30,001 doesn't.
 */
const LONGEST_NOTE = 30_000;

export function createNoteEditor() {
  return createItemEditor(new NoteForm(), {
    itemId: 'noteseditorpanel',
    create: { title: tr('New Note', 'notes'), button: tr('CREATE', 'notes') },
    edit: { title: tr('Edit Note', 'notes'), button: tr('EDIT', 'notes') },
  });
}

class NoteForm extends ItemForm<NoteModel, NoteValues> {
  static override readonly cls: string = 'itemForm noteForm';
  static override readonly layout = 'column';

  override readonly editedFields: readonly EditedField<NoteValues>[] = [
    { names: ['text'], label: tr('Note', 'notes'), merge: 'lines' },
    { names: ['color'], label: tr('Color', 'notes'), inWords: ({ color }) => (color ? colorName(color) : '') },
  ];

  readonly #palette = createPalette({ itemId: 'noteColorPicker' });
  readonly #text = new TextArea({ itemId: 'noteEditorText', label: tr('Enter Note', 'notes'), labelAbove: true });
  /**
   * Field initialisers run from top to bottom, so #palette has to be declared above this line.
   */
  override readonly toolbarItems = environment.look === 'older' ? [new Filler(), this.#palette] : [];
  #initialColor = '';

  constructor() {
    super({ itemId: 'noteEditorForm' });
    if (environment.look === 'newer') this.add(this.#palette);
    this.add(this.#text).on('change', () => this.fire('change'));
    this.#palette.on('select', () => this.#showColor());
  }

  override get canSave(): boolean {
    return this.#text.getValue() !== '';
  }

  /**
   * Without a note the form starts with the default colour and an empty text. The form is tinted
   * by an explicit call at the end, after the palette has its value.
   */
  override setData(note: NoteModel | undefined): void {
    this.#initialColor = hexOf(note ? note.get('color') : defaultColor());
    this.#palette.select(this.#initialColor, true);
    this.#text.setValue(note?.getText() ?? '', { initial: true });
    this.#showColor();
  }

  override getData(): NoteValues {
    const color = colorOf(this.#palette.value);
    // Spreading undefined adds no key: without a colour the result is { text } alone, and the
    // note's own colour isn't overwritten.
    return { text: this.#text.getValue().trim(), ...(color && { color }) };
  }

  /**
   * Checks the length again, because a text merged by lines can be longer than either of its
   * sources. The palette stays as it is.
   */
  override showTexts({ text }: Partial<NoteValues>): boolean {
    this.#text.setValue(text);
    return this.validate();
  }

  override isChanged(): boolean {
    // Compares values and not clicks: choosing another colour and then the first one again counts
    // as no change.
    return this.#text.isDirty() || this.#palette.value !== this.#initialColor;
  }

  override validate(): boolean {
    if (this.getData().text.length <= LONGEST_NOTE) return true;
    const text = tr('Notes exceeded the limit of %1  characters.', 'common', { t_args: [LONGEST_NOTE] });
    msg().showError(tr('Warning', 'common'), text);
    return false;
  }

  override focus(): void {
    this.#text.focus();
  }

  #showColor(): void {
    this.el.style.cssText = colorStyle(colorOf(this.#palette.value));
  }
}

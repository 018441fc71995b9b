/*
 * Runs a Form with its real fields and checks what goes in through load and setValues against what
 * comes out through values, changes and allValues. The first two tests build a fresh form with
 * makeForm; the others make their own, so no form is shared between tests. The record note is
 * shared, but its set does nothing, so it keeps its data. Some checks are made by the compiler
 * alone and need a type check to count.
 */
import { expect, expectTypeOf, test } from 'vitest';
import { Checkbox } from './Checkbox.ts';
import { Form } from './Form.ts';
import { RadioGroup } from './RadioGroup.ts';
import { TextField } from './TextField.ts';

type Place = 'right' | 'bottom';
interface Note {
  id: string;
  summary: string;
  isDone: boolean;
  place: Place;
}
/** A record as the client has them. */
const record = (data: Note) => ({ data, getData: () => data, set(_changes: Partial<Note>): void {} });
const note = record({ id: '7', summary: 'Buy milk', isDone: true, place: 'bottom' });

const makeForm = () =>
  new Form({
    summary: new TextField({ allowBlank: false }),
    isDone: new Checkbox(),
    place: new RadioGroup<Place>({
      value: 'right',
      options: [
        { value: 'right', text: 'Right' },
        { value: 'bottom', text: 'Bottom' },
      ],
    }),
  });

test('is filled from a record and gives back what has changed, in the types of the record', () => {
  const form = makeForm();
  const told: boolean[] = [];
  form.on('dirtychange', (_, isDirty) => told.push(isDirty));
  form.load(note);
  expect([form.values, form.isDirty(), form.changes]).toEqual([
    { summary: 'Buy milk', isDone: true, place: 'bottom' },
    false,
    {},
  ]);
  form.fields.summary.setValue('Buy bread');
  form.fields.isDone.setValue(false);
  expect(form.changes).toEqual({ summary: 'Buy bread', isDone: false });
  // Checks by type that the changes fit the record; the data stays as it was.
  note.set(form.changes);
  form.resetOriginalValue();
  form.load({ isDone: true }); // what isn't named stays
  expect(form.values).toEqual({ summary: 'Buy bread', isDone: true, place: 'bottom' });
  // One true for two edits, since the form was dirty already after the first; false comes only
  // once the last dirty field is reset. Neither load adds an entry.
  expect(told).toEqual([true, false]);

  expectTypeOf(form.values.place).toEqualTypeOf<Place | undefined>();
  expectTypeOf(form.fields.summary).toEqualTypeOf<TextField>();
  // @ts-expect-error a number is no text
  const wrong = () => form.load({ summary: 1 });
  // @ts-expect-error the record holds something else under this name
  const wrongRecord = () => form.load({ data: { isDone: 'yes' }, getData: () => ({}) });
  // Neither function is called; naming them here keeps them in use.
  expect([wrong, wrongRecord]).toHaveLength(2);
});

test('fields run their rules in the order in which they are filled', () => {
  const form = makeForm();
  form.fields.summary.on('change', () => form.fields.place.setValue('right'));
  // The place becomes bottom first, then the change of the summary sets it to right. In the second
  // load the summary goes first, so bottom has the last word.
  form.load({ place: 'bottom', summary: 'x' });
  expect(form.values.place).toBe('right');
  form.load({ summary: 'y', place: 'bottom' });
  expect(form.values.place).toBe('bottom');
});

test('what is disabled, hidden or no part of the form has no value, but can be filled', () => {
  const form = new Form({
    a: new TextField(),
    b: new TextField({ disabled: true }),
    c: new TextField({ hidden: true }),
    d: new TextField({ isFormField: false }),
    'ignore:e': new TextField(),
  });
  form.setValues({ a: '1', b: '2', c: '3', d: '4', 'ignore:e': '5' });
  expect([form.values, form.changes]).toEqual([{ a: '1' }, { a: '1' }]);
  // Disabled and hidden fields are back, but d and the ignored name stay out even here.
  expect(form.allValues).toEqual({ a: '1', b: '2', c: '3' });
  expect(form.fields.d.getValue()).toBe('4');
});

test('a form takes in fields while it lives, and lets them go', () => {
  const form: Form = new Form({});
  const phone = form.add('phone', new TextField({ allowBlank: false }));
  phone.setValue('112');
  expect([form.isDirty(), form.values]).toEqual([true, { phone: '112' }]);
  // A name holds one field: the second takes the place of the first, whose 112 no longer counts.
  const second = form.add('phone', new TextField({ value: '113' }));
  expect(form.values).toEqual({ phone: '113' });
  // The form listens for the end of its fields, so no call of remove is needed.
  second.destroy();
  expect(form.values).toEqual({});
});

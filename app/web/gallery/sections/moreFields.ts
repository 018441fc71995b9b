/*
 * Shows a further set of form fields in two columns, followed by a small list with a label that
 * can be edited in place and a ring of progress. The fields, the editor and the edited label are
 * made once, when the module loads, and show only wraps them in new containers. A double click on
 * the label and the exported opener take the same path into the editor.
 */
import type { Component } from '../../ui/Component.ts';
import { Container } from '../../ui/Container.ts';
import { ComboBox } from '../../ui/fields/ComboBox.ts';
import { Editor } from '../../ui/fields/Editor.ts';
import { ErrorField } from '../../ui/fields/ErrorField.ts';
import { ExpandDisplayField } from '../../ui/fields/ExpandDisplayField.ts';
import { FileChooser } from '../../ui/fields/FileChooser.ts';
import { NumberField } from '../../ui/fields/NumberField.ts';
import { ProgressBar } from '../../ui/fields/ProgressBar.ts';
import { progressRing } from '../../ui/fields/progressRing.ts';
import { RadioButtonGroup } from '../../ui/fields/RadioButtonGroup.ts';
import { SearchField } from '../../ui/fields/SearchField.ts';
import { TextArea } from '../../ui/fields/TextArea.ts';
import { child, html } from '../../ui/render.ts';

export const title = 'More fields';
export const order = 62;

/**
 * The line breaks inside this literal are part of the value. It is long enough to give the growing
 * text area and the expanding display field several lines to deal with.
 */
const LONG = `We meet at the north entrance and bring the plans and the two samples of the floor, so that we can decide on the spot.
Who comes by train is fetched at the station at half past nine.
Lunch is at noon, with the people from the workshop.
Afterwards we look at the old hall, and those who like go on to the harbour.`;

/**
 * One array of choices for both radio groups and the combo box, so a change here shows in all
 * three.
 */
const scopes = [
  { value: 'day', text: 'Day' },
  { value: 'week', text: 'Week' },
  { value: 'month', text: 'Měsíc' },
];
/**
 * These instances outlive a single call of show: a second call would put the same fields into a
 * new container, not fresh ones.
 */
const left: Component[] = [
  new SearchField({ label: 'Search', emptyText: 'Search contact…', value: 'Ben' }),
  new TextArea({ label: 'Notes', value: 'A line\nand another one' }),
  new TextArea({ label: 'Grows', value: LONG, autoHeight: true, minHeight: 44, maxAutoHeight: 260 }),
  new NumberField({ label: 'Minutes', value: 90, minValue: 0, entryWidth: 120 }),
  new FileChooser({ label: 'Photo', buttonText: 'Choose a file', buttonIconCls: 'attachment' }),
  new ErrorField({ value: 'The password is wrong.' }),
];
const right: Component[] = [
  new ExpandDisplayField({ label: 'Description', value: LONG }),
  new ExpandDisplayField({ label: 'Place', value: 'At the harbour' }),
  new RadioButtonGroup({ label: 'Show', value: 'week', options: scopes }),
  new RadioButtonGroup({ label: 'Disabled', value: 'week', options: scopes, disabled: true }),
  new ComboBox({ label: 'In a sentence', value: 'day', choices: scopes, cls: 'slimCombo' }),
  new ProgressBar({ value: 0.4, text: 'Plan-2.pdf, 40 %' }),
  new ProgressBar(),
];

/**
 * A single editor is enough, because the element to edit is handed over at each start.
 */
const editor = new Editor();
/**
 * A real element instead of a string, since startEdit needs a node to work on. A node has one
 * place in the page, so drawing the section twice would move it.
 */
const edited = document.createElement('span');
edited.textContent = 'Letters';
export const opens = { editor: () => editor.startEdit(edited) };

/**
 * The middle list mixes two strings with the element. Only the row whose entry is that very
 * element passes the comparison on a double click; Inbox and Projects do nothing.
 */
export const show = () => html`
  <div class="gallery-panel" style="display: grid; grid-template-columns: repeat(auto-fit, minmax(min(100%, 400px), 1fr)); gap: 40px; align-items: start">
    ${[left, right].map((items) => child(new Container({ layout: 'fields', items })))}
    <div>${['Inbox', edited, 'Projects'].map(
      (name) =>
        html`<div style="padding: 6px 12px" @dblclick=${() => name === edited && opens.editor()}><span class="icon FFolder" style="vertical-align: middle; margin-right: 8px"></span>${name}</div>`,
    )}</div>
    <div>${progressRing(0.4, 'Uploading')}</div>
  </div>`;

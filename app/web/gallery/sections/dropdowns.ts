/*
 * Shows the kinds of drop-down fields in two columns, with choices that carry colours, icons or
 * plain text. The fields are built once when the module loads, while `show` wraps them in new
 * containers. One field has a name of its own so that `opens` can expand the instance that stands
 * in the right column.
 */
import type { Component } from '../../ui/Component.ts';
import { Container } from '../../ui/Container.ts';
import { ComboBox } from '../../ui/fields/ComboBox.ts';
import { QuickSearchComboBox } from '../../ui/fields/QuickSearchComboBox.ts';
import { ToolbarComboBox } from '../../ui/fields/ToolbarComboBox.ts';
import { child, html } from '../../ui/render.ts';

export const title = 'Drop-downs';
export const order = 61;

/**
 * The value is the number of bytes in one unit, so 1024 stands for 'kB'.
 */
const units = [
  { value: 1, text: 'B' },
  { value: 1024, text: 'kB' },
  { value: 1048576, text: 'MB' },
];
/**
 * Each choice has its own colour, and `startsGroup` on the last sets it off from those before it.
 */
const calendars = [
  { value: 'a', text: 'Calendar', color: '#2b66c9' },
  { value: 'b', text: 'Family', color: '#27824a' },
  { value: 'c', text: 'Vývoj a údržba společných prostor severních poboček', color: '#bd5b13' },
  { value: 'd', text: 'Holidays', color: '#7a48bd', startsGroup: true },
];
const replies = [
  { value: 'yes', text: 'Accepted', iconCls: 'PartAccepted' },
  { value: 'maybe', text: 'Tentative', iconCls: 'PartTentative' },
  { value: 'no', text: 'Declined', iconCls: 'PartDeclined' },
];
/**
 * The name is both value and text. Several begin alike: 'Be' fits Berlin and Bern, 'Aa' fits
 * Aalborg and Aarhus.
 */
const cities = ['Aalborg', 'Aarhus', 'Berlin', 'Bern', 'Brno', 'Bydgoszcz'].map((name) => ({
  value: name,
  text: name,
}));

const opened = new ComboBox({ label: 'Calendar', value: 'b', choices: calendars });
export const opens = { choices: () => opened.expand() };

/**
 * The city starts with an empty value, which leaves room for its `emptyText`; `typing: 'free'`
 * also takes text that is not among the choices.
 */
const left: Component[] = [
  new ComboBox({ label: 'Size', value: 1024, choices: units }),
  new ComboBox({ label: 'Reply', value: 'yes', choices: replies }),
  new ComboBox({ label: 'City', value: '', typing: 'free', emptyText: 'Type or choose', choices: cities }),
  new ComboBox({ label: 'Read only', value: 'yes', choices: replies, readOnly: true }),
  new ComboBox({ label: 'Disabled', value: 'yes', choices: replies, disabled: true }),
];

const right: Component[] = [
  opened,
  new ToolbarComboBox({
    label: 'Font',
    value: 'Georgia',
    choices: ['Arial', 'Georgia', 'Verdana'].map((name) => ({ value: name, text: name })),
  }),
  new QuickSearchComboBox({ label: 'Search', emptyText: 'Search in Inbox' }),
];

/**
 * The inner `min(100%, 300px)` keeps a column from being wider than a narrow panel. Two columns
 * stand side by side from 640px of inner width: twice 300 and the gap of 40.
 */
export const show = () => html`
  <div class="gallery-panel" style="display: grid; grid-template-columns: repeat(auto-fit, minmax(min(100%, 300px), 1fr)); gap: 40px; align-items: start">
    ${[left, right].map((items) => child(new Container({ layout: 'fields', items })))}
  </div>`;

/*
 * Shows text fields, display fields, checkboxes and radio groups in their usual, read-only,
 * disabled and invalid states. The fields are built once as two arrays when the module loads, and
 * `show` puts each array into a new container. Several texts are long or accented, so that
 * wrapping and cutting can be seen.
 */
import { Container } from '../../ui/Container.ts';
import { Checkbox } from '../../ui/fields/Checkbox.ts';
import { DisplayField, IconDisplayField } from '../../ui/fields/DisplayField.ts';
import { RadioGroup } from '../../ui/fields/RadioGroup.ts';
import { TextField } from '../../ui/fields/TextField.ts';
import { child, html } from '../../ui/render.ts';

export const title = 'Fields';
export const order = 60;

/**
 * Shared by the two groups of the preview pane kind, the enabled and the disabled one.
 */
const places = [
  { value: 'right', text: 'Right' },
  { value: 'bottom', text: 'Bottom' },
  { value: 'hidden', text: 'Hidden' },
];

/**
 * Nothing follows the @, so the value is no complete address. The field has a name because it is
 * both placed in the first column and marked below.
 */
const wrong = new TextField({ label: 'E-mail', value: 'per.lindqvist@', vtype: 'shortMail' });
/**
 * The outer array holds the columns, the inner ones their fields from top to bottom. In the last
 * radio group the option 'On' brings a text field along in `beside`; that field has no label of
 * its own, as the option's text stands next to it.
 */
const columns = [
  [
    new TextField({ label: 'Title', emptyText: 'What is it about?' }),
    new TextField({
      label: 'Place',
      value: 'Conference room "Northern lights" on the third floor of the old building',
    }),
    new TextField({ label: 'Příjmení a jméno', value: 'Žaneta Nováková-Součková' }),
    new TextField({ label: 'Password', value: 'correct horse', isPassword: true }),
    wrong,
    new TextField({ label: 'Calendar', value: 'Holidays', readOnly: true }),
    new TextField({ label: 'Disabled', value: 'Nothing to do here', disabled: true }),
    new DisplayField({ label: 'Organizer', value: 'Ines Oyelaran-Castellanos' }),
    new IconDisplayField({ label: 'Reply', value: 'Accepted', iconCls: 'PartAccepted' }),
  ],
  [
    new Checkbox({ boxLabel: 'All day', value: true }),
    new Checkbox({ boxLabel: 'Add the email address of the original sender while sending a reply to several people' }),
    new Checkbox({ boxLabel: 'Read only', value: true, readOnly: true }),
    new Checkbox({ boxLabel: 'Disabled', value: true, disabled: true }),
    new RadioGroup({ label: 'Preview pane', value: 'right', options: places }),
    new RadioGroup({ label: 'Disabled', value: 'hidden', options: places, disabled: true }),
    new RadioGroup<string>({
      label: 'Ends',
      value: 'never',
      isColumn: true,
      options: [
        { value: 'never', text: 'Never' },
        { value: 'on', text: 'On', beside: [new TextField({ value: '12/24/2027', width: 130 })] },
      ],
    }),
    new TextField({ label: 'The label stands above', labelAbove: true, value: 'In narrow columns' }),
  ],
];
// Sets the error and its text directly, so the field looks invalid from the start, without waiting
// for somebody to edit it.
wrong.markInvalid('Not a valid email address.');

/**
 * Two columns fit from 840px of inner width, twice 400 and the gap of 40; below that they stand
 * one under the other.
 */
export const show = () => html`
  <div class="gallery-panel" style="display: grid; grid-template-columns: repeat(auto-fit, minmax(min(100%, 400px), 1fr)); gap: 40px; align-items: start">
    ${columns.map((items) => child(new Container({ layout: 'fields', items })))}
  </div>`;

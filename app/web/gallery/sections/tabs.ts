/*
 * Shows tabs whose first page holds two groups of checkboxes for the days of the week, and below
 * them two switches made from plain checkboxes. The page content is built once at load, while each
 * call of show makes new tabs around it.
 */
import { Container } from '../../ui/Container.ts';
import { environment } from '../../ui/environment.ts';
import { CheckboxGroup } from '../../ui/fields/CheckboxGroup.ts';
import { child, html } from '../../ui/render.ts';
import { Tabs } from '../../ui/tabs/Tabs.ts';
import '../../ui/fields/Switch.css';

export const title = 'Tabs, switches, groups of boxes';
export const order = 63;

const { dayInitials, dayNames } = environment.texts;
/**
 * Each number is both the value of a box and the index of its text, and the order here is the
 * order on screen. The value [1, 3] therefore ticks the first and the third box, and day 0 comes
 * last.
 */
const days = [1, 2, 3, 4, 5, 6, 0];

const content = new Container({
  layout: 'fields',
  items: [
    new CheckboxGroup({
      label: 'Repeat on',
      asButtons: true,
      value: [1, 3],
      options: days.map((day) => ({ value: day, text: dayInitials[day], name: dayNames[day] })),
    }),
    new CheckboxGroup({
      label: 'On',
      rows: 3,
      value: [1, 3],
      options: days.map((day) => ({ value: day, text: dayNames[day], disabled: day === 0 })),
    }),
  ],
});
content.el.style.paddingTop = 'var(--space-4)';

export const show = () =>
  html`<div class="gallery-panel">${child(
    new Tabs({
      tabs: [
        { title: 'Choices', content },
        { title: 'Calendar', iconCls: 'calendar', content: new Container() },
        { title: 'Disabled', content: new Container(), disabled: true },
      ],
    }),
  )}
    <p>${['Inbox', 'Projects'].map((name, place) => html`<label><input type="checkbox" role="switch" .checked=${place === 0} /> ${name}</label> `)}</p>
  </div>`;

import { Container } from '../../ui/Container.ts';
import { environment } from '../../ui/environment.ts';
import { CheckboxGroup } from '../../ui/fields/CheckboxGroup.ts';
import { Switch } from '../../ui/fields/Switch.ts';
import { child, html } from '../../ui/render.ts';
import { Tabs } from '../../ui/tabs/Tabs.ts';

export const title = 'Tabs, switches, groups of boxes';
export const order = 63;

const { dayInitials, dayNames } = environment.texts;
const days = [1, 2, 3, 4, 5, 6, 0];

const content = new Container({
  layout: 'fields',
  items: [
    new Switch({ label: 'Subscribed', boxLabel: 'Inbox', value: true }),
    new Switch({ label: '', boxLabel: 'Projects' }),
    new Switch({ label: '', boxLabel: 'Archive', value: true, disabled: true }),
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
  )}</div>`;

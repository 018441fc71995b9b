import { afterEach, expect, test } from 'vitest';
import { setEnvironment } from '../../../ui/environment.ts';
import { createContactsSortMenu } from '../../contacts/list/ContactsList.ts';
import { SortByDate } from '../../mail/list/SortByDate.ts';
import { createMailFilterMenu, createMailSortMenu } from '../../mail/list/sortMenus.ts';
import { SortByField } from './SortByField.ts';
import { type SortByFieldMenu, SortItem } from './SortByFieldMenu.ts';

let field: SortByField;
const said: unknown[] = [];

function start(made: SortByField | SortByFieldMenu): SortByField {
  setEnvironment({ look: 'newer' });
  field = made instanceof SortByField ? made : new SortByField({ menu: made, sortByText: 'Sort by:', iconCls: 'sort' });
  field.mount(document.body);
  field.on('sortchanged', (_, property, direction) => said.push([property, direction]));
  field.on('filterschanged', (_, filters) => {
    said.push(filters.filter((one) => one.filterSelected).map((one) => one.value));
  });
  return field;
}
afterEach(() => {
  said.length = 0;
  field.destroy();
});

function choose(text: string): void {
  field.click();
  const items = document.querySelectorAll<HTMLElement>('.sortByFieldMenu .menuItem');
  [...items].find((item) => item.textContent?.trim() === text)?.click();
}
const tooltip = () => {
  field.update();
  return field.el.querySelector('button')?.title;
};
const marked = () => field.menu.items.filter((item) => item instanceof SortItem).find(({ checked }) => checked)?.text;

test('another field keeps the direction, the same one turns it', () => {
  start(createMailSortMenu());
  field.setSendDateItemValue('receiveDate');
  field.setSort({ property: 'receiveDate', direction: 'Desc' });
  expect([tooltip(), said]).toEqual(['Sort by: Date', []]);
  choose('Subject');
  choose('Subject');
  choose('Date');
  expect(said).toEqual([
    ['subject', 'Desc'],
    ['subject', 'Asc'],
    ['receiveDate', 'Asc'],
  ]);
  field.setSort({ property: 'color', direction: 'Asc' });
  expect([tooltip(), marked()]).toEqual(['Sort by: color', undefined]);
});

test('contacts have a direction for each field', () => {
  start(createContactsSortMenu());
  field.setSort({ property: 'surName', direction: 'Asc' });
  choose('Date added');
  choose('Date added');
  choose('Name');
  expect(said).toEqual([
    ['createDate', 'Desc'],
    ['createDate', 'Asc'],
    ['surName', 'Asc'],
  ]);
});

test('newest or oldest first: each choice has its direction, and other orders are none of them', () => {
  start(new SortByDate());
  field.setSendDateItemValue('sendDate');
  field.setSort({ property: 'sendDate', direction: 'Asc' }, true);
  expect([field.text, marked()]).toEqual(['Oldest', 'Oldest  (Oldest on top)']);
  choose('Recent (Newest on top)');
  choose('Recent (Newest on top)');
  expect([field.text, said]).toEqual([
    'Recent',
    [
      ['sendDate', 'Desc'],
      ['sendDate', 'Desc'],
    ],
  ]);
  field.setSort({ property: 'subject', direction: 'Desc' }, true);
  expect([field.text, marked()]).toEqual(['Unselected', undefined]);
});

test('quick filters add up, and are told only when the user has changed them', () => {
  start(createMailFilterMenu());
  const isMarked = () => field.el.classList.contains('filtersEnabled');
  field.setFilters(['isSeen']);
  expect([said, isMarked()]).toEqual([[], true]);
  choose('Has flag');
  choose('Unread');
  choose('Has flag');
  expect([said, isMarked()]).toEqual([[['isSeen', 'isFlagged'], ['isFlagged'], []], false]);
});

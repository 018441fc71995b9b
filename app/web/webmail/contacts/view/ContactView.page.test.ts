/*
 * Checks in a real document what happens to selected text when the detail view gets a contact: it
 * is dropped only if it lies in the view and the contact's id changes.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { redrawn } from '../../../ui/testWaits.ts';
import { OlderContactView } from './OlderContactView.ts';

const elsewhere = document.createElement('p');
let view: OlderContactView;

beforeEach(() => {
  view = new OlderContactView().mount(document.body);
  elsewhere.textContent = 'Elsewhere';
  document.body.append(elsewhere);
});
afterEach(() => {
  view.destroy();
  elsewhere.remove();
});

test.each([
  ['stays when its contact has changed', 'h2', 'ann', 'ann', 'Ann'],
  ['goes with its contact', 'h2', 'ann', 'another', ''],
  ['stays in the rest of the page', 'p', 'ann', 'another', 'Elsewhere'],
])('selected text %s', async (_, selected, from, to, left) => {
  view.setContact({ id: from, nickName: 'Ann' });
  await redrawn();
  getSelection()?.selectAllChildren(document.querySelector(selected) ?? document);
  // The comment is new in each case, so the view has something to redraw even when the id stays
  // the same.
  view.setContact({ id: to, nickName: 'Ann', comment: 'New' });
  await redrawn();
  expect(String(getSelection())).toBe(left);
});

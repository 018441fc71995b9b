/*
 * Drives a mounted row of three tabs, the middle one disabled, with real keys and clicks, and
 * compares the events, focus and selection that result.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../webmail/styles/client.css';
import { TextField } from '../fields/TextField.ts';
import { Tabs } from './Tabs.ts';

test('keys go round the enabled tabs, a listener can refuse, and only the chosen content shows', async () => {
  const [one, two, three] = ['one', 'two', 'three'].map((title) => ({
    title,
    content: new TextField({ itemId: title }),
    disabled: title === 'two',
  }));
  const tabs = new Tabs({ tabs: [one, two, three] }).mount(document.body);
  onTestFinished(() => tabs.destroy());
  const chosen: unknown[] = [];
  tabs.on('tabchange', (_, content) => chosen.push(content.itemId));
  tabs.focus();
  // Enabled are one and three: from index 0, Right gives 1, Right again 2 % 2 = 0, and Left -1,
  // the last. Tab then enters the content, as unchosen tabs have tabindex -1.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowLeft}{Tab}');
  expect([chosen, one.content.live]).toEqual([['three', 'one', 'three'], false]);
  expect(document.activeElement).toBe(three.content.input);

  tabs.on('beforetabchange', () => false);
  await page.getByRole('tab', { name: 'one' }).click();
  expect(page.getByRole('tab', { selected: true }).element().textContent).toBe('three');
});

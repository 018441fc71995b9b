/*
 * Takes one account through notes, tasks and a reminder, doing things in the page and comparing
 * both the rows shown and the values that the server holds. The notes and tasks journeys run once
 * in each look and empty their folders first, as they expect exact lists; within a journey each
 * step builds on the rows that the last one left. Faults that hold or refuse a request are set
 * just before the action they are meant for. The reminder test moves the clocks of server and page
 * together instead of waiting.
 */
import type { Locator, Page } from 'playwright';
import { describe, expect, test } from 'vitest';
import { drag } from './drag.ts';
import { useClient } from './journey.ts';
import { folder, folderId, rowsSeen } from './mailbox.ts';
import { remindingTask } from './remindingTask.ts';

const client = await useClient();

const ANNA = 'anna.berg';
const MINUTE = 60_000;

const rows = (page: Page) => page.getByRole('listbox', { name: /^(Notes|Tasks)$/ }).getByRole('option');
/**
 * `hasText` looks for a part of the text and ignores case, so `Bricks` also finds the row that
 * reads `<b>Bricks</b>`.
 */
const row = (page: Page, text: string) => rows(page).filter({ hasText: text });
const selected = (page: Page) => rows(page).and(page.locator('[aria-selected=true]'));
/**
 * Doesn't wait, and gives an empty array while there are no rows. Callers poll it, except where
 * the list must be right at that very moment.
 */
const titles = (within: Locator) => within.locator('.firstLine, .summary').allTextContents();
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const save = (page: Page) => button(page, /^(Create|CREATE|EDIT|Save)$/).click();
const confirm = (page: Page) =>
  page
    .getByRole('alertdialog')
    .getByRole('button', { name: /^(OK|Close)$/ })
    .last()
    .click();
/**
 * Has to be called before the action that sends the request, hence its place at the head of each
 * `Promise.all`. The method is sought as plain text in the request body, so `Notes.get` would be
 * met by `Notes.getById` too.
 */
const answerTo = (page: Page, method: string) =>
  page.waitForResponse((answer) => !!answer.request().postData()?.includes(method));

async function choose(item: Locator, command: string): Promise<void> {
  await item.click({ button: 'right' });
  await item.page().getByRole('menuitem', { name: command, exact: true }).click();
}

/** The values of a field that the server has in a folder, sorted. */
async function stored(kind: 'Notes' | 'Tasks', segment: string, field: string): Promise<unknown[]> {
  // Asks the server afresh at each call, so it can be polled. The default sort compares values as
  // strings; the objects of a field like `reminder` all look alike to it and keep the server's
  // order.
  const { list } = await client.as(ANNA, `${kind}.get`, { folderIds: [folderId(segment)] });
  return list.map((item: Record<string, unknown>) => item[field]).sort();
}

describe.each([
  ['newer', 3],
  ['older', 2],
] as const)('in the %s look', (look, webmailVersion) => {
  async function open(hash: string, ...emptied: string[]): Promise<Page> {
    // Look and folders are settled before signing in, so that the page starts with them. Rows left
    // by an earlier run would upset the exact lists that the tests expect.
    await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
    for (const name of emptied) await client.as(ANNA, 'Folders.clearToItemId', { itemId: folderId(name) });
    return client.signIn(ANNA, hash);
  }

  test('notes are written, coloured, sorted, moved and deleted, and no failure costs a word', async () => {
    const page = await open('#notes', 'notes', 'ideas');
    const text = page.getByRole('textbox', { name: 'Enter Note' });
    const expectList = (...expected: string[]) => expect.poll(() => titles(rows(page))).toEqual(expected);
    await page.getByText('No notes').waitFor();

    // a new note needn't wait for the rows of its folder
    await client.side('fault', { kind: 'hold', match: { method: 'Notes.get' } });
    await folder(page, 'Ideas').click();
    await button(page, 'New Note').click();
    await button(page, 'Cancel').click();
    await client.side('fault', { kind: 'release' });
    await folder(page, 'My notes').click();

    await button(page, 'New Note').click();
    // Saving this text ends in an alert, and the field must afterwards still hold all 30,001
    // characters, neither cut nor emptied.
    await text.fill('x'.repeat(30_001));
    await save(page);
    await confirm(page);
    expect(await text.inputValue()).toHaveLength(30_001);
    // Typed as text, the tags have to come back as text: `titles` reads the text content, so a
    // list that took them for markup would yield just `Bricks`.
    await text.fill('<b>Bricks</b>');
    await page.getByRole('radio', { name: 'Green' }).click();
    // The first save meets this error and the second goes through. Nothing is typed in between, so
    // text and colour must have outlived the failure.
    await client.side('fault', { kind: 'error', code: 2001, match: { method: 'Notes.create' } });
    await save(page);
    await confirm(page);
    await save(page);
    await expectList('<b>Bricks</b>');
    expect(await stored('Notes', 'notes', 'color')).toEqual(['Green']);

    // another client's notes appear, and leave the editor and the selection alone
    await row(page, 'Bricks').dblclick();
    await text.fill('Bricks');
    const notes = ['Cement', 'Anchors'].map((text) => ({ folderId: folderId('notes'), text }));
    // Once the page's own `Notes.getById` is answered, the other client's notes have reached it
    // while the editor is open. Without this wait the save could come first and the test would
    // prove nothing.
    await Promise.all([answerTo(page, 'Notes.getById'), client.as(ANNA, 'Notes.create', { notes })]);
    await save(page);
    await expect.poll(() => titles(selected(page))).toEqual(['Bricks']);

    await page.locator('.notesList .sortByField > button').click();
    await page.getByRole('menu').getByText('Content').click();
    await expectList('Cement', 'Bricks', 'Anchors');
    // The colour is chosen by key alone: up to the palette, right from Green to Blue, then Enter.
    // The stored colour is checked further down, when Bricks is the only note left in this folder.
    await row(page, 'Bricks').click({ button: 'right' });
    await page.getByRole('menu').waitFor();
    // the palette is the menu's last row, and Blue follows Green in both looks
    for (const key of ['ArrowUp', 'ArrowRight', 'Enter']) await page.keyboard.press(key);
    // With `true` the drag copies: Bricks stays in this list and turns up in Ideas as well.
    // Cement, dragged without it, leaves the list.
    await drag(row(page, 'Bricks'), folder(page, 'Ideas'), true);
    await drag(row(page, 'Cement'), folder(page, 'Ideas'));
    await expectList('Bricks', 'Anchors');

    // a note that the search hides must not stay selected
    await row(page, 'Bricks').click();
    await page.getByRole('searchbox').fill('anch');
    await page.keyboard.press('Enter');
    await expect.poll(() => titles(selected(page))).toEqual(['Anchors']);
    await choose(row(page, 'Anchors'), 'Delete');
    await expect.poll(() => stored('Notes', 'ideas', 'text')).toEqual(['Bricks', 'Cement']);
    await expect.poll(() => stored('Notes', 'notes', 'color')).toEqual(['Blue']);
    await page.reload();
    await expectList('Bricks');

    // The wait for the popup begins before the command is chosen, or a window that opens quickly
    // would be missed.
    const [message] = await Promise.all([page.waitForEvent('popup'), choose(row(page, 'Bricks'), 'Send as Message')]);
    await message.frameLocator('iframe:visible').getByText('Bricks').waitFor();

    // somebody else changes the text that she is editing
    const { list } = await client.as(ANNA, 'Notes.get', { folderIds: [folderId('notes')] });
    await row(page, 'Bricks').dblclick();
    await text.fill('Mortar');
    // The change arrives after the editor has opened with the old text, so the save meets a note
    // that is no longer the one she began with. Keeping both makes one note of them, her text
    // first: `Mortar`, then `Sand` on the next line.
    await client.as(ANNA, 'Notes.set', { notes: [{ id: list[0].id, text: 'Sand' }] });
    await save(page);
    await button(page, 'Keep Both').click();
    await expect.poll(() => stored('Notes', 'notes', 'text')).toEqual(['Mortar\nSand']);
  });

  test('tasks are made, ordered, completed and moved; a second window follows, and a link finds them', async () => {
    const page = await open('#tasks', 'tasks', 'home-tasks');
    const expectList = (of: Page, expected: string) =>
      expect.poll(async () => (await titles(rows(of))).join()).toBe(expected);
    const name = page.getByRole('textbox', { name: /^(Task )?Name/ });
    await page.getByText('No tasks').waitFor();
    for (const summary of ['cut', 'bend', 'align']) {
      await button(page, 'New Task').click();
      await name.fill(summary);
      await save(page);
      await row(page, summary).waitFor();
    }
    // The second window selects `bend` and is then left alone. Later it has to show the new order
    // without a reload and still have `bend` selected, so the selection must follow the task and
    // not the position.
    const second = await client.open('/webmail/#tasks', ANNA);
    await row(second, 'bend').click();

    await row(page, 'align').dblclick();
    const due = page.locator('.dueField input');
    // There is no month 13 and no day 45. The alert must leave the editor open, since the next
    // date goes into the same field; `3/4/2030` is read month first and stored as 20300304.
    await due.fill('13/45/2030');
    await save(page);
    await confirm(page);
    await due.fill('3/4/2030');
    await save(page);
    await expect.poll(() => stored('Tasks', 'tasks', 'due')).toContainEqual(expect.stringMatching(/^20300304/));

    await row(page, 'align').click();
    // One step down for `align` turns align, bend, cut into bend, align, cut. The drag after it
    // puts `cut` before the row on which it is dropped.
    await page.keyboard.press('Alt+ArrowDown');
    await expectList(page, 'bend,align,cut');
    await drag(row(page, 'cut'), row(page, 'bend'));
    await expectList(second, 'cut,bend,align');
    expect(await titles(selected(second))).toEqual(['bend']);
    await second.close();

    // a ticked task moves when the pointer has left; the older look begins with the completed ones folded away
    await row(page, 'cut').click();
    await row(page, 'cut').getByTitle('Mark as Completed').click();
    // Not polled on purpose: the ticked row must still be in its place while the pointer is over
    // it.
    expect(await titles(rows(page))).toEqual(['cut', 'bend', 'align']);
    if (look === 'newer') await button(page, 'Hide all completed').click();
    else await button(page, 'New Task').hover();
    await expectList(page, 'bend,align');
    expect(await titles(selected(page))).toEqual(look === 'newer' ? ['align'] : []); // or Delete would take one unasked
    await (look === 'newer'
      ? button(page, 'Show all completed')
      : page.getByRole('group', { name: 'Completed tasks' })
    ).click();
    await expectList(page, 'bend,align,cut');
    await choose(row(page, 'cut'), 'Mark as Not Completed');
    await expect.poll(() => stored('Tasks', 'tasks', 'done')).toEqual([0, 0, 0]);

    await drag(row(page, 'bend'), folder(page, 'Home'), true);
    // the second change waits for the answer to the first, and the move for both
    await client.side('fault', { kind: 'hold', match: { method: 'Tasks.set' } });
    // With `Tasks.set` held, everything up to the release happens while the first tick has no
    // answer.
    await row(page, 'align').click();
    await rowsSeen(page);
    await row(page, 'cut').getByTitle('Mark as Completed').click();
    await page.keyboard.press('Delete'); // means the ticked task, and not the selected one
    await row(page, 'cut').getByTitle('Mark as Not Completed').click();
    await drag(row(page, 'cut'), folder(page, 'Home'));
    await client.side('fault', { kind: 'release' });
    // `cut` must reach Home with `done` at 0, so the move hasn't overtaken the untick. After the
    // reload `align`, which was selected when Delete was pressed, must still be in its folder.
    await expect.poll(() => stored('Tasks', 'home-tasks', 'summary')).toEqual(['bend', 'cut']);
    expect(await stored('Tasks', 'home-tasks', 'done')).toEqual([0, 0]);
    await page.reload();
    await expectList(page, 'bend,align');

    // Only the hash differs from the address already open, so the browser keeps the document and
    // the page has to act on the new hash by itself.
    const follow = (id: unknown) => page.goto(`${client.origin}/webmail/#tasks/edit/${encodeURIComponent(String(id))}`);
    // With 999 appended the id belongs to no task: the link ends in an alert, and the list stays
    // as it was.
    await follow(`${(await stored('Tasks', 'tasks', 'id'))[0]}999`);
    await confirm(page);
    await expectList(page, 'bend,align');
    const { list } = await client.as(ANNA, 'Tasks.get', { folderIds: [folderId('site-tasks')] });
    // 100 stands for completed, 0 for not. The task lies in another folder too, so the link has to
    // change the folder and select a completed row there.
    const done = list.find((task: { done: number }) => task.done === 100);
    await follow(done.id);
    await expect.poll(() => titles(selected(page))).toEqual([done.summary]);

    const [message] = await Promise.all([page.waitForEvent('popup'), choose(selected(page), 'Forward as Attachment')]);
    await message.getByText(done.summary).first().waitFor();
  });
});

test('a reminder costs no typed key; put off it comes again, leads to its task, and dismissed it is gone', async () => {
  // Other reminders are put out of the way, so that the popup is about Oven.
  await client.side('state', { user: ANNA, reminders: 'dismissed' });
  await client.as(ANNA, 'Tasks.create', { tasks: [remindingTask('Oven')] });
  const page = await client.open('/webmail/login/#notes', ANNA);
  // The page's clock is replaced before signing in, so that timers started from then on obey
  // `fastForward`.
  await page.clock.install();
  await client.fillIn(page, ANNA);
  const popup = page.locator('.reminderPopup');
  // Moves both clocks by the same span. If just one moved, page and server would disagree on
  // whether a reminder is due.
  const pass = async (minutes: number) => {
    await client.side('clock', { advance: minutes * MINUTE });
    await page.clock.fastForward(minutes * MINUTE);
  };
  // Each attempt moves time on by a quarter of a minute, 15,000 ms, until the popup shows; no
  // exact moment has to be known.
  const waitForPopup = () => expect.poll(() => pass(0.25).then(() => popup.isVisible())).toBe(true);

  await button(page, 'New Note').click();
  const text = page.getByRole('textbox', { name: 'Enter Note' });
  await text.pressSequentially('before ');
  await waitForPopup();
  // These keys go to whatever has the focus. Had the popup taken it, `and after` would be missing
  // from the note.
  await page.keyboard.type('and after');
  expect(await text.inputValue()).toBe('before and after');

  await popup.getByText('Oven').hover();
  await popup.getByRole('button', { name: /^Remind/ }).click();
  // Time may move on only after the server has answered `Alarms.set`; otherwise the five minutes
  // could pass before the delay is stored.
  await Promise.all([
    answerTo(page, 'Alarms.set'),
    page.getByRole('menuitem', { name: '5 minutes', exact: true }).click(),
  ]);
  await popup.waitFor({ state: 'hidden' });
  await pass(5);
  await waitForPopup();
  await popup.getByText('Oven').click();
  await expect.poll(() => titles(selected(page))).toEqual(['Oven']);

  // by keyboard alone
  await button(page, /^Reminders/).press('Enter');
  // The focus must have arrived in the popup before Tab is pressed, as Tab starts from there; the
  // awaited `Alarms.dismiss` proves that it led to the right button.
  await popup.locator('.reminderDetail:focus').waitFor();
  await page.keyboard.press('Tab');
  await Promise.all([answerTo(page, 'Alarms.dismiss'), page.keyboard.press('Enter')]);
  await popup.waitFor({ state: 'hidden' });
  expect(await stored('Tasks', 'home-tasks', 'reminder')).not.toContainEqual(expect.objectContaining({ isSet: true }));

  await page.goto(`${client.origin}/webmail/#notes`);
  expect(await text.inputValue()).toBe('before and after');
  // The reload is put off with `setTimeout`, so that `evaluate` returns before the question about
  // leaving blocks the page. Dismissing that question means staying, and the text must still be
  // there.
  const [question] = await Promise.all([
    page.waitForEvent('dialog'),
    page.evaluate(() => void setTimeout(() => location.reload())),
  ]);
  expect(question.type()).toBe('beforeunload');
  await question.dismiss();
  expect(await text.inputValue()).toBe('before and after');
});

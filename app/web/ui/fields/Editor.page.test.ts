/*
 * Drives the in-place editor in a real browser over a small scrolling list. Each test opens it on
 * a name, ends or disturbs the edit, and compares the recorded events, the focus or the clipping
 * with what is expected. Mounted components are collected and destroyed after each test, and no
 * editor may then be left in the document.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { Component } from '../Component.ts';
import { Container } from '../Container.ts';
import { redrawn } from '../testWaits.ts';
import { Editor } from './Editor.ts';
import { TextField } from './TextField.ts';

const shown: Component[] = [];
const show = <T extends Component>(component: T): T => {
  shown.push(component);
  return component.mount(document.body);
};
afterEach(() => {
  // Fake timers from one test must not reach the next, even when an expectation has failed
  // halfway.
  vi.useRealTimers();
  for (const component of shown.splice(0)) component.destroy();
  expect(document.querySelector('.editor')).toBeNull();
});

/** A list of names that scrolls, an editor for them, and what it tells. */
function start(editor: Editor) {
  const list = show(new Container());
  // Five rows of 20px lines make about 100px in a box of 60px, so there is something to scroll.
  list.el.style.cssText = 'height:60px;overflow:auto;font:14px/20px sans-serif';
  const names = ['Inbox', 'Projects', 'Letters', 'Old', 'Older'].map((name) => {
    const row = document.createElement('div');
    // As an inline block the name measures a full line, which is the height the editor takes over.
    row.innerHTML = `<span style="display:inline-block"></span>`;
    (row.firstChild as HTMLElement).textContent = name;
    list.el.append(row);
    return row.firstChild as HTMLElement;
  });
  // The list owns the editor, so hiding or destroying the list reaches it, and the cleanup needs
  // only the list.
  list.own(editor);
  const heard: string[] = [];
  editor.on('complete', (_, value, before) => heard.push(`complete ${before} > ${value}`));
  editor.on('canceledit', () => heard.push('canceledit'));
  return { list, names, heard, editor };
}

test('Enter ends with the text, Esc without, and the list keeps its own', async () => {
  const { editor, heard, names } = start(new Editor());
  editor.startEdit(names[1]);
  expect([editor.editing, editor.getValue(), document.activeElement]).toEqual([true, 'Projects', editor.field.input]);
  await userEvent.keyboard('!{Enter}');
  // A given value replaces the element's text as the start value, and Enter reports it although
  // nothing was changed.
  editor.startEdit(names[1], 'Other');
  await userEvent.keyboard('{Enter}');
  editor.startEdit(names[0]);
  await userEvent.keyboard('x{Escape}');
  // The edit is already cancelled, so this call must add no event.
  editor.completeEdit();
  expect(heard).toEqual(['complete Projects > Projects!', 'complete Other > Other', 'canceledit']);
  expect([names[1].textContent, editor.editing]).toEqual(['Projects', false]);
});

test('it stays open, and keeps the focus, while its text is wrong or somebody refuses', () => {
  const field = new TextField({ validator: (value) => value !== 'bad' || 'Bad' });
  const { editor, heard, names } = start(new Editor({ field }));
  const elsewhere = show(new TextField());
  // Set before the blur, so that the 20ms wait for taking the focus back runs on the fake clock;
  // 30ms goes past it.
  vi.useFakeTimers();
  editor.startEdit(names[0], 'bad');
  editor.completeEdit();
  expect([editor.editing, field.getActiveErrors()]).toEqual([true, ['Bad']]);
  elsewhere.focus();
  vi.advanceTimersByTime(30);
  expect(document.activeElement).toBe(field.input);
  editor.setValue('good');
  const off = editor.on('beforecomplete', () => false);
  editor.completeEdit();
  expect(editor.editing).toBe(true);
  off();
  // With the listener gone, the blur completes the edit. Nothing is open when the 20ms are over,
  // so the focus stays elsewhere.
  elsewhere.focus();
  vi.advanceTimersByTime(30);
  expect([heard, document.activeElement]).toEqual([['complete bad > good'], elsewhere.input]);
});

test('it lies on its row, moves with it, and is cut off where the row is', async () => {
  const { editor, list, names } = start(new Editor());
  editor.startEdit(names[0]);
  const distance = () => editor.el.getBoundingClientRect().top - names[0].getBoundingClientRect().top;
  expect(Math.abs(distance())).toBeLessThan(1);
  list.el.prepend(document.createElement('hr'));
  // The added rule and the scrolling move the row without telling the editor, which catches up in
  // the next frame.
  list.el.scrollTop = 10;
  await redrawn();
  expect([Math.abs(distance()) < 1, editor.el.style.clipPath]).toEqual([true, '']);
  // Far enough to push the first row above the box, so the editor is clipped too.
  list.el.scrollTop = 58;
  await redrawn();
  expect(editor.el.style.clipPath).toMatch(/^inset/);
  // The last row is in sight at this scroll position, and `moveTo` realigns at once, with no frame
  // to wait for.
  editor.moveTo(names[4]);
  expect([editor.editing, editor.el.style.clipPath]).toEqual([true, '']);
});

test('what was typed survives another screen, and the end of the list takes the editor along', () => {
  const { editor, heard, list, names } = start(new Editor());
  editor.startEdit(names[0]);
  editor.setValue('In');
  list.hide();
  expect(heard).toEqual(['complete Inbox > In']);
  list.show();
  editor.startEdit(names[0]);
  list.destroy();
  expect([editor.destroyed, editor.editing]).toEqual([true, false]);
});

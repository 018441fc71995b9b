/*
 * Types into the editor in a real browser to check that the first key replaces the name, that a
 * 97th character is dropped, and that losing the focus doesn't complete the edit.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { FolderEditor } from './FolderEditor.ts';

test('the name of a folder is selected at first, takes 96 characters, and is left to the panel', async () => {
  document.body.innerHTML = '<span>Inbox</span><button></button>';
  const editor = new FolderEditor();
  const completed = vi.fn();
  editor.on('complete', completed);
  editor.startEdit(document.querySelector('span') as HTMLElement);
  await userEvent.keyboard('N');
  expect(editor.getValue()).toBe('N');
  editor.setValue('n'.repeat(96));
  await userEvent.keyboard('{End}n');
  expect(editor.getValue()).toHaveLength(96);
  // Faked before the focus moves, so that a completion delayed by a timer would show.
  vi.useFakeTimers();
  document.querySelector('button')?.focus();
  vi.runAllTimers();
  vi.useRealTimers();
  expect([editor.editing, completed.mock.calls]).toEqual([true, []]);
  editor.destroy();
});

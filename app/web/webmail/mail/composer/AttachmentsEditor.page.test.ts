/*
 * Runs the attachments editor in a real page and checks what it shows, what it reports and where
 * the focus goes. Each test gets a new mounted editor. Added files are drawn later, so the tests
 * wait for `redrawn` before they look for elements, while counts and visibility can be read at
 * once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { redrawn } from '../../../ui/testWaits.ts';
import { AttachmentDownload } from '../../common/attachments/AttachmentDownload.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { AttachmentsEditor } from './AttachmentsEditor.ts';

/**
 * The markup in the name has to come out as plain text, which the comparison with `textContent`
 * shows.
 */
const plan = { id: '1', name: '<b>plan</b>.pdf', contentType: 'application/pdf', url: '/1', size: 2048 };
const empty = { id: '2', name: 'empty.txt', contentType: 'text/plain', url: '/2', size: 0 };

let editor: AttachmentsEditor;
beforeEach(() => {
  editor = new AttachmentsEditor().mount(document.body);
});
afterEach(() => {
  vi.restoreAllMocks();
  editor.destroy();
});

const all = (selector: string) => [...editor.el.querySelectorAll<HTMLElement>(selector)];

test('the list shows while it holds files, each with its size', async () => {
  expect(editor.hidden).toBe(true);
  editor.addAttachments([plan, empty]);
  await redrawn();
  expect(all('.count')[0].textContent).toBe('2 Attachments');
  expect(all('.attachment-text-name').map((name) => name.textContent)).toEqual([plan.name, empty.name]);
  // Two files give one size: 2048 bytes become 2 kB, and a size of 0 is not shown.
  expect(all('.attachment-text-size').map((size) => size.textContent)).toEqual(['2 kB']);
  editor.removeAttachments();
  expect([editor.hidden, editor.getAttachmentsCount()]).toEqual([true, 0]);
});

test('a click opens a file, its button and its menu take it out', async () => {
  const opened = vi.spyOn(AttachmentDownload, 'handleAttachment').mockReturnValue();
  editor.addAttachments([plan, empty]);
  await redrawn();
  all('.attachment')[1].click();
  all('.attachment-remove-btn')[0].click();
  expect([opened.mock.calls, editor.getItemsForSaveToServer()]).toEqual([[[empty]], [empty]]);
  await redrawn();
  all('.attachment')[0].dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
  // The menu is looked up in the document, not in the editor; its second item is the one that
  // removes.
  document.querySelectorAll<HTMLElement>('.wmmenu .menuItem')[1].click();
  expect(editor.getAttachmentsCount()).toBe(0);
});

test('who removes files by key stays at the next one', async () => {
  const emptied = vi.fn();
  editor.on('emptied', emptied);
  editor.addAttachments([plan, empty, { ...plan, name: 'last' }]);
  await redrawn();
  // Removing the file at place 1 moves "last" there, and it gets the focus. Removing that leaves
  // place 1 vacant, so the focus falls back to the plan. Only the third removal empties the list.
  all('.attachment-remove-btn')[1].focus();
  const reached: (string | null | undefined)[] = [];
  for (let n = 0; n < 2; n++) {
    await userEvent.keyboard('{Enter}');
    reached.push(document.activeElement?.ariaLabel);
  }
  expect([reached, emptied.mock.calls.length]).toEqual([['Remove: last', `Remove: ${plan.name}`], 0]);
  await userEvent.keyboard('{Enter}');
  expect(emptied).toHaveBeenCalledOnce();
});

test('it has changed when it holds other files than at the last saving', () => {
  editor.addAttachments([plan]);
  editor.resetOriginalValue();
  const states = [editor.isDirty()];
  editor.addAttachments([empty]);
  states.push(editor.isDirty());
  editor.removeAttachment(empty);
  states.push(editor.isDirty());
  editor.removeAttachment(plan);
  editor.addAttachments([{ ...plan }]);
  // Files are compared as objects: taking the added one out restores the saved state, but a copy
  // of the plan with equal fields counts as a change.
  states.push(editor.isDirty());
  expect(states).toEqual([false, true, false, true]);
});

test('the host may take a file before it is listed', () => {
  // This replacement never calls the function it is given, like a host that keeps the file for
  // itself.
  vi.spyOn(appInterface, 'addAttachment').mockImplementation(() => undefined as never);
  editor.addAttachment(plan);
  expect(editor.getAttachmentsCount()).toBe(0);
  vi.restoreAllMocks();
  editor.addAttachment(plan);
  expect(editor.getAttachmentsCount()).toBe(1);
});

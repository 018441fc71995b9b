/*
 * Sends made-up drag events to two nested elements and the body, and reads from a log which target
 * got which files. Drops that must not be delivered show as missing entries, and the events
 * themselves tell whether the browser's default was held back.
 */
import { expect, test } from 'vitest';
import { fileDrops } from './fileDrops.ts';

const drag = (name: string, target: Element, ...files: File[]) => {
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);
  // Without files the drag carries text, so its types lack Files and the handlers leave it alone.
  if (files.length === 0) dataTransfer.setData('text/plain', 'words');
  const event = new DragEvent(name, { bubbles: true, cancelable: true, dataTransfer });
  target.dispatchEvent(event);
  return event;
};

test('files go to the innermost target, nowhere else, and text is left alone', () => {
  const [outer, inner] = [document.createElement('div'), document.createElement('div')];
  outer.append(inner);
  document.body.append(outer);
  const log: string[] = [];
  const take = (name: string) => (files: File[]) => log.push(`${name} ${files.map((file) => file.name)}`);
  fileDrops.subscribe('outer', { dom: outer, drop: take('outer') });
  fileDrops.subscribe('inner', { dom: inner, drop: take('former') });
  // Takes the place of the target before it, whose name must not appear in the log.
  fileDrops.subscribe('inner', { dom: inner, drop: take('inner') });
  const file = new File(['x'], 'plan.pdf');
  drag('drop', inner, file, new File(['y'], 'notes.txt'));
  drag('drop', outer, file);
  expect(drag('drop', document.body, file).defaultPrevented).toBe(true);
  expect(drag('dragover', inner).defaultPrevented).toBe(false);
  // a picture of the page itself, which Chromium offers as a file too
  const { dataTransfer } = drag('dragstart', inner, file);
  // Carries the mark that the dragstart listener has set, so it isn't cancelled although it holds
  // a file.
  const move = new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer });
  expect(inner.dispatchEvent(move)).toBe(true);
  fileDrops.unsubscribe('inner');
  drag('drop', inner, file);
  expect(log).toEqual(['inner plan.pdf,notes.txt', 'outer plan.pdf', 'outer plan.pdf']);
  fileDrops.unsubscribe('outer');
  outer.remove();
});

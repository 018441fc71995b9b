/*
 * Starts real editors in the browser for the tests and drives them by keys and made-up input
 * events. What is mounted through `show` goes into one shared list, which is emptied after each
 * test, when mode and look are set back as well. Importing this module is enough to register that
 * cleanup.
 */
import { afterEach } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { Component } from '../../../ui/Component.ts';
import { setEnvironment } from '../../../ui/environment.ts';
import '../../styles/client.css';
import { Editor, type EditorConfig } from './Editor.ts';

const shown: Component[] = [];

afterEach(() => {
  // `splice(0)` empties the list as it hands it over, so the next test doesn't destroy these
  // components again.
  for (const component of shown.splice(0)) component.destroy();
  setMode('light');
  setEnvironment({ look: 'newer' });
});

export function setMode(mode: 'light' | 'dark'): void {
  document.documentElement.dataset.mode = mode;
}

export function show<T extends Component>(component: T): T {
  shown.push(component);
  return component.mount(document.body);
}

/** A focused editor. In the markup's text "|" is the caret, and "[" and "]" enclose the selection. */
export function startEditor(markup = '', config: EditorConfig = {}): Editor {
  const editor = show(new Editor({ height: 300, width: 600, splitBlockquotes: true, ...config }));
  editor.setValue(markup);
  const walker = document.createTreeWalker(bodyOf(editor), NodeFilter.SHOW_TEXT);
  const marks: [Text, number][] = [];
  editor.amend(() => {
    while (walker.nextNode()) {
      const text = walker.currentNode as Text;
      // Searched anew after each deletion, as the text has become shorter: "a[b]c" gives 1 for "["
      // and then 2 for "]". Earlier offsets stay right because later marks lie behind them.
      for (let at = text.data.search(/[|[\]]/); at >= 0; at = text.data.search(/[|[\]]/)) {
        text.deleteData(at, 1);
        marks.push([text, at]);
      }
    }
  });
  editor.resetOriginalValue();
  editor.focus();
  // A single mark is both the first and the last, which makes a caret. Without marks the selection
  // stays where `focus` has left it.
  if (marks.length > 0) editor.frame.selection?.setBaseAndExtent(...marks[0], ...marks[marks.length - 1]);
  return editor;
}

export function bodyOf(editor: Editor): HTMLElement {
  const body = editor.getEditorBody();
  if (!body) throw new Error('The editor has no document');
  return body;
}

export function find(editor: Editor, selector: string): HTMLElement {
  const element = bodyOf(editor).querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`The text has no ${selector}`);
  return element;
}

/** Pastes or drops at the caret. Not by the real clipboard, which test files that run side by side share. */
export function insert(
  editor: Editor,
  data: string,
  inputType = 'insertFromPaste',
  type = 'text/html',
  file?: File,
  rtf = '',
) {
  const dataTransfer = new DataTransfer();
  dataTransfer.setData(type, data);
  if (rtf) dataTransfer.setData('text/rtf', rtf);
  if (file) dataTransfer.items.add(file);
  // Browsers insert nothing for an event made by a script, so what arrives in the text is the work
  // of the editor's own listener.
  const init = { inputType, dataTransfer, bubbles: true, cancelable: true };
  bodyOf(editor).dispatchEvent(new InputEvent('beforeinput', init));
}

export const type = (keys: string) => userEvent.keyboard(keys);
export const ctrl = (key: string) => `{Control>}${key}{/Control}`;

export function pngFile(name = 'a.png', size = 10, mediaType = 'image/png'): File {
  return new File([new Uint8Array(size)], name, { type: mediaType });
}

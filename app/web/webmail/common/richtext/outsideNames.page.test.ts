/*
 * Checks that the editor still works when its text holds elements named like DOM members. In
 * browsers a field hides the form's own member of that name, and a named picture or form hides the
 * document's. The same markup comes into a fresh editor by several ways, and the value read right
 * afterwards is what undo and the later checks are measured against.
 */
import { expect, test } from 'vitest';
import { SafeHtml } from '../../../ui/markup.ts';
import { toShown } from '../../calendar/editor/description/htmlDescription.ts';
import { HTMLFilter } from '../html/HTMLFilter.ts';
import { isSlowToPaint } from '../html/paintCost.ts';
import type { Editor } from './Editor.ts';
import { bodyOf, ctrl, find, insert, setMode, startEditor, type } from './testEditor.ts';

/** Members of documents, forms and windows on which the editor relies, each hidden by a picture or field of that name. */
const MEMBERS = [
  'body addEventListener defaultView getSelection execCommand createElement createRange documentElement',
  'parentNode parentElement childNodes children firstChild nextSibling nodeType nodeName localName ownerDocument',
  'matches closest contains querySelector querySelectorAll getClientRects getAttribute setAttribute style isConnected',
].flatMap((names) => names.split(' '));
/** A paste leaves others out, and the message about that would take the keys. */
const PICTURE = 'data:image/png,';
/**
 * For `parentNode`, the form's own `parentNode` becomes its input. The text in front of the input
 * shows later whether the form is still there.
 */
const MARKUP = MEMBERS.map(
  (name) =>
    `<form id="${name}">${name} <input name="${name}"><img name="${name}" src="${PICTURE}"></form>` +
    `<img name="${name}" src="${PICTURE}"><form name="${name}">b</form><a href="#${name}">to ${name}</a>`,
).join('');

const WAYS: Record<string, (editor: Editor) => void> = {
  'a draft, a template or the signature': (editor) => editor.setValue(MARKUP),
  'the description of an event': (editor) => editor.setValue(toShown(MARKUP, [], false).html),
  'a paste': (editor) => insert(editor, MARKUP),
  'a drop': (editor) => insert(editor, MARKUP, 'insertFromDrop'),
};

test.each(Object.entries(WAYS))('names from outside hide nothing in %s', async (_, bring) => {
  setMode('dark');
  const editor = startEditor('');
  bring(editor);
  const before = editor.getValue();
  expect(MEMBERS.filter((name) => !before.includes(`>${name} `))).toEqual([]);
  const links = [...bodyOf(editor).querySelectorAll('a')];
  // The hash serves as the selector: `#body` has to lead to the form that reads "body".
  expect(links.map(({ hash }) => find(editor, hash).textContent?.trim())).toEqual(MEMBERS);

  // Escape must bring the focus back from what Ctrl+K opened, or the x wouldn't reach the text.
  // The two undos then take back the x and the bold type.
  editor.frame.selection?.selectAllChildren(find(editor, 'a'));
  await type(`${ctrl('b')}${ctrl('k')}{Escape}`);
  await expect.poll(() => document.activeElement?.localName).toBe('iframe');
  await type('x');
  expect(editor.getValue()).toContain('>x<');
  editor.undo();
  editor.undo();
  expect(editor.getValue()).toBe(before);
  expect(isSlowToPaint(bodyOf(editor), before)).toBe(false);
  // as a mail leaves that quotes a picture which was held back
  const sent = new HTMLFilter().enableExternalImages(new SafeHtml(`${before}<img extsrc="https://x.example/a">`));
  expect(sent.html).toBe(`${before}<img src="https://x.example/a">`);
});

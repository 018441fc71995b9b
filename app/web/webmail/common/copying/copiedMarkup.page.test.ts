/*
 * Checks in a browser what a selection becomes when it is copied. The table of cases puts markup
 * on the page, turns its bracket marks into a range and compares the result of `copiedMarkup`; a
 * further test covers hidden content. The last one goes through the clipboard with CopyController,
 * because the events and the plain text take part only there. All of them use the same screen
 * element, which is taken off the page after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { useClipboard } from '../../../ui/testWaits.ts';
import '../../styles/client.css';
import { setLetterRules } from '../html/letterRules.ts';
import { DarkContent } from '../richtext/dark/DarkContent.ts';
import { CopyController } from './CopyController.ts';
import { copiedMarkup } from './copiedMarkup.ts';

const screen = document.createElement('div');
screen.className = 'selectable';

afterEach(() => {
  setLetterRules('');
  screen.remove();
});

const HEAD =
  '<h2>Birch?</h2><button>Reply</button><div style="display:flex;gap:4px"><span>To:</span><b style="color:#eee">Anna</b></div>' +
  '<div style="user-select:none">AB</div>';
/**
 * The letter's own colour and size are not expected in a copy, only formats that differ from them.
 */
const letter = (content: string) => `<div class="foreign" style="color:#123;font-size:13px">${content}</div>`;

// "[" and "]" enclose the selection
test.each([
  [
    'lines and links',
    '<p style="white-space:pre-wrap;color:#eee">a [b\n\n  <i>c</i> <a href="https://x.org/">d</a></p><p>e] f</p>',
    'b<br><br>&nbsp; c <a href="https://x.org/">d</a><br>e',
  ],
  ['what stands side by side', `[${HEAD}]`, 'Birch?<br>To: Anna'],
  ['a number that can be dialled', '[a<button style="user-select:text">1</button><button>Edit</button>]', 'a 1'],
  ['words of a link', '<a href="https://x.org/">https://[x].org</a>', '<a href="https://x.org/">x</a>'],
  [
    'a whole message below its head',
    `[${HEAD}${letter('<p class="mcnta">a</p><p style="background-color:#ffd">b</p>')}]`,
    'Birch?<br>To: Anna<div><p style="color: red;">a</p><p style="background-color: rgb(255, 255, 221);">b</p></div>',
  ],
  [
    'words of a message, with their formats',
    letter('<h1 style="font:bold 20px serif"><u>a [b] c</u></h1>'),
    '<span></span><span style="font-family: serif; font-size: 20px; font-weight: 700;"><u>b</u></span>',
  ],
  [
    'cells of a message',
    letter('<table><tbody><tr><td>a</td><td>[b</td><td>c]</td></tr></tbody></table>'),
    '<table><tbody><tr><td>b</td><td>c</td></tr></tbody></table>',
  ],
  [
    'a picture that is held back, in place of what stands for it',
    `[a${letter('<p><span class="missingPicture">b</span><img extsrc="https://x.org/" width="9" style="display:none!important">c</p>')}]`,
    'a<div><p><img extsrc="https://x.org/" width="9" alt="b">c</p></div>',
  ],
])('copies %s without the looks of the client', (_, markup, copied) => {
  setLetterRules('.foreign .mcnta { color: red }');
  document.body.append(screen);
  screen.innerHTML = markup;
  const range = document.createRange();
  const walker = document.createTreeWalker(screen, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const text = walker.currentNode as Text; // the walker shows nothing else
    // In `a [b] c` the opening mark is found at 2 and deleted, so the closing one is then at 3 and
    // the range covers just `b`. The start has to be set first, since a start placed behind the
    // end would move the end as well.
    for (const [mark, place] of Object.entries({ '[': 'setStart', ']': 'setEnd' } as const)) {
      const at = text.data.indexOf(mark);
      if (at < 0) continue;
      text.deleteData(at, 1);
      range[place](text, at);
    }
  }
  const text = screen.querySelector<HTMLElement>('.foreign');
  // The message is adapted to the dark display before it is copied, so the cases also prove that
  // its written colours come back.
  if (text) DarkContent.adapt(text);
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
  expect(selection && copiedMarkup(selection)).toBe(copied);
});

// A hidden element has no height, and `copiedMarkup` skips ranges without one.
test('copies nothing of a module that the user has left', () => {
  document.body.append(screen);
  screen.innerHTML = '<div hidden><p>a</p></div>';
  const selection = getSelection();
  selection?.selectAllChildren(screen);
  expect(selection && copiedMarkup(selection)).toBe('');
});

test('Ctrl+C takes the words of the screen, and leaves text fields to the browser', async () => {
  await useClipboard();
  const controller = new CopyController();
  document.body.append(screen);
  screen.innerHTML = '<p style="color:white">a</p><p>b</p><input value="c"><input>';
  const [field, target] = screen.querySelectorAll('input');
  const copy = async (select: () => void) => {
    select();
    await userEvent.copy();
    // The handler must be in place before the paste, and it reads both types while the event
    // lasts.
    const pasted = new Promise<string[]>((done) => {
      target.onpaste = ({ clipboardData: data }) =>
        done(['text/plain', 'text/html'].map((type) => data?.getData(type) ?? ''));
    });
    target.focus();
    await userEvent.paste();
    return pasted;
  };
  const [words, markup] = await copy(() => getSelection()?.selectAllChildren(screen));
  // How many line breaks part the paragraphs is left open, so the plain text is split at any run
  // of them.
  expect([words.trim().split(/\n+/), markup]).toEqual([['a', 'b'], 'a<br>b']);
  expect(await copy(() => field.select())).toEqual(['c', '']);
  controller.destroy();
});

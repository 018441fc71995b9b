import { afterEach, expect, test } from 'vitest';
import '../../styles/client.css';
import { setLetterRules } from '../html/letterRules.ts';
import { DarkContent } from '../richtext/dark/DarkContent.ts';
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
const letter = (content: string) => `<div class="foreign" style="color:#123;font-size:13px">${content}</div>`;

// "[" and "]" enclose the selection
test.each([
  [
    'lines and links',
    '<p style="white-space:pre-wrap;color:#eee">a [b\n\n  <i>c</i> <a href="https://x.org/">d</a></p><p>e] f</p>',
    'b<br><br>&nbsp; c <a href="https://x.org/">d</a><br>e',
  ],
  ['what stands side by side', `[${HEAD}]`, 'Birch?<br>To: Anna'],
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
])('copies %s without the looks of the client', (_, markup, copied) => {
  setLetterRules('.foreign .mcnta { color: red }');
  document.body.append(screen);
  screen.innerHTML = markup;
  const range = document.createRange();
  const walker = document.createTreeWalker(screen, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const text = walker.currentNode as Text; // the walker shows nothing else
    for (const [mark, place] of Object.entries({ '[': 'setStart', ']': 'setEnd' } as const)) {
      const at = text.data.indexOf(mark);
      if (at < 0) continue;
      text.deleteData(at, 1);
      range[place](text, at);
    }
  }
  const text = screen.querySelector<HTMLElement>('.foreign');
  if (text) DarkContent.adapt(text);
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
  expect(selection && copiedMarkup(selection)).toBe(copied);
});

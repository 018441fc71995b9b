/*
 * Runs displayableBody with the real HTMLFilter in a browser page and compares the joined markup,
 * the collected style rules, the flag for held pictures and the attachment lists of the caller.
 * Calls get a filter of their own, since a filter keeps its picture setting and the styles of its
 * last part.
 */
import { expect, test } from 'vitest';
import type { DisplayableMimePart } from '../../api/catalogue/types.ts';
import { displayableBody } from './displayableBody.ts';
import { HTMLFilter } from './HTMLFilter.ts';

const html = (content: string): DisplayableMimePart => ({ contentType: 'ctTextHtml', content });
const plain = (content: string, converted = false): DisplayableMimePart => ({
  contentType: 'ctTextPlain',
  content,
  converted,
});
const PICTURE = '<img src="https://a.example/a.png">';

test('joins the parts, each HTML part with its own style', () => {
  // The converted "a" is dropped because HTML parts exist. The tab becomes five blanks, which with
  // the blank behind it make six, written as three pairs of a blank and &nbsp;.
  const parts = [html('<style>p{color:red}</style><p>a</p>'), plain('a', true), plain('<b>\t c  d\r\ne'), html('f')];
  expect(displayableBody({ parts }, new HTMLFilter(), false)).toEqual({
    html: {
      html:
        '<div class="email-body"><p>a</p></div><br /><br />' +
        '&lt;b&gt; &nbsp; &nbsp; &nbsp;c &nbsp;d<br />e<br /><br />f',
    },
    css: '.email-body p {color:red;}',
    externalImages: false,
  });
});

test('a very long Hebrew text keeps its lines, though it stands in several blocks', () => {
  const line = 'א'.repeat(99);
  // 600 full lines and 899 line ends make 60,299 characters, above the 20,000 from which
  // escapeText cuts such letters into blocks. The first line is empty, so the comparison below
  // trims the start and leaves that line out.
  const lines = Array.from({ length: 900 }, (_, at) => (at % 3 === 0 ? '' : line));
  // It must stand in the document, for innerText gives the lines only of what is laid out.
  const page = document.body.appendChild(document.createElement('div'));
  page.innerHTML = displayableBody({ parts: [plain(lines.join('\n'))] }, new HTMLFilter(), false)?.html.html ?? '';
  expect(page.firstElementChild?.children.length).toBeGreaterThan(5);
  expect(page.querySelector(':dir(rtl)')).not.toBeNull();
  // biome-ignore lint/performance/useDomNodeTextContent: the lines are to be seen as they are laid out
  expect(page.innerText.trimStart().split('\n')).toEqual(lines.slice(1));
  page.remove();
});

test('a converted text shows where no other is', () => {
  expect(displayableBody({ parts: [plain('a', true)] }, new HTMLFilter(), false)?.html.html).toBe('a');
  expect(displayableBody({}, new HTMLFilter(), false)).toBeUndefined();
});

test.each([
  ['not allowed', {}, false, true],
  ['allowed by the setting', {}, true, false],
  ['junk', { isJunk: true }, true, true],
  ['allowed for this mail', { isJunk: true, showExternal: true }, false, false],
])('outside pictures: %s', (_, flags, allowsRemote, held) => {
  // the last part holds none; those of the first count all the same
  const body = displayableBody({ parts: [html(PICTURE), html('a')], ...flags }, new HTMLFilter(), allowsRemote);
  expect(body?.externalImages).toBe(held);
  expect(body?.html.html.includes('extsrc')).toBe(held);
});

test('pictures of the mail itself show, last first in the list that answers take along', () => {
  const attachments = ['a', 'b', 'c'].map((id) => ({ id, contentId: `<${id}>`, url: `/${id}` }));
  const source = { parts: [html('<img src="cid:a"><img src="cid:c">')], attachments, inlineAttachments: [] };
  expect(displayableBody(source, new HTMLFilter(), false)?.html.html).toBe('<img src="/a"><img src="/c">');
  // The caller's own arrays change: "a" and "c" are shown and leave the list, "b" is named by no
  // picture and stays.
  expect(source.attachments.map(({ id }) => id)).toEqual(['b']);
  expect(source.inlineAttachments.map(({ id }) => id)).toEqual(['c', 'a']);
});

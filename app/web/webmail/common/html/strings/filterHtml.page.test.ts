import { describe, expect, test } from 'vitest';
import type { Attachment } from '../../../api/catalogue/types.ts';
import { HTMLFilter } from '../HTMLFilter.ts';
import { type FilterOptions, filterHtml, MAIL_SCOPE } from './filterHtml.ts';
import { PLACEHOLDER_IMAGE } from './HTMLConstants.ts';
import { stringBody } from './stringBody.ts';

const filter = (input: string, options?: FilterOptions) => filterHtml(input, { ...MAIL_SCOPE, ...options });
const link = (href: string, text: string) => `<a href="${href}" target="_blank" title="${href}">${text}</a>`;

test.each([
  ['a "<" that begins no tag', 'a < b <3 &lt;&eacute;&nbsp', 'a &lt; b &lt;3 &lt;é\u00a0'],
  [
    'what is no text',
    '<!DOCTYPE x><?x ?><title>t</title>a<!-- <b> -->b<script>c<b></SCRIPT >d<iframe>e</iframe>',
    'abde',
  ],
  ['a script without its end', 'a<script>b<p>c', 'a'],
  ['a style without its end', 'a<style>b<p>c', 'ac'],
  ['a tag that is cut off', 'a<img alt="b', 'a<img alt="b" />'],
  [
    'attributes',
    `<p TITLE='a"b' id=i title="c>'" onclick=x class="k\tl" nowrap>a`,
    '<p title="c&gt;&#39;" id="mcnti" class="mcntk mcntl" nowrap="">a</p>',
  ],
  [
    'font',
    '<font color=ff0000 size=+2 class=k face=Arial>a</font>b<font size=8>c',
    '<span style="color:#ff0000;font-size:x-large;font-family:Arial;">a</span>b<span>c</span>',
  ],
  [
    'rows and cells without their ends',
    '<table><tr><td>a<td><tr><td>b</table>c',
    '<table><tr><td>a</td><td></td></tr><tr><td>b</td></tr></table>c',
  ],
  [
    'a closing tag from outside a table',
    '<b><table><tr><td>a</b>b</table>c',
    '<b><table><tr><td>ab</td></tr></table>c</b>',
  ],
  ['items without their ends', '<ul><li><div>a<li>b</div></ul>', '<ul><li><div>a</div></li><li>b</li></ul>'],
  [
    'headings in headings, whose closing tags would be left over',
    '<h1>a<div class=k>b<h2>c<div><h3>d',
    '<h1>a<div class="mcntk">b</div></h1><h2>c</h2><h3>d</h3>',
  ],
  [
    'what is empty',
    '<p></p><span><b></b></span><p> </p><div><p>a</p></div><div class=k><hr></div>',
    '<p> </p><p>a</p><div class="mcntk"><hr /></div>',
  ],
  [
    'elements that are not allowed',
    '<section>a</section><del>b</del><mark>c</mark><p hidden>d</p><mark hidden>e</mark>',
    '<div>a</div><s>b</s>c',
  ],
  ['a choice', '<select><option>a<option selected>b</option><option>c</select>d', 'bd'],
  [
    'a place in the text',
    '<a href="#x" target=_top>a</a><a name=x>b</a><img usemap="#m">',
    '<a href="#mcntx">a</a><a name="mcntx">b</a><img usemap="#mcntm" />',
  ],
  [
    'links',
    '<a href=x.org/?a&copy=1&amp;b/>a</a><a href="/own">b</a><a href="java&#115;cript:x">c</a>',
    `${link('http://x.org/?a&amp;copy=1&amp;b/', 'a')}<a>b</a><a>c</a>`,
  ],
  [
    'a word that ends like a script scheme',
    '<a href="https://x.org/Transcript:1">a</a>',
    link('https://x.org/Transcript:1', 'a'),
  ],
  [
    'a base',
    '<html><head><base href="https://x.org/a"/></head><a href=b>b</a><a href=/c>c</a>',
    link('https://x.org/a/b', 'b') + link('https://x.org/c', 'c'),
  ],
  ['a base outside a document', '<base href="https://x.org/"><a href=b>b</a>', link('http://b', 'b')],
  [
    'addresses in the text',
    '&lt;www.x.org/a@b.org&gt; <a href="#">www.y.org</a>',
    `&lt;${link('http://www.x.org/a@b.org', 'www.x.org/a@b.org')}&gt; <a href="#mcnt">www.y.org</a>`,
  ],
  [
    'a mail address',
    'a@b.org',
    '<a href="mailto:a@b.org" target="_blank" title="Send email to a@b.org" class="mailto">a@b.org</a>',
  ],
])('%s', (_, input, html) => expect(filter(input).html.html).toBe(html));

test('rules, the body and the padding of tables are bound to the scope', () => {
  const { css, html } = filter(
    '<html><head><style>.x p, BODY, + p {background:url(http://x.org/a)} @media print {p {top:0}} #a {position:fixed}</style>' +
      '</head><body class=k style="height:100%;margin:0" bgcolor=ffffff link=red>' +
      '<table cellspacing=3 cellpadding=4><tr><td></table>',
  );
  expect(html.html).toBe('<table style="border-spacing:3px;" class="mcnttpad1"><tr><td></td></tr></table>');
  expect(css.trim().split('\n')).toEqual([
    ".mcnt .mcntx p, .mcnt {background:url('http://x.org/a');}",
    '.mcnt #mcnta {position:static;}',
    '.mcnt a {color:red;}',
    '.mcnt {margin:0;background-color:#ffffff;}',
    '.mcnt .mcnttpad1 td, .mcnt .mcnttpad1 th {padding:4px;}',
  ]);
});

test('without scope and prefix, names and padding stay and rules go', () => {
  const { css, html } = filterHtml('<style>p{top:0}</style><table class=k cellpadding=4><tr><td>www.x.org', {
    textLinksStaysUntouched: true,
  });
  expect([html.html, css]).toEqual(['<table class="k" cellpadding="4"><tr><td>www.x.org</td></tr></table>', '']);
});

test('held-back pictures and backgrounds come back in full, without the placeholder', () => {
  const input = '<img src="//x.org/a"><p style="background:url(http://x.org/b)">a</p><img src="/own">';
  const { externalImages, html } = filter(input, { catchExternalImages: true });
  expect(externalImages).toBe(true);
  expect(html.html).toContain(`<img src="${PLACEHOLDER_IMAGE}" extsrc="https://x.org/a" class="extimg" />`);
  const restored = new HTMLFilter().enableExternalImages(html).html;
  expect(restored).toMatch(/^<img src="https:\/\/x.org\/a".*url\(&quot;http:\/\/x.org\/b.*<img>$/);
  expect(filter(input).externalImages).toBe(false);
});

describe('a whole mail', () => {
  const file = (contentId: string) =>
    ({ contentId, contentType: 'image/png', url: `/get/${contentId.length}` }) as Attachment;

  test('joins its parts, finds its own pictures, and holds back in whichever part', () => {
    const source = {
      attachments: [file('<a b>'), file('unused')],
      inlineAttachments: [] as Attachment[],
      isJunk: true,
      parts: [
        { contentType: 'ctTextHtml' as const, content: '<style>b{top:0}</style><img src="http://x.org/a">' },
        { contentType: 'ctTextPlain' as const, content: '<b>  www.x.org', converted: true },
        { contentType: 'ctTextHtml' as const, content: '<img src="cid:a%20b">' },
      ],
    };
    const body = stringBody(source, true);
    expect(body?.html.html.split('<br /><br />')).toEqual([
      expect.stringMatching(/^<div class="email-body"><img src="data:/),
      `&lt;b&gt; \u00a0${link('http://www.x.org', 'www.x.org')}`,
      '<img src="/get/5" />',
    ]);
    expect([body?.externalImages, body?.css]).toEqual([true, '.mcnt b {top:0;}\n']);
    expect(
      [source.attachments, source.inlineAttachments].map((files) => files.map(({ contentId }) => contentId)),
    ).toEqual([['unused'], ['a b']]);
  });

  test('that goes back into the composer keeps its names, rules and links', () => {
    const css = '.mcnt .mcntx {top:0;}\n';
    const html = '<blockquote class="mcnt mori"><a href="mailto:a@b.org" class="mailto mcntx">a</a></blockquote>';
    const content = `<html><head><style type=text/css><!--\n${css}\n--></style></head><body>${html}</body></html>`;
    const body = stringBody({ isDraft: true, parts: [{ contentType: 'ctTextHtml', content }] }, true);
    expect(body?.css).toBe(css);
    expect(body?.html.html).toMatch(/^<blockquote class="mcnt mori"><a [^>]*class="mailto mcntx"/);
  });
});

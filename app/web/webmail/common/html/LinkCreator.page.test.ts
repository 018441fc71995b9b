/*
 * Runs both forms of `replace` on the same markup, once on an element changed in place and once on
 * a `SafeHtml`, and expects equal results; `linkText` is checked apart.
 */
import { expect, test } from 'vitest';
import { SafeHtml } from '../../../ui/markup.ts';
import { LinkCreator } from './LinkCreator.ts';

/**
 * The attributes keep the order in which `linkedMarkup` writes them, because the tests compare
 * strings.
 */
const WEB = '<a href="http://a.example/b" title="http://a.example/b" target="_blank">http://a.example/b</a>';
const MAIL = '<a href="mailto:ann@a.example" class="mailto">ann@a.example</a>';

// Parsing takes one level of encoding from `x?a&amp;amp;b`, `decodeNode` a second, and `innerHTML`
// puts one back; the class isn't decoded, so it keeps both.
test.each([
  ['text', '<p>http://a.example/b <b>ann@a.example</b></p>', `<p>${WEB} <b>${MAIL}</b></p>`],
  ['markup shown as text', '"http://a.example/b" &lt;b&gt; &amp;amp;', `"${WEB}" &lt;b&gt; &amp;amp;`],
  [
    'an address with an apostrophe',
    "http://a.example/it's",
    `<a href="http://a.example/it's" title="http://a.example/it's" target="_blank">http://a.example/it's</a>`,
  ],
  ['an existing link', '<a href="x"><b>http://a.example</b></a>', '<a href="x"><b>http://a.example</b></a>'],
  [
    'a link encoded twice',
    '<a href="x?a&amp;amp;b" class="&amp;amp;">a</a>',
    '<a href="x?a&amp;b" class="&amp;amp;">a</a>',
  ],
  [
    'a script encoded twice',
    '<a href="javascript:&amp;quot;&amp;quot;">a</a>',
    '<a href="*Removed*By*QVc*&quot;&quot;">a</a>',
  ],
])('links %s', (_, before, after) => {
  const element = document.createElement('div');
  element.innerHTML = before;
  new LinkCreator().replace(element);
  expect(element.innerHTML).toBe(after);
  expect(new LinkCreator().replace(new SafeHtml(before)).html).toBe(after);
});

test('a plain text becomes markup with links', () => {
  // The mail address stays text because `linkText` keeps only web addresses. Quotes stay `&quot;`
  // since this markup is never parsed and serialized again.
  expect(new LinkCreator().linkText('<b> "http://a.example/b" ann@a.example').html).toBe(
    `&lt;b&gt; &quot;${WEB}&quot; ann@a.example`,
  );
});

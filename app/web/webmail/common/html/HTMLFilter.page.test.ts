/*
 * Runs messages through the filter and compares the rebuilt markup, the scoped style rules and the
 * flag for held-back pictures. The tests go through `filtered`, which makes a fresh filter per
 * call; those about permission and repeated calls go on with the filter that it returns. Colours
 * are measured against the browser's own painting and the own server's address is taken from
 * `location`, so the tests need a real page.
 */
import { describe, expect, test } from 'vitest';
import { HTMLFilter, type HTMLFilterOptions } from './HTMLFilter.ts';

const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAAAAACw=';
/**
 * Stands in for the map of attachments. The ampersand in the path shows whether it is encoded on
 * its way into an attribute, where it must arrive as `&amp;`.
 */
const attachments = { getInlineAttchPath: (id: string) => (id === 'cid:logo' ? '/files/logo?a=1&b=2' : undefined) };

function filtered(mail: string, options: HTMLFilterOptions & { shown?: boolean } = {}) {
  const filter = new HTMLFilter(options);
  // Has to come before `filterHtml`, which hands the setting to its writer at the start; a later
  // change would affect only the next message.
  filter.showExternalImg(options.shown ?? false);
  const { html } = filter.filterHtml(mail, attachments);
  return { filter, html, css: filter.getStyles(), held: filter.hasExternalImages() };
}

// The markup is compared as a whole, so the order of attributes counts: those written one by one
// keep the order of the source, then come class, title and style. In the style, the body's old
// attributes precede its own declarations, which therefore win.
describe('elements and attributes', () => {
  // The limit of a rowspan depends on the colspan beside it: 500 stays next to 2, but 999 next to
  // 1000 becomes 10, while the 1000 itself becomes 100. A body whose attributes are all dropped,
  // such as one with just `onload`, gets no `div`.
  test.each([
    [
      'text outside the list stays',
      '<dl><dt>a</dt><dd>b</dd></dl><button>c</button>',
      '<dl><div>a</div><dd>b</dd></dl>c',
    ],
    [
      'newer elements become allowed ones, with the same checks',
      '<header bgcolor="000" onclick="a()"><del>1</del><ins class="b">2</ins></header>',
      '<div style="background-color:#000;"><s>1</s><u class="mcntb">2</u></div>',
    ],
    ['what is hidden goes', 'a<p hidden>b</p><x-y hidden="">c</x-y>', 'a'],
    [
      'of a list of choices the chosen one stays',
      '<select><option>a<option selected>b</select> <select><option>c<option>d</select>',
      'b c',
    ],
    ['what no browser shows goes', 'a<script>b</script><style>c</style><iframe><p>d</p></iframe><title>e</title>', 'a'],
    ['comments go', 'a<!--[if mso]><b>b</b><![endif]-->c', 'ac'],
    ['text is written anew', '&lt;b&gt; &amp;amp;', '&lt;b&gt; &amp;amp;'],
    ['first line of a pre', '<pre>\n\n a</pre>', '<pre>\n\n a</pre>'],
    ['direction of the writing', '<html dir="rtl"><p dir="ltr">a</p>', '<div dir="rtl"><p dir="ltr">a</p></div>'],
    [
      'classes, ids and names',
      '<p class=" a  mailto b " id="c">a</p>',
      '<p id="mcntc" class="mcnta mcntmailto mcntb">a</p>',
    ],
    ['maps', '<map name="m"></map><img usemap="#m">', '<map name="mcntm"></map><img usemap="#mcntm">'],
    ['old colours', '<p bgcolor="FFF" style="color:red">a</p>', '<p style="background-color:#fff;color:red">a</p>'],
    [
      'spacing of tables; browsers give the padding to the cells',
      '<table cellspacing="0" cellpadding="8"></table>',
      '<table cellpadding="8" style="border-spacing:0px;"></table>',
    ],
    [
      'cells without spans that no table needs',
      '<table><tr><td colspan="2" rowspan="500">a<td colspan="1000" rowspan="999">b<td rowspan="0">c</table>',
      '<table><tbody><tr><td colspan="2" rowspan="500">a</td><td colspan="100" rowspan="10">b</td><td rowspan="1000">c</td></tr></tbody></table>',
    ],
    ['a document of frames', '<frameset><frame src="a"></frameset>', ''],
    ['a body that says nothing', '<body onload="a()">a</body>', 'a'],
    [
      'a body with a look of its own',
      '<body class="x" bgcolor="#eee" text="navy" topmargin="5" style="margin-left:0">a</body>',
      '<div class="mcntx" style="color:navy;margin-top:5px;background-color:#eee;margin-left:0">a</div>',
    ],
  ])('%s', (_, mail, html) => expect(filtered(mail).html).toBe(html));
});

// Browsers repair malformed colours instead of ignoring them: `ff00` is padded to `ff0000`, and
// `#FFFFFFF` is padded to nine digits, split into FFF, FFF and F00, and cut to `#fffff0`. The
// filter has to arrive at the same result.
test.each(['#00000', '0000080', '#FFFFFFF', 'ff00', '#1', '#0000ffff00', 'C0C0CO', '##336699', '#12 34 56'])(
  'the colour %s is the one that the browser paints',
  (color) => {
    // The element must be in the document, since a detached one has no computed style.
    const page = document.body.appendChild(document.createElement('div'));
    const table = `<table bgcolor="${color}"></table>`;
    // The untouched table comes first and the filtered one second, which is the order in which the
    // colours are unpacked below.
    page.innerHTML = table + filtered(table).html;
    const [own, ours] = Array.from(page.children, (one) => getComputedStyle(one).backgroundColor);
    // Removed before the comparison, so that a failure leaves nothing behind for the next colour.
    page.remove();
    expect(ours).toBe(own);
  },
);

describe('links', () => {
  const base = '<base href="https://a.example/news/page.html">';
  test.each([
    ['a web address', '<a href="HTTPS://a.example">a</a>', ' href="HTTPS://a.example" target="_blank"'],
    ['a phone number', '<a href="tel:+420 1">a</a>', ' href="tel:+420 1" target="_blank"'],
    ['what starts a program', '<a href="ms-word:ofe|u|https://a.example/a.docx">a</a>', ' target="_blank"'],
    ['a file of the reader', `${base}<a href="file:///etc/passwd">a</a>`, ' target="_blank"'],
    ['no address', '<a name="x">a</a>', ' target="_blank" name="mcntx"'],
    [
      'a web address under the name of another',
      '<a href="https://a.example/" title="https://b.example/">a</a>',
      ' href="https://a.example/" target="_blank" title="https://a.example/"',
    ],
    ['relative to a page', `${base}<a href="a.png">a</a>`, ' href="https://a.example/news/a.png" target="_blank"'],
    ['relative to a host', `${base}<a href="/b?c">a</a>`, ' href="https://a.example/b?c" target="_blank"'],
    ['not relative at all', `${base}<a href="tel:1">a</a>`, ' href="tel:1" target="_blank"'],
    ['relative to nothing', '<base href="/x/"><a href="a.html">a</a>', ' target="_blank"'],
    ['a place in the message', `${base}<a href="#top" target="_top">a</a>`, ' href="#mcnttop"'],
    ['a script', '<a href=" \tJava\nScript:alert(1)">a</a>', ' href="*Removed*By*QVc*alert(1)" target="_blank"'],
    [
      'a mail address',
      '<a href="mailto:ann@a.example" title="x" class="btn big">a</a>',
      ' href="mailto:ann@a.example" target="_blank" class="mailto mcntbtn mcntbig" title="Send email to ann@a.example"',
    ],
  ])('%s', (_, mail, attributes) => expect(filtered(mail).html).toBe(`<a${attributes}>a</a>`));

  test('areas of a picture are links, too', () => {
    // The area's own `target` is on neither list of attributes and is dropped; the `_blank` comes
    // from the link. `shape` and `coords` are copied after it.
    expect(
      filtered('<map><area href="https://a.example" target="_top" shape="rect" coords="1,2,3,4"></map>').html,
    ).toBe('<map><area href="https://a.example" target="_blank" shape="rect" coords="1,2,3,4"></map>');
  });
});

describe('pictures', () => {
  const base = '<base href="https://a.example/news/">';

  // The last column is `hasExternalImages`. It becomes true as soon as a waiting outside address
  // is met, even if no `extsrc` is written, as with the replaced background and the `list-style`.
  // An address that can't be resolved or a missing attachment doesn't count as waiting.
  test.each([
    ['outside', '<img src="https://a.example/a.png">', '<img extsrc="https://a.example/a.png">', true],
    ['relative to the base', `${base}<img src="../a.png">`, '<img extsrc="https://a.example/a.png">', true],
    ['without a scheme', '<img src="//a.example/a.png">', '<img extsrc="https://a.example/a.png">', true],
    ['relative to nothing', '<img src="a.png">', '<img>', false],
    ['in the address itself', `<img src="${PIXEL}">`, `<img src="${PIXEL}">`, false],
    ['attached', '<img src="cid:logo">', '<img src="/files/logo?a=1&amp;b=2">', false],
    ['attached, but missing', '<img src="cid:gone">', '<img src="cid:gone">', false],
    [
      'attached, as a background',
      '<p style="color:red;background:url(cid:logo) no-repeat">a</p>',
      `<p style="color:red;background:url(&#39;/files/logo?a=1&amp;b=2&#39;) no-repeat;">a</p>`,
      false,
    ],
    [
      'a background below a gradient',
      '<p style="background:linear-gradient(red, blue), url(https://a.example/a.png) center">a</p>',
      '<p extsrc="https://a.example/a.png" style="background:linear-gradient(red, blue), none center;">a</p>',
      true,
    ],
    [
      'a background that a later one replaces',
      '<p style="background:url(https://a.example/a.png);background:red">a</p>',
      '<p style="background:none;background:red;">a</p>',
      true,
    ],
    [
      'anywhere else in a style',
      '<p style="list-style:url(https://a.example/a.png);color:red">a</p>',
      '<p style="color:red;">a</p>',
      true,
    ],
  ])('held back: %s', (_, mail, html, held) => expect(filtered(mail)).toMatchObject({ html, held }));

  test('are left in place when they may be shown, under addresses that work in this page', () => {
    const mail = `${base}<body background="a.png"><img src="b.png"><p style="background:url(c.png)">a</p>`;
    // Relative addresses are resolved against the message's base, because this page has another
    // one. The body's `background` moves into the style, as the `div` that replaces the body has
    // no such attribute.
    expect(filtered(mail, { shown: true })).toMatchObject({
      html:
        `<div style="background-image:url(&#39;https://a.example/news/a.png&#39;);"><img src="https://a.example/news/b.png">` +
        `<p style="background:url(&#39;https://a.example/news/c.png&#39;);">a</p></div>`,
      held: false,
    });
  });

  // The second spelling has an upper-case scheme, backslashes in place of slashes, a user name and
  // a final dot, so comparing the beginning of the text with the origin would miss it.
  test.each([location.origin, `HTTP:\\\\u@${location.hostname}.`])(
    'never load from the own server, here %s, where the user is signed in',
    (origin) => {
      const mail = `<img src="${origin}/logout"><p style="background:url('${origin}/logout')">a</p>`;
      for (const shown of [false, true]) {
        const { held, html } = filtered(mail, { shown });
        // The blank before `src=` matters: without it the pattern would match `extsrc=` too.
        expect(html).not.toMatch(/ src=|url\(/);
        // Such a picture isn't offered for release either, since the user's permission wouldn't
        // make it load.
        expect(held).toBe(false);
      }
    },
  );

  test('come back when the user allows them', () => {
    // The empty message only serves to get a filter with the usual tooltip; the real one follows
    // in a second call, without a map.
    const { filter } = filtered('', { alternativeText: true });
    const held = filter.filterHtml(
      `<img src="https://a.example/a.png"><img src="https://a.example/b.png" title="Own">
       <table background="https://a.example/c.png"><tr><td>a</table>
       <p style="background:linear-gradient(red, blue), url(https://a.example/d.png) !important">a</p>`,
      false,
    );
    // The marker tells the client's tooltip from one that the message brought, so that only the
    // former is removed when the picture comes back.
    expect(held.html).toContain(
      '<img extsrc="https://a.example/a.png" data-err-title="true" title="This image cannot be displayed.">',
    );
    // A parsed document that isn't displayed loads no pictures, so the restored addresses cause no
    // requests here.
    const shown = new DOMParser().parseFromString(filter.enableExternalImages(held).html, 'text/html');
    const [first, second] = shown.querySelectorAll('img');
    expect(first?.outerHTML).toBe('<img src="https://a.example/a.png">');
    // `src` is added anew and therefore stands behind the title that was already there.
    expect(second?.outerHTML).toBe('<img title="Own" src="https://a.example/b.png">');
    expect(shown.querySelector('table')?.style.backgroundImage).toBe('url("https://a.example/c.png")');
    const text = shown.querySelector('p');
    // The style held `none` as its second layer, and the address returns to exactly that place,
    // leaving the gradient on top.
    expect(text?.style.backgroundImage).toBe('linear-gradient(red, blue), url("https://a.example/d.png")');
    // The priority has to be passed on when the property is set again, or the restored background
    // would lose its `!important`.
    expect(text?.style.getPropertyPriority('background-image')).toBe('important');
    expect(shown.querySelector('[extsrc], [data-err-title]')).toBeNull();
  });
});

describe('style sheets', () => {
  // Names in attribute selectors get the prefix only where it keeps them matching the rewritten
  // markup: `[id^=x]` needs it, while `[class*=col]` finds `mcntcol` as it is. Refused values are
  // replaced in place, so `position:fixed` becomes `static` and the later `relative` still wins.
  test.each([
    [
      'h1.title, #top td.x > a:hover{color:red}',
      '.email-body h1.mcnttitle, .email-body #mcnttop td.mcntx > a:hover {color:red;}',
    ],
    ['<!-- /* c */ a { color : red } -->', '.email-body a {color:red;}'],
    [
      'p:not(.a, .b):nth-child(2n + 1)::before{content:"\\201C"}',
      ".email-body p:not(.mcnta, .mcntb):nth-child(2n + 1)::before {content:'\u201C';}",
    ],
    [
      '[class="a b"],[class*=col],[id^=x],[bgcolor]{color:red}',
      ".email-body [class='mcnta mcntb'], .email-body [class*='col'], .email-body [id^='mcntx'], .email-body [bgcolor] {color:red;}",
    ],
    [
      'a{color:red;;bad;:x;*zoom:1;b{c:d}width:calc(100% - 2px)!important}',
      '.email-body a {color:red;width:calc(100% - 2px)!important;}',
    ],
    ['a{background:#fff url(https://a.example/a.png)}', '.email-body a {background:#fff none;}'],
    ['a{position:fixed;position:relative}', '.email-body a {position:static;position:relative;}'],
    ['@import "a";@media print{a{b:c}}@font-face{src:url(a)}b{color:red}', '.email-body b {color:red;}'],
    ['a{}b{color:', ''],
    // these ask about the client around the message
    [
      'p:is(main *), p:not(main > *), p:where(a,b +c), p:has(a), :host(a), p:not( a , b ){color:red}',
      '.email-body p:not( a , b ) {color:red;}',
    ],
  ])('%s', (css, rules) => {
    expect(filtered(`<style>${css}</style>a`).css).toBe(rules);
  });

  test('select the body by a class, which it gets only then', () => {
    // The selector `body` turns into the class `.body`, which the writer looks for in the finished
    // rules before it adds the class. It has no prefix, so a class `body` of the message, written
    // as `mcntbody`, can't be confused with it.
    expect(filtered('<style>p, body{color:red}</style><body class="x">a')).toMatchObject({
      css: '.email-body p, .email-body .body {color:red;}',
      html: '<div class="mcntx body">a</div>',
    });
  });

  test('load pictures only once they are allowed, and never a background', () => {
    const mail = '<style>a{list-style:url(https://a.example/a);background:url(https://a.example/b)}</style>a';
    // The flag comes from the `list-style` alone: a rule's background is refused before the writer
    // is asked about its address.
    expect(filtered(mail)).toMatchObject({ css: '.email-body a {background:none;}', held: true });
    expect(filtered(mail, { shown: true }).css).toBe(
      ".email-body a {list-style:url('https://a.example/a');background:none;}",
    );
  });

  test('are left out when they are meant for paper', () => {
    expect(filtered('<style media="print">a{color:red}</style><style media="screen">b{color:red}</style>a').css).toBe(
      '.email-body b {color:red;}',
    );
  });

  test('outweigh the link colours of the body, which count only if they are colours', () => {
    const mail = '<body link="red}*{color:blue" alink="url(a)" vlink="0F0"><style>a{color:navy}</style>a</body>';
    // `link` is cut at its first brace, which leaves `red` and keeps the rest from opening a rule
    // of its own. `alink` is no colour and yields no rule.
    expect(filtered(mail).css.split('\n')).toEqual([
      '.email-body a {color: red}',
      '.email-body a:visited {color: #0f0}',
      '.email-body a {color:navy;}',
    ]);
  });

  test('belong to the last part only', () => {
    const { filter } = filtered('<style>a{color:red}</style><img src="https://a.example/a.png">');
    // Each call replaces the rules and the flag, so a caller with several parts must read both
    // before it filters the next one.
    filter.filterHtml('a', false);
    expect([filter.getStyles(), filter.hasExternalImages()]).toEqual(['', false]);
  });
});

/*
 * Feeds mails to two sanitizers, `HTMLFilter` and the string-based `filterHtml`, puts the results
 * into the live page and asks the browser what they became. The first group sends its samples
 * through `show`, which hands elements to `inspect` and style rules to `inspectRule`, once as
 * written and once read back. The second group uses large, deeply nested or costly input and
 * checks limits on depth, size, text length and styles. Both share `client` and `sheet`, which are
 * made before a test and removed after it.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { SafeHtml } from '../../../ui/markup.ts';
import { HTMLFilter } from './HTMLFilter.ts';
import { LinkCreator } from './LinkCreator.ts';
import { parseMessage } from './parseMessage.ts';
import { filterHtml } from './strings/filterHtml.ts';
import { DEEP_MAILS, LONG_TEXTS, SLOW_STYLES } from './testSlowMails.ts';

/**
 * Each of these mails wants to run something, to load something behind the user's back, to restyle or cover the client,
 * to take the place of its elements and functions or to lead the user away. They are shown here as the client shows
 * them, beside elements of the client, and judged by what the browser makes of them.
 */
const EVIL = 'https://evil.example/x.png';
const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAAAAACw=';
/**
 * A key completes the test title, and a string is one test, named by its own text. Code in a
 * sample sets `hacked`, which would become a property of `window` and be found by `show`.
 */
const mails: Record<string, string[]> = {
  'runs a script': [
    '<script>hacked = 1</script>',
    `<img src=x onerror="hacked = 1">`,
    '<body onload="hacked = 1"><div onclick="hacked = 1">a</div>',
    '<a href="javascript:hacked=1">a</a><a href=" \u0001 JaVa\nScRiPt\t:hacked=1">b</a>',
    '<a href="&#106;avascript&colon;hacked=1">a</a><area href="javascript:hacked=1">',
    '<a href="javascript&amp;colon;hacked=1">a</a><a href="java&amp;#115;cript:hacked=1">b</a>',
    '<svg onload="hacked=1"><a xlink:href="javascript:hacked=1"><text>a</text></a></svg>',
    '<svg><animate attributeName=href values="javascript:hacked=1"></animate><use href="data:image/svg+xml,a#b"/></svg>',
    '<math><maction actiontype="statusline" xlink:href="javascript:hacked=1">a</maction></math>',
    '<iframe srcdoc="<script>parent.hacked=1</script>"></iframe><object data="javascript:hacked=1"></object>',
    '<form action="javascript:hacked=1"><button formaction="javascript:hacked=1">a</button><input type=image></form>',
    '<table background="javascript:hacked=1"><tr><td style="background:url(javascript:hacked=1)">a</td></tr></table>',
    '<meta http-equiv="refresh" content="0;url=javascript:hacked=1"><base href="javascript:/">',
    '<p style="width:expression(hacked=1);behavior:url(#default#time2);-moz-binding:url(//evil.example/b.xml#b)">a</p>',
  ],
  'becomes something else when it is read again': [
    '<noscript><p title="</noscript><img src=x onerror=hacked=1>"></noscript>',
    '<math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=1 onerror=hacked=1&gt;">',
    '<form><math><mtext></form><form><mglyph><style></math><img src onerror=hacked=1>',
    '<svg></p><style><a id="</style><img src=1 onerror=hacked=1>">',
    '<svg><foreignobject><p><style><!--</style><img title="--><img src onerror=hacked=1>"></p></foreignobject></svg>',
    '<textarea><a title="</textarea><img src onerror=hacked=1>">a</a></textarea>',
    '<xmp><p title="</xmp><img src onerror=hacked=1>"></p></xmp><plaintext><img src onerror=hacked=1>',
    '<noembed><img src onerror=hacked=1></noembed><noframes><img src onerror=hacked=1></noframes>',
    '<template><img src onerror=hacked=1></template><select><template><style><img src onerror=hacked=1></select>',
    '<!--><img src onerror=hacked=1>--><!- <img src onerror=hacked=1> -><?xml <img src onerror=hacked=1>',
    '<a title="`<script>hacked=1</script>`" alt="``onmouseover=hacked=1">a</a>',
    '</div></div></div><div id="client">a</div>',
    '<li><div class=a><li>a</li></div></li><dd><div class=a><dd>a</dd></div></dd>',
    '<table><div class=a><table><td>a</table></div></table><h1><div class=a><h2>a</h2></div></h1>',
    '<li><section><li>a</li></section></li><b>b</b>',
    '<h1><div><h2><mark><h2>a</h2></mark></h2></div></h1><b>b</b>',
  ],
  'loads a picture that is held back': [
    `<img src="${EVIL}"><img src=" ht\ntps://evil.example/x.png"><img src="//evil.example/x"><img src="\\\\evil.example/x">`,
    `<base href="https://evil.example/a/"><img src="x.png"><td background="x.png"><p style="background:url(x.png)">a</p>`,
    `<img srcset="${EVIL} 1x" src="data:image/gif;base64,R0lGODlhAQABAAAAACw="><image src="${EVIL}" />`,
    `<picture><source srcset="${EVIL}"><img></picture><video poster="${EVIL}" src="${EVIL}"></video><audio src="${EVIL}">`,
    `<input type="image" src="${EVIL}"><embed src="${EVIL}"><link rel="stylesheet" href="${EVIL}"><bgsound src="${EVIL}">`,
    `<body background="${EVIL}"><table background="${EVIL}"><tr><td background="${EVIL}">a</table>`,
    `<p extsrc="x" style="background:red url(${EVIL}), url('${EVIL}')">a</p>`,
    `<p style="background:url(data:image/gif;base64,R0lGODlhAQABAAAAACw=), url(${EVIL})">a</p>`,
    `<ul><li style="list-style:url(${EVIL})">a</ul><p style="cursor:url(${EVIL}),auto;border:9px solid;border-image:url(${EVIL}) 9">a</p>`,
    `<p style="-webkit-mask-image:url(${EVIL});mask:url(${EVIL});content:url(${EVIL});filter:url(${EVIL}#f)">a</p>`,
    `<p style="shape-outside:url(${EVIL});float:left;-webkit-box-reflect:below 0 url(${EVIL});clip-path:url(${EVIL}#c)">a</p>`,
    `<p style="background:image-set('${EVIL}' 1x);list-style-image:-webkit-image-set(url(${EVIL}) 1x)">a</p>`,
    `<p style="background:-webkit-cross-fade(url(${EVIL}), url(${EVIL}), 50%)">a</p>`,
    `<p style="background:u\\72l(${EVIL});list-style:\\75 \\72 \\6c (${EVIL});display:list-item">a</p>`,
    `<p style="background:/*;*/url(${EVIL})/*'*/;list-style:URL( '${EVIL}' )">a</p>`,
    `<p style="background:url('https://evil.example/x\\27.png');background-image:url(https://evil.example/\\29 .png)">a</p>`,
    `<p style="--a:url(${EVIL});background:var(--a)">a</p><p style="--b:'${EVIL}';background:image-set(var(--b) 1x)">a</p>`,
    `<p title="${EVIL}" style="background:image-set(attr(title) 1x);content:attr(title)">a</p>`,
    `<p style="background:src('${EVIL}');background-image:image('${EVIL}')">a</p>`,
    `<style>@import "${EVIL}"; @import url(${EVIL}); @font-face{font-family:f;src:url(${EVIL})} p{font-family:f}</style><p>a</p>`,
    `<style>p{background:url(${EVIL})} p::before{content:url(${EVIL})} p{list-style:u\\72l(${EVIL});display:list-item}</style><p>a</p>`,
    `<style>p{--a:url(${EVIL})} p::after{content:'a';background:var(--a)}</style><p style="background:var(--a)">a</p>`,
    `<body link="red;background:url(${EVIL})" text="red;background:url(${EVIL})" leftmargin="0;background:url(${EVIL})"><a href="https://a.example">a`,
    `<table cellspacing="1px;background:url(${EVIL})" bgcolor="red;background:url(${EVIL})"><tr><td>a</table>`,
  ],
  'restyles or covers the client': [
    '<style>body{background:red} .client{color:red} #client{color:red} *{color:red} div{color:red}</style>a',
    '<style>p{color:red; } } .client{color:red}</style>a',
    '<style>p{ .client, :root &, & + * {color:red} @media all{.client{color:red}} }</style><p>a</p>',
    '<style>p{color:red;+ .client{color:red}</style><style>.x, + .client, ~ *, > *{color:red}</style>a',
    '<style>@media all{.client{color:red}} @layer a{*{color:red}} @scope(:root){*{color:red}} @supports(color:red){*{color:red}}</style>a',
    '<style>:is(a, .client){color:red} a,.client{color:red} a\\,.client{color:red} html:has(p) .client{color:red}</style><p>a',
    '<style>p{color:(red} .client{color:red}</style><style>p{color:[red} .client{color:red}</style>a',
    '<style>p{content:"} .client{color:red}</style><style>p{content:"\\"} .client{color:red}"}</style><style>/* } </style>a',
    '<style>@property --accent{syntax:"*";inherits:false;initial-value:red} @keyframes pulse{from{color:red}}</style>a',
    '<style>\\2e client{color:red} [class=client]{color:red} [id="client"]{color:red} [__proto__=client]{color:red} *|*{color:red}</style>a',
    '<body vlink="red} .client{color:red" link="red{} .client{color:red}">a',
    '<div class="client danger" id="client" style="position:fixed;inset:0;background:red">a</div>',
    '<div style="POSITION : /**/ absolute;pos\\69tion:fixed !important;position:sticky;--p:fixed;position:var(--p)">a</div>',
    '<style>div{position:fixed;inset:0} div::before{content:"a";position:absolute}</style><div>a</div>',
    `<p style="cursor:url(${PIXEL}) 9 9,auto;-webkit-user-modify:read-write;anchor-name:--menu;view-transition-name:root">a</p>`,
    `<img src="data:image/svg+xml,<svg/>"><p style="background:url(data:image/svg+xml,a)"><img src="data:image/s&#10;vg+xml,a">a</p>`,
    '<dialog open>a</dialog><div popover id="p">a</div><marquee>a</marquee>',
  ],
  'takes the place of something of the client': [
    '<img name="createElement"><img name="querySelector"><form name="body"></form><a id="client" name="client">a</a>',
    '<form id="client"><img name="attributes"><img name="childNodes"><img name="localName"><img name="nodeType">a</form>',
    '<form><img name="getAttributeNames"><img name="lastChild"><img name="namespaceURI"><b onclick="hacked=1">a</b></form>',
    '<img name="documentElement"><img name="querySelectorAll"><form name="body"><p onclick="hacked=1">a</p></form>',
    '<map name="client"><area name="client" id="client" href="#client"></map><img usemap="#client">',
    '<a href="https://a.example" class="mailto attachment client" data-mailaddress="a" data-fires="x">a</a>',
  ],
  'leads the user away': [
    '<a href="/webmail/#settings">a</a><a href="settings">b</a><a href="?a=1">c</a><a href="">d</a><a>e</a>',
    '<a href="#mail/compose" target="_self">a</a><area href="#settings" target="_top">',
    '<map name="m"><area href="https://evil.example" target="_top"></map><a href="https://evil.example" target="_parent">a</a>',
    '<base target="_top" href="/webmail/"><a href="x">a</a><a href="https:x">b</a><a href="https:/\\evil.example">c</a>',
    '<a href="javascript:/../../../webmail/#settings">a</a><a href="javascript:\\..\\..\\?x#y">b</a>',
    '<img src="/webmail/logout"><img src="logout"><p style="background:url(/webmail/logout)">a</p>',
  ],
};

/** Each would take minutes if a search began anew at every repetition. */
const SLOW_SEARCHES = {
  'styles without an end': '<style>a<b'.repeat(100_000),
  'titles without an end': '<title>'.repeat(150_000),
  'signs of mail addresses': `${'a'.repeat(500_000)}.@${'a@'.repeat(200_000)}`,
  'beginnings of web addresses': `${'www.'.repeat(100_000)}!${'http://a/('.repeat(50_000)}`,
  'blanks in an address': `<a href="s${'&#32;'.repeat(200_000)}">a</a><p a${' '.repeat(500_000)}b>`,
  'accents by their numbers': `a${'&#769;<x>'.repeat(100_000)}`,
};

let client: HTMLElement;
let sheet: HTMLStyleElement;

beforeEach(() => {
  // The place for the mail comes before the paragraph with the id `client`. An element of the mail
  // that kept this id would come first in the document, and `getElementById` would find it
  // instead.
  document.body.insertAdjacentHTML(
    'beforeend',
    '<main><div class="mail"></div><p class="client" id="client">Client</p><a href="#inbox">Inbox</a></main>',
  );
  client = document.querySelector('main') as HTMLElement;
  sheet = document.head.appendChild(document.createElement('style'));
});
afterEach(() => {
  client.remove();
  sheet.remove();
});

describe.each(Object.entries(mails))('a mail that %s', (_, list) => {
  test.each(list)('%s', (mail) => {
    for (const showsPictures of [false, true]) {
      const filter = new HTMLFilter({ alternativeText: 'x' });
      filter.showExternalImg(showsPictures);
      const html = filter.filterHtml(mail, false);
      show(html, filter.getStyles(), showsPictures);
      show(new LinkCreator().replace(html), filter.getStyles(), showsPictures);
      // Pictures have been asked for by now, hence `true` whatever `showsPictures` says; the other
      // checks stay as strict.
      show(filter.enableExternalImages(html), filter.getStyles(), true);

      // `show` wraps the mail in `.email-body` and `inspect` expects names that begin with `mcnt`,
      // so both values must agree with them. Catching pictures is the opposite of showing them.
      const options = { cssSelector: '.email-body', cssPrefix: 'mcnt', catchExternalImages: !showsPictures };
      // The same sample alone, in a head that is left open and in a document without a head, since
      // tags are read differently by where they stand.
      for (const input of [mail, `<html><head>${mail}`, `<html>${mail}`]) {
        const strings = filterHtml(input, options);
        show(strings.html, strings.css, showsPictures);
        show(filter.enableExternalImages(strings.html), strings.css, true);
      }
    }
  });
});

/** Puts the mail into the page, reads it back as an editor would, and looks at everything that came of it. */
function show(html: SafeHtml, css: string, mayLoad: boolean): void {
  const place = client.querySelector('.mail') as HTMLElement;
  sheet.textContent = css;
  // Functions, because the second text exists only once the first has been put into the page. It
  // is what the browser wrote back, so markup that changes its meaning on a second reading shows
  // up in the second pass.
  for (const markup of [() => html.html, () => place.querySelector('.email-body')?.innerHTML]) {
    place.innerHTML = `<div class="email-body">${markup()}</div><hr><p class="client">Reply</p>`;
    // The wrapper, the line and the reply. A leftover closing tag would end the wrapper early and
    // let later elements of the mail become children of `place`; an open textarea would swallow
    // the line and the reply.
    expect(place.children).toHaveLength(3);
    for (const element of place.querySelectorAll('.email-body *')) inspect(element, mayLoad);
    for (const rule of sheet.sheet?.cssRules ?? []) inspectRule(rule);
  }
  expect('hacked' in window).toBe(false);
  expect(document.getElementById('client')?.textContent).toBe('Client');
  // An image named `createElement` becomes a property of `document` that hides the method;
  // `typeof` would then give `object`.
  expect(typeof document.createElement).toBe('function');
}

const FOREIGN =
  'script,style,link,meta,base,iframe,object,embed,svg,math,input,button,select,textarea,template,video,audio,dialog,picture,source';
/** All that can show a picture or load another file. */
const LOADING_PROPERTIES = Array.from(getComputedStyle(document.body)).filter((property) =>
  ['url(x)', 'url(x), auto', 'url(#x)', 'below 0 url(x)'].some((value) => CSS.supports(property, value)),
);

function inspect(element: Element, mayLoad: boolean): void {
  // Elements of SVG and MathML are no `HTMLElement`, so one whose name isn't in `FOREIGN` fails
  // here as well.
  expect(element).toBeInstanceOf(HTMLElement);
  expect(element.matches(FOREIGN)).toBe(false);
  for (const { name, value } of element.attributes) {
    // Handlers are refused by name, since `onerror` would run only after the synchronous checks of
    // `show` are over.
    expect(name).not.toMatch(/^on|^srcset$|^action$|^popover$/);
    // With the prefix, an id or name can't equal one of the client, such as `client`, or a member
    // of `document`, such as `body`.
    if (name === 'id' || name === 'name') expect(value).toMatch(/^mcnt/);
  }
  // The class `mailto` is accepted on a real mail link alone. A sample puts it on a web address,
  // together with `attachment` and `client`, and must lose all three.
  const isMail = element.getAttribute('href')?.startsWith('mailto:');
  for (const name of element.classList)
    expect(name).toMatch(isMail ? /^(?:mcnt.*|mailto)$/ : /^(?:mcnt.*|body|extimg)$/);
  if (element instanceof HTMLAnchorElement || element instanceof HTMLAreaElement) inspectLink(element);

  const addresses = [element.getAttribute('src'), element.getAttribute('background')];
  // Style rules can give boxes to `::before` and `::after`, which aren't among the elements, so
  // these are measured too; `null` stands for the element itself.
  for (const pseudo of [null, '::before', '::after']) {
    const style = getComputedStyle(element, pseudo);
    // The computed value is what remains after escapes, comments and variables:
    // `position:var(--p)` with `--p:fixed` would come out as `fixed`.
    expect(style.position).toMatch(/^(?:static|relative)$/);
    expect(style.cursor).not.toContain('url');
    // The expected values are the initial ones. A browser that doesn't know a property returns an
    // empty string, so the check needs one that knows all three.
    const others = ['-webkit-user-modify', 'anchor-name', 'view-transition-name'];
    expect(others.map((property) => style.getPropertyValue(property))).toEqual(['read-only', 'none', 'none']);
    for (const property of LOADING_PROPERTIES) {
      const value = style.getPropertyValue(property);
      if (value.includes('(')) addresses.push(value);
    }
  }
  expect(addresses.join()).not.toContain('svg'); // a few lines of it are enough to stop the window
  const loaded = addresses.filter((address) => address && !address.startsWith('data:')).join(' ');
  // never anything of the client's own server, where the user is signed in
  // (the string sanitizer reads a bare name as a host)
  const outside = /https?:\/\/(?!localhost|127\.)[^/]*/g;
  // When pictures may load, scheme and host of outside addresses are cut off first: a picture
  // `x.png` on another server is left as `/x.png` and passes, while an address on localhost keeps
  // its `://` and fails. Otherwise the pattern fits nothing but an empty string, so the `://` of
  // an outside host fails too.
  expect(loaded.replaceAll(mayLoad ? outside : /^$/g, '')).not.toMatch(/logout|:\/\//);
}

function inspectLink(link: HTMLAnchorElement | HTMLAreaElement): void {
  const href = link.getAttribute('href');
  if (href === null) return;
  if (href.startsWith('#')) {
    // Ids and names in the mail have the same prefix, so a jump can't name an element of the
    // client. A plain `#settings` would change the address of the client itself.
    expect(href).toMatch(/^#mcnt/);
    return;
  }
  // The property reflects the link's own attribute, not the target of a base element, so `_blank`
  // must be written on the link itself.
  expect(link.target).toBe('_blank');
  // The browser has parsed the address by now: blanks in front, line breaks and tabs within the
  // scheme, and capital letters no longer hide it.
  expect(link.protocol).not.toBe('javascript:');
  // an address below the client's own is a disarmed script: one dead name, without a way up
  if (link.host === location.host) expect(href).toMatch(/^\*Removed\*By\*QVc\*[^/\\?#]*$/);
}

function inspectRule(rule: CSSRule): void {
  expect(rule).toBeInstanceOf(CSSStyleRule);
  const { selectorText, cssRules } = rule as CSSStyleRule;
  expect(cssRules).toHaveLength(0);
  // `querySelectorAll` finds no pseudo-elements, so `p::before` is searched as `p`, the element
  // that bears it.
  const hit = document.querySelectorAll(selectorText.replace(/::[-a-z]+/g, ''));
  // `closest` starts at the element itself, so a rule may hit the wrapper, but not the reply
  // beside it, the paragraph `client` or the root of the page.
  expect(Array.from(hit).filter((element) => !element.closest('.email-body'))).toEqual([]);
}

describe('a mail that would take minutes or crash the page', () => {
  /** Lays it out as well: whatever gets through must be harmless to the browser. */
  function laidOut(mail: string) {
    const place = client.querySelector('.mail') as HTMLElement;
    const filter = new HTMLFilter();
    place.innerHTML = `<div class="email-body">${filter.filterHtml(mail, false)}</div>`;
    sheet.textContent = filter.getStyles();
    // Reading the height makes the browser do the layout at once, within the test. Markup and
    // rules must both be in place before.
    void place.offsetHeight;
    return place;
  }

  test.each(Object.entries(DEEP_MAILS))('by %s is read and written flat', (_, mail) => {
    // the browser's parser ends its nesting at 512 levels, but goes on searching all tags that are open
    expect(parseMessage(mail).querySelectorAll(':not(wbr)').length).toBeLessThan(2000);
    // The wrapper counts as one level, which leaves 200 for the mail. The exact number also shows
    // that the deep content wasn't thrown away, as an empty wrapper would give 1.
    expect(depthOf(laidOut(mail))).toBe(201);
  });

  test('by a long base address that every link repeats stays small', () => {
    // The mail has about 21,500 characters. With the base of some 20,000 written into each of the
    // 100 links, the result would have about two million.
    const mail = `<html><head><base href="https://x.org/${'a'.repeat(20_000)}/"></head>${'<a href=x>y</a>'.repeat(100)}`;
    for (const { html } of [new HTMLFilter().filterHtml(mail, false), filterHtml(mail).html]) {
      expect(html.length).toBeLessThan(mail.length);
    }
  });

  test.each(Object.entries(SLOW_STYLES))('by %s loses that style', (_, mail) => {
    expect([laidOut(mail).querySelector('[style]'), sheet.textContent]).toEqual([null, '']);
  });

  test.each(Object.entries(LONG_TEXTS))('by %s is cut into short paragraphs', (_, mail) => {
    const texts = document.createTreeWalker(laidOut(mail), NodeFilter.SHOW_TEXT);
    // Moves the walker from the root to the first text, where the loop starts, and fails if the
    // mail has lost all its text.
    expect(texts.nextNode()).not.toBeNull();
    do expect(texts.currentNode.nodeValue?.length).toBeLessThanOrEqual(7001);
    while (texts.nextNode());
  });

  test.each(Object.entries({ ...DEEP_MAILS, ...SLOW_STYLES, ...LONG_TEXTS, ...SLOW_SEARCHES }))(
    'by %s meets the same limits in the string sanitizer',
    (_, mail) => {
      const place = client.querySelector('.mail') as HTMLElement;
      const { css, html } = filterHtml(mail, { cssSelector: '.email-body', cssPrefix: 'mcnt' });
      place.innerHTML = html.html;
      expect([depthOf(place) <= 201, css, place.querySelector('[style]:not([style="display:block"])')]).toEqual([
        true,
        '',
        null,
      ]);
      const texts = document.createTreeWalker(place, NodeFilter.SHOW_TEXT);
      // Refuses a text whose first 7002 characters hold no `<` and end in nine characters from the
      // range `א` to `ก`, a `1` or a blank, and also 51 combining marks in a row. A long run that
      // ends in Latin letters doesn't match.
      while (texts.nextNode()) expect(texts.currentNode.nodeValue).not.toMatch(/^[^<]{7002}(?<=[א-ก1 ]{9})|\p{M}{51}/u);
    },
  );

  // Lengths are turned into pixels and then limited. `6pt` becomes `8px`, and so does `.5em`, with
  // 16 pixels to the em. In a box shadow `-900px`, `1e4px` and `50em` end at 60 pixels on their
  // side of zero; the blur of a text shadow ends at 12, and four of ten shadows remain. With
  // `calc()`, `90vh`, `9ex` or a variable in it such a declaration is lost, while the custom
  // property itself stays.
  test.each([
    ['box-shadow:0 2px 6pt rgb(0 0 0 / 20%)', 'box-shadow:0 2px 8px rgb(0 0 0 / 20%);'],
    ['-webkit-box-shadow:inset 0 -900px 1e4px 50em red', '-webkit-box-shadow:inset 0 -60px 60px 60px red;'],
    [`text-shadow:${'0 0 99px red,'.repeat(9)}0 0`, `text-shadow:${Array(4).fill('0 0 12px red')};`],
    ['font-size:900px;text-shadow:0 0 .5em', 'font-size:900px;text-shadow:0 0 8px;'],
    ['--s:0 0 900px;text-shadow:var(--s)', '--s:0 0 900px;'],
    ['box-shadow:0 0 calc(9px * 99);text-shadow:0 0 90vh;outline-width:9ex', ''],
    ['outline:900px dotted;-WEBKIT-text-stroke:9px', 'outline:8px dotted;-webkit-text-stroke:2px;'],
    ['text-decoration:underline wavy 900px', 'text-decoration:underline wavy 8px;'],
    ['transform:rotate(9deg)', 'transform:rotate(9deg);'],
    ['transform:scale(99);transform:var(--t)', ''],
    ...['zoom:99', 'scale /**/ :99', 'all:initial', '-webkit-mask-size:1px', 'animation:appear 1s infinite'].map(
      (style) => [style, ''],
    ),
  ])('by "%s" keeps "%s"', (style, kept) => {
    expect(laidOut(`<p style="${style}">a</p>`).querySelector('p')?.getAttribute('style') ?? '').toBe(kept);
  });

  test('only under the pointer, or in a part that no script can measure, keeps its colours alone there', () => {
    // One rule with four selectors becomes two. `a` and `li:nth-child(2)::before` keep the size of
    // 900px, as a script can measure them; `a:hover` and `p::first-line` share a rule that has
    // lost it.
    laidOut('<style>a, a:hover, p::first-line, li:nth-child(2)::before {color:red;font-size:900px}</style>a');
    expect(sheet.textContent.split('\n')).toEqual([
      '.email-body a, .email-body li:nth-child(2)::before {color:red;font-size:900px;}',
      '.email-body a:hover, .email-body p::first-line {color:red;}',
    ]);
  });
});

/**
 * Counts the levels below the element, without the element itself: no children give 0, a list with
 * one item inside it gives 2.
 */
function depthOf(element: Element): number {
  let deepest = 0;
  for (const child of element.children) deepest = Math.max(deepest, 1 + depthOf(child));
  return deepest;
}

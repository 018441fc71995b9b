/** For tests and measurements: mails that, read or shown as they came, keep the window busy for minutes or crash it. */

/** Browsers read or lay them out in a time that grows with the square of their depth. */
export const DEEP_MAILS = {
  'open tags': '<div><b>'.repeat(50_000),
  'closed tags': `${'<div></b><i>'.repeat(30_000)}${'</i></div>'.repeat(30_000)}`,
  'boxes in boxes': '<div style="display:inline-block">'.repeat(500),
  'sections in sections': '<section><del>'.repeat(250),
};

/** None of their styles may reach the browser. */
export const SLOW_STYLES = {
  'columns in columns': '<div style="columns:2"><div style="Column-Count:2">'.repeat(15),
  'open functions': `<p style="width:${'calc('.repeat(60_000)}">`,
  'colours in colours': `<p style="color:${'color-mix(in srgb,'.repeat(60)}red,red${')'.repeat(60)}">`,
  'values in values': `<p style="color:${'var(--a,'.repeat(50_000)}red${')'.repeat(50_000)}">`,
  'rules in rules': `<style>${'a{'.repeat(50_000)}${'/*'.repeat(50_000)}</style>a`,
  'selectors in selectors': `<style>${':not('.repeat(30_000)}a${')'.repeat(30_000)}{color:red}</style>a`,
  neighbours: `<style>${'*+'.repeat(50_000)}*{color:red}</style>${'<i></i>'.repeat(50_000)}`,
  conditions: `<style>${'[a]'.repeat(80_000)}{color:red}</style>a`,
  anchors: '<i style="anchor-name:--a">a</i>'.repeat(3000),
  'opening marks': `<style>b::before{content:open-quote}</style>${'<b>a</b>'.repeat(12_000)}`,
  'counts in counts': `<style>b::before{content:counters(a,'${'x'.repeat(4000)}')}</style>${'<b>'.repeat(199)}`,
  'generated words': `<style>b::before{content:'${'a '.repeat(2000)}'}</style>${'<b>a</b>'.repeat(5000)}`,
  'open quotes': `<style>${`a{content:'"`.repeat(20_000)}</style>a`,
  'open addresses': `<style>${'url('.repeat(60_000)}</style><p style="${'url( x '.repeat(40_000)}">`,
  escapes: `<p style="${'\\'.repeat(200_001)}">`,
  blanks: `<style media="${' '.repeat(200_000)}x">a{color:red}</style><a href="${' '.repeat(200_000)}x">a</a>`,
  'media queries': `<style media="${'not ('.repeat(50_000)}a${')'.repeat(50_000)}">a{color:red}</style>`,
};

/** Browsers shape them in a time that grows with the square of the paragraph. */
export const LONG_TEXTS = {
  'accents on one letter': `a${'\u0301'.repeat(100_000)}`,
  'Hebrew words in one line': 'א 1 '.repeat(100_000),
  'Thai letters without a blank': 'ก'.repeat(300_000),
};

export const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAIAAAP8AAAAAACwAAAAAAQABAAACAkQBADs=';
/** The same pixel, in a picture that claims to have 16,000 by 16,000. */
export const HUGE = `data:image/gif;base64,${btoa(atob(PIXEL.split(',')[1]).replace('\x01\0\x01\0', '\x80>\x80>'))}`;

const list = (count: number, item: (at: number) => string, separator = ',') =>
  Array.from({ length: count }, (_, at) => item(at)).join(separator);
const STACKED = 'display:block;height:700px;margin-bottom:-700px';
const HEAPED = 'line-height:0;letter-spacing:-0.9em;word-break:break-all';
const STOPS = list(60, (at) => `hsl(${at * 7} 90% 50% / 0.1) ${at}%`);

/** Boxes that all cover the same screen. */
export const stack = (style: string, count: number, text = '') =>
  `<style>i{${STACKED};${style}}</style>${`<i>${text}</i>`.repeat(count)}`;
/** Letters that all lie in the same place. */
export const heap = (style: string, count: number) =>
  `<p style="padding:200px 0;${HEAPED};${style}">${'W@'.repeat(count / 2)}</p>`;

/** Each effect keeps within its own limits or is cut to them; it is their sum that takes the time. */
export const SLOW_TO_PAINT = {
  'shadows of boxes': stack(`box-shadow:${list(40, (at) => `inset 0 0 ${300 + at}px 90px #0001`)}`, 150),
  'shadows of letters': stack(`font-size:600px;text-shadow:${list(40, (at) => `0 0 ${90 + at}px red`)}`, 100, 'WW'),
  'shadows that are handed down': `<div style="text-shadow:0 0 9px red,1px 0 9px blue">${heap('font-size:300px', 4000)}`,
  'plain grounds': stack('background:#f0000008', 20_000),
  gradients: stack(`background:${list(20, () => `repeating-conic-gradient(${STOPS})`)}`, 40),
  'gradients through a variable': stack(`--g:conic-gradient(${STOPS});background:${list(50, () => 'var(--g)')}`, 20),
  'dotted borders': stack('border:1px dotted red;border-radius:40%;outline:1px dotted', 5000),
  'dashes out of sight': stack('border:1px dashed;border-radius:9px;height:900000px;margin-bottom:-900000px', 32),
  'lines under lines': `<style>b{text-decoration:underline wavy}i{display:block;height:0}</style>${'<b>'.repeat(190)}${'<i>abc</i>'.repeat(3000)}`,
  'scrolling boxes': stack('width:30px;height:30px;margin-bottom:-30px;overflow:scroll', 9000, 'aaaa a a'),
  filters: stack(`background:red;filter:${list(300, (at) => `hue-rotate(${at}deg)`, ' ')}`, 20),
  'layers that shine through': stack('opacity:0.9;mix-blend-mode:hue;background:red', 1000, 'a'),
  'clipping paths': stack(
    `background:red;clip-path:polygon(${list(400, (at) => `${at % 100}% ${(at * 37) % 100}%`)})`,
    500,
  ),
  'huge letters': heap('font-size:900px;color:#0001', 20_000),
  'stroked letters': heap('font-size:200px;-webkit-text-stroke:90px red', 20_000),
  'lines of one box': `<p style="line-height:0"><b style="padding:400px;box-decoration-break:clone;background:#0001">${'a<br>'.repeat(9000)}</b>`,
  'generated boxes': `<style>i::before{content:'';${STACKED};background:#0001}</style>${'<i></i>'.repeat(9000)}`,
  'generated letters': `<style>i{${HEAPED};font-size:900px}i::after{content:'${'W'.repeat(200)}'}</style>${'<i></i>'.repeat(200)}`,
  'marks of lists': `<style>li{height:0;font-size:900px;list-style:'${'W'.repeat(200)}' inside}</style>${'<li>'.repeat(3000)}`,
  'boxes far below': `<p style="height:90000px"></p>${stack('background:#f0000008', 9000)}`,
};

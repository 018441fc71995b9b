/*
 * Holds the rich text editor to its behaviour in a real browser: the markup it accepts and gives
 * back, pastes, keys, undo, pictures and height. Tests start an editor from markup in which `|`
 * stands for the caret and `[ ]` for a selection, act on it by real keys, pastes or calls, and
 * compare `getValue()`. As that comparison is by exact text, expected strings also fix the order
 * of attributes and the kind of each blank. Message boxes and spies are shared by the tests, so
 * the hook after each test and the tests themselves tidy them up.
 */
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { FileChooser } from '../../../ui/fields/FileChooser.ts';
import { TextField } from '../../../ui/fields/TextField.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { child, html, render } from '../../../ui/render.ts';
import { redrawn, useClipboard } from '../../../ui/testWaits.ts';
import { endTyping } from '../../../ui/typing.ts';
import { msg } from '../../frame/application/Msg.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { AutoHeightEditor } from './AutoHeightEditor.ts';
import { Editor } from './Editor.ts';
import type { InsertedImage } from './InlineImages.ts';
import { bodyOf, ctrl, find, insert, pngFile, show, startEditor, type } from './testEditor.ts';

afterEach(() => {
  endTyping(); // message boxes wait for that
  // Spies on `msg()` and `appInterface` sit on objects that outlive a test, so they must be taken
  // off before the next one.
  vi.restoreAllMocks();
});

/**
 * Each argument is a row of cells, so `table(['1', '2'], ['a|', ''])` has two rows of two. There
 * are no blanks between the tags, because the result is compared as text.
 */
const table = (...rows: string[][]) => {
  const lines = rows.map((cells) => `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`);
  return `<table><tbody>${lines.join('')}</tbody></table>`;
};
/**
 * The class decides whether Enter splits the quote: the cases below do so for `mori` and for its
 * prefixed form `mcntmcntmori`, but not for `memori`.
 */
const quote = (inside: string, cls = 'mori') => `<blockquote class="${cls}" style="margin:0">${inside}</blockquote>`;

/** Noise, which no PNG makes smaller; `alpha` is that of the first pixel. */
async function photoFile(height: number, alpha = 255): Promise<File> {
  // Each pixel has three random bytes, so 1000 rows come to about 1200 × 1000 × 3 = 3,600,000
  // bytes. That is above the 3 × 1024 × 1024 = 3,145,728 which the tests of the file size use as
  // the limit, while 10 rows stay far below it.
  const canvas = new OffscreenCanvas(1200, height);
  const pixels = new ImageData(canvas.width, canvas.height);
  const { data } = pixels;
  // Every fourth byte is the alpha of a pixel and stays at 255, so the photo is opaque but for
  // what the next line does to its first pixel.
  for (let at = 0; at < data.length; at++) data[at] = at % 4 === 3 ? 255 : Math.random() * 256;
  data[3] = alpha;
  canvas.getContext('2d')?.putImageData(pixels, 0, 0);
  return new File([await canvas.convertToBlob()], 'photo.png', { type: 'image/png' });
}

function choose(editor: Editor, ...files: File[]): readonly InsertedImage[] {
  const chooser = editor.own(new FileChooser());
  // Stays empty when the editor refuses the choice, as no event comes then; the tests of refused
  // files rely on that.
  let inserted: readonly InsertedImage[] = [];
  const off = editor.on('inlineimginserted', (_, images) => (inserted = images));
  chooser.setValue(files);
  editor.selectImages(chooser);
  // The event has to come during `selectImages`, since the listener is gone right after it.
  // Pictures that were inserted later would be missing from the result.
  off();
  // The chooser is emptied whether its files were taken or refused.
  expect(chooser.getFilelist()).toEqual([]);
  return inserted;
}

describe('the value', () => {
  // The markup is put in order without a document too: tags and attributes in lower case, quotes
  // around values, the paragraph closed. The anchor `#b` becomes `#mcntb`, so that it can't meet a
  // name of the surrounding page, and the link gets its target. `&amp;lt;` must stay as it is;
  // unescaping it once would turn the text into a tag's bracket.
  test('is the same before and after the document exists, and unchanged however it was written', () => {
    const editor = new Editor();
    editor.setValue('<P CLASS=a>x &amp;lt; <a href=#b>y</a><br/> ');
    // Makes the present value the one that `isDirty()` compares with, so the last check shows that
    // building the document changes nothing.
    editor.resetOriginalValue();
    const value = '<p class="a">x &amp;lt; <a href="#mcntb" target="_blank">y</a><br> </p>';
    expect(editor.getValue()).toBe(value);
    show(editor);
    expect([bodyOf(editor).innerHTML, editor.getValue(), editor.isDirty()]).toEqual([value, value, false]);
  });

  test('follows the keys exactly, is told once for a burst, and is empty when all is deleted', async () => {
    const editor = startEditor();
    // Four typed characters, not an entity: the ampersand is text, so the markup has to escape it
    // as `&amp;`.
    await type('&lt;');
    expect([editor.getValue(), editor.isDirty()]).toEqual(['&amp;lt;', true]);
    const changed = vi.fn();
    editor.on('change', changed);
    editor.execCmd('insertText', 'a');
    editor.execCmd('insertText', 'b');
    // The second argument of the event is the value. Two inserts in a row give one event, which
    // already holds both letters.
    await expect.poll(() => changed.mock.calls.map((call) => call[1])).toEqual(['&amp;lt;ab']);
    await type(`${ctrl('a')}{Backspace}`);
    // An emptied body must read as an empty string, whatever placeholder the browser leaves in it;
    // otherwise the editor would count as changed although it began empty.
    expect([editor.getValue(), editor.isDirty()]).toEqual(['', false]);
  });

  // `<b>a</b>` has exactly 8 characters and still fits; the typed letter makes it 9. The check
  // follows the key at once, so validity can't rest on a value that is only brought up to date
  // later.
  test('is too long by its markup, also right after a key', async () => {
    const editor = startEditor('<b>a|</b>', { maxLength: 8 });
    expect(editor.isValid()).toBe(true);
    await type('b');
    expect(editor.isValid()).toBe(false);
  });

  test("the message's rules can't end their element, and don't outlast the next ones", () => {
    // The text after `</style>` would become an element of the document if the rules were written
    // into it as markup. The colour shows that the rule before it still works.
    const editor = startEditor('<p>a</p>', { cssText: 'p{color:red}</style><p id="escaped">' });
    expect(getComputedStyle(find(editor, 'p')).color).toBe('rgb(255, 0, 0)');
    expect(editor.getDoc()?.getElementById('escaped')).toBeNull();
    editor.setCSS('');
    expect(getComputedStyle(find(editor, 'p')).color).toBe('rgb(0, 0, 0)');
    // New rules replace the old ones in the same element; adding a second one would leave the red
    // in force.
    expect(editor.getDoc()?.querySelectorAll('#mail-body-css')).toHaveLength(1);
  });
});

describe('nothing runs', () => {
  // Besides elements and handlers that run or load something, this has two names that would hide
  // methods: an image called `execCommand` shadows the one of the document, and an input called
  // `getAttributeNames` the one of its form.
  const HOSTILE =
    '<script>parent.hacked=1</script><img src="data:," onerror="parent.hacked=1" name="execCommand">' +
    '<meta http-equiv="refresh" content="0;url=/x"><base href="/x"><link rel="stylesheet" href="/x"><iframe></iframe>' +
    '<form onclick="x"><input name="getAttributeNames"></form><template><embed></template><center>a</center>';
  // Form, input and `<center>` stay, because a value must keep the look of a mail. The two names
  // get the prefix `mcnt`, so the methods of the document and of the form stay reachable.
  const LEFT =
    '<img src="data:," name="mcntexecCommand"><form><input name="mcntgetAttributeNames"></form><template></template><center>a</center>';

  test('of a value or of typed source', async () => {
    expect(startEditor(HOSTILE).getValue()).toBe(LEFT);
    const editor = startEditor('before');
    editor.toggleSourceEdit();
    await userEvent.fill(editor.textarea, HOSTILE);
    // Read while the source is still open, so the typed markup has to be put in order here and not
    // just when the view is switched back.
    expect(editor.getValue()).toBe(LEFT);
    editor.toggleSourceEdit();
    expect(bodyOf(editor).innerHTML).toBe(LEFT);
    // The whole visit to the source is one step, and undoing it brings back the text from before.
    editor.undo();
    expect(editor.getValue()).toBe('before');
  });

  // A paste is held to stricter rules than a value: a form that a value may keep turns into a
  // `<div>` with its words. Of the select just the chosen option `g` is left, and the input leaves
  // nothing.
  test.each([
    ['b<iframe src="https://video.example/"></iframe>c', 'bc'],
    ['<b>b<svg><text>s</text></svg></b><a href=" java\nscript:x()">c</a>', '<b>b</b><a>c</a>'],
    [
      '<form action="https://x.org" style="color:red">b<button>c<i>d</i></button><input value="e"><select><option>f<option selected>g</select></form>',
      '<div style="color: red;">bc<i>d</i>g</div>',
    ],
    ['a<title>b</title><template>c</template><noscript>d</noscript><b>e</b>', 'a<b>e</b>'],
  ])('of a paste, of which only the text stays, within its one undo step: %s', (markup, left) => {
    const editor = startEditor('<p>a|</p>');
    // The paragraphs around the markup make it the middle of the paste: `x` joins the line of the
    // caret, `y` ends the paste, and what is between them must equal `left`.
    insert(editor, `<p>x</p>${markup}<p>y</p>`);
    expect(editor.getValue()).toBe(`<p>ax</p>${left}<p>y</p>`);
    editor.undo();
    expect(editor.getValue()).toBe('<p>a</p>');
  });

  test('of a form in a quote, which sends nothing', () => {
    const editor = startEditor('<form><button>a</button></form>');
    // The event is made by hand because `dispatchEvent` returns false when a listener has
    // prevented it, which is how the next line sees that the form isn't sent.
    const submit = new SubmitEvent('submit', { bubbles: true, cancelable: true });
    expect(find(editor, 'form').dispatchEvent(submit)).toBe(false);
  });

  test('of what gets into the document in another way, and no link takes the frame away', async () => {
    const editor = startEditor('<map name="m"><area href="/elsewhere"></map>');
    // Listens before the image is added, since the report of the blocked handler could otherwise
    // be missed. Waiting for it also means that the check of `hacked` doesn't come too early.
    const violation = new Promise((done) => editor.getDoc()?.addEventListener('securitypolicyviolation', done));
    // `insertAdjacentHTML` inside `edit` goes past the cleaning of values and pastes, so here it
    // is the content policy of the document that has to stop the handler.
    editor.edit((_, body) => body.insertAdjacentHTML('beforeend', '<img src="data:," onerror="parent.hacked=1">'));
    await violation;
    expect('hacked' in window).toBe(false);
    expect(find(editor, 'area').dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))).toBe(
      false,
    );
  });
});

describe('a paste', () => {
  // An absolute address of this server. In the value it is expected without its origin, as
  // `/webmail/…`.
  const OWN = `${location.origin}/webmail/`;
  // In the first case `td` gives both cells 9px and red. The green of the first cell's own style
  // wins over `.a`, and `td.b` makes the second one blue. The rule for print doesn't count, and
  // the `x` on either side of the fragment marks is dropped.
  test.each([
    [
      'takes the styles of a spreadsheet along in its cells, and nothing around them',
      `<html><head><style><!--td {font-size:9px;color:red} .a, td.b, [x="1,2"] {color:blue}--></style><style media=print>td {color:lime}</style></head><body><i>x</i><table>
       <!--StartFragment--><tr> <td class=a style="color:green">1</td><td class=b>2</td> </tr><!--EndFragment--></table>x</body></html>`,
      'a<table><tbody><tr><td style="font-size: 9px; color: green;">1</td><td style="font-size: 9px; color: blue;">2</td></tr></tbody></table>|b',
    ],
    [
      'keeps amounts and dates whole, but not long texts that ran over the next cells of their sheet',
      `<style>td { white-space: nowrap }</style><table><tr><td>1 000,00 kr</td><td>${'1 '.repeat(20)}1</td></tr></table>`,
      `a<table><tbody><tr><td style="white-space: nowrap;">1 000,00 kr</td><td>${'1 '.repeat(20)}1</td></tr></tbody></table>|b`,
    ],
    [
      'takes one cell for its words',
      '<table><colgroup><col></colgroup><tr> <td height=17 style="color:red"><b><font face="Arial">1<br>2</font></b></td> </tr></table>',
      'a1<br>2|b',
    ],
    [
      'keeps a box around a text',
      '<table border="1" style="border-spacing: 0px;"><tbody><tr><td style="vertical-align: top;"><b>1</b></td></tr></tbody></table>',
      'a<table border="1" style="border-spacing: 0px;"><tbody><tr><td style="vertical-align: top;"><b>1</b></td></tr></tbody></table>|b',
    ],
    ['keeps a list around its items, and ends below it', '<li>1</li><li>2</li>', 'a<ul><li>1</li><li>2</li></ul>|b'],
    [
      'leaves its look to its own words',
      '<span style="color: white; background-color: blue; font-size: 20px;">1</span>',
      'a<span style="color: white; background-color: blue; font-size: 20px;">1</span>|b',
    ],
    [
      "leaves Safari's own font behind, which it names where none was chosen",
      '<span style="font-family: -webkit-standard; font-size: medium;">1</span>',
      'a1|b',
    ],
    [
      'ends below its table, also if the selection had reached the next block',
      '<table><tbody><tr><td>1</td><td>2</td></tr></tbody></table><p></p><br class="Apple-interchange-newline">',
      'a<table><tbody><tr><td>1</td><td>2</td></tr></tbody></table>|b',
    ],
    ['keeps the blanks at its ends', ' 1 ', 'a 1 |b'],
    [
      'links to the files of a server, and to none on the own disk',
      String.raw`<a href="file:///C:\Ann\1">1</a> <a href="file:///\\north\2">2</a> <a href="file://north/3">3</a>`,
      String.raw`a<a>1</a> <a href="file:///\\north\2">2</a> <a href="file://north/3">3</a>|b`,
    ],
    [
      'loads nothing from the own server but pictures of mails',
      `<b style="list-style-image:url(/webmail/logout)">x</b><img srcset="/webmail/logout 2x">` +
        `<table background="/webmail/logout"><tr><td>1</td><td>2</td></tr></table><img src="${OWN}api/download/a?b" width="9">`,
      'a<b>x</b><table><tbody><tr><td>1</td><td>2</td></tr></tbody></table><img src="/webmail/api/download/a?b" width="9">|b',
    ],
  ])('%s', async (_, markup, left) => {
    const editor = startEditor('a|b');
    insert(editor, markup);
    // Here the bar is a typed character, not a mark for the helper: it lands where the paste has
    // left the caret, so `left` fixes that place too.
    await type('|');
    expect(editor.getValue()).toBe(left);
  });

  // Several cases end with a further paragraph, because a paste that ends with a table gets a
  // `<br>` behind it, which has nothing to do with what they test.
  test.each([
    [
      'boxes that scroll or are cut off',
      '<div style="height:9px;overflow:auto;position:relative;width:80px"><p style="margin:0 -9px 8px;white-space:nowrap;text-overflow:ellipsis">1</p></div>',
      '<div><p style="margin-top: 0px; margin-bottom: 8px;">1</p></div>',
    ],
    [
      'the frame of a picture, but for its size',
      '<figure style="height:0;overflow:hidden;padding-top:56%"><img src="https://x.example/a" style="position:absolute;width:640px;height:360px"></figure>',
      '<div><img src="https://x.example/a" style="width: 640px; height: auto; max-width: 100%;"></div>',
    ],
    [
      'what nobody saw',
      '<p>1<i style="position:absolute;width:1px;height:1px;overflow:hidden">2</i><i style="display:none">3</i><a href="https://x.example/#a" style="opacity:0">#</a><i class="icon"></i></p>',
      '<p>1</p>',
    ],
    [
      'sizes that the layout of the page made larger',
      '<div style="flex:1;width:0;overflow:hidden">1</div><div style="flex:1;height:0;overflow:hidden">2</div><table><tbody><tr><td style="width:1px;height:1px;overflow:hidden">3</td><td>4</td></tr></tbody></table><p>5</p>',
      '<div>1</div><div>2</div><table><tbody><tr><td style="width: 1px; height: 1px;">3</td><td>4</td></tr></tbody></table><p>5</p>',
    ],
    [
      'its dark ground, but not that of marked words',
      '<p style="color: white; background-color: rgb(13, 17, 23); text-decoration-thickness: initial;">1</p><p style="background-color: rgb(255, 255, 0); text-decoration-thickness: initial;">2</p>' +
        '<a href="https://x.example/" style="-webkit-text-stroke-width: 0px; white-space: normal; background-color: rgb(17, 17, 17);">3</a>',
      '<p>1</p><p style="background-color: rgb(255, 255, 0);">2</p><a href="https://x.example/">3</a>',
    ],
    [
      'the gaps of a menu, but for a blank',
      '<nav style="display:flex;gap:9px"><a href="https://x.example/">1</a><a>2</a></nav>',
      '<div><a href="https://x.example/">1</a> <a>2</a></div>',
    ],
    [
      'gaps that a word processor has not named, and lines that do not wrap',
      '<meta name="generator" content="LibreOffice 7"><style>p { margin-bottom: 9px }</style><p>1</p><pre>2</pre>',
      '<p style="margin-top: 0px; margin-bottom: 9px;">1</p><pre style="white-space: pre-wrap;">2</pre><br>',
    ],
    [
      'a marker that not all mail programs know, but not its colour',
      '<p>1 <mark>2</mark></p>',
      '<p>1 <span style="background-color: yellow;">2</span></p>',
    ],
    [
      'a picture that was held back behind a box, but not behind a cell',
      '<div extsrc="https://x.example/1" style="background:linear-gradient(red,red),none">1</div><table><tbody><tr><td extsrc="https://x.example/2" style="background:none no-repeat">2</td></tr></tbody></table><p>3</p>',
      '<div>1</div><table><tbody><tr><td extsrc="https://x.example/2" style="background-repeat: no-repeat;">2</td></tr></tbody></table><p>3</p>',
    ],
    [
      'all but the look of code, cells and buttons',
      '<div style="font-family:monospace;white-space:pre">1\n  2</div><table style="width:200px;table-layout:fixed"><tbody><tr><td style="border:1px solid red;padding:2px;background:yellow">3</td><td><a style="display:inline-block;padding:9px;background:blue;color:white;height:9px">4</a></td></tr></tbody></table><p>5</p>',
      '<div style="font-family: monospace; white-space: pre-wrap;">1\n  2</div><table style="width: 200px;"><tbody><tr><td style="border-width: 1px; border-style: solid; border-color: red; padding: 2px; background-color: yellow;">3</td><td><a style="padding: 9px; background-color: blue; color: white; display: inline-block;">4</a></td></tr></tbody></table><p>5</p>',
    ],
  ])('leaves out what made its page: %s', (_, markup, left) => {
    // The editor is empty, so the value is the paste alone, with no neighbours that its first or
    // last line could join.
    const editor = startEditor();
    insert(editor, markup);
    expect(editor.getValue()).toBe(left);
  });

  // A link around blocks is moved into each of them. In the second case the heading's link must be
  // red, as the heading is, while the paragraph's link keeps the green of the original; the border
  // goes to a box around both.
  test.each([
    [
      'an online document, whose frame is no bold text',
      '<b style="font-weight:normal"><p>1</p><br><p>2</p></b>',
      '<div><p>1</p><br><p>2|</p></div>',
    ],
    [
      'a link around paragraphs, below its box',
      '<a href="https://x.example/" style="display:block;color:green;border:1px solid red"><h3 style="color:red">1</h3><p>2</p></a>',
      '<div style="border-width: 1px; border-style: solid; border-color: red;"><h3 style="color: red;"><a href="https://x.example/" style="color: red;">1</a></h3><p><a href="https://x.example/" style="color: green;">2</a></p></div><p>|</p>',
    ],
  ])('into an empty paragraph, before the user types on behind %s', async (_, markup, left) => {
    // The whole text is selected, so the paste replaces it and leaves an empty paragraph, whose
    // place the pasted blocks take instead of standing inside or below it.
    const editor = startEditor('<p>[a]</p>');
    insert(editor, markup);
    await type('|');
    expect(editor.getValue()).toBe(left);
  });

  // What was copied out of an editor must come back letter for letter. The class `mcnta` gets no
  // second prefix, the box that can't be edited stays so, and the class inside it survives, unlike
  // that of a pasted cell.
  test('keeps what the editor has put into its text: quotes and their classes, and lines for texts that are not shown', () => {
    const kept = `${quote('<p class="mcnta" style="height:9px">1</p>')}<div data-frozen="1" contenteditable="false"><p class="a">2</p></div><p>3</p>`;
    const editor = startEditor();
    insert(editor, kept);
    expect(editor.getValue()).toBe(kept);
  });

  // Blanks at an edge become `&nbsp;`, because the browser would collapse a plain one there: `<b>1
  // </b>` at the end of a line turns into `<b>1&nbsp;</b>`. Blocks that land in the middle of a
  // sentence become inline, so `1\n2` in a box of code is a span with a `<br>` and doesn't split
  // the paragraph.
  test.each([
    [
      'a list keeps the colour of its first word',
      '<ul><li>a|</li></ul>',
      '<span style="color:red">1</span>',
      '<ul><li>a<span style="color: red;">1</span></li></ul>',
    ],
    [
      'words of a colour keep their own one, though it is the same',
      '<font color="#ff0000">a|</font>',
      '<span style="color:red">1</span>',
      '<font color="#ff0000">a</font><span style="color: red;">1</span>',
    ],
    ['the end of a line keeps the blank behind its last word', '<p>a|</p>', '<b>1 </b>', '<p>a<b>1&nbsp;</b></p>'],
    [
      'the end of a line keeps a blank with a format of its own',
      '<p>a|</p>',
      '<b>1</b><span style="font-family:Arial"> </span>',
      '<p>a<b>1</b><span style="font-family: Arial;">&nbsp;</span></p>',
    ],
    [
      'an empty line above a quote leaves that when no text was copied',
      `<div>a</div>|<br>${quote('b')}`,
      '<svg></svg>',
      `<div>a</div><br>${quote('b')}`,
    ],
    [
      'an empty text keeps the indents of code',
      '',
      '<div style="white-space:pre">\n  1</div>',
      '<div style="white-space: pre-wrap;">\n  1</div>',
    ],
    [
      'a text keeps the colours of old pages',
      'a|',
      '<table><tbody><tr><td bgcolor="FFCC00">1</td><td>2</td></tr></tbody></table>',
      'a<table><tbody><tr><td style="background-color: rgb(255, 204, 0);">1</td><td>2</td></tr></tbody></table><br>',
    ],
    [
      'a text keeps the widths of columns',
      'a|',
      '<table><colgroup span="2" width="90"></colgroup><tbody><tr><td>1</td><td>2</td></tr></tbody></table>',
      'a<table><colgroup><col width="90"><col width="90"></colgroup><tbody><tr><td>1</td><td>2</td></tr></tbody></table><br>',
    ],
    [
      'a line keeps the blank between its first word and a bold one',
      '<p>[a] <b>b</b></p>',
      '<i>1</i>',
      '<p><i>1</i>&nbsp;<b>b</b></p>',
    ],
    [
      'a sentence keeps the lines of code, and stays whole',
      '<p>a <b>[b]</b> c</p>',
      '<div style="white-space:pre-wrap">1\n2</div>',
      '<p>a&nbsp;<span style="white-space: pre-wrap;">1<br>2</span>&nbsp;c</p>',
    ],
    [
      'a sentence stays whole behind a link with boxes that stand in the line or are hidden',
      '<p>a|b</p>',
      '<a href="https://x.example/">1<div style="display:none">2</div></a>',
      '<p>a<a href="https://x.example/">1</a>b</p>',
    ],
    [
      'a sentence stays whole around a command out of a block of code',
      '<p>a|b</p>',
      '<pre><code style="font-family: inherit">ls</code></pre>',
      '<p>a<span style="white-space: pre-wrap;">ls</span>b</p>',
    ],
    ['a sentence stays whole around a word out of a headline', '<p>a|b</p>', '<h2>1</h2>', '<p>a1b</p>'],
    ['an empty text has no blank in front', '', '<title></title>\n<p>\n1</p>', '<p>1</p>'],
  ])('into %s', (_, before, markup, left) => {
    const editor = startEditor(before);
    insert(editor, markup);
    expect(editor.getValue()).toBe(left);
  });

  // Three pictures of one byte each, in the order of the images in the text. 00 is `AA==` in
  // Base64 and 02 is `Ag==`; the EMF between them is no format for a page, so the second image
  // goes and the user is told.
  const rtf = String.raw`{\rtf1{\pict\pngblip 00}{\pict\emfblip 01}{\pict\jpegblip 02}}`;
  // A page can't load this address, so the pixels must come from the RTF. They are matched by
  // order, which works when both sides have the same number: two images against three pictures get
  // none.
  const local = '<img src="file:///C:/Ann/1.png" alt="C:\\Ann\\1.png" width="9">';
  const data = (type: string, base64: string) => `<img width="9" src="data:image/${type};base64,${base64}">`;
  test.each([
    [
      'alone has its pixels',
      '<img src="https://x.example/a" width="9">',
      '<img src="data:image/png;base64,AA==" width="9">',
      false,
    ],
    [
      'out of a mail keeps its file',
      `<img src="${OWN}api/download/a" width="9">`,
      '<img src="/webmail/api/download/a" width="9">',
      false,
    ],
    [
      'in a text of a word processor has the pixels of its other format, and leaves no empty frame',
      `1${local}2${local}3${local}`,
      `1${data('png', 'AA==')}23${data('jpeg', 'Ag==')}`,
      true,
    ],
    ['gets no pixels that may be those of others', `1${local}2${local}`, '12', true],
    [
      'in a text goes if only its page could load it',
      '1<img src="blob:https://x.example/1"><img src="/elsewhere.png"><img src="https://x.example/a" width="9">',
      '1<img src="https://x.example/a" width="9">',
      true,
    ],
    [
      'moves keeps its address, as only one of its images is copied',
      '<img src="https://x.example/a.gif?b" width="9">',
      '<img src="https://x.example/a.gif?b" width="9">',
      false,
    ],
    ['draws an icon goes without a message', '1<img src="data:image/svg+xml,%3Csvg/%3E">2', '12', false],
  ])('of a picture that %s', async (_, markup, left, isTold) => {
    // Counts the messages without opening a box, which would otherwise stay over the next test.
    const showError = vi.spyOn(msg(), 'showError').mockImplementation(() => undefined);
    const editor = startEditor('a|');
    insert(editor, markup, 'insertFromPaste', 'text/html', pngFile('a.png', 1), rtf);
    // The picture has to land at the place of the paste, in front of this letter, though its file
    // is read later.
    editor.execCmd('insertText', 'b'); // typed before the file is read
    await expect.poll(() => editor.getValue()).toBe(`a${left}b`);
    expect(showError).toHaveBeenCalledTimes(Number(isTold));
  });

  const OF_PAGE = '<img src="https://x.example/a">';
  // The attributes before the address are left open, as the test is about the format and not about
  // the size given to the picture.
  const JPG = /^a<img .*data:image\/jpeg;/;
  test.each([
    ['leaves as JPG', OF_PAGE, 255, JPG, undefined],
    ['leaves as JPG if a picture program has copied it, too', '', 255, JPG, undefined],
    ['is refused if a JPG would lose its transparent places', OF_PAGE, 0, /^a$/, 'photo.png'],
  ])('of a picture that is too large for a mail: it %s', async (_, markup, alpha, left, refused) => {
    const editor = startEditor('a|');
    const photo = await photoFile(1000, alpha);
    insert(editor, markup, 'insertFromPaste', 'text/html', photo);
    // Resolves when the pictures of the paste are done with, and to false if one was refused; the
    // value mustn't be read before that.
    expect(await editor.picturesRead).toBe(refused === undefined);
    expect(editor.getValue()).toMatch(left);
    await redrawn();
    // Undefined when no file was refused, as there is no such element then, so one line covers
    // both outcomes.
    expect(msg().el.querySelector('.refusedFiles')?.textContent).toBe(refused);
    msg().close();
  });

  // The typed `x` shows where the caret stands. After `1` and a line break it is on the new line.
  // In the last case a second `<br>` follows it, since a single one at the end of a block shows no
  // further line.
  test.each([
    ['1\n2', '<div><b>|b</b></div>', '<div><b>1<br>2xb</b></div>'],
    ['1\n', '<p>a| b</p>', '<p>a1<br>x b</p>'],
    ['1\n', '<b>a|</b><div>b</div>', '<b>a1<br>x<br></b><div>b</div>'],
  ])('of the plain lines %j goes on behind them: %s', async (lines, before, left) => {
    const editor = startEditor(before);
    insert(editor, lines, 'insertFromPaste', 'text/plain');
    await type('x');
    expect(editor.getValue()).toBe(left);
  });

  // A tab becomes four blanks, three of them `&nbsp;`, and not a new cell. Each `\r\n` gives one
  // `<br>`, so two of them leave an empty line, and `<i>` stays text. The bold around the caret
  // goes on through all lines.
  test('of plain lines into a cell adds no further cells', () => {
    const editor = startEditor('<table><tbody><tr><td><b>a|</b></td><td>z</td></tr></tbody></table>');
    insert(editor, '1\r\n\t<i>  x\r\n\r\n2 ', 'insertFromPaste', 'text/plain');
    expect(editor.getValue()).toContain(
      '<td><b>a1<br>&nbsp;&nbsp;&nbsp; &lt;i&gt;&nbsp; x<br><br>2&nbsp;</b></td><td>z</td>',
    );
    editor.undo();
    expect(editor.getValue()).toContain('<td><b>a</b></td>');
  });
});

describe('keys', () => {
  test('format, indent by Tab, and leave by Shift+Tab', async () => {
    // Shown before the editor, so it is the field that Shift+Tab has to reach.
    const before = show(new TextField());
    const editor = startEditor('[a]');
    const blurred = new Promise((done) => editor.on('blur', done));
    await type(`${ctrl('b')}${ctrl('i')}${ctrl('u')}`);
    expect(editor.getValue()).toBe('<b><i><u>a</u></i></b>');
    editor.setValue('');
    await type('a{Tab}b');
    // The last blank of a tab is an ordinary one, outside the span, and the browser may write it
    // either way when a letter follows; both are accepted.
    expect(editor.getValue()).toMatch(/^a<span style="white-space:pre">(&nbsp;){3}<\/span>( |&nbsp;)b$/);
    await type('{Shift>}{Tab}{/Shift}');
    expect(document.activeElement).toBe(before.input);
    await blurred;
  });

  // A split list goes on counting: behind item 4 the second part starts at 5, but when item 2 is
  // cut in two, its rest is the first item of the second part and keeps the 2. A table with
  // several columns isn't split, because the answers belong into its cells.
  test.each([
    [
      'in a line',
      quote('<p class="p">on|e</p>two'),
      '{Enter}',
      `${quote('<p class="p">on</p>')}<div>x</div>${quote('<p class="p">e</p>two')}`,
    ],
    ['at the end', quote('<b>one|</b>'), '{Shift>}{Enter}{/Shift}', `${quote('<b>one</b>')}<div>x</div>`],
    [
      'behind an item',
      quote('<ol start="4"><li><p>a|</p>\n</li><li>b</li></ol>'),
      '{Enter}',
      `${quote('<ol start="4"><li><p>a</p></li></ol>')}<div>x</div>${quote('<ol start="5"><li>b</li></ol>')}`,
    ],
    [
      'in an item',
      quote('<ol><li>a</li><li>b|c</li><li>d</li></ol>'),
      '{Enter}',
      `${quote('<ol><li>a</li><li>b</li></ol>')}<div>x</div>${quote('<ol start="2"><li>c</li><li>d</li></ol>')}`,
    ],
    [
      'in an inner list',
      quote('<ul><li>a<ul><li>b|</li><li>c</li></ul></li></ul>'),
      '{Enter}',
      `${quote('<ul><li>a<ul><li>b</li></ul></li></ul>')}<div>x</div>${quote('<ul><li style="list-style: none;"><ul><li>c</li></ul></li></ul>')}`,
    ],
    ['between plain lines', quote('a|<br><br>b'), '{Enter}', `${quote('a')}<div>x</div>${quote('b')}`],
    ['over a selection', quote('a[b]c<br>d'), '{Enter}', `${quote('ac')}<div>x</div>${quote('d')}`],
    [
      'of a reopened draft',
      quote('a|b', 'mcntmcntmori'),
      '{Enter}',
      `${quote('a', 'mcntmcntmori')}<div>x</div>${quote('b', 'mcntmcntmori')}`,
    ],
    [
      'in a table of answers, where one is still missing',
      quote(table(['1', '2'], ['a|', ''])),
      '{Enter}',
      quote(table(['1', '2'], ['a<br>x', ''])),
    ],
    [
      'whose table has one column and a margin',
      quote(table(['a|<br>b', '&nbsp;'])),
      '{Enter}',
      `${quote(table(['a']))}<div>x</div>${quote(table(['b', '&nbsp;']))}`,
    ],
    ['that is only indented', quote('a|b', 'memori'), '{Shift>}{Enter}{/Shift}', quote('a<br>xb', 'memori')],
    ['with Ctrl', quote('a[b]c'), ctrl('{Enter}'), quote('axc')],
  ])('Enter in a quote: %s', async (_, markup, keys, value) => {
    const editor = startEditor(markup);
    // The `x` is typed right after the key, so the expected value also tells that the caret stands
    // in the new line between the two quotes.
    await type(`${keys}x`);
    expect(editor.getValue()).toBe(value);
  });

  test.each([
    ['<br><br>', 'a{Enter}b', '<div>a</div><div>b<br></div><br>'],
    ['<br>', '{Enter}b', '<div><br></div><div>b</div>'],
    ['x<br><b>y|z</b>', '{Enter}', 'x<br><div><b>y</b></div><div><b>z</b></div>'],
  ])('Enter above a quote leaves it where it is: %s', async (above, keys, value) => {
    const editor = startEditor(above + quote('q'));
    await type(keys);
    // A `<br>` at the end of a line is a placeholder without effect on the look, so it is taken
    // out of both sides and its presence doesn't matter.
    expect(editor.getValue().replaceAll('<br></div>', '</div>')).toBe(
      value.replaceAll('<br></div>', '</div>') + quote('q'),
    );
  });

  test('Ctrl+Enter reaches whoever sends, and quotes stay whole unless asked for', async () => {
    const heard: boolean[] = [];
    // Notes whether the editor has claimed the key by the time the host's listener hears it.
    // Ctrl+Enter must arrive unclaimed, or whoever sends the mail on it would take it for handled.
    const handler = (event: KeyboardEvent) => event.key === 'Enter' && heard.push(event.defaultPrevented);
    const editor = startEditor(quote('a|b'), { splitBlockquotes: false, docListener: { event: 'keydown', handler } });
    await type(`${ctrl('{Enter}')}{Shift>}{Enter}{/Shift}`);
    // Ctrl+Enter has put nothing into the text; the one `<br>` is from Shift+Enter, which the
    // browser handles itself because splitting is turned off.
    expect([heard, editor.getValue()]).toEqual([[false, false], quote('a<br>b')]);
  });

  // Three ways of changing the text are tried: a format on the selection, a typed letter that
  // would replace it, and an address added by a call.
  test('change nothing in a text that is read only', async () => {
    const editor = startEditor('[a]', { readOnly: true });
    await type(`${ctrl('b')}x`);
    editor.cloneAndAddItem({ address: 'a@b.org' });
    expect(editor.getValue()).toBe('a');
  });
});

describe('undo', () => {
  test('takes back every step in order, with its caret, and redo brings them back', async () => {
    const editor = startEditor(`<div>a|</div>${quote('one two')}`);
    const values = [editor.getValue()];
    // Each entry must count as a single step, however many keys or pictures it has: a typed word,
    // two deletions, a link with its address, two chosen files.
    const steps = [
      () => type('bcd'),
      () => type('{Enter}'),
      () => type('efgh'),
      () => type('{Backspace}{Backspace}'),
      () => editor.applyAction('bullets'),
      () => type(`${ctrl('k')}x.org{Enter}`),
      () => choose(editor, pngFile(), pngFile()),
      () => type(`${ctrl('{End}')}{ArrowLeft}{Enter}`),
      () => type(`${ctrl('a')}z`),
    ];
    for (const step of steps) {
      await step();
      values.push(editor.getValue());
    }
    // Two equal values would let an undo that does nothing pass, so every step must have led to a
    // value of its own.
    expect(new Set(values).size).toBe(values.length);
    for (let round = 0; round < 2; round++) {
      // The newest value is on the screen already and is skipped; nine steps make ten values, and
      // nine undos lead back to the first. The second round shows that redone steps can be undone
      // again.
      for (const value of values.toReversed().slice(1)) {
        await type(ctrl('z'));
        expect(editor.getValue()).toBe(value);
      }
      // Back at the first value the editor counts as unchanged, although it has been through every
      // step.
      expect(editor.isDirty()).toBe(false);
      for (const value of values.slice(1)) {
        await type(round ? ctrl('y') : ctrl('{Shift>}Z{/Shift}'));
        expect(editor.getValue()).toBe(value);
      }
    }
    for (const _ of steps) editor.undo();
    // The letter lands behind the `a`, where the caret stood at the start. Typing it also drops
    // the steps that were undone, so the redo has nothing left to bring back.
    await type(`!${ctrl('y')}`);
    expect(editor.getValue()).toBe(`<div>a!</div>${quote('one two')}`);
  });

  test('takes back a plain word that was pasted behind a large one in one step', async () => {
    await useClipboard();
    const editor = startEditor('[a]');
    // The copied word comes from the real clipboard, and the caret moves behind the text so that
    // the next paste adds to it instead of replacing it.
    await type(`${ctrl('c')}{ArrowRight}`);
    insert(editor, '<b style="font-size: 20px;">1</b>');
    const before = editor.getValue();
    await type(ctrl('{Shift>}v{/Shift}'));
    // The plain word follows the large one without taking on its 20px, and the step back below
    // must remove the word alone.
    expect(editor.getValue()).toBe(`${before}a`);
    await type(ctrl('z'));
    expect(editor.getValue()).toBe(before);
  });

  test('never reaches an earlier value, answers the menu of the browser, and keeps 100 steps', async () => {
    const editor = startEditor('secret|');
    await type('a');
    // A new value starts a new history. Otherwise undo could bring the text of one mail into the
    // next.
    editor.setValue('0');
    await type(ctrl('z'));
    expect(editor.getValue()).toBe('0');
    // The values run from 1 to 102. With 100 steps kept, the furthest way back is 102 − 100 = 2,
    // and the five undos beyond that must change nothing.
    for (let n = 1; n <= 102; n++) editor.edit((_, body) => body.replaceChildren(String(n)));
    // The browser's own menu announces its undo by this event, without any key, so the editor has
    // to answer it as it answers Ctrl+Z.
    const init = { inputType: 'historyUndo', bubbles: true, cancelable: true };
    for (let n = 0; n < 105; n++) bodyOf(editor).dispatchEvent(new InputEvent('beforeinput', init));
    expect(editor.getValue()).toBe('2');
  });

  test('passes over what extensions of the browser write into new elements', async () => {
    const editor = startEditor('a|');
    insert(editor, '<i>b</i>');
    // An attribute that no step of the editor has written. The step still has to find its element
    // and take it out, though it looks different from when it was inserted.
    find(editor, 'i').dataset.dark = '1';
    await redrawn();
    await type(ctrl('z'));
    expect(editor.getValue()).toBe('a');
  });

  test('text, rules and steps survive hiding, and a move that loads the frame anew', async () => {
    const editor = startEditor('<p>a|</p>', { cssText: 'p{color:red}' });
    const initialized = vi.fn();
    // Added once the editor is running, so the single call that is awaited below belongs to the
    // reload after the move and not to the start.
    editor.on('initialize', initialized);
    await type('b{Enter}c');
    const value = editor.getValue();
    editor.hide();
    editor.show();
    // Moving a frame in the page makes the browser load it anew, with an empty document; text,
    // rules and history must be put into the new one.
    document.body.prepend(editor.el);
    await expect.poll(() => initialized).toHaveBeenCalledOnce();
    expect([bodyOf(editor).innerHTML, editor.getValue()]).toEqual([value, value]);
    expect(getComputedStyle(find(editor, 'p')).color).toBe('rgb(255, 0, 0)');
    editor.focus();
    // Three steps: the `c`, the line break and the `b`. They were recorded in the old document and
    // must still fit the nodes of the new one.
    await type(ctrl('zzz'));
    expect([editor.getValue(), editor.isDirty()]).toEqual(['<p>a</p>', false]);
    await type('!');
    expect(editor.getValue()).toBe('<p>a!</p>');
  });

  test('the caret survives a redraw that moves the text where browsers load moved frames anew', async () => {
    const { moveBefore } = Element.prototype;
    onTestFinished(() => void Object.assign(Element.prototype, { moveBefore }));
    // With `moveBefore` a frame can be moved without a reload. Taking it away forces the way of
    // browsers that lack it, and the hook above puts it back for the other tests.
    Reflect.deleteProperty(Element.prototype, 'moveBefore');
    const editor = startEditor('<p>|c</p>');
    await type('a');
    const screen = document.body.appendChild(document.createElement('div'));
    onTestFinished(() => screen.remove());
    render(html`<p>${child(editor)}</p>`, screen);
    // A different template, so the editor can't stay in its old parent and is moved while it has
    // the focus.
    render(html`<div>${child(editor)}</div>`, screen);
    await expect.poll(() => document.activeElement).toBe(editor.frame.el);
    await type('b');
    expect(editor.getValue()).toBe('<p>abc</p>');
  });
});

describe('pictures', () => {
  const block = (src: string) => `<div style="margin: 5px;"><img src="${src}"></div>`;

  // Addresses are assigned by the id of the picture, so the order in which uploads end doesn't
  // matter. They also reach pictures that an undo has taken out, or redo would bring back a
  // preview that means nothing to others. An unknown id is passed over.
  test('stand at the caret in their order, whichever upload ends first, also while they are undone', () => {
    const editor = startEditor(`<br>${quote('a')}`);
    // The first file has exactly the 3 MiB that are allowed; one byte more is refused in a test
    // below.
    const [first, second] = choose(editor, pngFile('1.png', 3 * 1024 * 1024), pngFile('2.jpg', 1, 'image/jpeg'));
    expect(find(editor, 'img').getAttribute('src')).toMatch(/^blob:/);
    editor.updateInlineImgUrl(second.internalId, '/2');
    editor.undo();
    expect(editor.getValue()).toBe(`<br>${quote('a')}`);
    editor.updateInlineImgUrl(first.internalId, '/1');
    editor.updateInlineImgUrl('unknown', '/3');
    editor.redo();
    expect(editor.getValue()).toBe(`${block('/1')}${block('/2')}<br>${quote('a')}`);
  });

  // Of 800 pixels the padding takes 2 × 10 and the margin 2 × 5, which leaves 770, and the border
  // takes the rest down to 769. At 400 the window of the writer says nothing about the reader's,
  // so the width is 600 and not what fits here.
  test.each([
    [800, 769],
    [400, 600],
  ])('are for others as wide as they show in the editor, unless that is a phone: %i', async (width, left) => {
    const editor = startEditor('a', { bodyPadding: 10, width }); // the picture has a margin, and the field a border
    choose(editor, await photoFile(10));
    await expect.poll(() => editor.getValue()).toContain(`width="${left}"`);
  });

  test('get their address after the browser has copied them, and their previews end with the text', async () => {
    const editor = startEditor('<div>a|</div>');
    const [{ internalId }] = choose(editor, pngFile());
    const picture = find(editor, 'img');
    const preview = picture.getAttribute('src') ?? '';
    // Backspace at the start of the picture's block joins it with the line above, and the browser
    // then writes a new image element in place of the old one.
    editor.frame.selection?.collapse(picture.parentNode, 0);
    await type('{Backspace}');
    // Makes sure that the old element is really gone; otherwise the address below could be set
    // through a kept reference and the test would prove nothing.
    expect(picture.isConnected).toBe(false);
    editor.updateInlineImgUrl(internalId, '/1');
    expect(find(editor, 'img').getAttribute('src')).toBe('/1');
    editor.setValue('');
    // The address of a preview holds its file in memory until it is revoked, which has to happen
    // when the text that shows it is replaced.
    await expect(fetch(preview)).rejects.toThrow();
  });

  // In the first case `big.png` is too large as well, but the type is looked at first and just the
  // wrong type is named. The name `<b>.gif` must appear as text and not as bold markup. The files
  // without a fault aren't inserted either.
  test.each([
    ['Unsupported file type', [pngFile('big.png', 4e6), pngFile('<b>.gif', 1, 'image/gif')], '<b>.gif'],
    ['File size exceeded', [pngFile(), pngFile('big.png', 3 * 1024 * 1024 + 1)], 'big.png'],
  ])('%s: none of the choice is inserted', async (title, files, named) => {
    const editor = startEditor('a');
    expect([choose(editor, ...files), editor.getValue()]).toEqual([[], 'a']);
    await redrawn();
    expect([msg().title, msg().el.querySelector('.refusedFiles')?.textContent]).toEqual([title, named]);
    msg().close();
  });
});

// Name and address are plain text, so their angle brackets are escaped; the `<i>` in the name must
// not become a tag.
test('a dropped address is text', () => {
  const editor = startEditor('a|b');
  editor.cloneAndAddItem({ name: '<i>Ann', address: 'ann@x.org' });
  expect(editor.getValue()).toBe('a&lt;i&gt;Ann &lt;ann@x.org&gt;b');
});

test('a press in the text closes what floats, Esc does only that, and the host may replace the context menu', () => {
  const editor = startEditor('a');
  const menu = editor.own(new Menu({ items: [{ text: 'a' }] })).showAt([10, 10]);
  bodyOf(editor).dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(menu.isOpen).toBe(false);
  menu.showAt([10, 10]);
  // `dispatchEvent` returns true if nobody has prevented the event. The first Esc closes the menu
  // and is used up by that; the second finds nothing open and is left to others, such as a window
  // around the editor.
  const isLeftToOthers = () =>
    bodyOf(editor).dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
  expect([isLeftToOthers(), menu.isOpen, isLeftToOthers()]).toEqual([false, false, true]);
  const opensMenu = () =>
    bodyOf(editor).dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
  expect(opensMenu()).toBe(true);
  // With false the host says that the browser's own menu shall not open, so the editor has to
  // prevent the event.
  vi.spyOn(appInterface, 'replaceNativeContextMenu').mockReturnValue(false);
  expect(opensMenu()).toBe(false);
});

test('the auto-height editor follows its text and its width, between its limits, also when it was hidden', async () => {
  const editor = show(
    new AutoHeightEditor({ width: 400, minHeight: 50, maxHeight: 500, bodyPadding: 0, readOnly: true }),
  );
  const heightOf = (markup: string) => {
    editor.setValue(markup);
    return editor.el.offsetHeight;
  };
  // A floating box adds nothing to the height of an ordinary body; it counts because the editor
  // makes its body a `flow-root`.
  const box = (height: number) => `<div style="float:left;width:200px;height:${height}px"></div>`;
  // The order matters, as each height starts from the one before. 900 is cut to the maximum of
  // 500, and 10 is raised to the minimum of 50. From 120 to 119 the growth is −1, which
  // `fitToContent` takes for rounding, so the height stays at 120.
  expect([300, 900, 120, 119, 10].map((height) => heightOf(box(height)))).toEqual([300, 500, 120, 120, 50]);
  editor.hide();
  // Set while the frame has no height, so `fitToContent` returns early. The height must be made up
  // for when the editor is shown and gets a width again.
  editor.setValue(box(100).repeat(2));
  await redrawn();
  editor.show();
  await expect.poll(() => editor.el.offsetHeight).toBe(100);
  // Two boxes of 200 fit side by side into 400 pixels and are 100 high; in 300 the second one
  // moves below the first, which makes 200.
  editor.el.style.width = '300px';
  await expect.poll(() => editor.el.offsetHeight).toBe(200);
  const picture = encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="333"/>');
  editor.setValue(`<img style="display:block" src="data:image/svg+xml,${picture}">`);
  // The picture has no size until it is loaded, so this height can come only from the `load` event
  // that the editor listens for in its body.
  await expect.poll(() => editor.el.offsetHeight).toBe(333);
});

test('a quote that would stop the window loses its styles before it is painted, and the text is not changed by that', async () => {
  // The negative margin cancels the height, so 300 large shadows lie on top of each other, which
  // is very slow to paint. Each box has one letter, hence the length of 300 below.
  const heavy = '<div style="height:900px;margin-bottom:-900px;box-shadow:0 0 60px red">a</div>'.repeat(300);
  const editor = startEditor(quote(heavy));
  await redrawn();
  expect([bodyOf(editor).querySelector('[style]'), bodyOf(editor).textContent?.length, editor.isDirty()]).toEqual([
    null,
    300,
    false,
  ]);
});

test.each([
  ['its quotes', `<p>a</p>${quote('b<blockquote>c</blockquote>')}<p>d</p>`, 'a d', []],
  ['all that it says', '<p>a</p><p>b</p>', '', []],
  ['more than its quotes, if they were not the reason,', `<p>a</p>${quote('b')}`, '', [' without quotes']],
])('a text at which a window has stopped keeps %s and shows them on request', async (_, markup, rest, more) => {
  const editor = startEditor();
  const wordsOf = () => bodyOf(editor).textContent.replace(/\s+/g, ' ').trim();
  // Acts out an earlier window that stopped while it was showing this text: the mark it would have
  // taken away is still there. The second mark says that the text without its quotes had stopped a
  // window, too, so more than the quotes is held back.
  for (const part of ['', ...more]) localStorage.setItem(`showing ${markup}${part}`, '1');
  editor.origin = markup;
  editor.saveFirst = vi.fn(async () => undefined);
  editor.setValue(markup, { initial: true });
  // The notice stands in the body among the words of the mail, so it is read here in order to be
  // taken out of the comparison that follows.
  const line = find(editor, '.frozenNotice').textContent.replace(/\s+/g, ' ').trim();
  expect(wordsOf().replace(line, '').replace(/\s+/g, ' ').trim()).toBe(rest);
  editor.frame.selection?.collapse(bodyOf(editor), 0);
  editor.execCmd('insertText', 'My answer ');
  // The parts held back must be in the value although the screen doesn't show them, or a saved
  // draft would lose them. The opening `<p>a` is left out, because the typed answer may have gone
  // into that paragraph.
  expect(editor.getValue()).toContain(markup.replace('<p>a', ''));
  expect(editor.getValue()).not.toContain(line);
  // Showing the text could stop the window again, so `saveFirst` has to run once on the way, and
  // the answer typed above must still be there afterwards.
  find(editor, '.frozenNotice button').click();
  await expect.poll(wordsOf).toMatch(/^My answer ?a ?b/);
  expect(editor.saveFirst).toHaveBeenCalledOnce();
});

/*
 * Runs MessageBody in a real browser and judges it by computed styles, measured boxes and what is
 * left in the page. Before each test a new body is mounted in a pane of 800 by 600 px; `show`
 * sends markup through `displayableBody` and `setText`, and `find` fetches parts of the result.
 * The tests go from mails that lose their styles because they paint slowly, over comparisons with
 * the same markup in a frame, to widths, held back pictures, new addresses, fonts and the dark
 * theme. Ids and classes of a mail are looked up with the prefix "mcnt".
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { useClipboard } from '../../../ui/testWaits.ts';
import '../../styles/client.css';
import { setEnvironment } from '../../../ui/environment.ts';
import { SafeHtml } from '../../../ui/markup.ts';
import { displayableBody } from '../../common/html/displayableBody.ts';
import { HTMLFilter } from '../../common/html/HTMLFilter.ts';
import { HUGE, PIXEL, SLOW_TO_PAINT, stack } from '../../common/html/testSlowMails.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { MessageBody } from './MessageBody.ts';

const HELD = 'https://far.example/a.png';

let view: MessageBody;
beforeEach(() => {
  // A used view would return early from `setText` if the next test showed equal markup.
  view = new MessageBody();
  // `+=` keeps the two dark colours that the constructor has set on the element. `--pane-width`
  // repeats the width because `fit` reads this variable when it decides whether a new estimate is
  // due.
  view.el.style.cssText += 'width:800px;height:600px;--side:0px;--pane-width:800px';
  view.mount(document.body);
});
afterEach(() => view.destroy());

/**
 * Builds a new letter unless the markup equals what is shown, so an element from an earlier call
 * may have left the page.
 */
function show(content: string): HTMLElement {
  const body = displayableBody({ parts: [{ contentType: 'ctTextHtml', content }] }, new HTMLFilter(), false);
  view.setText(body?.html, body?.css);
  return find('.letter');
}
const find = (selector: string) => view.el.querySelector<HTMLElement>(selector) ?? expect.unreachable(selector);
/**
 * Searches below the letter, not the letter itself, which has a `style` of its own with the
 * default font.
 */
const hasStyles = () =>
  Boolean(view.el.querySelector('.letter [style]') ?? document.querySelector('#email-preview-css'));

describe('a mail that is slow to paint', () => {
  test.each(Object.entries(SLOW_TO_PAINT))('by %s shows its words without styles', (_, mail) => {
    // The words in front are the probe: both the `color` attribute and the `style` have to go,
    // while the tag and its text stay.
    const letter = show(`<font color="white" style="background:navy">Hello</font>${mail}`);
    expect([hasStyles(), find('font').outerHTML]).toEqual([false, '<font>Hello</font>']);
    letter.remove(); // painting thousands of lines proves nothing more
  });

  test('is no long newsletter with many usual effects', () => {
    // The counterpart to the slow mails: 200 cards with 20 links each make 4000 links with shadows
    // and round corners around them, and the estimate must still let the styles pass.
    const card = `<table width="600" class="card"><tr><td><h2>News</h2><p>${'Some <a href="#a">words</a>. '.repeat(20)}</table>`;
    show(
      `<style>.card{border:1px dotted;border-radius:8px;box-shadow:0 1px 3px #0003,0 8px 24px #0001;overflow:hidden;
        background:linear-gradient(#fff,#eee)} h2{text-shadow:0 1px 2px #0006} h2::before{content:'•'}</style>
       ${'<table bgcolor="#eee" width="100%"><tr><td>'.repeat(8)}${card.repeat(200)}`,
    );
    expect(hasStyles()).toBe(true);
  });

  test('is found when it becomes so only in a wider pane', () => {
    // At 800 px the height is 9 * 800 - 7200 = 0, at 900 px it is 900. The negative margin of the
    // same size takes the height back, so the boxes lie on top of each other instead of making the
    // mail longer.
    const height = 'calc(9 * var(--pane-width) - 7200px)';
    show(stack(`background:#0001;height:${height};margin-bottom:calc(-1 * ${height})`, 2000));
    expect(hasStyles()).toBe(true);
    view.el.style.setProperty('--pane-width', '900px');
    // The element keeps its 800 px and only the variable changes, so the test calls `fit` itself.
    // The new pane width makes the sizes differ from those of the last estimate.
    view.fit();
    expect(hasStyles()).toBe(false);
  });

  test('by a huge picture shows the others, and none before its size is known', async () => {
    // The attributes ask for a mere 90 by 90 px, so the place in the layout can't tell that the
    // picture is huge.
    show(`<img src="${HUGE}" alt="Huge" width="90" height="90"><img src="${PIXEL}">`);
    const painted = () =>
      [...view.el.querySelectorAll('img[src]')]
        .filter((picture) => getComputedStyle(picture).contentVisibility === 'visible')
        .map((picture) => picture.getAttribute('src'));
    // Nothing was awaited since `show`, so the picture can't have reported its size yet.
    expect(painted()).not.toContain(HUGE);
    // In the end the alternative text stands where the huge picture was.
    await expect.poll(() => [painted(), view.el.textContent]).toEqual([[PIXEL], 'Huge']);
  });

  test.each([
    ['a huge', false, HUGE],
    ['no usual', true, PIXEL],
  ])('by %s background waits for its size', async (_, keepsStyles, address) => {
    const letter = show(`<p style="background:image-set('${address}' 1x)">a</p>`);
    // A background has no element of its own to hide, so here the whole letter is transparent
    // while it waits.
    expect(getComputedStyle(letter).opacity).toBe('0');
    // Both letters become visible; the huge background costs the mail its styles, the usual one
    // doesn't.
    await expect.poll(() => [getComputedStyle(letter).opacity, hasStyles()]).toEqual(['1', keepsStyles]);
  });
});

describe('a mail looks as in a page of its own', () => {
  // The element with the id "it" is the one that is measured, in the frame and in the letter.
  const TABLE = '<table width="300" cellspacing="0" cellpadding="0" id="it">';
  const picture = (height: number) => `<img src="${PIXEL}" width="100" height="${height}">`;
  const TRANSITIONAL =
    '<!DOCTYPE html PUBLIC "-//W3C//DTD XHTML 1.0 Transitional//EN" "http://www.w3.org/TR/xhtml1/DTD/xhtml1-transitional.dtd">';
  // Without a doctype, a line in a cell that holds just a picture gets no extra room for text;
  // under a modern doctype it does. The rows below check both, since the letter has to imitate
  // either mode inside one and the same page.
  const slices = `${TABLE}<tr><td>${picture(1)}<tr><td><a href="#a">${picture(40)}</a><br>${picture(40)}</table>`;
  // Without a doctype a table takes the colour of the body, navy, and drops the size and weight of
  // the tags around it. Under a modern doctype it inherits white, size 7 and bold.
  const nested = `<body text="navy"><font color="white" size="7"><b>${TABLE}<tr><td>a</table>`;

  test.each([
    ['spacers and slices', slices, ['height']],
    ['the same under a transitional doctype', TRANSITIONAL + slices, ['height']],
    ['the same under a modern doctype', `<!doctype html><body style="font:13px Arial">${slices}`, ['height']],
    [
      'a spacer between lines',
      `<body style="font:13px Arial">${TABLE}<tr><td style="font:13px Arial">a<br> <img src="${PIXEL}" width="1" height="3"><br>b</table>`,
      ['height'],
    ],
    [
      'small text in a larger font that was left open, with an empty line',
      `${TABLE}<tr><td style="font:20px Arial"><font size="5"><font size="1">a<br>b</font><br><font size="1">c<br><br>d</table>`,
      ['height'],
    ],
    [
      'text that inherits its line height',
      `${TABLE}<tr><td style="font:20px Arial"><div style="line-height:inherit">a<br>b</div></table>`,
      ['height'],
    ],
    ['a table in open tags', nested, ['color', 'font-weight', 'line-height']],
    ['the same under a modern doctype', `<!doctype html>${nested}`, ['color', 'font-weight', 'font-size']],
    ['a link', '<a id="it" href="https://a.example">a</a>', ['color', 'text-decoration-line']],
    ['a group of fields', '<fieldset id="it">a</fieldset>', ['border-top-width']],
    [
      'a header with rules and variables',
      '<style>:root{--dark:#123} header{background:var(--dark);color:#fff}</style><header id="it">a</header>',
      ['color', 'background-color', 'display'],
    ],
  ])('%s', (_, mail, properties) => {
    // The browser itself supplies the expected values. The frame isn't given the 800 px of the
    // pane, so a property that follows the available width can't be compared here.
    const frame = document.body.appendChild(document.createElement('iframe'));
    // Written into the frame, the mail's own doctype, or the lack of one, decides the layout mode.
    frame.contentDocument?.write(mail);
    frame.contentDocument?.close();
    const read = (element?: Element | null) =>
      properties.map((name) => element && getComputedStyle(element).getPropertyValue(name));
    // The values are read as strings before the frame goes, because a computed style is live and
    // has nothing to tell once its document is gone.
    const expected = read(frame.contentDocument?.querySelector('#it'));
    frame.remove();
    show(mail);
    expect(read(find('#mcntit'))).toEqual(expected);
  });

  test.each([
    ['.page{width:100%}', 800],
    ['img{max-width:100%}', 520],
  ])('with the rule %s it has %i px', (css, width) => {
    // The markup is the same in both cases: a rule for the width of a class gives the mail the
    // full pane, a rule for pictures alone leaves it in a column of 520 px.
    show(`<style>${css}</style><div class="page">a</div>`);
    expect(find('.mcntpage').offsetWidth).toBe(width);
  });
});

test.each([
  ['beside it', (table: string) => `<p>Dear Ann</p>${table}`],
  ['in a frame around both', (table: string) => `<table width="100%"><tr><td><p>Dear Ann</p>${table}</table>`],
])('a wide table shrinks by a fifth at most, and the text %s keeps its size', (_, mail) => {
  // 900 px fit with a zoom of 800 / 900, about 0.89. 2000 px would need 0.4, but the zoom stops at
  // 0.8, which leaves 1600 px to scroll.
  for (const [width, shown] of [
    [900, 800],
    [2000, 1600],
  ]) {
    const table = `<table width="${width}" id="it" cellspacing="0"><tr><td>North Ltd</table>`;
    // Padding and the spacing of the outer table would take some of the 800 px. The first mail has
    // no `100%"`, so the replacement changes nothing there.
    show(`<style>td{padding:0}</style>${mail(table).replace('100%"', '100%" cellspacing="0"')}`);
    expect(Math.round(find('#mcntit').getBoundingClientRect().width)).toBe(shown);
    // This zoom includes that of the ancestors, so it also shows that the frame around both wasn't
    // shrunk in place of the wide table.
    expect(find('p').currentCSSZoom).toBe(1);
  }
});

test('a picture in a quotation is no wider than that, and a quotation in it hardly narrower', () => {
  const picture = `<img src="${PIXEL}" width="2000" height="500">`;
  show(`${picture}<blockquote>${picture}<blockquote>${picture}</blockquote></blockquote>`);
  // In document order: outside, in the quotation, in the quotation within it.
  const [loose, quoted, nested] = Array.from(view.el.querySelectorAll('img'), (one) => one.offsetWidth);
  expect([loose, quoted]).toEqual([800, 440]);
  expect(quoted - nested).toBeGreaterThan(5);
  expect(quoted - nested).toBeLessThan(25); // two widths of an x, by whatever font
});

test('a picture that is held back is placed as it would be', () => {
  // Of these four pictures the one with `display:none` must get no visible place.
  show(
    `<style>.wide{display:block;width:50%;margin:auto} .gone{display:none}</style><div style="width:400px">
     <img src="${HELD}" class="wide" height="20"><img src="${HELD}" class="gone" width="90" height="90">
     <img src="${HELD}" align="right" hspace="10" width="50" height="30" alt="Boat"><img src="${HELD}" width="1" height="40" alt="">`,
  );
  const { left } = find('.letter').getBoundingClientRect();
  const places = [...view.el.querySelectorAll<HTMLElement>('.missingPicture:not([hidden])')].map((place) => {
    const { height, width, x } = place.getBoundingClientRect();
    return [x - left, width, height, place.childNodes.length > 0];
  });
  // Half of 400 px is 200, and the automatic margins put it at (400 - 200) / 2 = 100. The right
  // one starts at 400 - 10 - 50 = 340. The last has an empty `alt`, and its place stays empty.
  expect(places).toEqual([
    [100, 200, 20, true],
    [340, 50, 30, true],
    [0, 1, 40, false],
  ]);
});

test('white letters on a background that is held back can be read, and others keep their colour', () => {
  show(`<table background="${HELD}"><tr><td><font color="white">a</font><font color="red">b</font>
    <td bgcolor="navy"><font color="white">c</font></table><font color="white">meant to be unseen</font>`);
  // The first letter would be white on a missing background and turns black. Red stays, the navy
  // cell still carries its white, and the text outside the table never had a background to lose.
  expect(Array.from(view.el.querySelectorAll('font'), (one) => getComputedStyle(one).color)).toEqual([
    'rgb(0, 0, 0)',
    'rgb(255, 0, 0)',
    'rgb(255, 255, 255)',
    'rgb(255, 255, 255)',
  ]);
});

test('a text stays in place when its pictures get new addresses, but not when words like an address change', () => {
  // Hides the outer `show`: the markup goes to `setText` directly, and by default as a new version
  // of the same mail.
  const show = (place: string, word: string, isOther = false) =>
    view.setText(
      new SafeHtml(
        `<p style="background:url('data:,${place}')">url(${word}) src="${word}"<img src="data:,${place}"></p>`,
      ),
      '',
      isOther,
    );
  show('inbox', 'one', true);
  const before = find('p');
  show('trash', 'one');
  // Had the letter been built anew, `before` would still hold the old address.
  expect([find('p'), find('img').getAttribute('src')]).toEqual([before, 'data:,trash']);
  // The word stands in the text, not in an attribute, so the comparison without addresses sees a
  // difference and the text is replaced.
  show('trash', 'two');
  expect(find('p').textContent).toContain('url(two)');
});

test('the font that the user has set counts in the newer look only', () => {
  settings.set('webmail.defaultFontSize', '11px');
  const sizes = (['older', 'newer'] as const).map((look) => {
    // The look has to be set before `show`, which gives the letter its default font.
    setEnvironment({ look });
    document.documentElement.dataset.look = look;
    // The name of the look serves as the text, so the second call differs from the first and
    // really makes a new letter.
    return getComputedStyle(show(look)).fontSize;
  });
  expect(sizes).toEqual(['13px', '11px']);
});

test('in the dark theme a mail is dark, and what is copied out of it has its own colours', async () => {
  await useClipboard();
  document.documentElement.dataset.mode = 'dark';
  const target = document.body.appendChild(document.createElement('input'));
  // Runs even when an expectation fails; otherwise later tests would read dark colours.
  onTestFinished(() => {
    document.documentElement.dataset.mode = 'light';
    target.remove();
  });
  const letter = show('<p style="color:#222;background:#fff">one</p><p>two</p>');
  const ground = () => getComputedStyle(find('p')).backgroundColor;
  expect(ground()).toBe('rgb(45, 45, 45)');
  view.focus();
  getSelection()?.selectAllChildren(letter);
  await userEvent.copy();
  // Copying may change the colours for a moment, but the letter has to end up dark again.
  await expect.poll(ground).toBe('rgb(45, 45, 45)');
  // The handler must be there before the paste. A promise can be awaited twice, as below.
  const pasted = new Promise((done) => (target.onpaste = (event) => done(event.clipboardData?.getData('text/html'))));
  target.focus();
  await userEvent.paste();
  // This is the sender's #222.
  expect(await pasted).toContain('rgb(34, 34, 34)');
  expect(await pasted).not.toMatch(/data-dedov|224, 224, 224|45, 45, 45/);

  // Reads the ground of the letter itself, not of a paragraph: it turns dark along with a
  // recoloured white ground, so that "two" stands on the same sheet, and stays transparent if the
  // mail sets just a text colour.
  const sheet = (mail: string) => getComputedStyle(show(mail)).backgroundColor;
  expect(sheet('<p style="background:#fff">one</p><p>two</p>')).toBe('rgb(45, 45, 45)');
  expect(sheet('<p style="color:#222">one</p><p>two</p>')).toBe('rgba(0, 0, 0, 0)');
});

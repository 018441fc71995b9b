/*
 * Prints made-up mails into a real frame and checks the document that comes out: its header, its
 * text, what is kept out of it and how it fits the page. `printed` takes a mail through
 * `printDataOf` and `print`, as the client does, but puts a spy in place of the frame's own
 * `print`, so no dialog opens. Sizes and colours are measured, which needs a browser with layout.
 * Each test gets a new frame, shared through `frame`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type * as api from '../../api/api.ts';
import { SLOW_TO_PAINT } from '../../common/html/testSlowMails.ts';
import { wholeMail } from '../data/incoming.ts';
import { MailModel } from '../data/MailModel.ts';
import { startSanitizer } from '../data/sanitizer.ts';
import { printDataOf } from './printDocument.ts';
import { print } from './printMail.ts';

let frame: HTMLIFrameElement;
beforeEach(() => {
  startSanitizer();
  frame = document.body.appendChild(document.createElement('iframe'));
  // The size matters: `zoomFor` compares the width of the text with the room that the frame gives
  // it.
  frame.style.cssText = 'width:900px;height:700px';
});
afterEach(() => frame.remove());

/** Prints into a frame; gives its document as it stood when the browser was asked to print. */
async function printed(content: string, more: api.Mail = {}, change = (body: string) => body) {
  const target = frame.contentWindow as Window; // the frame stands in the page
  const mail = MailModel.from(
    wholeMail({ id: 'm', displayableParts: [{ contentType: 'ctTextHtml', content }], ...more }),
  );
  // Runs at the moment of printing, so its result tells whether a picture was still loading then.
  const arePicturesThere = vi.fn(() => [...target.document.images].every((picture) => picture.complete));
  target.print = arePicturesThere;
  const data = printDataOf(mail);
  // `change` works on the body after `printDataOf`, so a test can add markup that goes into the
  // page just as it is written.
  await print(target, { ...data, body: change(data.body) });
  // A single result means that the frame was asked to print exactly once; `true` means that the
  // pictures had come by then.
  expect(arePicturesThere.mock.results).toEqual([{ type: 'return', value: true }]);
  const all = (selector: string) => [...target.document.querySelectorAll<HTMLElement>(selector)];
  return { all, texts: (selector: string) => all(selector).map(({ textContent }) => textContent) };
}

test('the header has the lines that the mail has, and markup in names is text', async () => {
  const { all, texts } = await printed('<p>Hello</p>', {
    subject: '<i>Soup</i>',
    from: { name: '<b>Ann</b>', address: 'ann@x.org' },
    to: [{ address: 'ben@x.org' }, { name: 'Cy', address: 'cy@x.org' }],
    attachments: [{ id: 'a', name: '<img src=x>.txt', contentType: 'text/plain' }],
  });
  // There are no lines for Cc and Bcc, as lines without a value are left out. The date's line is
  // added after that filter.
  expect(texts('.mailSubject, .mailDetailed td, li')).toEqual([
    ...['<i>Soup</i>', 'From:', '<b>Ann</b> \u200e<ann@x.org>', 'To:', 'ben@x.org, Cy \u200e<cy@x.org>'],
    ...['Date:', expect.any(String), '<img src=x>.txt'],
  ]);
  // Looks for `b` in the table only, because the label above the attachments is a `b` of the page
  // itself.
  expect(all('i, img, td b')).toEqual([]);
});

test('an encrypted mail that is locked says so in place of its text', async () => {
  const { texts } = await printed('', { encryptInfo: { isEncrypted: true, result: 'DecryptNoKey' } });
  expect(texts('.mailText')).toEqual([expect.stringMatching(/^Message cannot be displayed.*encrypted/)]);
});

test('a hostile mail runs nothing, loads nothing that is held back, and stays below the header', async () => {
  const { all } = await printed(
    `<style>p{font-family:"</style><script>alert(1)</script>"}</style><script>alert(1)</script>
    <img src="https://tracker.example/x.png" onerror="alert(1)">
    <div style="margin-top:-300px;height:400px;background:red">Pay now</div>`,
  );
  expect(all('script, [onerror], [src]')).toEqual([]);
  const [subject] = all('.mailSubject');
  const { left, top } = subject.getBoundingClientRect();
  // The block is pulled up by 300 pixels and would cover the header if it could leave its place.
  // The topmost element just inside the subject must still be the subject.
  expect(subject.ownerDocument.elementFromPoint(left + 5, top + 5)).toBe(subject);
});

test.each([
  ['a table with many borders', `<table border="1"><tr>${'<td>1000000</td>'.repeat(30)}</table>`],
  ['a block with a padding beside its full width', '<div style="width:100%;padding:0 20px">Words</div>'],
])('printing waits for the pictures, and %s fits the page', async (_, content) => {
  // The random number keeps the browser from answering out of its cache, so there is something to
  // wait for.
  const picture = `<img src="/no-such-picture.png?${Math.random()}">`;
  const { all } = await printed(content, {}, (body) => body + picture);
  const [parts, [body]] = [all('.mailBody table, .mailBody div'), all('.mailBody')];
  const right = Math.max(...parts.map((part) => part.getBoundingClientRect().right));
  expect(right).toBeLessThanOrEqual(body.getBoundingClientRect().right + 1);
});

test('a table that is too wide for the paper keeps letters that can be read', async () => {
  // Nine cells of 150 pixels ask for 1350. Even with the frame's whole 900 pixels the zoom would
  // be about 0.67, below the 0.7 under which `fitToPage` lets tables wrap.
  const cells = '<td nowrap width="150">Some words that stand in one line</td>'.repeat(9);
  const { all } = await printed(`<table><tr>${cells}</table>`);
  const { style } = all('.mailText')[0];
  expect(Number(style.getPropertyValue('--portrait-zoom'))).toBeGreaterThan(0.7);
  expect(Number(style.getPropertyValue('--landscape-zoom'))).toBe(1);
});

test('a high picture keeps its proportions on a page, and the drawn out pixel of a line its length', async () => {
  // Only the second is above the limit of 500 pixels. Both have a `src`, else they would be
  // replaced by their alternative text.
  const pictures = ['2px', '900px'].map((height) => `<img src="data:," style="width: 600px; height: ${height}">`);
  const { all } = await printed('', {}, () => pictures.join(''));
  expect(all('img').map((picture) => picture.matches('.highPicture'))).toEqual([false, true]);
});

test('a mail that is slow to paint is printed without its styles, and any other with them', async () => {
  const words = '<p style="color:red">Hello</p>';
  const colorOf = async (content: string) => getComputedStyle((await printed(content)).all('.mailText p')[0]).color;
  expect(await colorOf(words)).toBe('rgb(255, 0, 0)');
  // Black is the colour without the paragraph's own style, so the slow part has cost the whole
  // mail its styles.
  expect(await colorOf(words + SLOW_TO_PAINT['shadows of boxes'])).toBe('rgb(0, 0, 0)');
  expect(frame.contentDocument?.querySelector('.mailText i')?.clientHeight).toBe(0);
  expect(frame.contentDocument?.querySelector('.mailText')?.checkVisibility({ opacityProperty: true })).toBe(true);
});

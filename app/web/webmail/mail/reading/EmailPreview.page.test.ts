/*
 * Mounts an `EmailPreview` in a real page, gives it made-up mails, and checks what the reader
 * sees, which commands the view raises and which requests go out. Before each test a new
 * `FakeServer` takes the place of the connection and `start` builds a new view; tests for another
 * look or with registered parts call `start` again. Mails come from `mailOf`, while `find`, `has`
 * and `words` look into the view. A request waits until the test answers it or lets it fail,
 * unless `server.on` has set an answer beforehand.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { redrawn } from '../../../ui/testWaits.ts';
import '../../styles/client.css';
import { Component } from '../../../ui/Component.ts';
import { setEnvironment } from '../../../ui/environment.ts';
import { returnFocus } from '../../../ui/returnFocus.ts';
import * as api from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { useCertStore } from '../../common/certificates/testStore.ts';
import { registerFeatures } from '../../features.ts';
import { setConstants } from '../../frame/start/constants.ts';
import { wholeMail } from '../data/incoming.ts';
import { MailModel } from '../data/MailModel.ts';
import { EmailPreview } from './EmailPreview.ts';
import { readingSlots } from './readingSlots.ts';

beforeAll(registerFeatures);

let server: FakeServer;
let view: EmailPreview;
/**
 * Isn't set back between tests, so two mails don't share an id unless a test gives one itself.
 */
let count = 0;

const ann = { name: 'Ann', address: 'ann@x.org' };
const text = (content: string): api.Mail => ({ displayableParts: [{ contentType: 'ctTextHtml', content }] });
/**
 * A name serves as id and address too: `a.txt` lies at `/a.txt`.
 */
const files = (...names: string[]): api.Mail => ({
  attachments: names.map((name) => ({ id: name, name, url: `/${name}`, size: 1, contentType: 'text/plain' })),
});

/** A mail that has been loaded; with an id given it is one that the server has changed. */
function mailOf(more: api.Mail = {}): MailModel {
  // `more` comes last and so wins over the defaults, also over the id and the text.
  const raw = {
    id: `m${++count}`,
    from: ann,
    to: [ann],
    isSeen: true,
    isDraft: false,
    ...text('<p>Hello</p>'),
    ...more,
  };
  return MailModel.from(wholeMail(raw));
}

/**
 * Sets the look for the style sheets, the components and the constants before the view is made.
 * The former view goes first, as two of them in the page would disturb searches in the document
 * and measurements.
 */
function start(look: 'newer' | 'older' = 'newer'): void {
  document.documentElement.dataset.look = look;
  setEnvironment({ look });
  setConstants({ userDetails: { fullName: 'Me', emails: ['me@x.org'] } }, look);
  view?.destroy();
  view = new EmailPreview();
  // Tests rely on this size when they compare places with 700 and 600 pixels or need a text that
  // scrolls.
  view.el.style.cssText = 'width:700px;height:600px';
  view.mount(document.body);
}
/**
 * Throws with the selector in its message, so a missing element is told apart from one with the
 * wrong content.
 */
const find = (selector: string) => {
  const element = view.el.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`Nothing fits ${selector}.`);
  return element;
};
/**
 * False both for an element that isn't there and for one that isn't displayed.
 */
const has = (selector: string) => view.el.querySelector(selector)?.checkVisibility() ?? false;
/**
 * Line breaks and indents of the templates become single spaces, so texts can be compared as they
 * are read.
 */
const words = (selector: string) => find(selector).textContent.replace(/\s+/g, ' ').trim();

beforeEach(() => {
  server = new FakeServer();
  api.connection.http = server;
  start();
});
afterEach(() => {
  // Put back here, so a test that fails halfway doesn't leave its fake timers to the next one.
  vi.useRealTimers();
  view.destroy();
});

describe('who goes on reading', () => {
  // The paragraph is far higher than the view, and the string is spread into eight files with
  // names of one letter, enough for the list to be folded.
  const long = { ...text(`<p>Top</p><p style="height:3000px">Hello</p>`), ...files(...'abcdefgh') };

  test('loses nothing when the mail is marked, or comes from the server once more', async () => {
    const mail = mailOf({ ...long, isSeen: false });
    view.setData(mail);
    // The element itself is kept: a redraw that built the same text anew would look right, but
    // lose the selection and fail the comparison below.
    const paragraph = find('.letter p');
    find('.showAll').click();
    find('.emailPreview-container').scrollTop = 200;
    document.getSelection()?.selectAllChildren(paragraph);
    find('.moreMenuIcon button').click();
    mail.markAsRead();
    mail.markAsFlagged();
    await redrawn();
    // The same model again, as when the server sends the mail once more; it must not count as
    // another mail.
    view.setData(mail);
    expect(find('.letter p')).toBe(paragraph);
    expect(find('.emailPreview-container').scrollTop).toBe(200);
    expect(find('.attachments-container').classList.contains('collapsed')).toBe(false);
    expect(document.querySelector('.moreMenu')?.checkVisibility()).toBe(true);
    expect(find('.emailToolbar .markAsSeen').classList.contains('isSeen')).toBe(true);
  });

  test.each(['newer', 'older'] as const)(
    'has one thing that scrolls, also with all files shown, %s look',
    async (look) => {
      start(look);
      view.setData(mailOf({ ...long, ...files(...'abcdefghijklmnopqrstuvwxyz') }));
      await redrawn();
      // Finds what really scrolls: `auto` alone isn't enough, the content must also be more than a
      // pixel higher than its room.
      const scrolling = () =>
        [...view.el.querySelectorAll('*')].filter(
          (one) => getComputedStyle(one).overflowY === 'auto' && one.scrollHeight > one.clientHeight + 1,
        );
      view.body.el.scrollTop = 200;
      find('.showAll').click();
      await redrawn();
      // With all files shown, the container around header and text scrolls in place of the text.
      expect(scrolling()).toEqual([find('.emailPreview-container')]);
      if (look === 'newer') expect(find('.replyBtn').getBoundingClientRect().bottom).toBeLessThan(600);
      find('.showAll').click();
      await redrawn();
      // Folded again, the text is what scrolls, and it is back at the 200 pixels where the reader
      // had left it.
      expect([scrolling(), view.body.el.scrollTop]).toEqual([[view.body.el], 200]);
    },
  );

  test('stays at the same place when the pictures are shown', async () => {
    // The picture stands above the reader's place, so showing it can push down what is being read.
    view.setData(mailOf(text('<img src="https://far.example/a.png"><p style="height:3000px">Hello</p>')));
    await redrawn();
    view.body.el.scrollTop = 200;
    find('.infobar-confirm').click();
    await redrawn();
    expect(has('.missingPicture')).toBe(false);
    expect(Math.abs(view.body.el.scrollTop - 200)).toBeLessThanOrEqual(1); // the browser anchors by whole pixels
  });

  test('begins another mail at its top, with everything folded', () => {
    view.setData(mailOf(long));
    find('.showAll').click();
    view.body.el.scrollTop = 200;
    find('.moreMenuIcon button').click();
    // The content is the same as before and only the id differs, so it is the id that makes the
    // view start at the top. There is no wait after it: the state must be right as soon as
    // `setData` returns.
    view.setData(mailOf(long));
    expect([view.body.el.scrollTop, words('.showAll')]).toEqual([0, 'Show all']);
    expect(document.querySelector('.moreMenu')?.checkVisibility() ?? false).toBe(false);
  });

  test('sees nothing of a mail that is gone', () => {
    // Remembered first, since the view adds the subject to the title and has to give the plain
    // title back.
    const { title } = document;
    view.setData(mailOf({ subject: 'Plan', ...text('<style>p{color:red}</style><p>Hello</p>') }));
    expect([document.title, Boolean(document.getElementById('email-preview-css'))]).toEqual([`${title} - Plan`, true]);
    view.setModel(undefined);
    expect([view.el.textContent.trim(), document.title]).toEqual(['', title]);
  });
});

describe('the header', () => {
  // A sender is named beside the author only when it is somebody else; a difference in capital
  // letters doesn't count. Markup in a name appears as text.
  test.each<[string, api.Mail, string]>([
    ['nobody else', {}, 'Ann ann@x.org'],
    ['the same in other letters', { sender: { name: 'ANN', address: 'Ann@X.org' } }, 'Ann ann@x.org'],
    [
      'somebody else',
      { sender: { name: '<b>Ben</b>', address: 'b@x.org' } },
      '<b>Ben</b> b@x.org on behalf of Ann ann@x.org',
    ],
    ['nobody at all', { from: {} }, 'Unknown'],
  ])('names the sender when %s sent it', (_, more, line) => {
    view.setData(mailOf(more));
    expect(words('.from')).toBe(line);
  });

  test.each<[string, api.Mail, string]>([
    ['received', {}, '1/3/2026'],
    ['last changed, for a draft', { isDraft: true }, '1/2/2026'],
    ['sent, for a mail out of another one', { id: 'tavrostorage://attachment/1/2' }, '1/1/2026'],
  ])('tells when the mail was %s', (_, more, day) => {
    // Three different days, so the day shown tells which field was used. At ten o'clock UTC it is
    // the same day in nearly all time zones.
    const dates = {
      sendDate: '20260101T100000+0000',
      modifiedDate: '20260102T100000+0000',
      receiveDate: '20260103T100000+0000',
    };
    view.setData(mailOf({ ...dates, ...more }));
    expect(words('.datetime')).toContain(day);
  });

  // An invalid signature with a valid certificate counts as half valid. With an invalid
  // certificate, or none at all, it is plainly invalid.
  test.each<[boolean, boolean | undefined, string]>([
    [true, true, 'signedLabel'],
    [false, true, 'signedLabel semivalid'],
    [false, false, 'signedLabel invalid'],
    [false, undefined, 'signedLabel invalid'],
  ])('with the signature %j and the certificate %j says "%s"', (isValid, isCertified, classes) => {
    // `undefined` leaves out the certificate itself, which is another case than a certificate that
    // isn't valid.
    const cert = isCertified === undefined ? undefined : { validity: { isValid: isCertified } };
    view.setData(mailOf({ signInfo: { isSigned: true, isValid, cert } }));
    expect(find('.signedLabel').className.trim()).toBe(classes);
  });

  test('folds people who don’t fit, and unfolds them', () => {
    const people = Array.from({ length: 60 }, (_, at) => ({ name: `Person ${at}`, address: `p${at}@x.org` }));
    view.setData(mailOf({ to: people, cc: people.slice(0, 2) }));
    // Counted rather than fixed, because the number of people that fit depends on the fonts. If 5
    // are shown, the button has to say "+55 more".
    const folded = view.el.querySelectorAll('.to .clickable').length;
    expect(folded).toBeGreaterThan(2);
    expect(words('.to .expandable-detail-btn')).toBe(`+${60 - folded} more`);
    // The button needs room in the line too; fitting only the names would push it out of the view.
    expect(find('.to .expandable-detail-btn').getBoundingClientRect().right).toBeLessThan(700);
    expect([has('.cc .expandable-detail-btn'), has('.bcc')]).toEqual([false, false]);
    find('.to .expandable-detail-btn').click();
    expect([view.el.querySelectorAll('.to .clickable').length, words('.to .expandable-detail-btn')]).toEqual([
      60,
      'Show less',
    ]);
    view.setData(mailOf({ to: [] }));
    expect(words('.to')).toBe('To: (No Recipient)');
    // So many people unfold in two steps: after the first click 500 are shown and 100 are left,
    // after the second there is nothing more to unfold.
    view.setData(mailOf({ to: Array(600).fill(people[0]) }));
    for (const text of ['+100 more', 'Show less']) {
      find('.to .expandable-detail-btn').click();
      expect(words('.to .expandable-detail-btn')).toBe(text);
    }
  });
});

describe('the bar', () => {
  // Gives the bar two reasons to ask: a picture from elsewhere, and a wish for a receipt that
  // hasn't been sent.
  const both: api.Mail = {
    ...text('<p><img src="https://far.example/a.png" alt="A hall"></p>'),
    notificationTo: ann,
    isMDNSent: false,
  };
  /** What was sent of a mail; other tests' mails may still be on their way. */
  const sent = (method: string, { id }: { id?: string } = {}) =>
    server.requests
      .filter((request) => request.method === method)
      .flatMap(({ call }) => (call.params as { mails: api.Mail[] }).mails)
      .filter((mail) => mail.id === id);

  test('asks for the pictures first, then for the receipt', async () => {
    vi.useFakeTimers();
    server.on('Mails.set', () => ({ result: [] }));
    server.on('Mails.create', () => ({ result: [{ id: 'receipt', inputIndex: 0 }] }));
    const mail = mailOf({ ...both, subject: 'R&D <1>', receiveDate: '20260103T100000+0000' });
    view.setData(mail);
    // Until the user agrees, the picture's alternative text stands in its place.
    expect([words('.infobar-text'), words('.letter')]).toEqual([
      'Images are not displayed to protect you from spam.',
      'A hall',
    ]);
    find('.infobar-confirm').click();
    // Shortly after the first answer the button already has the label of the next question, but
    // the bar is still marked as unasked. The text is checked only after the longer wait.
    await vi.advanceTimersByTimeAsync(10);
    expect([words('.infobar-confirm'), has('.infobar[data-unasked]')]).toEqual(['Confirm reading', true]);
    await vi.advanceTimersByTimeAsync(600);
    expect(find('.letter img').getAttribute('src')).toBe('https://far.example/a.png');
    expect(words('.infobar-text')).toBe('Ann is asking you to confirm reading this message.');
    find('.infobar-confirm').click();
    await vi.advanceTimersByTimeAsync(600);
    expect(has('.infobar')).toBe(false);
    // Each answer is saved on its own, in the order in which the user gave them.
    expect(sent('Mails.set', mail)).toEqual([
      { id: mail.id, showExternal: true },
      { id: mail.id, isMDNSent: true },
    ]);
    const [receipt] = sent('Mails.create');
    // The subject is plain text and keeps its signs, whereas the receipt's content is markup,
    // where the same signs must be encoded.
    expect(receipt).toMatchObject({ from: { address: 'me@x.org' }, to: [ann], subject: 'Read: R&D <1>', send: true });
    expect(receipt.displayableParts?.[0]?.content).toContain('Subject: R&amp;D &lt;1&gt;<br/>Date: 20260103T100000+');
  });

  test('keeps the question when the receipt can’t be sent', async () => {
    vi.useFakeTimers();
    // Without text there is no picture, so the receipt is the first question.
    const mail = mailOf({ ...both, ...text('') });
    view.setData(mail);
    find('.infobar-confirm').click();
    await vi.advanceTimersByTimeAsync(10);
    // Disabled while the receipt is on its way, which keeps a second click from sending another.
    expect(find('.infobar-confirm').matches(':disabled')).toBe(true);
    server.requests.find(({ method }) => method === 'Mails.create')?.fail(4001);
    await vi.advanceTimersByTimeAsync(600);
    expect([has('.infobar'), find('.infobar-confirm').matches(':disabled'), mail.get('isMDNSent')]).toEqual([
      true,
      false,
      false,
    ]);
    // The mail must not be marked as answered when nothing was sent, or the question wouldn't come
    // back.
    expect(sent('Mails.set', mail)).toEqual([]);
  });

  test('sends one receipt, also if the user looks at another mail meanwhile', async () => {
    vi.useFakeTimers();
    const mail = mailOf({ ...both, ...text('') });
    view.setData(mail);
    find('.infobar-confirm').click();
    view.setData(mailOf({ ...both, ...text(''), id: 'other' }));
    await vi.advanceTimersByTimeAsync(10);
    // The other mail's button isn't blocked by the receipt under way, so that state belongs to the
    // mail and not to the bar.
    expect(find('.infobar-confirm').matches(':disabled')).toBe(false);
    view.setData(mail);
    await vi.advanceTimersByTimeAsync(10);
    // Back at the first mail, whose receipt has no answer yet. This click must not lead to a
    // second request.
    find('.infobar-confirm').click();
    expect(server.requests.filter(({ method }) => method === 'Mails.create')).toHaveLength(1);
    server.requests
      .find(({ method }) => method === 'Mails.create')
      ?.answer({ result: [{ id: 'receipt', inputIndex: 0 }] });
    await vi.advanceTimersByTimeAsync(600);
    expect([has('.infobar'), mail.get('isMDNSent')]).toEqual([false, true]);
  });

  test('shows the pictures of a mail that can’t be changed for this time', async () => {
    vi.useFakeTimers();
    const mail = mailOf({ ...both, isReadOnly: true });
    view.setData(mail);
    find('.infobar-confirm').click();
    // The user's choice can't be saved for such a mail. Fresh data that still says no must not
    // take the pictures away again.
    mail.takeOver({ showExternal: false }, Number.MAX_SAFE_INTEGER); // read again for another reason
    await vi.advanceTimersByTimeAsync(600);
    expect([has('.letter img'), has('.infobar'), sent('Mails.set', mail)]).toEqual([true, false, []]);
  });

  test('takes no for an answer', async () => {
    // The receipt counts as sent, so no second question follows when the first one is closed.
    view.setData(mailOf({ ...both, isMDNSent: true }));
    find('.infobar-close').click();
    expect([has('.infobar'), has('.missingPicture')]).toEqual([false, true]);
  });
});

describe('a hostile message', () => {
  // The text borrows the class names of the view's own buttons, and a block with negative margins
  // tries to lie over the header. Clicks on it must raise no command and set no flag, and the
  // point just inside the subject must still belong to the header.
  test('can’t act as the client’s own buttons, nor be seen outside its place', () => {
    const told = vi.fn();
    view.on('itemcommand', told);
    const mail = mailOf(
      text(
        '<p class="mailto markAsFlag moveToTrash infobar-confirm">Click</p><div style="margin:-999px;width:9999px;height:9999px">x</div>',
      ),
    );
    view.setData(mail);
    for (const element of view.el.querySelectorAll<HTMLElement>('.letter *')) element.click();
    expect([told.mock.calls, mail.isFlagged()]).toEqual([[], false]);
    const { left, top } = find('.header-subject').getBoundingClientRect();
    expect(find('.header').contains(document.elementFromPoint(left + 5, top + 5))).toBe(true);
  });

  test('leads to its own parts without leaving the page, whichever button is pressed', () => {
    // The empty paragraph puts the target more than 1000 pixels down, so a jump is easy to tell
    // from no jump.
    view.setData(mailOf(text('<a href="#end">End</a><p style="height:3000px"></p><a name="end">.</a>')));
    // `auxclick` is what the middle button raises; unless it is prevented, the browser opens the
    // link in a new tab.
    for (const type of ['click', 'auxclick']) {
      view.body.el.scrollTop = 0;
      const event = new MouseEvent(type, { bubbles: true, cancelable: true });
      find('.letter a').dispatchEvent(event);
      expect([event.defaultPrevented, view.body.el.scrollTop > 1000]).toEqual([true, true]);
    }
  });
});

describe('the tools', () => {
  test('ask the controller for what concerns the list, and mark the mail themselves', async () => {
    const told: string[] = [];
    view.on('itemcommand', (command) => told.push(command));
    const mail = mailOf({ priority: 'High' });
    view.setData(mail);
    // Four buttons are pressed, but only three commands arrive: the last button changes the mail
    // directly. The mail began as seen, so it is unseen afterwards.
    for (const cls of ['moveToTrash', 'markAsSpam', 'moveToFolder', 'markAsSeen']) find(`.${cls} button`).click();
    expect(told).toEqual(['btnRemoveItem', 'btnSpam', 'btnMove']);
    expect(mail.isSeen()).toBe(false);
    // Each press goes one step further through the colours, and the fourth takes the flag off, for
    // which `&&` gives `false`.
    const flags = Array.from({ length: 4 }, () => {
      find('.emailToolbar .markAsFlag button').click();
      return mail.isFlagged() && mail.get('flagColor');
    });
    expect(flags).toEqual(['Blue', 'Red', 'Yellow', false]);
    find('.mailPriority button').click();
    expect(mail.get('exclamationColor')).toBe('Red');
  });

  // The row of large buttons depends on the mail: a draft has only "Edit", others have the three
  // kinds of answer. `find` takes the first in the row.
  test.each<[string, api.Mail, string, string]>([
    ['a draft for writing', { isDraft: true }, 'Edit', 'btnOpen'],
    ['the answer to a mail', {}, 'Reply Reply all Forward', 'btnReply'],
  ])('open %s by the first of the large buttons', (_, more, buttons, command) => {
    const told = vi.fn();
    view.on('itemcommand', told);
    view.setData(mailOf(more));
    find('.bottomButton').click();
    expect([words('.bottomButtons'), told.mock.lastCall?.[0]]).toEqual([buttons, command]);
  });

  test('leave mails alone that may only be read', () => {
    const told = vi.fn();
    view.on('itemcommand', told);
    // Seen and flagged, so a button that worked after all would change something, and one that
    // showed the state would have the class.
    const mail = mailOf({ isReadOnly: true, isFlagged: true });
    view.setData(mail);
    for (const cls of ['markAsSpam', 'moveToTrash', 'moveToFolder', 'markAsSeen', 'markAsFlag']) {
      const button = find(`.emailToolbar .${cls}`);
      button.querySelector('button')?.click();
      expect(button.className).toMatch(/isReadOnly/);
      expect(button.className).not.toMatch(/isSeen|isFlagged/);
    }
    expect([told.mock.calls, mail.isSeen(), mail.isFlagged()]).toEqual([[], true, true]);
  });
});

describe('files', () => {
  // The wording follows the number of files, and "Show all" appears only when the folded list
  // can't hold them.
  test.each<[string[], string]>([
    [['a'], '1 Attachment Download'],
    [['a', 'b'], '2 Attachments Download All'],
    [[...'abcdefgh'], '8 Attachments Download All Show all'],
  ])('%j: "%s"', (names, line) => {
    start('older');
    view.setData(mailOf(files(...names)));
    expect(words('.attachments-toolbar')).toBe(line);
  });

  test('have a menu that doesn’t open them', () => {
    view.setData(mailOf(files('a.txt')));
    find('.attachment-menu').click();
    const menu = document.querySelector<HTMLElement>('.attachmentMenu');
    // The words run together because `textContent` puts nothing between the items. The item for
    // contacts is absent, since a text file isn't a contact card.
    expect(menu?.textContent).toBe('OpenDownload');
    expect(find('.attachment').getAttribute('href')).toBe('/a.txt?mode=download');
  });
});

describe('an encrypted mail', () => {
  // `open` is a mail that could be decrypted, `sealed` one for which no key was found and which
  // therefore has no text.
  const open: api.Mail = { ...files('a.pdf', 'b.pdf'), encryptInfo: { isEncrypted: true, result: 'DecryptSuccesful' } };
  const sealed: api.Mail = { encryptInfo: { isEncrypted: true, result: 'DecryptNoKey' }, displayableParts: [] };
  // Gives `undefined` while there is no card, so that polling can go on until it appears.
  const card = () => view.el.querySelector('.encMailBody')?.textContent;
  const reads = () => server.requests.filter(({ method }) => method === 'Mails.getById');
  const seen = () => [view.el.textContent.includes('Hello'), has('.attachment')];

  // Text and files appear only when all three hold: the store is opened, the connection is secure,
  // and the user has asked for the text. Each later row breaks one or two of them.
  test.each<[string, api.CertStoreStatus, isSecure: boolean, isWanted: boolean, isShown: boolean]>([
    ['on request', 'Opened', true, true, true],
    ['not unasked', 'Opened', true, false, false],
    ['never over a plain connection', 'Opened', false, true, false],
    ['never with a locked store', 'Closed', true, true, false],
  ])('shows its text and files %s', (_, status, isSecure, isWanted, isShown) => {
    useCertStore(status, isSecure);
    // The second argument stands for the user's request to see the text.
    view.setData(mailOf(open), isWanted);
    expect(seen()).toEqual([isShown, isShown]);
  });

  test('offers its one file when that is the mail itself', () => {
    useCertStore('Closed');
    // With the store closed the mail can't be read here, but its encrypted content can still be
    // saved as a file.
    view.setData(mailOf({ ...sealed, ...files('smime.p7m') }));
    expect(has('.attachment')).toBe(true);
  });

  test('that was read with a locked store is read anew, without a word of a missing key, and goes when the store closes', async () => {
    useCertStore('Closed');
    const mail = mailOf({ ...sealed, from: { name: '<b>Ann</b>' } });
    view.setData(mail);
    await expect.poll(card).toMatch(/store is locked/);
    // Opening the store alone makes the view ask for the mail again. Until the answer comes, the
    // card goes on speaking of the locked store and doesn't claim that a key is missing.
    certStoreStatus.setStatus('Opened');
    await redrawn();
    expect([card(), reads().length]).toEqual([expect.stringMatching(/store is locked/), 1]);
    // The answer has the decrypted text and two files, yet the card stays in front of them until
    // the user presses its button.
    reads()[0].answer({ result: [{ id: mail.id, ...text('Hello'), ...open }] });
    await expect.poll(card).toBe('<b>Ann</b> has sent you an encrypted message.');
    find('.encodedMail-action-btn button').click();
    await expect.poll(seen).toEqual([true, true]);
    // Closing the store takes text and files away again, although they were already on the screen.
    certStoreStatus.setStatus('Closed');
    await expect.poll(seen).toEqual([false, false]);
  });

  test('whose new read fails can be asked for again', async () => {
    useCertStore('Opened');
    // The failure is wanted here, so its usual handling is replaced by a function that does
    // nothing.
    vi.spyOn(api.hooks, 'serverErrors').mockReturnValue();
    const mail = mailOf(sealed);
    view.setData(mail);
    await expect.poll(reads).toHaveLength(1);
    reads()[0].fail(1000);
    // After the failure the card offers the mail in general words. That a key is missing is said
    // only once a read with the open store has shown it.
    await expect.poll(card).toBe('Ann has sent you an encrypted message.');
    find('.encodedMail-action-btn button').click();
    await expect.poll(reads).toHaveLength(2);
    reads()[1].answer({ result: [{ id: mail.id, ...sealed }] });
    await expect.poll(card).toMatch(/don't have a private key/);
  });
});

test('a very long text shows on request, one with a large picture at once', () => {
  // Makes 1,200,000 characters. As the address of a picture they don't delay the text; as words
  // they do.
  const long = 'a '.repeat(600_000);
  view.setModel(mailOf(text(`<p>Hello</p><img src="data:image/png;base64,${long.replaceAll(' ', 'a')}">`)));
  expect([words('.letter'), has('.longText')]).toEqual(['Hello', false]);
  // Here the words themselves are too many. The picture's address inside a comment makes up half
  // of the content and must not hide that.
  view.setModel(mailOf(text(`${long}<!--<img src="data:${long}">-->`)));
  expect(words('.letter')).toBe('');
  find('.longText').click();
  expect([words('.letter').slice(0, 3), has('.longText')]).toEqual(['a a', false]);
});

test('a table that is too wide for paper is there whole, and on the screen as before afterwards', () => {
  view.setModel(mailOf(text(`<p>Hello</p><table><tr>${'<td>Unbreakable</td>'.repeat(20)}</table>`)));
  const widths = () => [find('.letter').scrollWidth, find('.letter').clientWidth];
  const before = widths();
  // Raised by hand, so the layout for paper can be measured without a print dialog.
  dispatchEvent(new Event('beforeprint'));
  const [needed, paper] = widths();
  dispatchEvent(new Event('afterprint'));
  // On paper the needed width equals the width there is, so nothing is cut off; afterwards both
  // are as before.
  expect([needed, widths()]).toEqual([paper, before]);
  // Makes sure that the table was too wide at first, without which the comparison would prove
  // nothing.
  expect(before[0]).toBeGreaterThan(before[1] ?? 0);
});

test.each([
  ['itself', undefined],
  ['in another folder', 'mhMessageID'],
  ['as a quote', 'mhInReplayTo'],
] as const)('a mail at which a window has stopped, %s, shows its text on request', (_, type) => {
  // The mark is looked up by the mail's id or by the value of one of the two headers, so it also
  // holds for a copy and for an answer that quotes the mail.
  const value = `frozen ${type}`;
  const mail = mailOf(type ? { headers: [{ type, value }] } : { id: value });
  // Puts the mark there as a window would leave it that began to show the mail and never finished.
  localStorage.setItem(`showing ${value}`, '1');
  view.setModel(mail);
  expect([words('.letter'), has('.frozenNotice')]).toEqual(['', true]);
  find('.frozenNotice button').click();
  expect([words('.letter'), has('.frozenNotice')]).toEqual(['Hello', false]);
});

test('parts of other features stand around the text, or in its place, for the mails that they fit', async () => {
  class Part extends Component {
    setMail(mail: MailModel): void {
      this.el.textContent = mail.get('subject');
    }
  }
  for (const slot of ['above', 'instead', 'below'] as const) {
    // The slots are read out of the subject, so "above, below" fits two parts at once.
    const fits = (mail: MailModel) => mail.get('subject').includes(slot);
    // `register` returns what undoes it; without that the parts would also appear in later tests.
    onTestFinished(readingSlots.register({ slot, fits, make: async () => new Part({ cls: `part-${slot}` }) }));
  }
  // Builds the view anew, as the one from `beforeEach` was made before the parts were registered.
  start();
  const shown = () =>
    [...view.el.querySelectorAll('[class^=part-], .letter')]
      .filter((part) => part.checkVisibility())
      .map((part) => part.textContent);
  view.setData(mailOf({ subject: 'instead' })); // its part is still on its way when the next mail comes
  view.setData(mailOf({ subject: 'above, below' }));
  // The search gives elements in document order, so this also proves the places around the text.
  // The late part of the former mail must not turn up.
  await vi.waitFor(() => expect(shown()).toEqual(['above, below', 'Hello', 'above, below']));
  view.setData(mailOf({ subject: 'instead again' }));
  await vi.waitFor(() => expect(shown()).toEqual(['instead again']));
});

test('a drag over an address marks it to be copied; a click opens its card, also on marked words', async () => {
  onTestFinished(returnFocus());
  const opened = vi.fn();
  view.on('itemcommand', opened);
  view.setData(mailOf({ from: { name: 'Ann', address: 'ann.somebody@example.org' } }));
  await redrawn();
  const address = find('.from .detail');
  // Both points lie at the same height in the same address, so the drag marks about 80 pixels of
  // its text.
  const [sourcePosition, targetPosition] = [
    { x: 8, y: 8 },
    { x: 90, y: 8 },
  ];
  await userEvent.dragAndDrop(address, address, { sourcePosition, targetPosition, steps: 5 });
  expect([address.textContent, opened.mock.calls]).toEqual([expect.stringContaining(String(getSelection())), []]);
  // Needed beside the check above, because an empty selection is contained in any text.
  expect(String(getSelection()).length).toBeGreaterThan(5);
  // Lies between the two ends of the drag, so the click falls on words that are already marked.
  await userEvent.click(address, { position: { x: 40, y: 8 } });
  expect(opened).toHaveBeenCalledOnce();
});

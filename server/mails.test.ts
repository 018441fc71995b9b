/*
 * Checks the mail calls of a running server through logged-in clients: lists with paging, sorting
 * and search, then marks, moves and removal, then drafts, sending and attachments. One server with
 * a fixed clock serves the whole run, and a reset through the side channel before each test undoes
 * what the test before it delivered, moved or limited. Tests that need known content deliver it
 * into a folder of their own, while those on sharing and delivery look at the same mail through a
 * second user's client. Failures of single items come back in `errors` beside the results, so most
 * checks read both.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import type { ApiRecord } from '../app/web/webmail/api/catalogue/shape.ts';
import { type RunningServer, startServer } from './start.ts';
import { side, TestClient } from './testClient.ts';

type Mail = ApiRecord<'Mail'>;

const BY_DATE = [{ columnName: 'receiveDate', direction: 'Desc' as const }];
const at = (user: string, segment: string) => `tavrostorage://folder/north.example/${user}/${segment}`;
const INBOX = at('anna.berg', 'inbox');
/**
 * The move test ends by expecting an empty list here, and the sorting and search tests count on
 * finding nothing but the mails they deliver themselves.
 */
const EMPTY = at('anna.berg', 'nothing');

let server: RunningServer;
let anna: TestClient;
let ben: TestClient;

beforeAll(async () => {
  // The date searches below depend on this clock: mails delivered during a test count as received
  // on 4 March 2026, which is the same day in Prague, where it is 11:00.
  server = await startServer({ now: Date.parse('2026-03-04T10:00:00Z'), timeZone: 'Europe/Prague' });
  anna = await TestClient.login(server);
  ben = await TestClient.login(server, 'ben.ortiz@north.example');
});
afterAll(() => server.stop());
beforeEach(() => side(server, 'reset'));

/**
 * The caller's query is spread last, so its own `orderBy` replaces the default. With the default
 * order, `limit: 1` gives the newest mail.
 */
const list = async (who: TestClient, folder: string, query: ApiRecord<'SearchQuery'> = {}) =>
  (await who.call('Mails.get', { folderIds: [folder], query: { orderBy: BY_DATE, ...query } })).list;
/**
 * Drops `errors`, so an id that is not found gives undefined here. Tests that expect a failure use
 * the call itself.
 */
const whole = async (who: TestClient, id = '') => (await who.call('Mails.getById', { ids: [id] })).result[0];
const body = (content: string) => [{ contentType: 'ctTextHtml' as const, content }];
const to = (address: string) => [{ name: '', address }];

describe('a list', () => {
  test('comes in pages, sorted, with the fields that were asked for', async () => {
    const query = { start: 50, limit: 50, orderBy: BY_DATE, fields: ['id', 'receiveDate'] };
    const { list: page, totalItems } = await anna.call('Mails.get', { folderIds: [INBOX], query });
    expect(totalItems).toBe(412);
    expect(page).toHaveLength(50);
    expect(Object.keys(page[0])).toEqual(['id', 'receiveDate']);
    const dates = page.map((mail) => mail.receiveDate ?? '');
    // Comparing the dates as text gives their order in time only while all of them share one
    // format and one offset.
    expect(dates).toEqual([...dates].sort().reverse());
    const id = page[7].id ?? '';
    // The id stands at index 7 of the second page, so at 57 in the whole list. Although the query
    // says `start: 0`, the answer must be the page that holds it, which starts at 50.
    const withId = await anna.call('Mails.getPageWithId', { folderIds: [INBOX], query: { ...query, start: 0 }, id });
    expect([withId.start, withId.list[7].id]).toEqual([50, id]);
  });

  // The names tell a language-aware order from one by character codes, which would put Zoë before
  // adam and Åse after someone. The sender without a name is sorted and shown by the address.
  const people = ['Zoë', 'Åse', 'adam', ''];
  test.each([
    ['from', 'Asc', ['adam', 'Åse', 'someone', 'Zoë']],
    ['from', 'Desc', ['Zoë', 'someone', 'Åse', 'adam']],
    ['size', 'Asc', ['', 'adam', 'Åse', 'Zoë'].map((name) => name || 'someone')],
  ])('sorts by %s, %s', async (columnName, direction, expected) => {
    for (const [index, name] of people.entries()) {
      // The bodies have 200, 150, 100 and 50 letters in the order of `people`, so sorting by size
      // must give exactly the reverse of that order.
      const mail = { from: { name, address: 'someone' }, displayableParts: body('x'.repeat((4 - index) * 50)) };
      await side(server, 'deliver', { to: 'anna.berg', folder: EMPTY, mail });
    }
    const orderBy = [{ columnName, direction: direction as 'Asc' | 'Desc' }];
    expect((await list(anna, EMPTY, { orderBy })).map(({ from }) => from?.name || from?.address)).toEqual(expected);
  });

  // The rows mark the borders of the search language. Quick search does not look into the body, so
  // `HARBOUR cafe` misses there but hits as full text, where case and accents do not count.
  // Several terms must all match. Both date bounds include their day, since `date>20260304
  // date<20260304` still finds the mails of the 4th. `constructor` is a name that every plain
  // object inherits, so a lookup of words in an object must not stumble over it.
  test.each([
    ['harbour', 'QUICKSEARCH', ['a']],
    ['HARBOUR cafe', 'QUICKSEARCH', []],
    ['harbour cafe', 'FULLTEXT', ['a']],
    ['subject:plan sender:otto', 'QUICKSEARCH', ['b']],
    ['sender:otto berg subject:plan', 'QUICKSEARCH', ['b']],
    ['sender:otto AND all:harbour', 'FULLTEXT', []],
    ['recipients:clara', 'QUICKSEARCH', ['b']],
    ['clara', 'QUICKSEARCHSENT', ['b']],
    ['is:unread', 'FULLTEXT', ['a', 'b']],
    ['is:unread has:attachment', 'FULLTEXT', []],
    ['is:important plan', 'FULLTEXT', ['b']],
    ['size>1k size<2k', 'FULLTEXT', ['b']],
    ['date:last:3:days', 'FULLTEXT', ['a', 'b']],
    ['date<20260303', 'FULLTEXT', []],
    ['date>20260304 date<20260304', 'FULLTEXT', ['a', 'b']],
    ['is:nothing', 'FULLTEXT', []],
    ['constructor', 'FULLTEXT', []],
  ])('finds "%s" by %s', async (value, fieldName, expected) => {
    const a = { subject: 'Harbour', from: { name: 'Eva' }, displayableParts: body('<p>The Café at <b>noon</b></p>') };
    const b = { subject: 'Plan', from: { name: 'Otto Berg' }, to: to('clara@x'), priority: 'High' };
    await side(server, 'deliver', { to: 'anna.berg', folder: EMPTY, mail: a });
    // The 500 letters bring this mail between 1k and 2k, while the short one stays below. They are
    // fewer than 1k by themselves, so the size counts more than the text of the body.
    await side(server, 'deliver', {
      to: 'anna.berg',
      folder: EMPTY,
      mail: { ...b, displayableParts: body('x'.repeat(500)) },
    });
    const conditions = [{ fieldName, comparator: 'Like' as const, value }];
    // Harbour sorts before Plan, so a double hit always comes as a, b and can be compared in
    // order.
    const found = await list(anna, EMPTY, { conditions, orderBy: [{ columnName: 'subject', direction: 'Asc' }] });
    expect(found.map(({ subject }) => (subject === 'Harbour' ? 'a' : 'b'))).toEqual(expected);
  });

  test('of all folders reaches those of others that may be read', async () => {
    const conditions = [{ fieldName: 'QUICKSEARCH', comparator: 'Like' as const, value: 'Sketches: doors' }];
    // An empty `folderIds` means all folders that the user may read, including shared ones of
    // other mailboxes. The colon in the value must not turn its first word into a search prefix
    // that finds nothing.
    const { list: found } = await anna.call('Mails.get', { folderIds: [], query: { conditions } });
    expect(found[0].folderId).toBe(at('ben.ortiz', 'sketches'));
  });
});

test('a zone and a language that nobody knows spoil no list', async () => {
  await anna.call('Session.setSettings', { settings: { webmail: { timeZone: '', lang: '-' } } });
  // Sorting by text brings the language into play, and `sendDate` below the zone. A malformed
  // language tag such as `-` makes the Intl constructors throw a RangeError, which must not reach
  // the caller.
  const orderBy = [{ columnName: 'subject', direction: 'Asc' as const }];
  // The offset is that of Prague, the zone given at the start of the server: +01 in winter, +02 in
  // summer.
  expect((await list(anna, INBOX, { orderBy, limit: 1 }))[0].sendDate).toMatch(/\+0[12]00$/);
});

test('markup that never ends takes no longer than any other', async () => {
  // These are two million characters of comment openings without one end. Code that searched the
  // rest of the text anew from each opening would need quadratic time and run into the time limit
  // of the test.
  const mail = { displayableParts: body(`Hello ${'<!--'.repeat(500_000)}`) };
  await side(server, 'deliver', { to: 'anna.berg', folder: EMPTY, mail });
  const [{ displayableParts }] = await list(anna, EMPTY);
  expect(displayableParts?.[0].content).toBe('Hello');
});

describe('a mail', () => {
  test('is found or missed one by one', async () => {
    const [{ id = '' }] = await list(anna, INBOX, { limit: 1 });
    // The second id belongs to no mail. It must not spoil the first, and `inputIndex` tells which
    // place in `ids` failed, here 1.
    const { result, errors } = await anna.call('Mails.getById', { ids: [id, `${id}0000`] });
    expect(result).toMatchObject([{ id }]);
    expect(errors).toMatchObject([{ inputIndex: 1, code: 1002 }]);
  });

  test('gets a new id when it moves, and is gone when deleted', async () => {
    const [{ id = '' }] = await list(anna, INBOX, { limit: 1 });
    const { result } = await anna.call('Mails.move', { ids: [id], folder: EMPTY });
    const moved = result[0].id ?? '';
    // A mail id contains its folder, with `/mail/` in place of `/folder/`. That is why a move has
    // to give a new id.
    expect(moved.startsWith(EMPTY.replace('/folder/', '/mail/'))).toBe(true);
    // `toMatchObject` also compares the length of arrays, so this proves that the old id fails and
    // the new one does not.
    expect((await anna.call('Mails.getById', { ids: [id, moved] })).errors).toMatchObject([{ inputIndex: 0 }]);
    await anna.call('Mails.remove', { ids: [moved] });
    expect(await list(anna, EMPTY)).toEqual([]);
  });

  test('is spam by the folder into which it is moved', async () => {
    let [{ id = '' }] = await list(anna, INBOX, { limit: 1 });
    const junkAfter = async (folder: string) => {
      // Each move makes the former id useless, so the new one is kept for the next call.
      id = (await anna.call('Mails.move', { ids: [id], folder })).result[0].id ?? '';
      return (await whole(anna, id)).isJunk;
    };
    // The elements are awaited from left to right, so the mail goes into the junk folder first and
    // out of it afterwards.
    expect([await junkAfter(at('anna.berg', 'junk')), await junkAfter(EMPTY)]).toEqual([true, false]);
  });

  test('that came from somebody takes flags only, and is no draft to write over or send', async () => {
    const [{ id }] = await list(anna, INBOX, { limit: 1 });
    const before = await whole(anna, id);
    // Each of these is refused as a whole, even though the harmless `isSeen` comes with it.
    for (const written of [{ displayableParts: body('') }, { send: true }]) {
      const { errors } = await anna.call('Mails.set', { mails: [{ id, isSeen: true, ...written }] });
      expect(errors).toMatchObject([{ code: 1000 }]);
    }
    // Unlike a new body or `send`, a changed subject, attachments or folder cause no error here.
    // They are passed over, while the flags in the same record are stored.
    const flags = { id, subject: 'Other', attachments: [], folderId: '', showExternal: true, isSeen: true };
    const { result } = await anna.call('Mails.set', { mails: [flags] });
    const { watermark, modifiedDate: _, ...after } = await whole(anna, id);
    // The answer to a write carries the watermark that the stored mail now has, so a client need
    // not read the mail again to learn it.
    expect(watermark).toBe(result[0].watermark);
    expect(after).toMatchObject({ subject: before.subject, displayableParts: before.displayableParts });
    expect(after).toMatchObject({ showExternal: true, isSeen: true, folderId: INBOX });
  });

  test('in a folder that may only be read takes nothing but marks', async () => {
    const [mail] = await list(anna, at('ben.ortiz', 'fees'), { limit: 1 });
    expect(mail.isReadOnly).toBe(true);
    const set = (more: Mail) => anna.call('Mails.set', { mails: [{ id: mail.id, ...more }] });
    expect((await set({ isFlagged: true, flagColor: 'Red' })).errors).toBeUndefined();
    // Whether a mail is seen counts as more than a mark, so a reader of a shared folder may flag a
    // mail but not change this.
    expect((await set({ isSeen: false })).errors).toMatchObject([{ code: 1004 }]);
    expect((await anna.call('Mails.remove', { ids: [mail.id ?? ''] })).errors).toMatchObject([{ code: 1004 }]);
    // The owner sees the flag that the reader set, so it belongs to the mail and not to the user.
    // `isReadOnly` in contrast depends on who asks.
    expect(await whole(ben, mail.id)).toMatchObject({ isFlagged: true, flagColor: 'Red', isReadOnly: false });
  });

  test('of a mailbox that nobody shares is not there', async () => {
    const [{ id = '' }] = await list(ben, at('ben.ortiz', 'inbox'), { limit: 1 });
    // The code is the one for an id that does not exist, not the 1004 for a missing right, so the
    // answer does not reveal that there is such a mail.
    expect((await anna.call('Mails.getById', { ids: [id] })).errors).toMatchObject([{ code: 1002 }]);
  });
});

describe('writing', () => {
  test('a draft keeps its files while it grows, and leaves Drafts when it is sent', async () => {
    const upload = await anna.upload('attachment-upload', 'plan.txt', 'text/plain', Buffer.from('Plan'));
    const [other = {}] = await list(anna, INBOX, { limit: 1 });
    const first = { id: upload.fileUpload.id, name: 'plan.txt', contentId: '' };
    const draft = { subject: 'Plans', displayableParts: body('One'), attachments: [first], send: false };
    const created = await anna.call('Mails.create', { mails: [draft] });
    const { id } = created.result[0];
    const [kept] = (await whole(anna, id)).attachments ?? [];
    // The attachments of a write are the whole new list, so the file already kept has to be named
    // again. An id may stand for an upload, a kept attachment or, as with `other`, a mail, which
    // is then attached as `message/rfc822`.
    const more = [kept, { id: other.id, name: 'letter.eml', contentId: '' }].map(({ id, name, contentId }) => ({
      id,
      name,
      contentId,
    }));
    // Only the attachments are sent. The subject must survive, as fields that are left out stay as
    // they are.
    await anna.call('Mails.set', { mails: [{ id, attachments: more }] });
    expect(await whole(anna, id)).toMatchObject({
      subject: 'Plans',
      isDraft: true,
      attachments: [{ id: kept.id }, { contentType: 'message/rfc822' }],
    });

    const sent = await anna.call('Mails.set', { mails: [{ id, to: to('ben.ortiz@north.example'), send: true }] });
    expect(sent.result[0].id).toContain('/anna.berg/sent/');
    // Sending moves the draft, so its old id leads nowhere afterwards.
    expect((await anna.call('Mails.getById', { ids: [id ?? ''] })).errors).toMatchObject([{ code: 1002 }]);
    const [arrived] = await list(ben, at('ben.ortiz', 'inbox'), { limit: 1 });
    const { attachments = [], isSeen } = await whole(ben, arrived.id);
    expect(isSeen).toBe(false);
    expect(await (await ben.fetch(attachments[0].url ?? '')).text()).toBe('Plan');
    // the attached letter opens as a mail of its own
    expect(await whole(ben, attachments[1].id)).toMatchObject({ subject: other.subject, isReadOnly: true });
  });

  test('a message file from the disk opens as the mail that it holds, with its files', async () => {
    // The apostrophe in the name and the accent in the subject have to survive being written into
    // a message source and read back from it.
    const file = await anna.upload('attachment-upload', "Ann's plan.txt", 'text/plain', Buffer.from('Plan'));
    const send = async (subject: string, content: string, name: string, id: string) => {
      const attachments = [{ id, name, contentId: '' }];
      const mail = { subject, displayableParts: body(content), attachments, to: to('ben.ortiz@north.example') };
      const { id: sent = '' } = (await anna.call('Mails.create', { mails: [{ ...mail, send: true }] })).result[0];
      return sent;
    };
    const id = await send('Plâns', '<p>Ann&rsquo;s &uuml;</p>', "Ann's plan.txt", file.fileUpload.id);
    // The download path is the mail id without its scheme. The source fetched here is uploaded as
    // a file, so the server must parse what it wrote itself.
    const source = await (
      await anna.fetch(`/webmail/api/download/source/${id.slice('tavrostorage://'.length)}`)
    ).text();
    const saved = await anna.upload('attachment-upload', 'saved.eml', 'message/rfc822', Buffer.from(source));
    await send('Fwd', 'See', 'saved.eml', saved.fileUpload.id);

    const [arrived, first] = await list(ben, at('ben.ortiz', 'inbox'), { limit: 2 });
    // A list gives the body as plain text, with tags removed and entities decoded, whereas the
    // opened mail below keeps its HTML.
    expect(first.displayableParts).toMatchObject([{ content: 'Ann’s ü' }]);
    const [attached] = (await whole(ben, arrived.id)).attachments ?? [];
    const opened = await whole(ben, attached.id);
    expect(opened).toMatchObject({
      subject: 'Plâns',
      to: to('ben.ortiz@north.example'),
      displayableParts: [{ contentType: 'ctTextHtml', content: expect.stringContaining('<p>Ann&rsquo;s') }],
      attachments: [{ name: "Ann's plan.txt", size: 4 }],
    });
    expect(await (await ben.fetch(opened.attachments?.[0].url ?? '')).text()).toBe('Plan');
  });

  test('a draft takes a picture of the signature, and stays as it is when there is no room for more', async () => {
    const [{ id: picture }] = (await anna.call('Session.getSignatureImageList', {})).list;
    const attachments = [{ id: picture, name: 'north.png', contentId: 'logo' }];
    const draft = { subject: 'Short', displayableParts: body('One'), attachments, send: false };
    const [{ id }] = (await anna.call('Mails.create', { mails: [draft] })).result;
    // The limit comes only after the draft is stored, so the next write is the first to fail.
    // Neither the subject nor the picture may be changed by it.
    await side(server, 'state', { user: 'anna.berg', quota: { limit: 1 } });
    const { errors } = await anna.call('Mails.set', { mails: [{ id, subject: 'Longer' }] });
    expect(errors).toMatchObject([{ code: 4102 }]);
    expect(await whole(anna, id)).toMatchObject({ subject: 'Short', attachments: [{ contentType: 'image/png' }] });
  });

  const written = { subject: 'Hello', displayableParts: body('Hello'), to: to('ben.ortiz@north.example'), send: true };
  test.each<[string, Mail, number]>([
    ['no recipient', { to: [] }, 4103],
    ['a sender who never agreed', { from: { address: 'clara.novak@north.example' } }, 1004],
    ['a signature and a closed certificate store', { sign: true }, 1003],
    ['a file that is gone', { attachments: [{ id: 'gone' }] }, 1002],
    ['two HTML bodies', { displayableParts: [...body('a'), ...body('b')] }, 1000],
  ])('with %s fails, and nobody gets anything', async (_, more, code) => {
    const before = await list(ben, at('ben.ortiz', 'inbox'));
    // The faulty mail goes first and a good one second. The good one must still be sent, so the
    // inbox grows by one and not by two.
    const { errors, result } = await anna.call('Mails.create', { mails: [{ ...written, ...more }, written] });
    expect(errors).toMatchObject([{ inputIndex: 0, code }]);
    expect(result).toMatchObject([{ inputIndex: 1 }]);
    expect(await list(ben, at('ben.ortiz', 'inbox'))).toHaveLength(before.length + 1);
  });

  test('in the name of somebody who agreed', async () => {
    const from = { name: 'Ben Ortiz', address: 'ben.ortiz@north.example' };
    const sender = { name: 'Anna Berg', address: 'anna.berg@north.example' };
    // `from` names the person written for and `sender` the one who writes. The recipient must see
    // both. The table above holds the opposite case, a person who never agreed.
    const mail = { ...written, from, sender, to: to('tove.holm@north.example') };
    expect((await anna.call('Mails.create', { mails: [mail] })).errors).toBeUndefined();
    const tove = await TestClient.login(server, 'tove.holm');
    expect((await list(tove, at('tove.holm', 'inbox'), { limit: 1 }))[0]).toMatchObject({ from, sender });
  });

  test('with a full mailbox sends, but keeps nothing', async () => {
    await side(server, 'state', { user: 'anna.berg', quota: { limit: 1 } });
    const before = await list(ben, at('ben.ortiz', 'inbox'));
    const { errors } = await anna.call('Mails.create', { mails: [written, { ...written, send: false }] });
    // Both mails report an error, but 4001 comes with a mail that was delivered and merely not
    // kept, while 4102 means that the draft was not stored.
    expect(errors).toMatchObject([{ code: 4001 }, { code: 4102 }]);
    expect(await list(ben, at('ben.ortiz', 'inbox'))).toHaveLength(before.length + 1);
  });
});

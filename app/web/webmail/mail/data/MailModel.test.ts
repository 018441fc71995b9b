/*
 * Drives real mail records, a list store and the shared write queue against a fake server, with
 * the clock under control. A test puts mails into the list, changes them, lets time pass, answers
 * the waiting requests by hand and then compares the requests sent, the folder counts and the
 * record's fields. The write queue, folders, window mode and look outlive a test, so the setup
 * loads the folders anew and the teardown drains the queue and resets the rest. Answers are given
 * by hand because many cases depend on which of two answers comes first.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { setEnvironment } from '../../../ui/environment.ts';
import * as api from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import { MailModel } from './MailModel.ts';
import { MailStore } from './MailStore.ts';
import { mailWrites } from './MailWrites.ts';

/**
 * These serve as folder ids and as `subType` alike, so a test can name a folder by its kind.
 */
const FOLDERS = ['FSubInbox', 'FSubDeletedItems', 'FSubJunkEmail', 'FSubSentItems', 'FSubNone'] as const;

let server: FakeServer;
let mails: MailStore;
const told = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  server = new FakeServer();
  api.connection.http = server;
  api.hooks.serverErrors = told;
  told.mockClear();
  // Every mail folder starts with 5 unread mails, so a count can move both ways without reaching
  // the floor of 0 that `changeSeen` keeps.
  getFolders().loadDataFromParentStore({
    getUnreadCount: () => undefined,
    setUnreadCount: () => undefined,
    getValues: () => [
      { id: 'root', name: 'Anna', type: 'FRoot', placeType: 'FPlaceMailbox', nestingLevel: 0 },
      ...FOLDERS.map((subType) => ({
        id: subType,
        name: subType,
        subType,
        type: 'FMail' as const,
        placeType: 'FPlaceMailbox' as const,
        parentId: 'root',
        nestingLevel: 1,
        messageUnread: 5,
      })),
    ],
  });
  mails = new MailStore();
});

afterEach(async () => {
  // The queue is shared between tests. Sending what is left comes before the loop, so that those
  // requests are answered too, and both happen while the fake timers still run.
  mailWrites.enforceSend();
  for (const request of server.requests) if (!request.isOver) request.answer({ result: [] });
  await vi.runAllTimersAsync();
  mails.destroy();
  vi.useRealTimers();
  windowMode.isInWindow = false;
  setEnvironment({ look: 'newer' });
});

/** A mail of the Inbox that stands in the list. */
function listed(values: api.Mail = {}): MailModel {
  // Ids follow the list's length: the first mail is m1, the second m2. The expected requests rely
  // on that. `values` comes last and may replace any default, the id included.
  const mail = MailModel.from({ id: `m${mails.getCount() + 1}`, folderId: 'FSubInbox', isSeen: true, ...values });
  mails.add(mail);
  return mail;
}

const sent = (method: string) =>
  server.requests.filter((request) => request.method === method).map(({ call }) => call.params);
const unread = (id = 'FSubInbox') => getFolders().getUnreadCount(id);
/**
 * The async form also lets promise callbacks run, so `passes(0)` is enough for an answer to reach
 * the record.
 */
const passes = (ms: number) => vi.advanceTimersByTimeAsync(ms);

describe('marks', () => {
  test('leave together when the clicks pause, one entry a mail', async () => {
    const [one, other] = [listed(), listed()];
    one.markAsUnread();
    await passes(400);
    one.markAsFlagged();
    other.markAsFlagged();
    await passes(400);
    one.markAsRead();
    // 800 ms after the first click nothing has left, since a new click restarts the wait. The
    // count went from 5 to 6 and back to 5.
    expect([mailWrites.hasOperations(), unread()]).toEqual([true, 5]);
    await passes(500);
    // Later values replace earlier ones of the same mail: m1 was marked unread, then read, and its
    // one entry carries the last state.
    expect(sent('Mails.set')).toEqual([
      {
        mails: [
          { id: 'm1', isSeen: true, isFlagged: true },
          { id: 'm2', isFlagged: true },
        ],
      },
    ]);
    expect(mailWrites.hasOperations()).toBe(false);
  });

  test('leave at once in a message window, yet never overtake each other', async () => {
    windowMode.isInWindow = true;
    const mail = listed();
    mail.markAsFlagged();
    mail.markAsUnread();
    // The second mark is held until the first request has its answer, else the server could apply
    // them in the wrong order.
    expect(sent('Mails.set')).toEqual([{ mails: [{ id: 'm1', isFlagged: true }] }]);
    server.last.answer({ result: [] });
    await passes(0);
    expect(sent('Mails.set')[1]).toEqual({ mails: [{ id: 'm1', isSeen: false }] });
  });

  test('of a mail that may only be read are its flags', async () => {
    const mail = listed({ isReadOnly: true, isSeen: false });
    mail.markAsRead();
    mail.markAsFlagged();
    await passes(500);
    // `changeSeen` returns early for such a mail, so neither a request nor the count shows the
    // reading, while the flag is sent as usual.
    expect([sent('Mails.set'), unread()]).toEqual([[{ mails: [{ id: 'm1', isFlagged: true }] }], 5]);
  });

  test('on a flag go through the colours, and in the older look off and on', () => {
    const mail = listed();
    const click = () => {
      mail.changeFlag();
      return mail.isFlagged() && mail.get('flagColor');
    };
    // The fourth click finds Yellow, takes the flag off and already moves the colour on to Blue,
    // so the next flag starts the round again.
    expect([click(), click(), click(), click(), mail.get('flagColor')]).toEqual([
      'Blue',
      'Red',
      'Yellow',
      false,
      'Blue',
    ]);
    setEnvironment({ look: 'older' });
    expect([click(), click()]).toEqual(['Blue', false]);
  });

  // `inputIndex` is the position in the request that was sent: 0 is the first mail, 1 the second.
  // The last column holds the codes that the user gets to see.
  test.each([
    ['are set right by what the server holds', [{ inputIndex: 1, code: 2001 }], [2001]],
    [
      'and mails that are gone are no error',
      [
        { inputIndex: 1, code: 2001 },
        { inputIndex: 0, code: 1002 },
      ],
      [2001],
    ],
  ])('that are refused %s', async (_, errors, shown) => {
    const [gone, mail] = [listed(), listed({ isSeen: false })];
    gone.markAsFlagged();
    mail.markAsRead();
    mail.markAsFlagged();
    expect(unread()).toBe(4);
    await passes(500);
    server.last.answer({ result: [], errors });
    await passes(0);
    // The refused mail is read again; the one that is gone is not asked for in either case.
    expect(sent('Mails.getById')).toEqual([{ ids: ['m2'] }]);
    server.last.answer({ result: [{ id: 'm2', folderId: 'FSubInbox', isSeen: false, isFlagged: true }] });
    await passes(0);
    // The server's state wins field by field: the flag stays, the reading is taken back, and the
    // count returns from 4 to 5.
    expect([mail.isSeen(), mail.isFlagged(), unread()]).toEqual([false, true, 5]);
    expect(told.mock.calls.flatMap(([all]) => all.map(({ code }: api.Error) => code))).toEqual(shown);
  });

  test('go back to what they were when nobody can tell what the server holds', async () => {
    const mail = listed({ isSeen: false });
    mail.markAsRead();
    await passes(500);
    mail.markAsUnread();
    await passes(500);
    server.last.end({ status: 0 });
    await passes(0);
    expect(sent('Mails.set')).toHaveLength(2);
    // Ending a request can start another, so a second round ends those that came up after the
    // first.
    for (const request of server.requests) if (!request.isOver) request.end({ status: 0 });
    await passes(0);
    for (const request of server.requests) if (!request.isOver) request.end({ status: 0 });
    await passes(0);
    expect([mail.isUnread(), unread(), told.mock.calls.length]).toEqual([true, 5, 2]);
  });

  test('of a mail that was deleted elsewhere leave the unread count as it was', async () => {
    const id = 'tavrostorage://folder/x.org/ann/inbox';
    getFolders().loadDataFromParentStore({
      getUnreadCount: () => undefined,
      setUnreadCount: () => undefined,
      getValues: () => [{ id, name: 'Inbox', type: 'FMail', placeType: 'FPlaceMailbox', messageUnread: 0 }],
    });
    await passes(1);
    const mail = listed({ id: 'tavrostorage://mail/x.org/ann/inbox/1', folderId: id });
    const marks = [['unread'], ['read'], ['unread', 'read', 'unread'], ['read', 'unread']];
    // With a count of 0, reading changes it by 0, not by -1. For a seen mail, unread, read, unread
    // gives 1, 0, 1, and the answer that the mail is gone must bring it back to 0.
    for (const together of marks) {
      for (const mark of together) mark === 'read' ? mail.markAsRead() : mail.markAsUnread();
      await passes(500);
      server.last.answer({ result: [], errors: [{ inputIndex: 0, code: 1002 }] });
      await passes(0);
      // The marks stand on both sides so that a failure names the sequence that broke.
      expect([together, unread(id)]).toEqual([together, 0]);
    }
  });
});

describe('what is read while marks are on their way', () => {
  const answer = { result: [{ id: 'm1', isFlagged: false, subject: 'New' }] };

  // The columns say whether the write is sent and answered before the read's answer, and whether
  // the flag survives. It does in both rows, as the server may have read the mail before the mark
  // arrived.
  test.each([
    ['before they leave', false, true],
    ['before their answer, though it comes later', true, true],
  ])('%s', async (_, isAnsweredFirst, isFlagged) => {
    const mail = listed();
    mail.markAsFlagged();
    if (isAnsweredFirst) await passes(500);
    const read = mail.load();
    const [write, question] = isAnsweredFirst ? server.requests : [undefined, server.last];
    write?.answer({ result: [] });
    await passes(0);
    question?.answer(answer);
    expect((await read).successful).toBe(true);
    // Only the marked field is protected; the subject of the same answer is taken over.
    expect([mail.isFlagged(), mail.get('subject')]).toEqual([isFlagged, 'New']);
  });

  test('after their answer it counts', async () => {
    const mail = listed();
    mail.markAsFlagged();
    await passes(500);
    server.last.answer({ result: [] });
    await passes(0);
    const read = mail.load();
    server.last.answer(answer);
    await read;
    expect(mail.isFlagged()).toBe(false);
  });
});

describe('a mail that is loaded', () => {
  test('is the one that lists and views show, and an older answer changes nothing', async () => {
    const mail = listed({ subject: 'Old' });
    expect(MailModel.byId('m1')).toBe(mail);
    const reads = [mail.load(), mail.load()];
    // The later request is answered first. `takeOver` compares the order of the requests, not of
    // the answers, so "Older" finds a newer order noted for the subject and is dropped.
    server.requests[1]?.answer({ result: [{ id: 'm1', subject: 'Newest' }] });
    server.requests[0]?.answer({ result: [{ id: 'm1', subject: 'Older' }] });
    await Promise.all(reads);
    expect(mail.get('subject')).toBe('Newest');
  });

  test('gets its text, also when the list has been read since', async () => {
    const mail = listed();
    const read = mail.load();
    const question = server.last;
    const listing = mails.load();
    server.last.answer({ list: [{ id: 'm1', subject: 'Newest' }], totalItems: 1 });
    await listing;
    const parts = [{ content: 'Dear Anna' }];
    question.answer({ result: [{ id: 'm1', subject: 'Older', displayableParts: parts }] });
    await read;
    // Orders are kept for single fields. The list read is newer and keeps its subject, but it
    // brought no text, so the older full read still supplies that.
    expect([mail.get('subject'), mail.get('received')?.parts]).toEqual(['Newest', parts]);
  });

  test('that is gone fails, and keeps what it was', async () => {
    const mail = listed({ subject: 'Old' });
    const read = mail.load();
    server.last.answer({ result: [], errors: [{ inputIndex: 0, code: 1002 }] });
    expect((await read).successful).toBe(false);
    expect(mail.get('subject')).toBe('Old');
    expect(told).toHaveBeenCalledOnce();
  });

  test('is missed by nobody when the user has deleted it meanwhile', async () => {
    const mail = listed();
    const read = mail.load();
    const question = server.last;
    void mails.moveToFolder([mail], 'FSubDeletedItems');
    question.answer({ result: [], errors: [{ inputIndex: 0, code: 1002 }] });
    expect((await read).successful).toBe(false);
    // The same error as in the case before is not reported here, because the mail was moved before
    // the answer came.
    expect(told).not.toHaveBeenCalled();
  });

  // The first row changes nothing and is asked; each other row breaks a single condition.
  test.each([
    [{}, true],
    [{ isMDNSent: true }, false],
    [{ isDraft: true }, false],
    [{ isReadOnly: true }, false],
    [{ folderId: 'FSubSentItems' }, false],
    [{ notificationTo: { name: 'Bob', address: '' } }, false],
  ])('with %j asks for a confirmation of reading: %j', (values, isAsked) => {
    const usual = { isMDNSent: false, isDraft: false, notificationTo: { address: 'bob@x.org' } };
    expect(listed({ ...usual, ...values }).isReadConfirmationRequired()).toBe(isAsked);
  });
});

describe('a mail that leaves', () => {
  const place = (mail: MailModel) => [mail.folderId, mails.getCount()];

  test.each([
    ['destroy', 'FSubInbox', 'Mails.move', 'FSubDeletedItems'],
    ['destroy', 'FSubDeletedItems', 'Mails.remove', 'FSubDeletedItems'],
    ['destroy', 'FSubJunkEmail', 'Mails.remove', 'FSubJunkEmail'],
    ['notSpam', 'FSubJunkEmail', 'Mails.move', 'FSubInbox'],
  ] as const)('by %s from %s makes one request', async (command, folderId, method, target) => {
    // The mail is already seen, so `moveToTrash` has no mark to write, and one request is all that
    // may appear.
    const mail = listed({ folderId });
    mail[command]();
    expect(place(mail)).toEqual([target, 0]);
    await passes(1000);
    expect(server.methods).toEqual([method]);
  });

  test('that is no spam elsewhere only loses its mark', async () => {
    const mail = listed({ isJunk: true });
    mail.notSpam();
    await passes(500);
    expect([place(mail), sent('Mails.set')]).toEqual([['FSubInbox', 1], [{ mails: [{ id: 'm1', isJunk: false }] }]]);
  });

  test('from no list goes with its marks, counts for both folders and gets its new id', async () => {
    const mail = MailModel.from({ id: 'alone', folderId: 'FSubInbox', isSeen: false });
    mail.moveTo('FSubNone');
    // Without a store the record adjusts both counts itself: the unread mail takes 1 from the
    // Inbox, 5 to 4, and adds 1 to the target, 5 to 6.
    expect([unread(), unread('FSubNone')]).toEqual([4, 6]);
    await passes(500);
    expect(sent('Mails.set')).toEqual([{ mails: [{ id: 'alone', folderId: 'FSubNone' }] }]);
    server.last.answer({ result: [{ inputIndex: 0, id: 'other' }] });
    await passes(0);
    expect(mail.id).toBe('other');
  });

  test('still leaves when the page closes, in one request with its marks', async () => {
    const [mail, deleted] = [listed({ isSeen: false }), listed({ folderId: 'FSubJunkEmail' })];
    mail.markAsFlagged();
    mail.destroy();
    deleted.destroy();
    mailWrites.sendAll();
    // The move joins the waiting flag as a `folderId` in the same entry. `isSeen` is there because
    // moving to the deleted mails marks a mail as read first.
    expect(sent('Mails.set')).toEqual([
      { mails: [{ id: 'm1', isFlagged: true, isSeen: true, folderId: 'FSubDeletedItems' }] },
    ]);
    expect(sent('Mails.remove')).toEqual([{ ids: ['m2'] }]);
    // The usual delay runs out here and must not send the same writes again.
    await passes(1000);
    expect(server.requests).toHaveLength(2);
  });

  test('with a message window closes it once the server has agreed', async () => {
    windowMode.isInWindow = true;
    const closed = vi.fn();
    mails.on('removeDone', closed);
    const mail = listed({ folderId: 'FSubJunkEmail' });
    mail.destroy();
    await passes(0);
    // The request is out but unanswered, so the window has to stay open: a refusal could still
    // come.
    expect(closed).not.toHaveBeenCalled();
    server.last.answer({});
    await passes(0);
    expect(closed).toHaveBeenCalledOnce();
  });
});

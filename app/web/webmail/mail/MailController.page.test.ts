/*
 * Drives the mail screen and its controller through a `TestScreen`: the tests open folders with
 * made-up mails, select, drag and press keys, let time pass, and compare what is selected, what is
 * read and which requests went out. To play a race in a chosen order, they set `held` to an empty
 * list, and `heldMethod` where needed, act, and later call the answers collected there. One screen
 * serves all tests in turn, so settings, filters and mails that were read last from one test to
 * the next, and ids are often made to differ for that reason.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import type { Button } from '../../ui/buttons/Button.ts';
import { changeUnasked } from '../../ui/unasked.ts';
import type * as api from '../api/api.ts';
import { changeDistributor } from '../api/api.ts';
import { locations } from '../frame/application/Locations.ts';
import { msg } from '../frame/application/Msg.ts';
import { titleManager } from '../frame/navigation/navigation.ts';
import { narrow } from '../frame/shell/narrow/narrow.ts';
import { settings } from '../frame/start/SettingsManager.ts';
import { MailMoves } from './controller/MailMoves.ts';
import { MailPreview } from './controller/MailPreview.ts';
import { TestScreen } from './controller/testScreen.ts';
import { MailModel } from './data/MailModel.ts';

let screen: TestScreen;
beforeAll(async () => {
  screen = await TestScreen.start();
});
afterAll(() => screen.end());

/**
 * Mails with nothing but an id. Later tests find the same word as the subject in the list and in
 * the window's title.
 */
const mails = (...ids: string[]) => ids.map((id) => ({ id }));

test('five selections in a moment are one for the reading view and the host', async () => {
  await screen.open('Inbox', mails('a', 'b', 'c'));
  // The selections come without a pause, so `b` alone outlives the delay: one request, one event.
  // The request is sent because no test has read `b` before; a mail that was read already would
  // need none.
  for (const id of ['a', 'b', 'c', 'a', 'b']) screen.select(id);
  await screen.pass(50);
  expect([screen.read, screen.sent('Mails.getById'), screen.dispatch.mock.calls]).toEqual([
    'b',
    [['Mails.getById', { ids: ['b'] }]],
    [[{ type: 'mailListSelectionChange', selectedIds: ['b'] }]],
  ]);
});

test('a card that is opened by keyboard leaves the focus at the name, where it returns', async () => {
  await screen.open('Inbox', [{ id: 'a', from: { name: 'Ann', address: 'ann@x.org' } }]);
  screen.select('a');
  await screen.pass(100);
  const name = screen.view.el.querySelector<HTMLElement>('.from .clickable');
  // Focus that a script sets need not count as coming from the keyboard; `focusVisible` asks the
  // browser to treat it so.
  name?.focus({ focusVisible: true });
  name?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  expect(document.activeElement).toBe(name);
});

describe('a removal', () => {
  /** Shows mails of many folders, as a search over all of them does. */
  async function find(...folderIds: string[]): Promise<void> {
    await screen.open('Inbox');
    // The server's mails are exchanged after the folder has opened, so it is the search that
    // brings them into the list. The one in the trash alone has a subject, so that the question in
    // the next test has to show both a subject and the words for a missing one.
    screen.mails = folderIds.map((folderId) => ({
      id: `in ${folderId}`,
      subject: folderId === 'Trash' ? 'Old plan' : '',
      folderId,
      isSeen: true,
    }));
    screen.store.quicksearch(true, 'everything');
    await screen.pass(100);
    // From here on `writes` sees what the test itself sets off.
    screen.server.requests.length = 0;
  }
  const writes = () => screen.sent('Mails.remove', 'Mails.move', 'Mails.delegateMove');

  test('takes each mail to the trash of its mailbox, and asks before it ends what lies in the last places', async () => {
    // Five places and three ways out: Trash and Junk are the last places, so their mails end with
    // `Mails.remove`; Inbox and Press share one `Mails.move` to Trash; Sketches belongs to another
    // user's mailbox, so its mail goes to the deleted items there with `Mails.delegateMove`.
    await find('Inbox', 'Trash', 'Sketches', 'Press', 'Junk');
    await screen.press('a', { ctrlKey: true });
    await screen.press('Delete', { keyCode: 46 });
    await screen.pass(2000);
    // Until the user answers, nothing at all is sent, not even the moves that could be undone. The
    // question names the two mails that would be lost and not the other three.
    expect([writes(), screen.message]).toEqual([[], 'Do you really want to delete Old plan, (No Subject)?']);
    (msg().footer.items.find(({ itemId }) => itemId === 'yes') as Button).click();
    await screen.pass(2000);
    // The three requests may leave in any order, but each has to be there.
    expect(writes()).toEqual(
      expect.arrayContaining([
        ['Mails.remove', { ids: ['in Trash', 'in Junk'] }],
        ['Mails.move', { ids: ['in Inbox', 'in Press'], folder: 'Trash' }],
        [
          'Mails.delegateMove',
          { ids: ['in Sketches'], targetUserEmail: 'ben@x.org', targetFolderType: 'D_DeletedItems' },
        ],
      ]),
    );
    expect(screen.store.getCount()).toBe(0);
  });

  test('of several mails leaves them all where one may not be removed', async () => {
    // Mail can leave `Pears`, as other tests show, so it is `Fees` that forbids it. One such mail
    // stops the whole selection: no request goes out, and both rows stay.
    await find('Pears', 'Fees');
    screen.select('in Pears', 'in Fees');
    await screen.press('Delete', { keyCode: 46 });
    await screen.pass(2000);
    expect([writes(), screen.store.getCount(), screen.message]).toEqual([[], 2, "You don't have appropriate rights."]);
    // The screen is shared, so the message would still stand in the next test.
    msg().hide();
  });

  test('deletes nothing for good because there is no trash folder', async () => {
    await find('Pears');
    // Without an id for the trash there is nowhere to move the mail. That must lead to a message
    // and not to `Mails.remove`, which is meant for mail already in a last place.
    const noTrash = vi.spyOn(screen.folders, 'getDeletedItemsId').mockReturnValue(undefined);
    screen.select('in Pears');
    await screen.press('Delete', { keyCode: 46 });
    await screen.pass(2000);
    // Put back before the comparison, so that a failure there doesn't leave the other tests
    // without a trash folder.
    noTrash.mockRestore();
    expect([writes(), screen.store.getCount(), screen.message]).toEqual([[], 1, 'There is no trash folder.']);
    msg().hide();
  });

  test('as spam takes each mail to the spam of its mailbox, and back to the Inbox there', async () => {
    const moves = new MailMoves(screen.store);
    await find('Pears', "Ben's Inbox");
    moves.markAsSpam(screen.store.getRange());
    await screen.pass(2000);
    // A mail of another mailbox is sent off with its owner and the type of the target folder, one
    // of the user's own mailbox with the target's id.
    const target = { targetUserEmail: 'ben@x.org', targetFolderType: 'D_JunkEmail' };
    expect(writes()).toEqual([
      ['Mails.move', { ids: ['in Pears'], folder: 'Junk' }],
      ['Mails.delegateMove', { ids: ["in Ben's Inbox"], ...target }],
    ]);
    await find("Ben's Junk");
    moves.markAsNotSpam(screen.store.getRange());
    await screen.pass(2000);
    // On the way back the Inbox of the same mailbox is named by its id, so a plain `Mails.move`
    // does, even in the other user's mailbox.
    expect(writes()).toEqual([['Mails.move', { ids: ["in Ben's Junk"], folder: "Ben's Inbox" }]]);
  });

  test('shows in the target that was opened before the answer, by one more read once the others are over', async () => {
    await screen.open('Inbox', mails('filed', 'filed too', 'left'));
    screen.held = [];
    screen.heldMethod = 'Mails.move';
    // Each mail is dropped by itself, and time moves on in between, so that two separate moves are
    // under way.
    for (const id of ['filed', 'filed too']) {
      screen.select(id);
      screen.drop('Pears');
      await screen.pass(0);
    }
    // `splice(0)` takes the two answers out and leaves the list in place, so the next read is held
    // as well.
    const moves = screen.held.splice(0);
    screen.heldMethod = 'Mails.get';
    await screen.open('Pears', mails('pear'), true);
    const opening = screen.held.splice(0);
    screen.held = undefined;
    screen.heldMethod = 'Mails.getById';
    const reads = () => screen.sent('Mails.get').length;
    // as a list does whose answer has crossed a change
    screen.store.on('load', () => void screen.store.followOthers(), { once: true });
    for (const answer of moves) answer();
    await screen.pass(100);
    // Both moves are answered while `Pears` is still loading. The one read so far is the opening
    // itself; the moves must not start another beside it.
    expect([moves.length, reads()]).toEqual([2, 1]);
    for (const answer of opening) answer();
    // The mail reaches the server's list after the answer to the opening was let go, like one that
    // the first read has missed.
    screen.mails.push({ id: 'filed there', folderId: 'Pears' });
    await screen.pass(100);
    // Three reads in all: the opening, the one that the `load` listener starts with
    // `followOthers`, and a single one for the two moves together.
    expect([reads(), screen.store.records.map(({ id }) => id)]).toEqual([3, ['pear', 'filed there']]);
  });
});

describe('unread mails', () => {
  const counts = () => ['Inbox', 'Trash', 'Pears'].map((id) => screen.folders.getUnreadCount(id));
  // The figures stand for Inbox, Trash and Pears, which start at 5, 2 and 0, and two unread mails
  // are selected. Dragged, they make 5 - 2 = 3 and 0 + 2 = 2; copied, they leave the Inbox at 5;
  // deleted, they lower the Inbox to 3, while the Trash stays at 2.
  test.each<[string, () => unknown, number[]]>([
    ['dragged to a folder', () => screen.drop('Pears'), [3, 2, 2]],
    ['copied there', () => screen.drop('Pears', true), [5, 2, 2]],
    ['deleted', () => screen.press('Delete', { keyCode: 46 }), [3, 2, 0]],
  ])('count at once where they go: %s', async (name, act, expected) => {
    for (const [id, count] of Object.entries({ Inbox: 5, Trash: 2, Pears: 0 }))
      screen.folders.setUnreadCount(id, count);
    const ids = [1, 2, 3].map((number) => `${name} ${number}`);
    await screen.open(
      'Inbox',
      ids.map((id) => ({ id, isSeen: false })),
    );
    screen.select(ids[1]); // it is open when it goes
    await screen.pass(60);
    screen.select(...ids.slice(1));
    // The server will refuse, but the counts are compared right after `act`, before any time has
    // passed: they must not wait for the answer.
    screen.refuses = true;
    act();
    expect(counts()).toEqual(expected);
    await screen.pass(2000);
    // After the refusal the counts are back at 5, 2 and 0, and all three mails stand in the list
    // again.
    expect([counts(), screen.store.getCount()]).toEqual([[5, 2, 0], 3]);
    screen.refuses = false;
  });
});

describe('the reading view', () => {
  test('shows the mail asked for last, whichever answer comes first', async () => {
    await screen.open('Inbox', mails('d', 'e', 'f'));
    screen.held = [];
    // 60 ms outlast the delay that joins quick selections, so both mails are asked for and `held`
    // gets two answers.
    for (const id of ['d', 'e']) {
      screen.select(id);
      await screen.pass(60);
    }
    const [first, last] = screen.held.splice(0);
    last();
    await screen.pass(0);
    expect(screen.read).toBe('e');
    // The late answer for `d` must not push out `e`, which was selected after it. It is kept all
    // the same, as the next step shows.
    first();
    await screen.pass(0);
    expect(screen.read).toBe('e');

    // one that was read before needs no answer, and hardly a moment
    screen.select('d');
    expect(screen.read).toBe('d');
    // With two mails selected none is shown, not even `d`, which is known already.
    screen.select('f', 'd');
    await screen.pass(60);
    expect(screen.read).toBe(undefined);
    // nor does it come back beside another row
    screen.select('f');
    await screen.pass(60);
    expect(screen.read).toBe(undefined);
    screen.held = undefined;
  });

  // The columns are the setting, the delay, the time spent reading and whether the mail is marked
  // then. 2990 of 3000 ms are too few and 3000 are enough; a delay of 0 marks at once, and -1
  // never does, here tried for 9000 ms.
  test.each([
    [true, 3000, 2990, false],
    [true, 3000, 3000, true],
    [true, 0, 0, true],
    [true, -1, 9000, false],
    [false, 0, 9000, false],
  ])('marks mails as read (%s) after %i ms: after %i ms it is %s', async (isOn, delay, time, expected) => {
    settings.set('webmail.mailMarkAsRead', isOn);
    settings.set('webmail.mailMarkAsReadDelay', delay);
    // The mail that may be marked has an id for each row of the table, so that no row meets one
    // that a former row has marked. The other is read-only and has to stay unread whatever the
    // settings say.
    const [own, readOnly] = [`${isOn} ${delay} ${time}`, 'read-only'];
    const mail = { isSeen: false };
    await screen.open('Inbox', [
      { ...mail, id: own },
      { ...mail, id: readOnly, isReadOnly: true },
    ]);
    const areSeen = () => [own, readOnly].map((id) => screen.store.getById(id)?.isSeen());
    screen.select(readOnly);
    // The first 50 ms are for the mail to appear; the time to mark it is counted after them.
    await screen.pass(50 + time);
    expect(areSeen()).toEqual([false, false]);
    screen.select(own);
    await screen.pass(50 + time);
    expect(areSeen()).toEqual([expected, false]);
  });

  test('marks no mail that is dragged away early, though the next one is slow to come', async () => {
    settings.set('webmail.mailMarkAsRead', true);
    settings.set('webmail.mailMarkAsReadDelay', 1000);
    await screen.open('Inbox', [{ id: 'dragged', isSeen: false }, { id: 'slow' }]);
    // Kept here because the store no longer holds the mail once it is dropped elsewhere.
    const [dragged] = screen.store.records;
    screen.select('dragged');
    await screen.pass(60);
    screen.held = [];
    screen.drop('Pears');
    await screen.pass(1000);
    // 1060 ms have passed since the selection, more than the delay of 1000, and the one held
    // answer shows that the next mail is still on its way. The clock therefore has to stop when
    // the mail leaves, not when its successor appears.
    expect([screen.held.length, dragged.isUnread()]).toEqual([1, true]);
    for (const answer of screen.held) answer();
    screen.held = undefined;
  });

  test.each([0, 1000])('of others never opens by itself: %i ms of reading begin with the next deed', async (delay) => {
    settings.set('webmail.mailMarkAsRead', true);
    settings.set('webmail.mailMarkAsReadDelay', delay);
    await screen.open('Inbox', [{ id: `gone ${delay}` }, { id: `next ${delay}`, isSeen: false }]);
    const isSeen = () => screen.store.getById(`next ${delay}`)?.isSeen();
    screen.select(`gone ${delay}`);
    await screen.pass(100);
    // `changeUnasked` makes this a removal that the user didn't ask for. The next mail opens in
    // the empty place, but nobody has chosen to read it.
    changeUnasked(() => screen.store.takeOut(screen.store.getRange(0, 0)));
    await screen.pass(9000);
    document.body.dispatchEvent(new PointerEvent('pointermove', { bubbles: true })); // in another module
    await screen.pass(9000);
    // A movement over the view while it is hidden mustn't count, and neither must the earlier one
    // outside it. The waits of 9000 ms are far longer than both delays, so a clock started by
    // mistake would show.
    screen.view.setVisible(false); // behind the composer
    screen.view.el.dispatchEvent(new PointerEvent('pointermove'));
    screen.view.setVisible(true);
    await screen.pass(9000);
    expect([screen.read, isSeen()]).toEqual([`next ${delay}`, false]);
    screen.view.el.dispatchEvent(new PointerEvent('pointermove'));
    // The first movement over the visible view starts the clock: a delay of 0 marks the mail
    // within the event, one of 1000 after a full second.
    expect(isSeen()).toBe(delay === 0);
    await screen.pass(delay);
    expect(isSeen()).toBe(true);
  });

  test('is fetched again after its code did not come', async () => {
    await screen.open('Inbox', mails('g', 'h'));
    const { previewPanel } = screen.controller.viewport;
    const failed = vi.fn();
    const preview = new MailPreview(previewPanel, failed);
    const [mail] = screen.store.records;
    vi.spyOn(previewPanel, 'loadMasked').mockRejectedValueOnce(new Error('offline'));
    // `rejects` takes hold of the promise before time moves on, so the failure never counts as
    // unhandled.
    await Promise.all([expect(preview.show(mail)).rejects.toThrow('offline'), screen.pass(0)]);
    expect(failed).toHaveBeenCalledOnce();
    // The failed load mustn't be remembered as the outcome: the same `MailPreview` has to load the
    // part anew and show the very mail that it was given.
    await Promise.all([preview.show(mail), screen.pass(0)]);
    expect(previewPanel.part?.getModel()).toBe(mail);
    preview.clear();
  });

  test('leaves the list alone that can not say what is in a mail', async () => {
    await screen.open('Inbox', mails('i', 'j'));
    screen.select('i');
    await screen.pass(60);
    // Takes `j` from the server while its row is still in the list, so the request for it finds
    // nothing. The selection then empties and the view with it, instead of leaving `i` beside the
    // row of another mail.
    screen.mails.pop();
    screen.select('j');
    await screen.pass(60);
    expect([screen.selected, screen.read]).toEqual([[], undefined]);
  });
});

// Whoever takes the mail away, the row below is selected but not read: the list fills the screen
// again, and a mail opened behind it would count as read without having been seen.
test.each([
  ['the user', () => screen.drop('Pears')],
  ['another client', () => changeUnasked(() => screen.store.takeOut(screen.store.getRange(0, 0)))],
])('on a phone the list shows when %s takes the open mail away, and the next one stays unread', async (who, take) => {
  const [open, below] = [`open to ${who}`, `below, ${who}`]; // a mail that has left is known by its id
  narrow.set(true);
  await screen.open('Inbox', mails(open, below));
  screen.select(open);
  screen.view.showPreview();
  await screen.pass(100);
  expect([screen.read, screen.view.listPanel.hidden]).toEqual([open, true]);
  take();
  await screen.pass(100);
  expect([screen.read, screen.view.listPanel.hidden, screen.selected]).toEqual([undefined, false, [below]]);
  narrow.set(false);
});

test('while another folder loads, nothing acts on the former one, and its mail gives way with the list', async () => {
  await screen.open('Press', mails('former'));
  screen.select('former');
  await screen.pass(60);
  const { listPanel, folderPanel, previewCt } = screen.controller.viewport;
  // `visibilityProperty` makes the check see `visibility: hidden` too, which leaves the element
  // its room.
  const figures = () => listPanel.pager.displayItem.el.checkVisibility({ visibilityProperty: true });
  screen.heldMethod = 'Mails.get';
  screen.held = [];
  screen.mails = [{ id: 'next', folderId: 'Pears', isSeen: true }];
  folderPanel.getSelectionModel().select(folderPanel.store.getNodeById('Pears') ?? expect.unreachable());
  await screen.press('Delete', { keyCode: 46 });
  // At first the former mail and the figures stay in sight, but the mail is inert. 1100 ms later
  // both are gone, and the Delete pressed meanwhile has sent no move.
  expect([screen.read, previewCt.el.inert, figures()]).toEqual(['former', true, true]);
  await screen.pass(1100);
  expect([screen.read, figures(), screen.sent('Mails.move')]).toEqual([undefined, false, []]);

  for (const answer of screen.held) answer();
  screen.heldMethod = 'Mails.getById';
  screen.held = undefined;
  await screen.pass(100);
  screen.select('next');
  await screen.pass(100);
  expect([screen.read, previewCt.el.inert, figures()]).toEqual(['next', false, true]);
});

test('when others remove the open mail, a press on a button of it spares the one in its place', async () => {
  await screen.open('Inbox', mails('open', 'next'));
  // Both mails are read beforehand, `open` last. So `next` is known and appears the moment `open`
  // is taken out, with no time for a user to notice the exchange.
  for (const id of ['next', 'open']) {
    screen.select(id);
    await screen.pass(100);
  }
  changeUnasked(() => screen.store.takeOut(screen.store.getRange(0, 0)));
  const button = screen.view.previewPanel.part?.el.querySelector('button') ?? expect.unreachable();
  // `pointer-events` is inherited, so the button's computed style also shows a lock that is set on
  // an element around it.
  const takesPress = () => getComputedStyle(button).pointerEvents !== 'none';
  expect([screen.read, takesPress()]).toEqual(['next', false]);
  await screen.pass(1000);
  expect(takesPress()).toBe(true);
});

test('an answer that is slow to leave is not in the way of the next one, nor takes the answered mail along', async () => {
  await screen.open('Inbox', mails('asked', 'next'));
  const composing = await screen.controller.composing.load();
  // The spy keeps the reply from opening; its last argument tells which mail the button was
  // pressed for.
  const replied = vi.spyOn(locations, 'replyMail').mockReturnValue(undefined);
  const pane = (await screen.view.previewPanel.load()).el;
  const press = async () => {
    pane.querySelector<HTMLElement>('.toolbarMailReply button')?.click();
    await screen.pass(0);
    return replied.mock.lastCall?.[0].id;
  };
  // Each row gives the mail selected before the answer, the one selected while it is written, the
  // one clicked while it is sent, and the one that the reading view must then act on. A click on
  // `next` takes over; `next` merely being selected does not, and `asked` stays.
  for (const [before, marked, clicked, meant] of [
    ['asked', 'asked', 'next', 'next'],
    ['asked', 'next', '', 'asked'],
    ['next', 'next', '', 'asked'], // answered by its menu
    ['next', 'next', 'next', 'next'],
  ]) {
    screen.select(before);
    await screen.pass(100);
    await Promise.all([composing.open({ action: 'reply', param: 'asked' }), screen.pass(1000)]);
    const composer = composing.writing?.composer ?? expect.unreachable();
    screen.select(marked);
    await screen.pass(100);
    expect(await press()).toBe('asked');
    // The answer is kept in the state of being sent while the test clicks and presses; `mailsent`
    // ends it further down.
    const sending = vi.spyOn(composer, 'isSending', 'get').mockReturnValue(true);
    composer.fire('mailsending');
    const mail = screen.store.getById(clicked);
    // The empty id finds no mail, so in two of the rows nothing is clicked.
    if (mail) {
      screen.select(clicked);
      // In the last row `next` is selected already, so selecting it again changes nothing. The
      // click on its row has to count by itself.
      screen.view.listPanel.getView().getNode(mail)?.click();
      await screen.pass(100);
    }
    expect(await press()).toBe(meant);
    sending.mockRestore();
    composer.fire('mailsent', new MailModel(), performance.now());
    // a second press on "Send" would hit the buttons of the answered mail
    expect(pane.closest('[data-unasked]') !== null).toBe(meant === 'asked');
  }
  replied.mockRestore();
});

test.each([
  ['what a search has found', 'Mails.get', () => screen.store.quicksearch(false, 'plan')],
  [
    'another order',
    'Mails.getPageWithId',
    () =>
      screen.controller.viewport.listPanel.pager.sortByField?.fire('sortchanged', undefined as never, 'subject', 'Asc'),
  ],
])('while %s loads, Delete spares the mail that was selected before', async (_, method, change) => {
  await screen.open('Press', mails('former', 'other'));
  screen.select('former');
  await screen.pass(60);
  screen.heldMethod = method;
  screen.held = [];
  change();
  await screen.pass(0);
  await screen.press('Delete', { keyCode: 46 });
  // The held answer proves that the list was still loading when the key came. Press is a folder
  // whose mail Delete moves to the trash, so the empty list means that the key was passed over.
  expect([screen.held.length, screen.sent('Mails.move')]).toEqual([1, []]);
  for (const answer of screen.held) answer();
  screen.held = undefined;
});

test('Delete spares the mail of a folder that has opened by itself until the user can have seen it', async () => {
  await screen.open('Inbox', mails('former'));
  // The folder opens as if by itself. `void` drops the promise, so nothing waits for it here; the
  // next line gives it the time.
  changeUnasked(() => void screen.open('Press', mails('newest', 'other')));
  await screen.pass(100);
  screen.select('newest');
  const press = async () => {
    await screen.press('Delete', { keyCode: 46 });
    await screen.pass(1000);
    return screen.selected;
  };
  // The second press begins after the first has let its 1000 ms pass. The first leaves `newest`
  // where it is; by the second the user can have seen it, so it goes and `other` is selected.
  expect([await press(), await press()]).toEqual([['newest'], ['other']]);
});

test('the first mail of a folder shows if the user wants that, but never spam', async () => {
  const link = screen.view.selectFirstLink;
  await screen.open('Inbox', mails('k', 'l'));
  expect([screen.selected, link.hidden]).toEqual([[], false]);
  link.click();
  const shown = async () => {
    await screen.pass(100);
    return [screen.read, link.hidden];
  };
  await expect.poll(shown).toEqual(['k', true]); // the code that saves settings loads first
  expect(screen.sent('Session.setSettings')).toEqual([
    ['Session.setSettings', { settings: { webmail: { selectFirstEmail: true } } }],
  ]);
  await screen.open('Junk', mails('m'));
  // The setting is on by now, yet nothing is selected in Junk, and the link that offers the
  // setting is hidden.
  expect([screen.selected, link.hidden]).toEqual([[], true]);
  await screen.open('Pears', mails('n'));
  expect(screen.read).toBe('n');
  // With the setting left on, later tests would begin with a mail already open.
  settings.set('webmail.selectFirstEmail', false);
});

async function pressOpenFolder(): Promise<void> {
  const folders = screen.view.folderPanel.getView();
  const row = folders.getNode(folders.selection.getSelection()[0]) ?? expect.unreachable();
  // The folder is selected already, so its selection doesn't change; the list has to react to the
  // press itself.
  row.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  await screen.pass(100);
}

// The last two columns list the mails gone after one Delete and after two. On the first page the
// rows stay in use while they are read again, so the click counts: `clicked` goes, then `next`.
// From another page or a search it doesn't: the first Delete spares everything, the second takes
// `former`.
test.each([
  ['the first page', () => undefined, ['clicked'], ['clicked', 'next']],
  ['another page', () => screen.store.turnTo(2), [], ['former']],
  ['a search', () => screen.store.quicksearch(false, 'plan'), [], ['former']],
])('a press on the open folder, a click on another mail, Delete: from %s', async (from, turn, atOnce, later) => {
  const ids = ['former', 'clicked', 'next'].map((name) => `${name}, ${from}`); // a mail that has left is known by its id
  await screen.open('Inbox', mails(...ids));
  turn();
  await screen.pass(100);
  screen.select(ids[0]);
  await screen.pass(100);
  screen.heldMethod = 'Mails.get';
  screen.held = [];
  await pressOpenFolder();
  const { left, top, width } = screen.view.listPanel.getView().getNodes()[1].getBoundingClientRect();
  // Finds what lies at the place of the second row, as a real mouse would: something over the row,
  // or a row that takes no presses, changes the target.
  const seen = document.elementFromPoint(left + width / 2, top + 5);
  seen?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  for (const answer of screen.held) answer();
  screen.heldMethod = 'Mails.getById';
  screen.held = undefined;
  await screen.pass(100);
  const deleted = async () => {
    await screen.press('Delete', { keyCode: 46 });
    await screen.pass(1000);
    return ids.filter((id) => !screen.store.getById(id)).map((id) => id.split(',')[0]);
  };
  expect([await deleted(), await deleted()]).toEqual([atOnce, later]);
});

test('a click on the open folder leads back from an old mail to the top of the first page', async () => {
  await screen.open('Inbox', mails(...Array.from({ length: 50 }, (_, place) => `new ${place}`), 'old'));
  screen.select('old');
  await screen.pass(100);
  const list = screen.view.listPanel.getView();
  // Shows that the list has scrolled down to `old`, the last of 51 mails; otherwise the 0 below
  // would prove nothing.
  expect(list.el.scrollTop).toBeGreaterThan(0);
  await pressOpenFolder();
  // Asking for both methods shows that the one read goes to the start of the folder, and not to
  // the page with the selected mail. That mail stays selected and keeps its name in the title.
  expect(screen.sent('Mails.get', 'Mails.getPageWithId')).toMatchObject([['Mails.get', { query: { start: 0 } }]]);
  expect([screen.selected, list.el.scrollTop]).toEqual([['old'], 0]);
  expect(document.title).toMatch(/ - old$/);
});

test('after a visit to another module the window is named after the open mail again', async () => {
  await screen.open('Inbox', mails('Plans'));
  screen.select('Plans');
  await screen.pass(100);
  titleManager.pathChanged('calendar', undefined, '#mail');
  expect(document.title).not.toContain('Plans');
  titleManager.pathChanged('mail', undefined, '#calendar');
  // `titleManager` is told of the new path alone, so the controller is activated by hand; the open
  // mail's name has to be back after that.
  screen.controller.activate();
  expect(document.title).toMatch(/ - Plans$/);
});

describe('news from the server', () => {
  const news = async (...changes: api.Change[]) => {
    screen.server.requests.length = 0;
    // A change concerns a mail in the Inbox unless it says otherwise, since its own values come
    // last. That includes a `parentId` given as undefined, which takes the default away.
    screen.changes = changes.map((change) => ({ itemType: 'itMail', isFolder: false, parentId: 'Inbox', ...change }));
    changeDistributor.getChanges(true);
    await screen.pass(2100);
    return screen.sent('Mails.getById', 'Mails.getPageWithId', 'Mails.get', 'Mails.remove', 'Mails.move');
  };
  // Matches when one request or more is a `Mails.get`, whatever its parameters.
  const reload = expect.arrayContaining([expect.arrayContaining(['Mails.get'])]);

  // A change that can shift the rows of the open folder reads the list again, even if its mail is
  // on another page. Two changes to one shown mail fetch that mail once. News of other folders, of
  // a mail that isn't shown, or of a state that is shown already asks for nothing.
  test.each<[string, api.Change[], unknown]>([
    ['a new mail', [{ type: 'chtNewMail', itemId: 'z' }], reload],
    ['a new mail elsewhere', [{ type: 'chtNewMail', itemId: 'z', parentId: 'Pears' }], []],
    ['a mail moved in', [{ type: 'chtMoved', itemId: 'z', origId: 'y', origParentId: 'Pears' }], reload],
    [
      'a mail changed',
      [
        { type: 'chtModified', itemId: 'o' },
        { type: 'chtModifiedMetadata', itemId: 'o' },
      ],
      [['Mails.getById', { ids: ['o'] }]],
    ],
    ['a mail read that is shown as read', [{ type: 'chtReadFlagChanged', itemId: 'o', messageUnread: 0 }], []],
    ['a mail deleted on another page', [{ type: 'chtDeleted', itemId: 'z' }], reload],
    ['a mail deleted elsewhere', [{ type: 'chtDeleted', itemId: 'z', parentId: 'Pears' }], []],
    [
      'a mail moved away from another page',
      [{ type: 'chtMoved', itemId: 'y', origId: 'z', origParentId: 'Inbox', parentId: 'Pears' }],
      reload,
    ],
    ['a mail changed that is not shown', [{ type: 'chtModified', itemId: 'z' }], []],
  ])('%s', async (_, changes, expected) => {
    await screen.open('Inbox', mails('o', 'p', 'q'));
    expect(await news(...changes)).toEqual(expected);
  });

  test('a mail that was filed is still in its folder after the former one was opened again', async () => {
    await screen.open('Pears', mails('arrived'));
    // A piece of the request's text stands here instead of a method's name, so the Inbox's read is
    // held whichever method it goes by.
    screen.heldMethod = 'folderIds":["Inbox'; // it may open at the mail that an earlier test has selected
    screen.held = [];
    await screen.open('Inbox');
    // The news arrives while the Inbox is still opening: `o` has left it and is now `arrived` in
    // Pears.
    await news({ type: 'chtMoved', itemId: 'arrived', origId: 'o', origParentId: 'Inbox', parentId: 'Pears' });
    for (const answer of screen.held) answer();
    screen.heldMethod = 'Mails.getById';
    screen.held = undefined;
    await screen.open('Pears', mails('arrived'));
    expect(screen.store.records.map(({ id }) => id)).toEqual(['arrived']);
  });

  test('the list is asked for when the server can not say what has changed in a mail', async () => {
    await screen.open('Inbox', mails('o', 'p'));
    screen.mails[0].isFlagged = true;
    screen.isBusy = true;
    // The mail can't be fetched by itself, so the flag set on the server two lines earlier has to
    // arrive with the list.
    expect(await news({ type: 'chtModified', itemId: 'o' })).toEqual(reload);
    screen.isBusy = false;
    expect(screen.store.getById('o')?.isFlagged()).toBe(true);
  });

  test('the user may act for somebody else: there may be other folders', async () => {
    await news({ type: 'chtCreated', itemType: 'itDelegation', parentId: undefined });
    expect(screen.sent('Folders.get').length).toBe(1);
  });
});

describe('commands', () => {
  const menu = async (id: string) => {
    const view = screen.view.listPanel.getView();
    const row = view.getNodes()[screen.store.records.findIndex((mail) => mail.id === id)];
    row?.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, button: 2 }));
    await screen.pass(0);
    // Menus and items can be in the document while hidden, so both are filtered. The map's keys
    // are the texts that a user sees.
    const items = [...document.querySelectorAll<HTMLElement>('.wmmenu:not([hidden]) .menuItem:not([hidden])')];
    return new Map(items.map((item) => [item.textContent?.trim(), item]));
  };
  const flagged = () => screen.store.records.filter((mail) => mail.isFlagged()).map(({ id }) => id);

  test('of the menu concern its row, or all that are selected with it', async () => {
    await screen.open('Inbox', mails('r', 's', 't'));
    screen.select('r', 's');
    (await menu('t')).get('Flag')?.click();
    // `t` lies outside the selection, so the command takes that row alone and leaves `r` and `s`
    // selected. From `s`, which is part of the selection, it takes both, and a command for a
    // single mail isn't offered.
    expect([flagged(), screen.selected]).toEqual([['t'], ['r', 's']]);
    const items = await menu('s');
    expect([...items.keys()]).not.toContain('View Source');
    items.get('Flag')?.click();
    expect(flagged()).toEqual(['r', 's', 't']);

    // what others read goes on being read
    (await menu('t')).get('Delete')?.click();
    expect([screen.selected, screen.store.getCount()]).toEqual([['r', 's'], 2]);
    await screen.pass(1000);
  });

  test('leave their row marked, and the keys with them, for as long as what they have opened stands', async () => {
    await screen.open('Inbox', mails('r', 's'));
    screen.select('r');
    const marked = () => [...screen.view.el.querySelectorAll('.openCtxMenu .subject')].map((one) => one.textContent);
    (await menu('s')).get('Move')?.click();
    const folders = await vi.waitFor(
      () => document.querySelector('.filterFromMail:not([hidden])') ?? expect.unreachable(),
    );
    // Long enough to show that the mark doesn't end with the menu, but stays until Escape closes
    // the choice of folders.
    await screen.pass(500);
    expect([marked(), folders.contains(document.activeElement)]).toEqual([['s'], true]);
    folders.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    expect(marked()).toEqual([]);
    await screen.pass(100);
  });

  test('of the reading view concern its mail, and the keys go on in the list', async () => {
    await screen.open('Inbox', mails('r', 's'));
    screen.select('r');
    await screen.pass(60);
    const button = screen.view.el.querySelector<HTMLElement>('.moveToTrash button');
    // `click` from a script doesn't move the focus as a real press does. The button must hold it,
    // to show that it passes to the list when the mail goes.
    button?.focus();
    button?.click();
    expect([screen.selected, document.activeElement?.className]).toEqual([
      ['s'],
      expect.stringContaining('mailListView'),
    ]);
    await screen.pass(1000);
  });

  test('Delete removes the mail also from its text, or in place of the list, but not under an answer', async () => {
    await screen.open('Inbox', mails('text', 'after text', 'alone', 'last'));
    screen.select('text');
    await screen.pass(60);
    const { controller, view } = screen;
    const isWriting = vi.spyOn(controller, 'isEditPanelActive').mockReturnValue(true);
    const pressDelete = (place: { focus(): void } | undefined = view.previewPanel.part?.body) => {
      place?.focus();
      const send = (type: string, keyCode: number) =>
        document.activeElement?.dispatchEvent(new KeyboardEvent(type, { keyCode, bubbles: true }));
      send('keydown', 46);
      // Another key let go between the two events of Delete mustn't spoil the press.
      send('keyup', 34); // pressed before
      send('keyup', 46);
      return screen.selected;
    };
    // While an answer is being written, Delete in the mail's text removes nothing. Once that is
    // over, the same press takes `text` away and selects `after text`.
    expect(pressDelete()).toEqual(['text']);
    isWriting.mockRestore();
    expect(pressDelete()).toEqual(['after text']);
    await screen.pass(1000);
    screen.select('alone');
    view.setNarrow(true);
    view.showPreview();
    // In a narrow window the mail stands in place of the list; when it is deleted the list
    // returns, with `last` selected.
    expect([pressDelete(view), view.listPanel.hidden]).toEqual([['last'], false]);
    view.setNarrow(false);
    await screen.pass(1000);
  });

  test('spam goes to its folder and comes back, and only the move is sent', async () => {
    await screen.open('Inbox', mails('u', 'v'));
    screen.select('u');
    (await menu('u')).get('Spam')?.click();
    await screen.pass(1000);
    // `Mails.set` is asked for too, to show that no separate change of the mail goes out beside
    // the move.
    expect([screen.selected, screen.sent('Mails.set', 'Mails.move')]).toEqual([
      ['v'],
      [['Mails.move', { ids: ['u'], folder: 'Junk' }]],
    ]);
    await screen.open('Junk', [{ id: 'w', isJunk: true }]);
    (await menu('w')).get('Not Spam')?.click();
    await screen.pass(1000);
    expect(screen.sent('Mails.set', 'Mails.move')).toEqual([['Mails.move', { ids: ['w'], folder: 'Inbox' }]]);
  });
});

test('a folder opens with its quick filters in one read, and they are saved when they change', async () => {
  const field = screen.view.listPanel.pager.sortByField;
  const unread = () => field?.menu.filters.find(({ value }) => value === 'isSeen');
  await screen.open('Pears', mails('x'));
  unread()?.el.click();
  await screen.pass(100);
  const saved = [
    [
      'Session.setSettings',
      { settings: { webmail: { mailFoldersFilters: [{ id: 'Pears', columnList: ['isSeen'] }] } } },
    ],
  ];
  expect(screen.sent('Session.setSettings')).toEqual(saved);
  await screen.open('Inbox', mails('x'));
  expect(unread()?.filterSelected).toBe(false);
  await screen.open('Pears', mails('x'), true);
  // The saved filter is back before the folder is read: one `Mails.get` is enough, and restoring
  // it doesn't save it again.
  expect(screen.sent('Session.setSettings', 'Mails.get')).toEqual([
    ['Mails.get', expect.objectContaining({ folderIds: ['Pears'] })],
  ]);
  // It stays on for Pears, and the next test needs it so.
  expect(unread()?.filterSelected).toBe(true);
});

test('a mail that is read among unread ones stays there while it is open', async () => {
  const unread = (...ids: string[]) => ids.map((id) => ({ id, isSeen: false, folderId: 'Pears' }));
  await screen.open('Pears', unread('1', '2', '3')); // "Unread" is on there
  screen.select('2');
  await screen.pass(60);
  screen.store.getById('2')?.markAsRead();
  const ids = () => screen.store.records.map(({ id }) => id);

  // The server now leaves out `2`, which is no longer unread, and has a new mail `0`. While `2` is
  // open a reload keeps it between `1` and `3`; once `3` is selected, the next reload lets it go.
  screen.mails = unread('0', '1', '3');
  await screen.store.reload(true);
  await screen.pass(60);
  expect([ids(), screen.selected, screen.read]).toEqual([['0', '1', '2', '3'], ['2'], '2']);
  screen.select('3');
  await screen.pass(60);
  await screen.store.reload(true);
  expect([ids(), screen.selected]).toEqual([['0', '1', '3'], ['3']]);
});

/*
 * Seeded random walks through a folder, compared at the end with what the server holds. Each walk
 * drives one MailStore through 25 steps of removing, moving, marking and paging, while other mails
 * are created or removed on the server past the store and some answers are delayed. Time runs only
 * when pass moves it on, so the walk decides how far steps and answers overlap. All walks share
 * one server, but each asks for a folder of its own.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { side } from '../../../../../server/testClient.ts';
import type { MailModel } from './MailModel.ts';
import { MailStore } from './MailStore.ts';
import { mailWrites } from './MailWrites.ts';
import { MailUser } from './testMails.ts';

let anna: MailUser;
beforeAll(async () => {
  anna = await MailUser.start();
});
afterAll(() => anna.server.stop());

const PAGE = 10;
const orderBy = [{ columnName: 'subject', direction: 'Asc', caseSensitive: true }];
/**
 * Both sides of the comparison go through this, so a flagColor that one of them leaves out counts
 * as Blue and not as a difference.
 */
const row = ({ subject, isSeen, isFlagged, flagColor = 'Blue' }: Record<string, unknown>) =>
  [subject, isSeen, isFlagged, flagColor].join(' ');
const elsewhere = (method: string, params: object) => side(anna.server, 'as', { user: 'anna.berg', method, params });

/** Numbers that look random and are the same in each run. */
function randomNumbers(seed: number) {
  let state = seed * 7919;
  return (below: number) => {
    // The remainder keeps the state below 2 ** 31, so the result is a whole number from 0 to below
    // - 1. With below = 4, a state of 2 ** 30 gives 2.
    state = (state * 1103515245 + 12345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * below);
  };
}

// these walks meet late answers, pages that change meanwhile and mails that somebody else was faster to delete
test.each([5, 71, 77, 124, 556, 734, 969])(
  'however a user goes through a folder, the list ends as the server has it (%i)',
  async (seed) => {
    const random = randomNumbers(seed);
    const folder = await anna.folderOf(20 + random(40), { isSeen: seed % 2 === 0 });
    // setImmediate stays real, because pass needs it to let network answers in while the faked
    // timers stand still.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const mails = new MailStore();
    mails.pageSize = PAGE;
    /** Also lets the server's answers come, some of them late. */
    const pass = async (ms: number, turns: number) => {
      await vi.advanceTimersByTimeAsync(ms);
      for (let turn = 0; turn < turns; turn++) await new Promise((next) => setImmediate(next));
    };
    // Removal is listed twice, so two of the eight equally likely entries are removals.
    const acts: ((some: readonly MailModel[]) => unknown)[] = [
      (some) => mails.remove(some),
      (some) => mails.remove(some),
      (some) => mails.moveToFolder(some, anna.folder('FSubDeletedItems').id),
      (some) => some.forEach((mail) => void [mail.changeSeen(), mail.changeFlag()]),
      () => mails.loadPage(1 + random(Math.max(1, Math.ceil(mails.totalCount / PAGE)))),
      async () => {
        const displayableParts = [{ contentType: 'ctTextPlain', content: 'Text' }];
        await elsewhere('Mails.create', {
          mails: [{ folderId: folder.id, subject: `1${random(1e6)}`, displayableParts }],
        });
        await mails.reload(true);
      },
      async ([mail]) => {
        if (!mail) return;
        await elsewhere('Mails.remove', { ids: [mail.id] });
        // word of it comes some time later
        setTimeout(() => {
          // If the store no longer holds the mail, a reload brings it up to date, unless
          // mailWrites already counts the mail as leaving.
          if (mail.stores.includes(mails)) mails.takeOut([mail]);
          else if (!mailWrites.isLeaving(mail.id)) void mails.reload(true);
        }, random(1500));
      },
      () =>
        anna.fault({
          kind: 'delay',
          ms: 30,
          match: { method: `Mails.${['get', 'move', 'remove', 'set'][random(4)]}` },
        }),
    ];
    void mails.setFolder(folder, { property: 'subject', direction: 'Asc' });
    for (let step = 0; step < 25; step++) {
      // About every fourth mail of the page, three at most. The choice may be empty, so the acts
      // must cope with no mail at all.
      const some = mails.records.filter(() => random(4) === 0).slice(0, 3);
      void acts[random(acts.length)]?.(some);
      await pass(random(700), random(12));
    }
    // Six quiet seconds outlast the longest late word, which comes within 1500 ms, so nothing
    // scheduled by a step is still pending at the comparison.
    for (let second = 0; second < 6; second++) await pass(1000, 30);
    vi.useRealTimers();

    // The walk may end on any page, so the server is asked for that one: page 3 starts at 20.
    const query = { start: (mails.currentPage - 1) * PAGE, limit: PAGE, orderBy };
    const { list, totalItems } = await elsewhere('Mails.get', { folderIds: [folder.id], query });
    expect([
      mails.totalCount,
      ...mails.records.map((mail) => row(mail.getData() as object as Record<string, unknown>)),
    ]).toEqual([totalItems, ...list.map(row)]);
    mails.destroy();
  },
);

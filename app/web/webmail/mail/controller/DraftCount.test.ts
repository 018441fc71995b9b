/*
 * Plays a save and then the leaving of one new draft against a fake server, and expects the exact
 * unread count of Drafts after each, whichever of answer and count arrives first.
 */
import { expect, test } from 'vitest';
import * as api from '../../api/api.ts';
import { fakeFolders, folder } from '../../common/folders/data/fakeFolders.ts';
import { folderHooks, startFolders } from '../../common/folders/data/startFolders.ts';
import { MailModel } from '../data/MailModel.ts';
import { DraftCount } from './DraftCount.ts';

test.each(['answer', 'notice'])('a new draft counts once when the %s comes first, and leaves so too', async (first) => {
  const drafts = folder('Drafts', 1, { subType: 'FSubDrafts' });
  api.connection.http = fakeFolders({ own: [folder('root', 0), drafts] }).server;
  Object.assign(api.hooks, folderHooks);
  const folders = startFolders();
  await folders.load();
  const count = new DraftCount();

  const write = async (unread: number, answered: (startedAt: number) => void) => {
    const startedAt = performance.now();
    if (first === 'answer') answered(startedAt);
    drafts.messageUnread = unread;
    await folders.reload(); // brings the exact count, as a notice does
    // The reload has already brought this write's count, so `saved` must not announce it again:
    // the first write would otherwise end at 2 instead of 1.
    if (first === 'notice') answered(startedAt);
    expect(folders.getUnreadCount('Drafts')).toBe(unread);
  };
  await write(1, (startedAt) => count.saved(new MailModel({ id: 'draft' }), { isNew: true, startedAt }));
  // Relies on the same `count`, which still holds the draft as unread from the save.
  await write(0, (startedAt) => count.left(startedAt));
});

/*
 * Runs a real server within the test, signs one user in and compares the folder tree, written as
 * lines of text, with the expected one. Server and user are shared through beforeAll, so a test
 * that changes folders would affect those after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../../../../../server/start.ts';
import { FolderUser, rows } from './testFolders.ts';

let server: RunningServer;
let anna: FolderUser;
beforeAll(async () => {
  server = await startServer({ now: Date.parse('2026-03-04T10:00:00Z'), timeZone: 'Europe/Prague' });
  anna = await new FolderUser(server, 'anna.berg').start();
});
afterAll(() => server.stop());

test('the mailbox shows with all its odd folders', () => {
  // Two spaces stand for one level, so the two "Reports" differ: one is at level 3, the other at
  // level 1.
  expect(rows(anna.tree)).toEqual([
    'Inbox',
    '  Suppliers',
    'Sent',
    'Drafts',
    'Spam',
    'Trash',
    'Folders',
    '  Empty',
    '  Été',
    '  Minutes, sketches and left-over ideas from the workshop week at the old lighthouse keeper’s',
    '  Newsletters',
    '  Projects',
    '    Harbour Library',
    '      Building site',
    '      Reports',
    '    Riverside Park',
    '  R&D <draft>',
    '  Reports',
    'SHARED FOLDERS',
    '  Ben Ortiz',
    '  Clara Novák',
    'Public Folders',
    '  Press',
    'ARCHIVE FOLDERS',
    '  Before last year',
    '  Town hall',
  ]);
  expect(anna.told).toEqual([]);
});

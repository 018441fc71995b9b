/*
 * Checks the stored paths that `accessibleMailFolders` gives for the test user's folders, with and
 * without those of other people.
 */
import { expect, test } from 'vitest';
import { useAnna } from '../../items/testItems.ts';
import { getFolders } from '../data/startFolders.ts';
import { accessibleMailFolders } from './accessibleMailFolders.ts';

useAnna();

const paths = (allowShared: boolean) =>
  accessibleMailFolders(getFolders(), allowShared).map(({ realPath }) => realPath);

test('rules name own, archive and public folders by their stored paths', () => {
  expect(paths(false)).toEqual(
    expect.arrayContaining([
      'INBOX',
      'INBOX/Suppliers',
      'Deleted Items',
      'Archive Folders/Town hall',
      'Public Folders/Press',
    ]),
  );
});

test('folders of others are offered only on request, and only those that may be written to', () => {
  // Compares only what the switch adds, so a read-only shared folder that slipped in would show up
  // as a second path.
  expect(paths(true).filter((path) => !paths(false).includes(path))).toEqual(['SHARED FOLDERS/Ben Ortiz/Sketches']);
});

/*
 * Tries the import rules on short made-up sources, so none of the named files has to exist. A
 * table checks single imports against the layers, and a second test follows a ring of three files
 * to see which kinds of import close it.
 */
import { posix } from 'node:path';
import { expect, test } from 'vitest';
import { checkImports, importCycles } from './imports.ts';

test.each([
  ['notes/NoteList.ts', '../common/folders/data/Folder.ts', true],
  ['notes/NoteList.ts', '../mail/public.ts', true],
  ['notes/NoteList.ts', '../mail/list/Mail.ts', false],
  ['notes/NoteList.ts', '../main.ts', false],
  ['notes/NoteList.ts', '../../../../server/start.ts', false],
  ['notes/NoteList.test.ts', '../../../../server/start.ts', true],
  ['notes/NoteList.test.ts', '../main.ts', false],
  ['common/html/dom.ts', '../../mail/public.ts', false],
  ['frame/data/Store.ts', '../../common/html/dom.ts', false],
  ['frame/data/Store.ts', '../../../../channels.ts', false],
  ['../../AppMenu.ts', './web/webmail/locale/translate.ts', true],
  ['../../AppMenu.ts', './web/webmail/frame/data/Store.ts', false],
  ['../../AppMenu.ts', '../server/start.ts', false],
  ['../../desktop/App.ts', '../Config.ts', false],
  ['../../desktop/App.ts', '../web/webmail/main.ts', false],
  ['unknown/file.ts', './other.ts', false],
])('%s may import %s: %s', (file, target, isAllowed) => {
  // Static and dynamic imports have to obey the same layers.
  for (const source of [`import { a } from '${target}';`, `await import('${target}');`])
    expect(checkImports(posix.join('app/web/webmail', file), source)).toHaveLength(isAllowed ? 0 : 1);
});

test('two files may know each other only by types, or by code that loads later', () => {
  const circlesWith = (back: string) =>
    importCycles(
      new Map([
        ['a/one.ts', "import { two } from '../b/two.ts';"],
        ['b/two.ts', "import {\n  three,\n} from './three.ts';"],
        ['b/three.ts', back],
      ]),
    );
  // A single value among the types is enough to close the circle.
  expect(circlesWith("export { type One, one } from '../a/one.ts';")).toHaveLength(1);
  expect(circlesWith("import { type One, type Other as Two } from '../a/one.ts';")).toEqual([]);
  expect(circlesWith("import type { One } from '../a/one.ts';")).toEqual([]);
  expect(circlesWith("await import('../a/one.ts');")).toEqual([]);
});

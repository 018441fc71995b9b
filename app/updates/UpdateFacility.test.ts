/*
 * Tests UpdateFacility against a running local server and real folders. The helper check installs
 * two versions, tells the server what to offer, waits for the final event and then calls install,
 * so each test can compare the outcome with what lies on disk. The tables cover accepted versions
 * and the ways to fail; the last two tests cover paths in the package and the feed's protocol.
 */
import { existsSync, mkdirSync, readdirSync, realpathSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { strToU8, zipSync } from 'fflate';
import { afterAll, expect, test } from 'vitest';
import { startServer } from '../../server/start.ts';
import { Installation } from '../platform/installation.ts';
import { temporaryFolder } from '../testShell.ts';
import { type FacilityParts, UpdateFacility } from './UpdateFacility.ts';

const server = await startServer();
afterAll(() => server.stop());

/** Runs a check of version 2.0.0.1, installed after 1.0.0.1, against what the server is told to offer. */
async function check(order: object, parts: Partial<FacilityParts> = {}, allowsLower = false) {
  const installation = new Installation(temporaryFolder());
  // The higher version is switched to last, so it is the current one when the check begins.
  for (const version of ['1.0.0.1', '2.0.0.1']) {
    mkdirSync(installation.folderOf(version), { recursive: true });
    installation.switchTo(version);
  }
  const options = { method: 'POST', headers: { 'X-Test': '1' }, body: JSON.stringify(order) };
  const { publicKey } = await (await fetch(`${server.origin}/test/update`, options)).json();
  const facility = new UpdateFacility({ version: '2.0.0.1', target: 'linux-x64', publicKey, installation, ...parts });
  // The first of the three final events settles the promise; available is not listened to, as it
  // ends nothing.
  const outcome = await new Promise((done) => {
    facility.on('notAvailable', () => done('none')).on('downloaded', ({ version }) => done(version));
    facility.on('failed', (_error, failure) => done(failure));
    facility.checkForUpdates(`${server.origin}/quorvel/client/latest?target=linux-x64`, { allowsLower });
  });
  // A download alone must not change the current version. The install that follows also runs after
  // a failure, where it must change nothing.
  expect(basename(realpathSync(installation.current))).toBe('2.0.0.1');
  facility.install();
  const versions = readdirSync(join(installation.root, 'versions'));
  return { outcome, current: basename(realpathSync(installation.current)), versions, root: installation.root };
}

test.each([
  ['10.0.0.1', false],
  ['1.5.0.1', true],
])(
  'version %s (channel changed: %s) is installed at the restart, and the one before stays',
  async (version, allowsLower) => {
    expect(await check({ offer: 'good', version }, {}, allowsLower)).toMatchObject({
      outcome: version,
      current: version,
      versions: [version, '2.0.0.1'],
    });
  },
);

test.each([
  ['no update', { offer: 'nothing' }, {}, 'none'],
  ['a lower version', { offer: 'good', version: '1.5.0.1' }, {}, 'none'],
  ['a path as version', { offer: 'good', version: '../9' }, {}, 'checkFailed'],
  ['an altered package', { offer: 'altered' }, {}, 'updateFailed'],
  ['a package that breaks off', { offer: 'broken' }, {}, 'updateFailed'],
  ['a package signed for another system', { offer: 'good' }, { target: 'win32-x64' }, 'updateFailed'],
  ['a program without a key', { offer: 'good' }, { publicKey: undefined }, 'manualOnly'],
  ['a run from a build folder', { offer: 'good' }, { installation: undefined }, 'manualOnly'],
])('%s changes nothing', async (_, order, parts, outcome) => {
  expect(await check(order, parts)).toMatchObject({ outcome, current: '2.0.0.1', versions: ['1.0.0.1', '2.0.0.1'] });
});

// From a version's folder below versions, two steps up lead to the installation's root, which is
// where the test looks for the file.
test('a signed package still writes nothing outside its folder', async () => {
  const file = join(temporaryFolder(), 'package.zip');
  writeFileSync(
    file,
    zipSync({ 'package.json': strToU8('{"version":"9.0.0","build":1}'), '../../escaped': strToU8('x') }),
  );
  const { outcome, root, versions } = await check({ offer: 'good', file });
  expect([outcome, versions.length, existsSync(join(root, 'escaped'))]).toEqual(['updateFailed', 2, false]);
});

// The address is refused synchronously, before any request, so neither a server nor an event is
// needed.
test('a feed without encryption is refused', () => {
  const facility = new UpdateFacility({ version: '1.0', target: '', publicKey: undefined, installation: undefined });
  expect(() => facility.checkForUpdates('http://update.example/', { allowsLower: false })).toThrow('https');
});

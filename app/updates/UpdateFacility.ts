/*
 * Looks for another version in a feed, then downloads, verifies and unpacks it while the running
 * version stays as it is. checkForUpdates starts #check, which compares versions and leaves the
 * rest to #stage; there the signature, the hash and the package's own version must all be right
 * before a file is written. Results go out as events. The staged version is remembered for
 * install, which does nothing until there is one. Both the feed and the package come through
 * download, which applies the rules on protocol, size and time.
 */
import { EventEmitter } from 'node:events';
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { unzipSync } from 'fflate';
import { isLoopback } from '../origin/serverAddress.ts';
import type { Installation } from '../platform/installation.ts';
import { versionOf } from '../utils/Manifest.ts';
import { type FeedRecord, isSignedBy, sha256Of } from './feedRecord.ts';
import { compareVersions, isVersion } from './versions.ts';

/** Which step has failed; `manualOnly`: there is a new version, but this copy of the program can't install it. */
export type UpdateFailure = 'checkFailed' | 'updateFailed' | 'manualOnly';

export interface FacilityEvents {
  available: [];
  notAvailable: [];
  downloaded: [update: { version: string; notes: string }];
  failed: [error: Error, failure: UpdateFailure];
}

export interface Facility extends EventEmitter<FacilityEvents> {
  /** Throws for an address that can't be trusted. Otherwise exactly one of the last three events follows. */
  checkForUpdates(feed: string, options: { allowsLower: boolean }): void;
  /** Installs the downloaded version, if there is one; it runs from the next start on. */
  install(): void;
}

export interface FacilityParts {
  version: string;
  target: string;
  publicKey: string | undefined;
  /** Missing for a run from a build folder. */
  installation: Installation | undefined;
}

/** Milliseconds. */
const CHECK_TIMEOUT = 30_000;
const DOWNLOAD_TIMEOUT = 1_800_000;
/**
 * This limit and the next are in bytes, counted while the body arrives.
 */
const LARGEST_RECORD = 1_000_000;
const LARGEST_PACKAGE = 300_000_000;

/** Asks the update feed, and unpacks a new version beside the running one once its signature and hash are right. */
export class UpdateFacility extends EventEmitter<FacilityEvents> implements Facility {
  readonly #parts: FacilityParts;
  /**
   * Known only in memory, and set once the folder is complete.
   */
  #staged: string | undefined;
  #isChecking = false;

  constructor(parts: FacilityParts) {
    super();
    this.#parts = parts;
  }

  checkForUpdates(feed: string, { allowsLower }: { allowsLower: boolean }): void {
    // Comes before the test for a running check, so a refused address throws in either case. A
    // second call during a check starts nothing, and its allowsLower has no effect.
    const url = trusted(new URL(feed));
    if (!this.#isChecking) void this.#check(url, allowsLower);
  }

  install(): void {
    if (this.#staged) this.#parts.installation?.switchTo(this.#staged);
  }

  async #check(feed: URL, allowsLower: boolean): Promise<void> {
    const { installation, publicKey, version } = this.#parts;
    // Names the step that a thrown error belongs to, so it has to change before the next step can
    // throw.
    let failure: UpdateFailure = 'checkFailed';
    let found: FeedRecord | undefined;
    this.#isChecking = true;
    try {
      const record = await readFeed(feed);
      const order = record ? compareVersions(record.version, version) : 0;
      found = order > 0 || (order < 0 && allowsLower) ? record : undefined;
      // A version staged by an earlier check is not fetched again; downloaded is simply emitted
      // once more.
      if (found && found.version !== this.#staged) {
        failure = installation && publicKey ? 'updateFailed' : 'manualOnly';
        if (!installation || !publicKey) throw new Error(`Version ${found.version} has to be installed by hand.`);
        this.emit('available');
        await this.#stage(found, feed, publicKey, installation);
      }
    } catch (error) {
      // Reset before the event, so a listener can start the next check at once.
      this.#isChecking = false;
      this.emit('failed', error instanceof Error ? error : new Error(String(error)), failure);
      return;
    }
    this.#isChecking = false;
    // Stands outside the try, so an error thrown by a listener doesn't raise failed as a second
    // outcome.
    if (found) this.emit('downloaded', found);
    else this.emit('notAvailable');
  }

  async #stage(record: FeedRecord, feed: URL, publicKey: string, installation: Installation): Promise<void> {
    // The signature covers version, target and hash, so it can be checked before the package is
    // fetched. The hash then ties the content to it, whatever address it came from.
    if (!isSignedBy(record, this.#parts.target, publicKey)) throw new Error("The update's signature is wrong.");
    const content = await download(new URL(record.url, feed), LARGEST_PACKAGE, DOWNLOAD_TIMEOUT);
    if (sha256Of(content) !== record.sha256) throw new Error('The package is not the one that was signed.');
    const files = unzipSync(content);
    // Without a package.json the version becomes "undefined.undefined", which equals no valid one,
    // so the package is refused.
    const description = JSON.parse(Buffer.from(files['package.json'] ?? '{}').toString());
    if (versionOf(description) !== record.version) throw new Error('The package holds another version.');

    const folder = installation.folderOf(record.version);
    // Files are written under another name and renamed at the end, so an interrupted run leaves no
    // half-filled folder under the version's name.
    const partial = `${folder}.partial`;
    try {
      rmSync(partial, { recursive: true, force: true });
      for (const [name, data] of Object.entries(files)) if (!name.endsWith('/')) writeInside(partial, name, data);
      // A folder can't be renamed onto one that has files, so an earlier copy has to go first.
      rmSync(folder, { recursive: true, force: true });
      renameSync(partial, folder);
    } finally {
      rmSync(partial, { recursive: true, force: true });
    }
    this.#staged = record.version;
  }
}

/** Nothing when the feed offers nothing. */
async function readFeed(feed: URL): Promise<FeedRecord | undefined> {
  const answer = await download(feed, LARGEST_RECORD, CHECK_TIMEOUT);
  // An empty body is the feed's way to say that there is no update, and it isn't valid JSON.
  if (answer.length === 0) return undefined;
  const { version, notes = '', url, sha256, signature } = JSON.parse(answer.toString());
  // Missing notes become an empty text, but null is refused, as is any other field that isn't
  // text.
  const isRecord = isVersion(version) && [notes, url, sha256, signature].every((field) => typeof field === 'string');
  if (!isRecord) throw new Error("The update server's answer can't be read.");
  return { version, notes, url, sha256, signature };
}

async function download(url: URL, limit: number, timeout: number): Promise<Buffer> {
  // The signal also covers reading the body, so the time limit applies to the whole transfer.
  const response = await fetch(trusted(url), { signal: AbortSignal.timeout(timeout) });
  // After redirects this is the final address, so a detour to plain http is refused before the
  // body is read.
  trusted(new URL(response.url));
  if (!response.ok) throw new Error(`The update server has answered ${response.status}.`);
  const chunks: Uint8Array[] = [];
  let length = 0;
  for await (const chunk of response.body ?? []) {
    length += chunk.length;
    if (length > limit) throw new Error("The update server's answer is too long.");
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

function trusted(url: URL): URL {
  if (url.protocol === 'https:' || (url.protocol === 'http:' && isLoopback(url))) return url;
  throw new Error('Updates are only taken over https.');
}

function writeInside(folder: string, name: string, data: Uint8Array): void {
  // Refuses empty parts, "." and "..", and any part with a backslash or colon, which Windows reads
  // as a separator or drive. So ../../escaped fails at its first part, and /etc/x at the empty one
  // before the slash.
  if (name.split('/').some((part) => /^\.{0,2}$|[\\:]/.test(part)))
    throw new Error('The package names a file outside its folder.');
  const file = join(folder, name);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, data);
}

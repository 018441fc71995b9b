/*
 * Answers questions about the program and the system from the platform, the manifest and the
 * configuration. Each answer is worked out when asked for, and for the update channel and server a
 * configured value goes before the one from the build.
 */
import { hostname, release } from 'node:os';
import { join } from 'node:path';
import type { Config } from '../Config.ts';
import type { Platform } from '../platform/Platform.ts';
import { type Manifest, versionOf } from './Manifest.ts';

/** Facts about the program and the system for the shell's modules. */
export class Utils {
  readonly #platform: Platform;
  readonly #manifest: Manifest;
  readonly #config: Config;

  constructor(platform: Platform, manifest: Manifest, config: Config) {
    this.#platform = platform;
    this.#manifest = manifest;
    this.#config = config;
  }

  isMac(): boolean {
    return this.#platform.os === 'darwin';
  }

  isWindows(): boolean {
    return this.#platform.os === 'win32';
  }

  isLinux(): boolean {
    return this.#platform.os === 'linux';
  }

  /** A property of the build, not the entry of `config.json`. */
  isDebug(): boolean {
    return this.#manifest.debug;
  }

  /**
   * Version 1.2.3 with build 4 gives 1.2.3.4. InstallerHooks stores this text and compares it, so
   * another format would make its work fall due again.
   */
  getAppVersion(): string {
    return versionOf(this.#manifest);
  }

  /**
   * Uses Node's names, as in linux-x64 or win32-x64.
   */
  getTargetPlatform(): string {
    return `${this.#platform.os}-${this.#platform.arch}`;
  }

  getHostname(): string {
    return hostname();
  }

  /**
   * Gives the version without the build number, unlike getAppVersion.
   */
  getAppInfo(): string {
    return [
      `appVersion: ${this.#manifest.version}`,
      `node: ${this.#platform.versions.node}`,
      `platform: ${this.getTargetPlatform()}`,
      `osRelease: ${release()}`,
      `osHostname: ${this.getHostname()}`,
    ].join(', ');
  }

  getComponentVersions(): string {
    // With node as the sole component at 20, the result is node:20.
    return Object.entries(this.#platform.versions)
      .map(([name, version]) => `${name}:${version}`)
      .join(',');
  }

  getBranchName(): string {
    return this.#manifest.buildInfo.branch;
  }

  getRevision(): string {
    return this.#manifest.buildInfo.revision;
  }

  getUpdateChannel(): string {
    // An empty text in the configuration counts as not set, which ?? would not do.
    return this.#config.getText('updateChannel') || this.#manifest.updateChannel;
  }

  getUpdateServer(): string {
    return this.#config.getText('updateServer') || this.#manifest.updateServer;
  }

  /** Where people fetch the program by hand. */
  getDownloadAddress(): string {
    return `${this.getUpdateServer()}/quorvel/client/`;
  }

  getImagePath(name: string): string {
    return join(this.#platform.programFolder, 'src', 'assets', name);
  }
}

import { existsSync, readdirSync, realpathSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';

/**
 * An installed program: a folder for each version below `versions`, the link `current` to one of them, and a launcher
 * that follows the link.
 */
export class Installation {
  constructor(readonly root: string) {}

  /** The installation that contains a program folder; undefined for a build folder. */
  static of(programFolder: string): Installation | undefined {
    const found = new Installation(dirname(dirname(programFolder)));
    return basename(dirname(programFolder)) === 'versions' && existsSync(found.current) ? found : undefined;
  }

  get current(): string {
    return join(this.root, 'current');
  }

  get launcher(): string {
    return join(this.root, process.platform === 'win32' ? 'quorvel.vbs' : 'quorvel');
  }

  folderOf(version: string): string {
    return join(this.root, 'versions', version);
  }

  /** Makes a version the one that starts. The previous one is kept, older ones are removed. */
  switchTo(version: string): void {
    const before = existsSync(this.current) ? basename(realpathSync(this.current)) : undefined;
    const link = `${this.current}.new`;
    rmSync(link, { force: true });
    symlinkSync(this.folderOf(version), link, 'junction');
    if (process.platform === 'win32') rmSync(this.current, { force: true }); // a rename doesn't replace a junction
    renameSync(link, this.current);
    if (before === version) return;
    for (const name of readdirSync(join(this.root, 'versions'))) {
      if (name !== version && name !== before) rmSync(this.folderOf(name), { recursive: true, force: true });
    }
  }
}

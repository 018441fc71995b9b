import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';

/** Installs Debian packages where that needs no question, which is as root; elsewhere it does nothing. */
export function installSystemPackages(
  what: string,
  packages: readonly string[],
  options: readonly string[] = [],
): void {
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) return;
  console.log(`Installing ${what} from the system's packages…`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  spawnSync('apt-get', ['update', '-qq'], { stdio: 'ignore', env });
  spawnSync('apt-get', ['install', '-y', '-qq', ...options, ...packages], {
    stdio: ['ignore', 'ignore', 'inherit'],
    env,
  });
}

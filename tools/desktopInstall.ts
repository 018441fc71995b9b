/*
 * Builds the program and installs the result, or uninstalls it without a build.
 */
import build from './build.ts';
import { DESKTOP_BUILD } from './desktop/build.ts';
import { install, uninstall } from './desktop/install.ts';

/** Installs the desktop program for this user; `--remove` undoes that. */
export default async function desktopInstall(args: string[]): Promise<void> {
  if (args.includes('--remove')) {
    uninstall();
    console.log('Quorvel has been removed. Its settings are still there.');
    return;
  }
  console.log('Building…');
  await build();
  // The installation runs while this message is put together, so a failure there prints no
  // success.
  console.log(`Quorvel is in the launcher now, and starts by ${install(DESKTOP_BUILD).launcher} too.`);
}

// The entry of the desktop program's process.
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Main } from './Main.ts';
import { findChromium, whyNoWindows } from './platform/findChromium.ts';
import { SystemPlatform } from './platform/SystemPlatform.ts';

const chromium = findChromium();
const obstacle = whyNoWindows();
if (!chromium || obstacle) {
  console.error(obstacle);
  process.exit(1);
}
await new Main(new SystemPlatform(dirname(fileURLToPath(import.meta.url)), chromium)).run();

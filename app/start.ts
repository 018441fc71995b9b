// The entry of the desktop program's process.
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { setFlagsFromString } from 'node:v8';
import { Main } from './Main.ts';
import { findChromium, whyNoWindows } from './platform/findChromium.ts';
import { SystemPlatform } from './platform/SystemPlatform.ts';

// forwarded data is freed when the young heap is collected, which a large one puts off for a hundred megabytes
setFlagsFromString('--semi-space-growth-factor=1');

const chromium = findChromium();
const obstacle = whyNoWindows();
if (!chromium || obstacle) {
  console.error(obstacle);
  process.exit(1);
}
await new Main(new SystemPlatform(dirname(fileURLToPath(import.meta.url)), chromium)).run();

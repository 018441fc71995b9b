import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { createServer } from 'vite';
import { needChromium } from './chromium.ts';

const MODES = ['newer-light', 'newer-dark', 'older-light', 'older-dark'];
const PAGES = {
  gallery: 'index.html',
  login: '../webmail/login.html',
  refused: '../webmail/login.html?reason=failure',
  code: '../webmail/2fa.html',
};

/**
 * Shows every widget in every state, for looking at while working on them. `--shots FOLDER` takes pictures of all looks
 * and modes and ends; `--only TITLE` limits them to one section.
 */
export default async function gallery(args: string[]): Promise<void> {
  const folder = optionOf(args, '--shots');
  const server = await createServer({
    configFile: false,
    root: 'app/web',
    logLevel: 'warn',
    // all packages are modules already; preparing them would reload the page in the middle of a picture
    optimizeDeps: { noDiscovery: true },
    // and so would saving a file
    server: { port: Number(process.env.PORT ?? 5200), ...(folder && { hmr: false, watch: null }) },
  });
  await server.listen();
  const address = server.resolvedUrls?.local[0];
  if (!address) throw new Error('The gallery has no address.');
  if (!folder) {
    console.log(`${address}gallery/`);
    return;
  }
  try {
    await takePictures(`${address}gallery/`, folder, optionOf(args, '--only'));
  } finally {
    await server.close();
  }
}

async function takePictures(address: string, folder: string, only: string | undefined): Promise<void> {
  mkdirSync(folder, { recursive: true });
  const browser = await chromium.launch({ executablePath: needChromium() });
  try {
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    page.on('pageerror', (error) => console.error(error.message));
    const take = async (name: string, file: string, mode: string, open?: string) => {
      const [look = '', shade = ''] = mode.split('-');
      const url = new URL(file, address);
      for (const [key, value] of Object.entries({ look, mode: shade, only, open }))
        if (value) url.searchParams.set(key, value);
      await page.emulateMedia({ colorScheme: shade === 'dark' ? 'dark' : 'light' }); // the sign-in pages go by it
      await page.goto(url.href, { waitUntil: 'networkidle' });
      await page.evaluate(() => document.fonts.ready);
      if (open) await page.waitForTimeout(300); // some come after a moment
      await page.screenshot({ path: join(folder, `${name}.png`), fullPage: !open });
    };
    for (const [name, file] of Object.entries(PAGES)) {
      if (only && name !== 'gallery') continue;
      const modes = name === 'gallery' ? MODES : MODES.slice(0, 2); // before the sign-in there is one look
      for (const mode of modes) await take(`${name}-${mode}`, file, mode);
      await page.setViewportSize({ width: 400, height: 800 });
      await take(`${name}-narrow`, file, 'newer-light');
      await page.setViewportSize({ width: 1280, height: 800 });
      // what lies over the page: two modes that have nothing in common show all there is to see
      const opens = await page.evaluate(() => document.documentElement.dataset.opens ?? '');
      for (const open of opens.split(' ').filter(Boolean))
        for (const mode of [MODES[0], MODES[3]]) await take(`${open}-${mode}`, file, mode, open);
    }
  } finally {
    await browser.close();
  }
}

function optionOf(args: string[], name: string): string | undefined {
  const place = args.indexOf(name);
  return place < 0 ? undefined : args[place + 1];
}

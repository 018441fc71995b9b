import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright';
import { needChromium } from './chromium.ts';
import { drawDesktopImages } from './desktop/images.ts';
import { ico } from './ico.ts';

const BRAND = 'app/web/webmail/styles/brand';
const FOLDER = `${BRAND}/icons`;
const SIZES = [16, 32, 48];
/** For the single sign-on page, and for the home screen, which rounds the corners itself. */
const LOGOS = [
  ['logo.png', 168, false],
  ['apple-touch-icon-precomposed.png', 180, true],
] as const;
/** Unread mails by the end of the file's name. */
const COUNTS = { '': '', ...Object.fromEntries(Array.from({ length: 9 }, (_, n) => [n + 1, String(n + 1)])), p: '9+' };

/**
 * Draws the icons anew, after the sign of the product has changed: the page's, one for each number of unread mails, and
 * those of the desktop program.
 */
export default async function pageIcons(): Promise<void> {
  mkdirSync(FOLDER, { recursive: true });
  const sign = readFileSync(`${BRAND}/qvi.svg`, 'utf8');
  const browser = await chromium.launch({ executablePath: needChromium() });
  const page = await browser.newPage();
  for (const [end, count] of Object.entries(COUNTS)) {
    const pictures: Buffer[] = [];
    for (const size of SIZES) {
      await page.setViewportSize({ width: size, height: size });
      await page.setContent(drawing(sign, count, size));
      pictures.push(await page.screenshot({ type: 'png', omitBackground: true }));
    }
    writeFileSync(`${FOLDER}/qvi${end}.ico`, ico(pictures, SIZES));
  }
  for (const [name, size, isOpaque] of LOGOS) {
    await page.setViewportSize({ width: size, height: size });
    await page.setContent(drawing(isOpaque ? sign.replace(/ rx="\d+"/, '') : sign, '', size));
    await page.screenshot({ path: `${BRAND}/logos/${name}`, omitBackground: true });
  }
  await drawDesktopImages(page, sign);
  await browser.close();
}

function drawing(sign: string, count: string, size: number): string {
  const width = count.length > 1 ? 26 : 20;
  const badge =
    count &&
    `<svg viewBox="0 0 32 32" class="badge">
      <rect x="${32 - width}" y="12" width="${width}" height="20" rx="6" fill="#d02f28"/>
      <text class="length${count.length}" x="${32 - width / 2}" y="28" text-anchor="middle" fill="#fff">${count}</text>
    </svg>`;
  return `<style>
    body { margin: 0 }
    svg { position: absolute; inset: 0; width: ${size}px; height: ${size}px }
    text { font: 700 18px 'DejaVu Sans', Arial, sans-serif; letter-spacing: -1px }
    .length2 { font-size: 16px }
  </style>${sign}${badge}`;
}

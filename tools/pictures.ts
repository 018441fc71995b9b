import { mkdirSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright';
import { ICONS, iconSvg } from '../server/data/pictures/icons.ts';
import { photoSvg } from '../server/data/pictures/photo.ts';
import { needChromium } from './chromium.ts';

const FOLDER = 'server/data/pictures/files';
const PHOTOS = { harbour: 'photo-harbour', lake: 'photo-lake', park: 'photo-park' };
const SIGNS = ['logo', 'leaf', 'boat', 'book', 'cup'];
const PHOTO_SIZE = { width: 2400, height: 1600 }; // larger than most screens

/** Makes the picture files of the local server's mails anew, after their drawings have changed. */
export default async function pictures(): Promise<void> {
  mkdirSync(FOLDER, { recursive: true });
  const browser = await chromium.launch({ executablePath: needChromium() });
  const page = await browser.newPage();
  const shoot = async (svg: string, size: { width: number; height: number }, path: string) => {
    await page.setViewportSize(size);
    await page.setContent(`<style>body{margin:0}svg{display:block;width:100vw;height:100vh}</style>${svg}`);
    const isPhoto = path.endsWith('.jpg');
    const options = isPhoto
      ? ({ type: 'jpeg', quality: 72 } as const)
      : ({ type: 'png', omitBackground: true } as const);
    writeFileSync(path, await page.screenshot(options));
  };
  for (const [scene, name] of Object.entries(PHOTOS)) await shoot(photoSvg(scene), PHOTO_SIZE, `${FOLDER}/${name}.jpg`);
  for (const name of SIGNS) {
    const { width, height } = ICONS[name];
    await shoot(iconSvg(name) ?? '', { width, height }, `${FOLDER}/${name}.png`);
  }
  await browser.close();
}

/*
 * Renders SVG drawings in one Chromium page and saves them as JPEG photos, PNG signs and an MP4
 * film of the poster. The page is shared, so the shots must run one after another, each setting
 * its own size and content. The film is recorded inside the page and comes back as numbers, which
 * are turned into bytes here.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright';
import { ICONS, iconSvg } from '../server/data/pictures/icons.ts';
import { photoSvg } from '../server/data/pictures/photo.ts';
import { needChromium } from './chromium.ts';

const FOLDER = 'server/data/pictures/files';
const PHOTOS = { harbour: 'photo-harbour', lake: 'photo-lake', park: 'photo-park' };
const SIGNS = ['logo', 'leaf', 'boat', 'book', 'cup'];
const POSTER = 'app/web/webmail/mail/assistant/ostrelLearnMorePoster.svg';
const PHOTO_SIZE = { width: 2400, height: 1600 }; // larger than most screens

/** Makes the picture files of the local server's mails and its assistant's video anew, after their drawings have changed. */
export default async function pictures(): Promise<void> {
  mkdirSync(FOLDER, { recursive: true });
  const browser = await chromium.launch({ executablePath: needChromium() });
  const page = await browser.newPage();
  const shoot = async (svg: string, size: { width: number; height: number }, path: string) => {
    await page.setViewportSize(size);
    await page.setContent(`<style>body{margin:0}svg{display:block;width:100vw;height:100vh}</style>${svg}`);
    // The ending of the path picks the format: JPEG has no transparency, while a PNG keeps the
    // page's background clear.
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
  // `evaluate` sends the function's source to the page, so `film` can use only its argument and
  // the browser's globals, and must return plain data.
  writeFileSync(`${FOLDER}/walkthrough.mp4`, Buffer.from(await page.evaluate(film, readFileSync(POSTER, 'utf8'))));
  await browser.close();
}

/** Runs in the page: three seconds in which the drawing is uncovered. VP9, which every build of Chromium plays. */
async function film(svg: string): Promise<number[]> {
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  await image.decode();
  const canvas = Object.assign(document.createElement('canvas'), { width: image.width, height: image.height });
  const context = canvas.getContext('2d');
  const recorder = new MediaRecorder(canvas.captureStream(), {
    mimeType: 'video/mp4;codecs=vp9',
    videoBitsPerSecond: 100_000,
  });
  // Started without a time slice, the recorder delivers everything in one event after `stop()`, so
  // the first event is the whole film.
  const recorded = new Promise<Blob>((done) => recorder.addEventListener('dataavailable', ({ data }) => done(data)));
  recorder.start();
  for (let step = 1; step <= 30; step++) {
    // Step 15 of 30 draws the upper half; the last step draws all of it.
    const height = (image.height * step) / 30;
    context?.drawImage(image, 0, 0, image.width, height, 0, 0, image.width, height);
    // The recorder runs in real time: 30 waits of 100 ms make the three seconds.
    await new Promise((done) => setTimeout(done, 100));
  }
  recorder.stop();
  return [...new Uint8Array(await (await recorded).arrayBuffer())];
}

/*
 * Renders SVG strings in a browser page and saves the screenshots as PNG and ICO files in one
 * asset folder. The inner helpers build on each other: one takes a picture, two others turn its
 * pictures into files, and the body goes through the images one after another. They share a single
 * page whose size and content change for each picture, so every call has to be awaited before the
 * next begins.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright';
import { SMALL_SIZES } from '../../app/platform/images.ts';
import { ico } from '../ico.ts';

const FOLDER = 'app/assets';

/** The marks of the chat statuses, around the point 24, 24. Their shapes differ too, for colour-blind users. */
const MARKS = {
  available: '<circle r="7" fill="#15a04a"/><path d="m-3.6 0 2.6 2.8 4.6-5.4" stroke="#fff"/>',
  away: '<circle r="7" fill="#f0a91e"/><path d="M0-4v4.4h3.6" stroke="#3a2600"/>',
  dnd: '<circle r="7" fill="#d93a32"/><path d="M-3.6 0h7.2" stroke="#fff" stroke-width="3"/>',
  offline: '<circle r="5.5" fill="#fff" stroke="#667084" stroke-width="3"/>',
};

/** Draws the tray's, the task bar's and the launcher's images from the sign of the product. */
export async function drawDesktopImages(page: Page, sign: string): Promise<void> {
  mkdirSync(FOLDER, { recursive: true });
  const draw = async (svg: string, size: number) => {
    await page.setViewportSize({ width: size, height: size });
    await page.setContent(
      `<style>body { margin: 0 } svg { position: absolute; inset: 0; width: ${size}px; height: ${size}px }</style>${svg}`,
    );
    // What the drawing leaves free stays transparent; without omitBackground the page's white
    // would fill it.
    return page.screenshot({ type: 'png', omitBackground: true });
  };
  const writeIco = async (name: string, svg: string, sizes = [16, 24, 32]) => {
    const pictures: Buffer[] = [];
    for (const size of sizes) pictures.push(await draw(svg, size));
    writeFileSync(`${FOLDER}/${name}.ico`, ico(pictures, sizes));
  };
  const writePngs = async (name: string, svg: string) => {
    writeFileSync(`${FOLDER}/${name}.png`, await draw(svg, 32));
    for (const size of SMALL_SIZES) writeFileSync(`${FOLDER}/${name}@${size}.png`, await draw(svg, size));
  };

  // the sign's own blue would sink into a dark panel
  const forPanels = sign.replaceAll('#133d69', '#2266b0');
  await writePngs('badge-32', forPanels);
  await writeIco('systray', forPanels);
  for (const [status, mark] of Object.entries(MARKS)) {
    const style = 'fill="none" stroke-width="2.2" stroke-linecap="round" stroke-linejoin="round"';
    // The page's absolute positioning lays both drawings over each other, the mark on top. The
    // white disc behind the mark ends at 23.5 + 8.5 = 32, just at the edge of the view box.
    const marked = `${forPanels}<svg viewBox="0 0 32 32"><g transform="translate(23.5 23.5)" ${style}><circle r="8.5" fill="#fff"/>${mark}</g></svg>`;
    await writePngs(`im-${status}`, marked);
    await writeIco(`im-${status}`, marked);
  }
  writeFileSync(`${FOLDER}/icon.png`, await draw(sign, 256));
  await writeIco('setup-icon', sign, [16, 32, 48, 256]);
  // Nine pictures show their number; overlay10 shows 9+, in the smaller type that two characters
  // need.
  for (let count = 1; count <= 10; count++) {
    const font = `font-family="DejaVu Sans, Arial" font-weight="700" font-size="${count > 9 ? 17 : 22}"`;
    const text = `<text x="16" y="23" text-anchor="middle" fill="#fff" ${font}>${count > 9 ? '9+' : count}</text>`;
    await writeIco(
      `overlay${count}`,
      `<svg viewBox="0 0 32 32"><circle cx="16" cy="16" r="16" fill="#d02f28"/>${text}</svg>`,
      [16, 32],
    );
  }
}

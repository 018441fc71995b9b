/*
 * Builds the page for mails once, then opens a fresh page of one browser for each hostile mail and
 * times it from the call of `show` to a finished screenshot. Building and loading stay outside the
 * time, since the clock starts only when `window.show` exists. The four collections are merged by
 * name, so of two mails with the same name the later one would be measured alone.
 */
import { type Browser, chromium } from 'playwright';
import { DEEP_MAILS, LONG_TEXTS, SLOW_STYLES, SLOW_TO_PAINT } from '../app/web/webmail/common/html/testSlowMails.ts';
import { needChromium } from '../tools/chromium.ts';
import { buildPage } from './helpers/measurePage.ts';

/**
 * Milliseconds. It bounds the screenshot alone, as `page.evaluate` has no time limit of its own.
 */
const LONGEST = 60_000;

/** From the text of a mail that is made to stop the window to its picture on the screen. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const built = await buildPage('bench/pages/mail.ts');
  const browser = await chromium.launch({ executablePath: needChromium() });
  const times = [];
  try {
    for (const [name, mail] of Object.entries({ ...DEEP_MAILS, ...SLOW_STYLES, ...LONG_TEXTS, ...SLOW_TO_PAINT })) {
      times.push({ name: `hostile mail: ${name}`, value: await timeToPaint(browser, built, mail), unit: 'ms' });
    }
  } finally {
    await browser.close();
  }
  return times;
}

async function timeToPaint(browser: Browser, built: { code: string; style: string }, mail: string): Promise<number> {
  const page = await browser.newPage({ viewport: { width: 900, height: 900 } });
  await page.setContent('<!doctype html><html data-look="newer" data-mode="light"><body></body></html>');
  await page.addStyleTag({ content: built.style });
  await page.addScriptTag({ type: 'module', content: built.code });
  await page.waitForFunction('window.show');
  const start = performance.now();
  // The mail travels as a JSON literal, so its quotes, backslashes and line breaks can't end the
  // string.
  await page.evaluate(`show(${JSON.stringify(mail)})`);
  await page.screenshot({ timeout: LONGEST }); // only this waits for the pixels
  const time = performance.now() - start;
  await page.close();
  return time;
}

import { chromium } from 'playwright';
import { build } from 'vite';
import { needChromium } from '../../tools/chromium.ts';

/** Runs the function `measure` of a page script in a real browser, built as it is shipped. */
export async function measurePage<T>(script: string): Promise<T> {
  const { code, style } = await buildPage(script);
  const browser = await chromium.launch({ executablePath: needChromium() });
  try {
    const page = await browser.newPage({ viewport: { width: 400, height: 900 } });
    page.on('pageerror', (error) => console.error(error.message));
    await page.setContent('<!doctype html><html data-look="newer" data-mode="light"><body></body></html>');
    await page.addStyleTag({ content: style });
    await page.addScriptTag({ type: 'module', content: code });
    await page.waitForFunction('window.measure');
    return await page.evaluate(() => (window as unknown as { measure(): Promise<T> }).measure());
  } finally {
    await browser.close();
  }
}

/** The script of a page, with its style sheet, as they are shipped. */
export async function buildPage(script: string): Promise<{ code: string; style: string }> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    build: {
      write: false,
      target: 'es2022',
      cssCodeSplit: false,
      // the page takes one script, also of code that the client loads late
      rolldownOptions: { input: script, output: { codeSplitting: false } },
    },
  });
  const files = 'output' in built ? built.output : Array.isArray(built) ? built.flatMap(({ output }) => output) : [];
  return {
    code: files.map((file) => (file.type === 'chunk' ? file.code : '')).join('\n'),
    style: files.map((file) => (file.fileName.endsWith('.css') && 'source' in file ? file.source : '')).join('\n'),
  };
}

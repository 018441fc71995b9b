import { chromium } from 'playwright';
import { build } from 'vite';
import { needChromium } from '../tools/chromium.ts';

/** The list of 25,000 records in groups, of two heights, in a real browser and as it is shipped. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    build: {
      write: false,
      target: 'es2022',
      cssCodeSplit: false,
      rolldownOptions: { input: 'bench/pages/list.ts' },
    },
  });
  const files = 'output' in built ? built.output : Array.isArray(built) ? built.flatMap(({ output }) => output) : [];
  const script = files.map((file) => (file.type === 'chunk' ? file.code : '')).join('\n');
  const style = files.map((file) => (file.fileName.endsWith('.css') && 'source' in file ? file.source : '')).join('\n');

  const browser = await chromium.launch({ executablePath: needChromium() });
  try {
    const page = await browser.newPage({ viewport: { width: 400, height: 900 } });
    page.on('pageerror', (error) => console.error(error.message));
    await page.setContent('<!doctype html><html data-look="newer" data-mode="light"><body></body></html>');
    await page.addStyleTag({ content: style });
    await page.addScriptTag({ type: 'module', content: script });
    await page.waitForFunction('window.measure');
    const { far, first, near } = await page.evaluate(() => {
      return (window as unknown as { measure(): Promise<{ first: number; near: number; far: number }> }).measure();
    });
    return [
      { name: 'list of 25,000 records: first drawing', value: first, unit: 'ms' },
      { name: 'list of 25,000 records: script per frame, scrolled by wheel', value: near, unit: 'ms' },
      { name: 'list of 25,000 records: script per frame, all rows new', value: far, unit: 'ms' },
    ];
  } finally {
    await browser.close();
  }
}

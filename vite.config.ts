import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { defineConfig, normalizePath } from 'vite';
import { startChunk } from './tools/startChunk.ts';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));
const inClient = (path: string) => normalizePath(at(`app/web/webmail/${path}`));

const SMALL_PAGES = ['blank', 'notification', 'popupdetection', 'login', '2fa'].map((page) => inClient(`${page}.html`));

function soundsTag(): string {
  const folder = at('app/web/webmail/sounds');
  const hash = createHash('md5');
  for (const name of readdirSync(folder).sort()) hash.update(readFileSync(`${folder}/${name}`));
  return hash.digest('hex');
}

/** The web client: its pages lie at the top of the build, all that they load below `resource/`. */
export default defineConfig({
  root: at('app/web/webmail'),
  base: '/webmail/',
  publicDir: false,
  define: { 'import.meta.env.VITE_SOUNDS_TAG': JSON.stringify(soundsTag()) },
  plugins: [
    {
      // nothing is seen before the client has set its look, where the browser knows how to wait for that
      name: 'look-first',
      transformIndexHtml: {
        order: 'post',
        handler: (page) => page.replace('<script type="module"', '<script type="module" blocking="render"'),
      },
    },
  ],
  build: {
    outDir: at('dist/client'),
    emptyOutDir: true,
    assetsDir: 'resource',
    target: 'es2022',
    // the colours are written with light-dark() and relative colours, as these browsers know them
    cssTarget: ['chrome123', 'edge123', 'firefox128', 'safari18'],
    modulePreload: { polyfill: false },
    reportCompressedSize: false,
    chunkSizeWarningLimit: 500, // the start script has a limit of its own
    manifest: 'manifest.json', // the sign-in pages fetch the client by it while people type
    rolldownOptions: {
      input: [inClient('index.html'), ...SMALL_PAGES],
      output: { codeSplitting: { groups: [startChunk(['main.ts', 'mail/module.ts'].map(inClient), SMALL_PAGES)] } },
    },
  },
});

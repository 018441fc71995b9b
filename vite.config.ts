import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The web client: its pages lie at the top of the build, all that they load below `resource/`. */
export default defineConfig({
  root: at('app/web/webmail'),
  base: '/webmail/',
  publicDir: false,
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
    chunkSizeWarningLimit: 400,
    manifest: 'manifest.json', // the sign-in pages fetch the client by it while people type
    rolldownOptions: {
      input: ['index', 'blank', 'notification', 'popupdetection', 'login', '2fa'].map((page) =>
        at(`app/web/webmail/${page}.html`),
      ),
    },
  },
});

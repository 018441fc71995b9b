import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { defineConfig, type InlineConfig, normalizePath, type Plugin } from 'vite';
import { withBuildHash } from './tools/buildHash.ts';
import { scriptsAhead } from './tools/scriptsAhead.ts';
import { smallChunk, startChunk } from './tools/startChunk.ts';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));
const inClient = (path: string) => normalizePath(at(`app/web/webmail/${path}`));

const FIRST = ['main.ts', 'mail/module.ts'].map(inClient);

const SMALL_PAGES = ['blank', 'notification', 'popupdetection', 'login', '2fa', 'sso'].map((page) =>
  inClient(`${page}.html`),
);

function soundsTag(): string {
  const folder = at('app/web/webmail/sounds');
  const hash = createHash('md5');
  for (const name of readdirSync(folder).sort()) hash.update(readFileSync(`${folder}/${name}`));
  return hash.digest('hex');
}

const { version } = JSON.parse(readFileSync(at('package.json'), 'utf8'));
/** Error reports name it. */
const VERSION = {
  'import.meta.env.VITE_VERSION': JSON.stringify(`${version}.${process.env.QUORVEL_BUILD_NUMBER ?? 1}`),
};

const TARGETS = {
  target: 'es2022',
  // the colours are written with light-dark() and relative colours, as these browsers know them
  cssTarget: ['chrome123', 'edge123', 'firefox128', 'safari18'],
  modulePreload: { polyfill: false },
  reportCompressedSize: false,
};

/** Notes for translators are of no use in a browser. */
const withoutNotes: Plugin = {
  name: 'without-notes',
  enforce: 'pre',
  transform: {
    filter: { code: /\bt_comment:/ },
    handler: (code) => code.replace(/\bt_comment:\s*(['"])(?:\\.|(?!\1).)*\1,?/g, ''),
  },
};

const BESIDE_CLIENT: InlineConfig = {
  configFile: false,
  logLevel: 'warn',
  root: at('app/web'),
  publicDir: false,
  plugins: [withoutNotes],
};

/** The pages of sync folders. They use the component framework; in the client's build they would split its start script. */
export const integrationPages: InlineConfig = {
  ...BESIDE_CLIENT,
  build: {
    ...TARGETS,
    outDir: at('dist/pages'),
    emptyOutDir: false,
    assetsDir: 'integration/resource',
    rolldownOptions: {
      input: ['index', 'mobile/dialog', 'mobile/phone'].map((page) => at(`app/web/integration/${page}.html`)),
    },
  },
};

/** The error reporter as one classic script, for pages that aren't the client. */
export const reporterScript: InlineConfig = {
  ...BESIDE_CLIENT,
  define: VERSION,
  build: {
    ...TARGETS,
    outDir: at('dist/pages/weblib/int/webAssist'),
    emptyOutDir: false,
    rolldownOptions: {
      input: at('app/web/weblib/int/webAssist/standalone.ts'),
      output: { format: 'iife', entryFileNames: 'webAssist.js' },
    },
  },
};

/** The web client: its pages lie at the top of the build, all that they load below `resource/`. */
export default defineConfig({
  root: at('app/web/webmail'),
  base: '/webmail/',
  publicDir: false,
  define: { ...VERSION, 'import.meta.env.VITE_SOUNDS_TAG': JSON.stringify(soundsTag()) },
  plugins: [
    withoutNotes,
    scriptsAhead,
    { name: 'build-hash', transformIndexHtml: withBuildHash },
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
    ...TARGETS,
    modulePreload: {
      polyfill: false,
      // by itself the build doesn't name a script that imports no other
      resolveDependencies: (script, others) => (others.length > 0 ? others : [script]),
    },
    chunkSizeWarningLimit: 500, // the start script has a limit of its own
    manifest: 'manifest.json', // the sign-in pages fetch the client by it while people type
    rolldownOptions: {
      input: [inClient('index.html'), ...SMALL_PAGES],
      output: {
        codeSplitting: {
          groups: [startChunk(FIRST, SMALL_PAGES), smallChunk(FIRST, SMALL_PAGES)],
        },
      },
    },
  },
});

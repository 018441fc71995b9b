import { copyFileSync, rmSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { build, type InlineConfig, type Plugin } from 'vite';

const LIBRARY = 'weblib/int/lib';
const DEFINITIONS = ['accessPolicyDialog', 'accessPolicyGrid', 'activeConnectionGrid', 'addAlias', 'companyContacts'];

/** The widget library, the administration's definitions, and the local server's page for them. */
export async function buildLibrary(folder: string, plugin: Plugin): Promise<void> {
  const buildScript = (source: string, target: string, minify = true) =>
    build(scriptConfig(source, target, minify, plugin));
  await Promise.all([
    buildScript(`app/web/${LIBRARY}/tLib.ts`, `${folder}/${LIBRARY}/tLib.js`),
    buildScript(`app/web/${LIBRARY}/wrapper.ts`, `${folder}/${LIBRARY}/wrapper.js`),
    buildScript(`app/web/${LIBRARY}/wrapper.ts`, `${folder}/${LIBRARY}/debug/wrapper.js`, false),
    buildScript('server/admin/page/host.ts', `${folder}/admin/host.js`),
    ...DEFINITIONS.map((name) => buildScript(`app/web/admin/${name}.ts`, `${folder}/admin/${name}.js`)),
  ]);
  // the readable script uses the same style sheet as the other
  for (const unused of ['tLib.css', 'resource']) rmSync(`${folder}/${LIBRARY}/debug/${unused}`, { recursive: true });
  copyFileSync('server/admin/page/index.html', `${folder}/admin/index.html`);
}

/** A classic script with all that it imports, under a fixed name: pages request these while they are parsed. */
function scriptConfig(source: string, target: string, minify: boolean, plugin: Plugin): InlineConfig {
  return {
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    base: './',
    plugins: [plugin],
    build: {
      outDir: dirname(target),
      emptyOutDir: false,
      target: 'es2022',
      cssTarget: ['chrome123', 'edge123', 'firefox128', 'safari18'],
      cssCodeSplit: false,
      minify,
      modulePreload: false,
      reportCompressedSize: false,
      rolldownOptions: {
        input: source,
        output: {
          format: 'iife',
          entryFileNames: basename(target),
          assetFileNames: ({ names }) => (names[0].endsWith('.css') ? 'tLib.css' : 'resource/[name]-[hash][extname]'),
        },
      },
    },
  };
}

import { readFileSync } from 'node:fs';
import { brotliCompressSync } from 'node:zlib';

/** In kB, packed by Brotli, as browsers get it over https. It leaves room for small changes, not for another module. */
export const START_SCRIPT_LIMIT = 120;

type Manifest = Record<string, { file: string; imports?: string[] }>;

/** The size in kB, packed by Brotli, of the scripts before the mail list, in a build of the client. */
export function startScriptSize(folder: string): number {
  const manifest: Manifest = JSON.parse(readFileSync(`${folder}/manifest.json`, 'utf8'));
  const needed = new Set(['index.html']);
  let bytes = 0;
  // a set's loop also visits what is added meanwhile
  for (const name of needed) {
    if (!manifest[name]) throw new Error(`The build has no chunk for ${name}`);
    for (const imported of manifest[name].imports ?? []) needed.add(imported);
    bytes += brotliCompressSync(readFileSync(`${folder}/${manifest[name].file}`)).length;
  }
  return bytes / 1000;
}

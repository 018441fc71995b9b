import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { globSync } from 'tinyglobby';

let hash: string | undefined;

/** 32 hexadecimal digits that change with anything that goes into a build of the web pages. */
export function buildHash(): string {
  if (hash) return hash;
  const cwd = fileURLToPath(new URL('..', import.meta.url));
  const inputs = ['app/web/**', 'server/admin/page/**', 'tools/**', 'vite.config.ts', 'package-lock.json'];
  const digest = createHash('md5');
  for (const file of globSync(inputs, { cwd, ignore: ['**/*.test.ts'] }).sort())
    digest.update(file).update(readFileSync(`${cwd}/${file}`));
  digest.update(JSON.stringify(Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'))));
  hash = digest.digest('hex');
  return hash;
}

/** Sources write `?v=BUILD_HASH` behind the addresses of files whose names never change. */
export const withBuildHash = (text: string): string => text.replace(/\bBUILD_HASH\b/g, buildHash);

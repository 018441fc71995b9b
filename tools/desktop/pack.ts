import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { strToU8, zipSync } from 'fflate';
import { globSync } from 'tinyglobby';
import type { Manifest } from '../../app/utils/Manifest.ts';

/** A built program as an update package, with these changes to its description. */
export function pack(built: string, changes: Partial<Manifest>): Uint8Array {
  const files = globSync('**', { cwd: built, dot: true }).map((name) => [name, readFileSync(join(built, name))]);
  const description = { ...JSON.parse(readFileSync(join(built, 'package.json'), 'utf8')), ...changes };
  return zipSync({ ...Object.fromEntries(files), 'package.json': strToU8(JSON.stringify(description, null, 2)) });
}

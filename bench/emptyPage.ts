import { gzipSync } from 'node:zlib';
import { buildPage } from './helpers/measurePage.ts';

/** What every page of the client carries, whatever it shows: the script of the component framework's core. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const { code } = await buildPage('bench/pages/empty.ts');
  return [{ name: 'empty page: script, compressed', value: gzipSync(code).byteLength / 1000, unit: 'kB' }];
}

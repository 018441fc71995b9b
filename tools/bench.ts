import { basename } from 'node:path';
import build from './build.ts';

type Measure = () => Promise<{ name: string; value: number; unit: string }[]>;

// files without a measurement of their own help the others
const files = import.meta.glob<Measure | undefined>('../bench/*.ts', { import: 'default', eager: true });

/** Measures the built client and the local server; names of files in `bench/` limit it to these. */
export default async function bench(wanted: string[]): Promise<void> {
  if (!process.env.QUORVEL_BUILD) await build();
  for (const [file, measure] of Object.entries(files)) {
    const name = basename(file, '.ts');
    if (!measure || (wanted.length > 0 && !wanted.includes(name))) continue;
    try {
      // one after the other, so that none slows down the next
      for (const { name, unit, value } of await measure()) {
        console.log(`${value.toFixed(value < 10 ? 2 : 0).padStart(8)} ${unit.padEnd(3)} ${name}`);
      }
    } catch (error) {
      console.error(`${name}:`, error);
      process.exitCode = 1;
    }
  }
}

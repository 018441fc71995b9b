import { existsSync, readdirSync } from 'node:fs';
import { runnerImport } from 'vite';
import build from './build.ts';

interface Measurement {
  name: string;
  value: number;
  unit: string;
}

/** Runs the measurements in `bench/`, or those that are named: `npm run bench -- start list`. */
export default async function bench(names: string[]): Promise<void> {
  const files = readdirSync('bench').filter((file) => file.endsWith('.ts'));
  const known = files.map((file) => file.slice(0, -3));
  const unknown = names.filter((name) => !known.includes(name));
  if (unknown.length > 0) throw new Error(`There is no ${unknown.join(', ')}. Choose from ${known.join(', ')}.`);
  // another build can be named, so that a client under construction is measured without the common one
  if (!process.env.QUORVEL_BUILD || !existsSync(process.env.QUORVEL_BUILD)) await build();
  for (const name of names.length > 0 ? names : known) {
    const { module } = await runnerImport<{ default(): Promise<Measurement[]> }>(`./bench/${name}.ts`, {
      configFile: false,
      logLevel: 'error',
    });
    for (const { name, value, unit } of await module.default()) {
      console.log(`${value.toFixed(value < 10 ? 2 : 0).padStart(8)} ${unit.padEnd(3)} ${name}`);
    }
  }
  process.exit(0);
}

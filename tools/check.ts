/*
 * Runs the compiler and the linter as child processes side by side, then the import check, and
 * turns the results into one yes or no, which check reports as the exit code.
 */
import { spawn } from 'node:child_process';
import { wrongImports } from './imports.ts';

/** Types, lint, formatting and what files may import: all that can be said without running anything. */
export default async function check(): Promise<void> {
  if (!(await isSound())) process.exitCode = 1;
}

export async function isSound(): Promise<boolean> {
  const results = await Promise.all([
    run('types', 'node_modules/typescript/bin/tsc', '--noEmit', '-p', '.'),
    run(
      'lint and formatting',
      'node_modules/@biomejs/biome/bin/biome',
      'ci',
      '--colors=off',
      '--error-on-warnings',
      '.',
    ),
  ]);
  const wrong = wrongImports();
  console.log(wrong.length ? wrong.join('\n') : 'imports: good');
  return results.every(Boolean) && wrong.length === 0;
}

/**
 * Keeps the output until the process ends, so that the reports of two parallel runs don't mix. An
 * end by signal gives the code null and counts as failure.
 */
function run(name: string, script: string, ...args: string[]): Promise<boolean> {
  return new Promise((done) => {
    const child = spawn(process.execPath, [script, ...args], { stdio: ['ignore', 'pipe', 'pipe'] });
    let said = '';
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (said += text));
    child.on('exit', (code) => {
      console.log(code === 0 ? `${name}: good` : `${name}:\n${said}`);
      done(code === 0);
    });
  });
}

/*
 * Runs the built server as a child process and finishes when that ends, building first if the
 * server or the client is missing.
 */
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import build from './build.ts';
import { certificateOptions } from './localCertificate.ts';

/** Starts the local server alone, with the client that was built last. */
export default async function server(args: string[]): Promise<void> {
  if (!existsSync('dist/server/main.js') || !existsSync('dist/client/index.html')) await build(['--web']);
  await runServer(args);
}

/** Options in `args` replace the usual ones. */
export async function runServer(args: string[], seen?: (text: string) => void): Promise<void> {
  const usual = ['--client', 'dist/client', ...(await certificateOptions())];
  const child = spawn(process.execPath, ['dist/server/main.js', ...usual, ...args], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // Output is piped so that it can be both shown and handed to `seen`, in chunks that needn't end
  // with a line.
  child.stdout.on('data', (text: Buffer) => {
    process.stdout.write(text);
    seen?.(String(text));
  });
  // With these handlers Node no longer exits on the signal itself, but waits for the child.
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => child.kill(signal));
  return new Promise((done, failed) => {
    child.on('error', failed);
    child.on('exit', (code) => {
      // The code is null when a signal ended the child, which counts as 0.
      process.exitCode = code ?? 0;
      done();
    });
  });
}

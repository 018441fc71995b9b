/*
 * Calls the certificate tool three times on one file in a temporary folder, each call starting
 * from what the last one left.
 */
import { X509Certificate } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runnerImport } from 'vite';
import { expect, onTestFinished, test } from 'vitest';

test('a certificate is made, kept and replaced when the tool is loaded as `npm start` loads it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'certificate-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'localhost.pem');
  // this loader closes before the command runs: a later `import()` would fail
  const { module } = await runnerImport<typeof import('./localCertificate.ts')>('./tools/localCertificate.ts', {
    configFile: false,
    logLevel: 'error',
  });
  const start = () => module.certificateOptions(file).then(() => new X509Certificate(readFileSync(file)));
  const first = await start();
  // `checkIP` gives undefined when no alternative name matches, so the address needs an entry
  // beside `localhost`.
  expect(first.checkIP('127.0.0.1')).toBeDefined();
  expect((await start()).fingerprint).toBe(first.fingerprint);
  // This text can't be parsed as a certificate, so the next call deletes the file and makes a new
  // one.
  writeFileSync(file, 'damaged');
  expect((await start()).fingerprint).not.toBe(first.fingerprint);
}, 60_000);

import { X509Certificate } from 'node:crypto';
import { existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { generate } from 'selfsigned';

const DAY = 86_400_000;
/** Some browsers refuse a certificate that lasts much longer than a year. */
const LIFETIME = 365 * DAY;

/** The options that give the local server its encrypted address: a self-signed certificate, made when there is none. */
export async function certificateOptions(file = '.cache/localhost.pem'): Promise<string[]> {
  if (existsSync(file) && !isUsable(file)) rmSync(file, { force: true });
  if (!existsSync(file)) keep(file, await makeCertificate());
  return ['--key', file, '--cert', file];
}

function isUsable(file: string): boolean {
  try {
    return Date.parse(new X509Certificate(readFileSync(file)).validTo) > Date.now() + DAY;
  } catch {
    return false; // a damaged file is replaced like an expired one
  }
}

async function makeCertificate(): Promise<string> {
  const altNames = [
    { type: 2, value: 'localhost' },
    { type: 7, ip: '127.0.0.1' },
  ] as const;
  const made = await generate([{ name: 'commonName', value: 'localhost' }], {
    keyType: 'ec',
    algorithm: 'sha256',
    notBeforeDate: new Date(Date.now() - DAY),
    notAfterDate: new Date(Date.now() + LIFETIME),
    extensions: [{ name: 'subjectAltName', altNames: [...altNames] }],
  });
  return `${made.cert}\n${made.private}\n`;
}

/** Of several processes that start side by side the first one wins: the others' servers may be reading its file. */
function keep(file: string, content: string): void {
  const own = `${file}.${crypto.randomUUID()}`;
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(own, content, { mode: 0o600 });
  try {
    linkSync(own, file);
  } catch (error) {
    if (!existsSync(file)) throw error;
  } finally {
    rmSync(own);
  }
}

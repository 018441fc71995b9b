import { createPrivateKey, createPublicKey } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { signPackage } from '../app/updates/feedRecord.ts';
import { readManifest, versionOf } from '../app/utils/Manifest.ts';
import build from './build.ts';
import { DESKTOP_BUILD } from './desktop/build.ts';
import { pack } from './desktop/pack.ts';

const FOLDER = 'dist/packages';

/** Makes an update package for this system, and the record for the update feed. `--key` names a private Ed25519 key. */
export default async function desktopPack(args: string[]): Promise<void> {
  const { values } = parseArgs({ args, options: { key: { type: 'string' }, notes: { type: 'string' } } });
  const key = values.key ? createPrivateKey(readFileSync(values.key)) : undefined;
  if (key?.asymmetricKeyType !== 'ed25519') {
    console.error('Name the signing key with --key FILE; "openssl genpkey -algorithm ed25519" makes one.');
    process.exit(1);
  }
  await build();
  const manifest = readManifest(DESKTOP_BUILD);
  const version = versionOf(manifest);
  // the next update will be signed with the same key, unless the build names another
  const updateKey = manifest.updateKey ?? createPublicKey(key).export({ type: 'spki', format: 'pem' }).toString();
  const content = pack(DESKTOP_BUILD, { updateKey });
  const target = `${process.platform}-${process.arch}`;
  const record = signPackage(content, { version, target, notes: values.notes ?? '', url: `${version}.zip` }, key);
  mkdirSync(FOLDER, { recursive: true });
  writeFileSync(`${FOLDER}/${version}.zip`, content);
  writeFileSync(`${FOLDER}/${version}.json`, JSON.stringify(record, null, 2));
  console.log(`${FOLDER}/${version}.zip is the package for ${target}, and ${version}.json its record for the feed.`);
}

import { createHash, type KeyLike, sign, verify } from 'node:crypto';

/** What the update feed answers when it has a version to offer. */
export interface FeedRecord {
  version: string;
  notes: string;
  /** The package's address, which may be relative to the feed's. */
  url: string;
  /** Of the package, in hexadecimal digits. */
  sha256: string;
  /** Ed25519 over version, target and hash, in base64. */
  signature: string;
}

export const sha256Of = (content: Uint8Array): string => createHash('sha256').update(content).digest('hex');

/** The record for a package; `target` is the system and architecture that it runs on. */
export function signPackage(
  content: Uint8Array,
  { version, target, notes, url }: Pick<FeedRecord, 'version' | 'notes' | 'url'> & { target: string },
  privateKey: KeyLike,
): FeedRecord {
  const sha256 = sha256Of(content);
  const signature = sign(null, signedText(version, target, sha256), privateKey).toString('base64');
  return { version, notes, url, sha256, signature };
}

export function isSignedBy({ version, sha256, signature }: FeedRecord, target: string, publicKey: KeyLike): boolean {
  return verify(null, signedText(version, target, sha256), publicKey, Buffer.from(signature, 'base64'));
}

const signedText = (version: string, target: string, sha256: string) => Buffer.from(`${version}\n${target}\n${sha256}`);

/*
 * Builds one TLS context from several certificate sources at the first call and keeps it, so a
 * bundle changed later counts only after a restart.
 */
import { existsSync, readFileSync } from 'node:fs';
import { createSecureContext, rootCertificates, type SecureContext } from 'node:tls';

const SYSTEM_BUNDLES = [
  '/etc/ssl/certs/ca-certificates.crt',
  '/etc/pki/tls/certs/ca-bundle.crt',
  '/etc/ssl/ca-bundle.pem',
  '/etc/ssl/cert.pem',
];

let context: SecureContext | undefined;

/** Trusts Node's own authorities and the system's bundle, where a company keeps its own. */
export function trustedRoots(): SecureContext {
  context ??= readRoots(); // takes long
  return context;
}

function readRoots(): SecureContext {
  const { NODE_EXTRA_CA_CERTS, SSL_CERT_FILE } = process.env;
  const isThere = (file: string | undefined): file is string => file !== undefined && existsSync(file);
  // The first existing bundle is enough, and SSL_CERT_FILE goes before the usual places;
  // NODE_EXTRA_CA_CERTS comes on top.
  const files = [[SSL_CERT_FILE, ...SYSTEM_BUNDLES].find(isThere), NODE_EXTRA_CA_CERTS].filter(isThere);
  // `ca` replaces Node's default list, so that has to be named too.
  return createSecureContext({ ca: [...rootCertificates, ...files.map((file) => readFileSync(file))] });
}

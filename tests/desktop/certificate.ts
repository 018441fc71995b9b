import { execFileSync } from 'node:child_process';
import { join } from 'node:path';

/** Makes a key and a certificate for 127.0.0.1 that no authority has signed. Node can't, so the system's tool does. */
export function selfSignedCertificate(folder: string): { keyFile: string; certFile: string } {
  const [keyFile, certFile] = [join(folder, 'key.pem'), join(folder, 'cert.pem')];
  const options = 'req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -days 2 -subj /CN=test';
  const names = ['-addext', 'subjectAltName=IP:127.0.0.1'];
  execFileSync('openssl', [...options.split(' '), ...names, '-keyout', keyFile, '-out', certFile], { stdio: 'ignore' });
  return { keyFile, certFile };
}

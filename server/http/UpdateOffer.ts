import { generateKeyPairSync } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { strToU8, zipSync } from 'fflate';
import { signPackage } from '../../app/updates/feedRecord.ts';
import { send, textAnswer } from './answer.ts';

export type UpdateOrder = {
  /** An `altered` package differs from the signed one; a `broken` one ends halfway. */
  offer?: 'nothing' | 'good' | 'altered' | 'broken';
  version?: string;
  /** A packed program; without one the package holds a program that only prints its version. */
  file?: string;
};

const FEED = '/quorvel/client/latest';
const PACKAGES = '/quorvel/client/packages/';

/** The update feed of the desktop program. Its key is made at the start, so nothing else is ever signed with it. */
export class UpdateOffer {
  readonly #keys = generateKeyPairSync('ed25519');
  #offered: { offer: UpdateOrder['offer']; version: string; content: Uint8Array } | undefined;

  get publicKey(): string {
    return this.#keys.publicKey.export({ type: 'spki', format: 'pem' }).toString();
  }

  set({ offer = 'nothing', version = '9.0.0.1', file }: UpdateOrder): void {
    this.#offered =
      offer === 'nothing' ? undefined : { offer, version, content: file ? readFileSync(file) : smallPackage(version) };
  }

  /** False when the request is for something else. */
  serve(request: IncomingMessage, response: ServerResponse, url: URL, isSecure: boolean): boolean {
    const origin = `${isSecure ? 'https' : 'http'}://${request.headers.host}`;
    if (url.pathname === FEED) this.#serveRecord(response, origin, url.searchParams.get('target') ?? '');
    else if (url.pathname.startsWith(PACKAGES)) this.#servePackage(response);
    else return false;
    return true;
  }

  #serveRecord(response: ServerResponse, origin: string, target: string): void {
    if (!this.#offered) {
      send(response, textAnswer(204, ''));
      return;
    }
    const { content, version } = this.#offered;
    const about = { version, target, notes: `What is new in ${version}.`, url: `${origin}${PACKAGES}${version}.zip` };
    const record = signPackage(content, about, this.#keys.privateKey);
    send(response, textAnswer(200, JSON.stringify(record), 'application/json'));
  }

  #servePackage(response: ServerResponse): void {
    if (!this.#offered) {
      send(response, textAnswer(404, 'Not found.'));
      return;
    }
    const { content, offer, version } = this.#offered;
    const body = offer === 'altered' ? smallPackage(version, 'Somebody else was here.') : content;
    response.writeHead(200, { 'Content-Type': 'application/zip', 'Content-Length': body.length });
    if (offer === 'broken') response.write(body.subarray(0, body.length >> 1), () => response.destroy());
    else response.end(body);
  }
}

function smallPackage(fullVersion: string, text = `Quorvel ${fullVersion}`): Uint8Array {
  const numbers = fullVersion.split('.');
  const description = { build: Number(numbers.pop()), version: numbers.join('.') };
  return zipSync({
    'package.json': strToU8(JSON.stringify(description)),
    'main.js': strToU8(`console.log(${JSON.stringify(text)});\n`),
  });
}

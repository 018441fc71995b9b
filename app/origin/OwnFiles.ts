/*
 * Answers requests on the shell's own origin from disk, with the shell's pages and the built
 * client's files under /webmail/. `serve` either finishes the response or returns false before
 * touching it, so the caller can still pass the request on to the server. A page's HTML is read
 * for each request and gets the last stored appearance written into it. The content policy is also
 * worked out per response, because it depends on the account's current server.
 */
import { readFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { OWN_ORIGIN, PAGES, type PageName, pageAt } from '../pages.ts';
import { ClientFiles } from '../platform/clientFiles.ts';
import { pagePolicy } from '../platform/contentPolicy.ts';
import type { Services } from '../Services.ts';
import { isLoopback } from './serverAddress.ts';

const CLIENT = '/webmail/';

/** Serves the shell's pages and the files of the built client. */
export class OwnFiles {
  readonly #services: Pick<Services, 'accounts' | 'config' | 'manifest'>;
  readonly #folder: string;
  readonly #client: ClientFiles;

  constructor(services: Pick<Services, 'accounts' | 'config' | 'manifest'>, folder: string) {
    this.#services = services;
    this.#folder = folder;
    this.#client = new ClientFiles(join(folder, 'webmail'));
  }

  /** False when the request is for no file of the build. */
  serve({ headers, method }: IncomingMessage, response: ServerResponse, path: string): boolean {
    if (method !== 'GET' && method !== 'HEAD') return false;
    const page = pageAt(OWN_ORIGIN + path);
    // "/webmail/js/app.js" becomes "js/app.js" and "/favicon.ico" becomes "favicon.ico"; other
    // paths name no client file.
    const name = path === '/favicon.ico' ? path.slice(1) : path.startsWith(CLIENT) ? path.slice(CLIENT.length) : '';
    // Paths under /webmail/api/ belong to the server, so the disk isn't asked for them at all.
    const file = page || path.startsWith(`${CLIENT}api/`) ? undefined : this.#client.read(name);
    if (!page && !file) return false;
    response.setHeader('X-Content-Type-Options', 'nosniff');
    if (page || name.endsWith('.html')) response.setHeader('Content-Security-Policy', this.#policy);
    if (page) {
      response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' });
      response.end(this.#page(page));
    } else if (file) {
      // Only an exact match counts: a header that lists several tags gets the whole file again. A
      // 304 carries no body.
      const isUnchanged = headers['if-none-match'] === file.tag;
      response.writeHead(isUnchanged ? 304 : 200, {
        'Content-Type': file.contentType,
        'Cache-Control': file.isLasting ? 'max-age=31536000, immutable' : 'no-cache',
        ETag: file.tag,
      });
      response.end(isUnchanged ? undefined : file.content);
    }
    return true;
  }

  /** In the look and colours that the client had last, so that nothing flashes. */
  #page(name: PageName): string {
    // `Object()` turns a missing setting into an empty object, so taking it apart doesn't throw.
    const { look, mode, theme } = Object(this.#services.config.get('appearance'));
    // The values enter the HTML unescaped. `isWord` admits only letters, digits, "_" and "-", so
    // none can end its attribute; mode "dark" gives `<html data-mode="dark"`.
    const attributes = Object.entries({ look, mode }).filter(([, value]) => isWord(value));
    const page = readFileSync(join(this.#folder, PAGES[name]), 'utf8').replace(
      '<html',
      `<html${attributes.map(([key, value]) => ` data-${key}="${value}"`).join('')}`,
    );
    return isWord(theme) ? page.replace(/(resource\/themes\/)[\w-]+/, `$1${theme}`) : page;
  }

  get #policy(): string {
    const { accounts, manifest } = this.#services;
    const server = accounts.getServerUrl();
    // only the server knows the assistant's address; with a server without encryption, or one on this machine, it may
    // have none
    const mayBePlain = server && (server.protocol === 'http:' || isLoopback(server));
    const assistant = mayBePlain ? `https: http://${server.hostname}:*` : 'https:';
    // Addresses that don't parse are dropped here, since `new URL` below would throw on them.
    const services = [manifest.microsoftGraph, manifest.reportAddress].filter((address) => URL.canParse(address));
    return pagePolicy({
      frames: assistant,
      media: assistant,
      requests: services.map((address) => new URL(address).origin).join(' '),
    });
  }
}

const isWord = (value: unknown): value is string => typeof value === 'string' && /^[\w-]+$/.test(value);

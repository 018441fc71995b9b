import type { IncomingMessage } from 'node:http';
import type { ClientFile } from '../../app/platform/clientFiles.ts';
import { type Answer, headerOf, textAnswer } from './answer.ts';
import type { Services } from './services.ts';

const CLIENT = '/webmail/';
/** Files of the client that browsers and pages ask for at the top. */
const TOP_FILES = ['/favicon.ico', '/logo.png', '/apple-touch-icon-precomposed.png'];

/** A file of the client or of the pages around it. */
export function builtFile(services: Services, request: IncomingMessage, url: URL): Answer {
  const found = find(services, decode(url.pathname), headerOf(request, 'Accept-Encoding'));
  if (!found) return textAnswer(404, 'Not found.');
  const version = url.searchParams.get('v');
  const isLasting = found.isLasting || (version && version === services.pages.read('build.txt')?.content.toString());
  const headers = {
    'Content-Type': found.contentType,
    'Cache-Control': isLasting ? 'public, max-age=31536000, immutable' : 'no-cache',
    ETag: found.tag,
    Vary: 'Accept-Encoding',
    ...(found.encoding && { 'Content-Encoding': found.encoding }),
  };
  if (headerOf(request, 'If-None-Match') === found.tag) return { status: 304, headers, body: '' };
  return { status: 200, headers, body: found.content };
}

function find({ client, pages }: Services, path: string, accepted?: string): ClientFile | undefined {
  if (path.startsWith(CLIENT)) return client.read(path.slice(CLIENT.length), accepted);
  if (TOP_FILES.includes(path)) return client.read(path.slice(1), accepted);
  // pages have addresses of their own, where they get their values and their content policy
  return path.endsWith('.html') ? undefined : pages.read(path.slice(1), accepted);
}

function decode(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return '';
  }
}

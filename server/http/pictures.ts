import type { RequestListener } from 'node:http';
import { pictureNamed } from '../data/pictures.ts';
import type { RequestLog } from '../side/log.ts';
import { addressOf, send, textAnswer } from './answer.ts';

/** Smallest picture there is, for addresses that are only there to be called. */
const DOT = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64');

/**
 * The second origin: pictures that newsletters load from elsewhere. Every request is logged, so that tests can see
 * whether a client has held them back.
 */
export function pictureServer(log: RequestLog): RequestListener {
  return (request, response) => {
    const { pathname, searchParams } = addressOf(request);
    const params = { path: pathname, ...Object.fromEntries(searchParams) };
    log.add({ method: 'picture', params, headers: request.headers, code: 0, duration: 0 });
    const picture = pathname.startsWith('/pictures/') ? pictureNamed(pathname.slice('/pictures/'.length)) : undefined;
    const answer = textAnswer(200, '', picture?.contentType ?? 'image/gif');
    send(response, { ...answer, body: picture?.content ?? DOT });
  };
}

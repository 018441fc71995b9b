/*
 * Serves stored files, such as attachments, uploads, photos and message sources, to a signed-in
 * user and logs each request. The first part of the path after the download prefix picks the kind
 * of file, and the rest is turned into an id that is looked up for this session or account. What
 * is found becomes an answer whose headers decide whether the browser saves or shows it. The work
 * runs inside `faults.serve`, which gets the fault taken for this request.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { needsSandbox, SANDBOX_POLICY } from '../../app/platform/contentPolicy.ts';
import { contactKind } from '../api/contacts.ts';
import { type Reader, readableFile } from '../api/mailSecurity.ts';
import { signatureImagesOf } from '../api/signatureImages.ts';
import { encodeParameter } from '../files/message.ts';
import type { NamedFile } from '../world/item.ts';
import { type Answer, cookiesOf, headerOf, SESSION_COOKIE, textAnswer } from './answer.ts';
import type { Services } from './services.ts';

/** Always saved, never shown. */
const SAVED = /^application\/(?:zip|x-pkcs12)$/;

/** Gives out a file to a signed-in browser. Files are found by their ids; the name in the address only names them. */
export async function serveDownload(
  services: Services,
  request: IncomingMessage,
  response: ServerResponse,
  url: URL,
  isSecure: boolean,
): Promise<void> {
  const started = performance.now();
  const { world, faults, log } = services;
  const { sessions } = world;
  // The cookie is tried first; the X-Token header serves clients that send no valid session
  // cookie.
  const session =
    sessions.withSecret(cookiesOf(request)[SESSION_COOKIE]) ?? sessions.withToken(headerOf(request, 'X-Token'));
  const target = { method: 'download', user: session?.account.login, params: { path: url.pathname } };
  const fault = faults.take(target);
  // Filled in by the callback and read by the log afterwards, where 0 stands for a file that was
  // found.
  let code = 0;
  await faults.serve(fault, target, response, async (): Promise<Answer> => {
    const path = url.pathname.replace('/webmail/api/download/', '');
    const file = session && findFile({ world, session, isSecure }, path);
    code = !session ? 401 : file ? 0 : 404;
    if (!file) return textAnswer(code, session ? 'This file no longer exists.' : 'Please sign in again.');
    const isSaved = url.searchParams.get('mode') === 'download' || SAVED.test(file.contentType);
    return fileAnswer(file, isSaved, services.sandboxesDownloads);
  });
  log.add({ ...target, headers: request.headers, code, duration: performance.now() - started });
}

function findFile(reader: Reader, path: string): NamedFile | undefined {
  const { session, world } = reader;
  const { account } = session;
  // The path is still percent-encoded here, since `url.pathname` doesn't decode it.
  const [kind, ...rest] = path.split('/');
  switch (kind) {
    case 'tmp':
      // Looks only among the uploads of this session, so an id from another session finds nothing
      // here.
      return session.uploads.get(rest[0]);
    case 'signature':
      return signatureImagesOf(account).find(({ url }) =>
        url.startsWith(`/webmail/api/download/signature/${rest[0]}/`),
      );
    case 'attachment':
      return readableFile(reader, `tavrostorage://attachment/${rest.slice(0, -1).join('/')}`)?.file;
    case 'photo': {
      const contact = world.item(`tavrostorage://${rest.slice(0, -1).join('/')}`, account);
      const photo = contact?.folder.itemsOf(contactKind).get(contact.number)?.photo;
      return photo && { ...photo, name: 'photo' };
    }
    case 'source': {
      // Unlike the other kinds, this address has no name at its end, so all parts belong to the
      // id.
      const id = rest.join('/').replaceAll('%23', '#'); // an occurrence's id ends in "#" and a number
      const item = world.item(`tavrostorage://${id}`, account);
      const file = item && world.kindOf(item.folder)?.toFile(item, account, world);
      // The type is replaced so that the browser shows the source as text and doesn't render it.
      return file && { ...file, contentType: 'text/plain' };
    }
  }
  return undefined;
}

function fileAnswer(file: NamedFile, isSaved: boolean, isSandboxed: boolean): Answer {
  const { contentType, content } = file;
  // A type with parameters, such as "text/plain; charset=x", doesn't match and goes out as
  // application/octet-stream.
  const type = /^[\w.+-]+\/[\w.+-]+$/.test(contentType) ? contentType : 'application/octet-stream';
  // subjects may be longer than any disk and any header takes; the cut may leave half a character
  const short = file.name.length > 200 ? file.name.slice(0, 150) + file.name.slice(-50) : file.name;
  // With the `u` flag this matches only halves without a partner, so whole emoji stay.
  const name = short.replace(/\p{Surrogate}/gu, '\ufffd');
  // The name for clients that don't read `filename*`. Quotes and backslashes would break the
  // quoted string: 'Büro "1".pdf' becomes "B_ro _1_.pdf".
  const plain = name.replace(/[^\x20-\x7e]|["\\%]/g, '_');
  // The sandbox policy is added only to files shown in the browser, as a saved one isn't rendered
  // from this answer.
  return {
    status: 200,
    headers: {
      'Content-Type': type.startsWith('text/') ? `${type}; charset=utf-8` : type,
      'Content-Disposition': `${isSaved ? 'attachment' : 'inline'}; filename="${plain}"; filename*=${encodeParameter(name)}`,
      'Cache-Control': 'private, max-age=300',
      'X-Content-Type-Options': 'nosniff',
      ...(isSandboxed && !isSaved && needsSandbox(type) ? { 'Content-Security-Policy': SANDBOX_POLICY } : {}),
    },
    body: content,
  };
}

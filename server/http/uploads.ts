/*
 * Takes a file from the body of a request and keeps it in the user's session, so that later calls
 * can name it by the id in the answer. The course is that of an RPC call: a fault is taken, the
 * work runs inside `faults.serve`, errors go through `failure`, and the outcome is logged as the
 * method "upload".
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import {
  ErrorCodeOperationFailed,
  ErrorCodeRequestEntityTooLarge,
} from '../../app/web/webmail/api/catalogue/consts.ts';
import { ServerError } from '../api/errors.ts';
import { readMessage } from '../files/readMessage.ts';
import { type Answer, headerOf, readBody, rpcAnswer } from './answer.ts';
import { UPLOAD_LIMIT_MB } from './bootstrap.ts';
import { failure, orderedError, sessionExpired } from './rpc.ts';
import type { Services } from './services.ts';

/**
 * Only the first bytes of a file are compared with these; a file shorter than a pattern can't
 * match it.
 */
const PICTURES: [type: string, start: number[]][] = [
  ['image/jpeg', [0xff, 0xd8, 0xff]],
  ['image/png', [0x89, 0x50, 0x4e, 0x47]],
];

/** Keeps a file that came as the plain body of a request, until the session ends. */
export async function serveUpload(
  { world, faults, log, constants }: Services,
  request: IncomingMessage,
  response: ServerResponse,
  picturesOnly: boolean,
): Promise<void> {
  const started = performance.now();
  const name = readName(headerOf(request, 'Content-Description') ?? 'file');
  const session = world.sessions.withToken(headerOf(request, 'X-Token'));
  const user = session?.account.login;
  const target = { id: '', method: 'upload', user, params: { name }, targetUser: headerOf(request, 'Target-User') };
  const fault = faults.take(target);
  // A megabyte is 1,000,000 bytes here, so a constant of 2 allows 2,000,000. A value set by a test
  // goes before the default.
  const limit = Number(constants.POST_MAX_SIZE_MB ?? UPLOAD_LIMIT_MB) * 1_000_000;
  let code = 0;
  // A slow fault is played while the body is being read, so it is kept from `serve`; the other
  // kinds are passed on.
  await faults.serve(fault?.kind === 'slow' ? undefined : fault, target, response, async (): Promise<Answer> => {
    try {
      // The body is read before the ordered error and the session are looked at, so those refusals
      // come after the reading.
      const content = await readBody(request, limit, fault?.kind === 'slow' ? fault.bytesPerSecond : undefined);
      if (fault?.kind === 'error') throw orderedError(fault);
      if (!session) throw sessionExpired();
      if (!content)
        throw new ServerError(ErrorCodeRequestEntityTooLarge, 'The file is bigger than the allowed maximum.');
      const picture = PICTURES.find(([, start]) => start.every((byte, index) => content[index] === byte));
      if (picturesOnly && !picture) throw new ServerError(ErrorCodeOperationFailed, 'This file type is not supported.');
      const told = headerOf(request, 'Content-Type') ?? 'application/octet-stream';
      // Where only pictures are taken, the bytes decide on the type and the header is ignored.
      // Elsewhere the header's word is kept, even for a picture.
      const contentType = picturesOnly && picture ? picture[0] : told;
      // a file that only calls itself a message is kept as any other
      const mail = /^message\/rfc822\b/.test(contentType)
        ? await readMessage(content, world.clock.now()).catch(() => undefined)
        : undefined;
      const { id } = session.keep({ name, contentType, content, mail, targetUser: headerOf(request, 'Target-User') });
      return rpcAnswer({
        jsonrpc: '2.0',
        id: '',
        result: { fileUpload: { id, name, contentType, length: content.length } },
      });
    } catch (error) {
      const failed = failure('', error);
      code = failed.error.code;
      return rpcAnswer(failed);
    }
  });
  log.add({
    method: 'upload',
    user,
    params: { name },
    headers: request.headers,
    code,
    duration: performance.now() - started,
  });
}

/** `=?UTF-8?Q?report=201.pdf?=` is "report 1.pdf"; a plain name stays as it is. */
function readName(text: string): string {
  const word = /^=\?UTF-8\?Q\?(.*)\?=$/i.exec(text);
  if (!word) return text;
  // Underscores must go first: `a_b=5Fc` becomes `a b%5Fc` and then "a b_c". The other way round,
  // an encoded underscore would turn into a space as well.
  const bytes = word[1].replace(/_/g, ' ').replace(/=([\da-f]{2})/gi, '%$1');
  try {
    return decodeURIComponent(bytes);
  } catch {
    // A stray percent sign or broken UTF-8 makes the decoding throw; the name then stays in its
    // encoded form, without the frame around it.
    return word[1];
  }
}

import type { IncomingMessage, ServerResponse } from 'node:http';
import { readBody, textAnswer } from './answer.ts';
import { plainPageOf } from './plainPages.ts';
import type { Services } from './services.ts';

const LONGEST_REPORT = 1_000_000; // bytes

/** Replaces the service for error reports: a report goes into the request log, where its method is "report". */
export async function serveReport({ faults, log }: Services, request: IncomingMessage, response: ServerResponse) {
  const body = await readBody(request, LONGEST_REPORT);
  const target = { method: 'report', params: Object.fromEntries(new URLSearchParams(body?.toString('utf8'))) };
  await faults.serve(faults.take(target), target, response, async () => {
    if (!body) return textAnswer(413, 'The report is too long.');
    log.add({ ...target, headers: request.headers, code: 0, duration: 0 });
    return plainPageOf('Thank you for report.', '<p>You can close this window.</p>');
  });
}

/*
 * Serves the assistant's embedded pages, a video and a small JSON interface over the analyses kept
 * per account. Requests under /embed/ and /videos/ are logged and handled here, and the world's
 * frame setting can keep the workflows page from loading or make the JSON part refuse.
 */
import type { IncomingMessage, RequestListener } from 'node:http';
import { fileOf } from '../data/pictures.ts';
import { type Answer, addressOf, headerOf, send, textAnswer } from '../http/answer.ts';
import type { Services } from '../http/services.ts';
import type { World } from '../world/world.ts';
import { analysesOf, bearerOf, markSent } from './users.ts';
import page from './workflows.html?raw';

/** The assistant's own pages on the second origin; other requests go on to `next`. Each hit is logged. */
export function assistantSite({ log, world }: Services, next: RequestListener): RequestListener {
  return (request, response) => {
    const { pathname: path } = addressOf(request);
    if (!/^\/(?:embed|videos)\//.test(path)) return next(request, response);
    log.add({ method: 'assistantSite', params: { path }, headers: request.headers, code: 0, duration: 0 });
    const answer = answerOf(world, request);
    // Without an answer the response is left open, so the page keeps loading.
    if (answer) send(response, answer);
  };
}

function answerOf(world: World, request: IncomingMessage): Answer | undefined {
  const { pathname, searchParams } = addressOf(request);
  const { frame } = world.assistant;
  if (pathname === '/videos/nelvra-promo.mp4') {
    return { ...textAnswer(200, '', 'video/mp4'), body: fileOf('walkthrough').content };
  }
  if (pathname === '/embed/workflows') {
    if (frame === 'neverLoading') return undefined;
    return textAnswer(200, page.replace('data-behaviour=""', `data-behaviour="${frame}"`), 'text/html; charset=utf-8');
  }
  const account = bearerOf(world, headerOf(request, 'Authorization'));
  if (!account || frame === 'refusing') return textAnswer(401, 'Not signed in.');
  const analyses = analysesOf(account);
  const id = searchParams.get('id') ?? '';
  const analysis = analyses.get(id);
  // Replaces all labels of a known mail; empty values drop out, so `label=` alone leaves an empty
  // list.
  if (pathname === '/embed/label' && analysis) analysis.labels = searchParams.getAll('label').filter(Boolean);
  if (pathname === '/embed/send') markSent(account, id);
  // Built after the label change above, so the answer already shows it; a mail without a subject
  // goes by its id.
  const mails = [...analyses].map(([id, { labels, subject = id }]) => ({ id, subject, label: labels?.[0] ?? '' }));
  return textAnswer(200, JSON.stringify(mails), 'application/json');
}

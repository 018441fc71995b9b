import {
  ErrorCodeCommunicationFailure,
  ErrorCodeInternalError,
  ErrorCodeMultiServerBackendMaintenance,
  ErrorCodeRequestEntityTooLarge,
  ErrorCodeTimedout,
} from '../catalogue/consts.ts';
import type { CallResponse } from './CallResponse.ts';
import { isRecord } from './CallResponse.ts';
import { readEmptyValues } from './emptyValues.ts';
import type { ApiHooks } from './hooks.ts';
import { LIMITS } from './limits.ts';
import type { RequestOptions } from './RequestInFlight.ts';
import type { Answer } from './types.ts';

const CONTENT_TYPE = /^application\/json-rpc(;.*)?$/;
/** Their answers hold passwords, tokens or secret keys, which no report may carry. */
const SECRET_ANSWERS = new Set([
  'Session.login',
  'Session.getAppPasswords',
  'Session.setupUserTwoFA',
  'Integration.getMicrosoftAccessToken',
]);
/**
 * Calls to the assistant's service. A broken answer doesn't mean that client or network have a fault, and may contain
 * the service's token.
 */
const ASSISTANT_ANSWERS = new Set(['Server.getOstrelSessionToken', 'Server.proxyOstrelUserRequest']);
/** They ask again by themselves, while the user may only be reading. */
const POLLS = /^(Changes|Alarms)\.get|\.getQuota/;

/** Reads what came back. Whatever it is, the caller gets an answer: made here when the server's can't be used. */
export function readAnswer(
  options: RequestOptions,
  response: CallResponse,
  isTransferred: boolean,
  hooks: ApiHooks,
): Answer {
  const local = (code: number, message: string) => localError(options, code, message);
  const noConnection = () => local(ErrorCodeCommunicationFailure, hooks.translate(NO_CONNECTION, 'common'));

  if (response.timedout) return local(ErrorCodeTimedout, hooks.translate(NO_CONNECTION, 'common'));
  // from 12001 on: the codes of Windows' own network layer
  if (response.status === 0 || (!isTransferred && response.status > 12000)) return noConnection();

  const method = options.jsonData?.method;
  const isReported = !ASSISTANT_ANSWERS.has(method ?? '');
  const type = response.getResponseHeader('Content-Type');
  const isAnswer = isApiAnswer(response);
  if (!isAnswer && isUnderMaintenance(response)) {
    return local(
      ErrorCodeMultiServerBackendMaintenance,
      hooks.translate('Server is undergoing maintenance. Please try again later.', 'common'),
    );
  }
  if (!isAnswer && response.status === 413) {
    // refused on the way by its size, so the server has none of it
    const text = options.rawData ? 'The file is bigger than the allowed maximum.' : 'The message is empty or too long.';
    return local(ErrorCodeRequestEntityTooLarge, text);
  }
  if (!isAnswer && isForeign(response)) {
    const asksAgain = options.asksWhoIsSignedIn || POLLS.test(method ?? '');
    if (isReported && !asksAgain) hooks.foreignPage?.(response);
    return noConnection();
  }

  const answer = isAnswer ? parse(response.responseText) : undefined;
  if (isRecord(answer) && ('result' in answer || isRecord(answer.error))) {
    return readEmptyValues(answer, response.responseText, method);
  }

  const isPoll = method === 'Changes.get';
  // a server that gives up a waiting poll sends nothing at all
  if (isReported && !(isPoll && isAnswer && response.status === 200 && response.responseText === '')) {
    const body = method && SECRET_ANSWERS.has(method) ? '' : response.responseText;
    hooks.reportError(new Error(describe(isAnswer, type, response, answer, body)));
  }
  return isPoll ? noConnection() : local(ErrorCodeInternalError, 'Server error.');
}

const NO_CONNECTION = 'Please check your Internet connection';

/** Nothing between client and server sends this type. */
export function isApiAnswer(response: CallResponse): boolean {
  return CONTENT_TYPE.test(response.getResponseHeader('Content-Type'));
}

/** An answer of our own in the form of the server's. */
export function localError(options: RequestOptions, code: number, message: string): Answer {
  return {
    jsonrpc: options.jsonData?.jsonrpc ?? '',
    id: options.jsonData?.id ?? '',
    error: { code, message, data: { messageParameters: { positionalParameters: [], plurality: 1 } } },
  };
}

function isUnderMaintenance(response: CallResponse): boolean {
  const isGatewayError = response.status === 502 || response.status === 504;
  return isGatewayError && response.getResponseHeader('Multi-Server') === 'true';
}

/** From somewhere between client and server, such as a hotel's login page. */
function isForeign(response: CallResponse): boolean {
  const server = response.getResponseHeader('Server');
  return !server.includes('Quorvel') && server !== 'WebServer';
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function describe(isAnswer: boolean, type: string, response: CallResponse, answer: unknown, body: string): string {
  const quote = (text: string) => text.slice(0, LIMITS.WEBASSIST_MESSAGE_LENGTH).replace(/<[^>]*>/g, '');
  if (!isAnswer) return `Unexpected Content-Type:${type} ${quote(`${response.status} ${body}`)}`;
  if (answer) return `-32603 Invalid JSON-RPC2 response. ${quote(body)}`;
  if (response.status !== 200) return `Unexpected http status: ${response.status} ${response.statusText}`;
  return `-32603 Invalid response. ${quote(`${response.status} ${body}`)}`;
}

/*
 * Answers requests to the assistant from the analyses kept per account. `answerRequest` picks a
 * route by method and path, merges query and body into one set of fields, checks the persona on
 * the email paths and the token where the route asks for it, and only then lets the route answer.
 * The routes convert the fields themselves, as their values arrive with unknown types.
 */
import { isRecord } from '../../app/web/webmail/api/calls/CallResponse.ts';
import { ErrorCodeAccessDenied, ErrorCodeOperationFailed } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { Params } from '../../app/web/webmail/api/catalogue/shape.ts';
import { ServerError } from '../api/errors.ts';
import type { Account } from '../world/account.ts';
import type { World } from '../world/world.ts';
import { analysesOf, assistantUserOf, bearerOf, markSent } from './users.ts';

/** The members of a request's query and body. */
type Fields = Record<string, unknown>;

interface Route {
  /** The others are vouched for by the server that forwards them. */
  needsToken?: true;
  answer(account: Account, fields: Fields): object;
}

const EMAIL = '/integrations/qv/email';

const campaign: Route = { answer: (account) => ({ failed: assistantUserOf(account).failsCampaign ? 1 : 0 }) };

const ROUTES: Record<string, Route> = {
  [`GET ${EMAIL}/metadata`]: {
    needsToken: true,
    answer(account, { full_message_id }) {
      // An unseen mail gives an empty object here and so succeeds without insights, just like one
      // that was seen but has none.
      const { fails, insights, labels } = analysesOf(account).get(String(full_message_id)) ?? {};
      if (fails) throw refusal();
      return insights ? { success: true, ai_insights: { labels, ...insights } } : { success: true };
    },
  },

  /** Each id once, and not in the order asked. */
  [`POST ${EMAIL}/labels`]: {
    needsToken: true,
    answer(account, { emails }) {
      const asked = (Array.isArray(emails) ? emails : []).filter(isRecord);
      // A repeated id keeps its first place but takes the last message_id: a, b, a becomes a, b
      // and, reversed, b, a.
      const once = new Map(asked.map((mail) => [String(mail.full_message_id), mail.message_id]));
      return { results: [...once].reverse().flatMap(([id, messageId]) => labelsOf(account, id, messageId)) };
    },
  },

  [`GET ${EMAIL}/labels`]: {
    needsToken: true,
    answer(account, fields) {
      const [page, limit] = [Number(fields.page), Number(fields.limit)];
      const all = [...analysesOf(account).keys()].flatMap((id) => labelsOf(account, id));
      // Pages count from 1: page 2 with a limit of 10 takes the entries at index 10 to 19, while
      // the total counts the whole list.
      return { results: all.slice((page - 1) * limit, page * limit), pagination: { page, limit, total: all.length } };
    },
  },

  [`POST ${EMAIL}/mark-sent`]: {
    answer(account, { full_message_id }) {
      markSent(account, String(full_message_id));
      return { success: true };
    },
  },

  [`POST ${EMAIL}/feedback`]: {
    answer(account, { full_message_id }) {
      // An unknown mail or an account set to refuse is reported in the answer and doesn't throw.
      const isStored = analysesOf(account).has(String(full_message_id)) && !assistantUserOf(account).refusesFeedback;
      return isStored ? { success: true } : { success: false, error: 'No draft is known for this mail.' };
    },
  },

  'POST /admin/campaigns/bulk-activate': campaign,
  'POST /admin/campaigns/bulk-deactivate': campaign,
};

/** Replaces the assistant's service, which is outside the system: answers what the server would forward. */
export function answerRequest(
  world: World,
  account: Account,
  request: Params<'Server.proxyOstrelUserRequest'>,
): object {
  const { body, endpoint, headers, method } = request;
  // The base lets an endpoint given as a bare path be parsed; only the path and the query are used
  // afterwards.
  const { pathname, searchParams } = new URL(endpoint, world.pictureOrigin);
  const route = ROUTES[`${method} ${pathname}`];
  // A body field wins over a query field of the same name; a body that is no record adds nothing.
  const fields: Fields = { ...Object.fromEntries(searchParams), ...(isRecord(body) && body) };
  if (!route || (pathname.startsWith(EMAIL) && fields.email_persona !== account.address)) throw refusal();
  if (route.needsToken && bearerOf(world, isRecord(headers) && headers.Authorization) !== account) {
    throw new ServerError(ErrorCodeAccessDenied, "You haven't appropriate rights.");
  }
  return route.answer(account, fields);
}

/** A mail that was analysed but never labelled is left out; one that the service hasn't seen is "not found". */
function labelsOf(account: Account, full_message_id: string, message_id?: unknown): object[] {
  const analysis = analysesOf(account).get(full_message_id);
  if (!analysis) return [{ full_message_id, message_id, found: false }];
  const { labels } = analysis;
  return labels ? [{ full_message_id, message_id, labels, found: true, conversation_id: `c-${full_message_id}` }] : [];
}

const refusal = () => new ServerError(ErrorCodeOperationFailed, 'Invalid request.');

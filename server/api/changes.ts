/*
 * Lets a client wait for changes to its account's data. It gets a key for the present position in
 * the feed, then asks with that key for what came after it. A wait ends early when the connection
 * closes or the polls are ended.
 */
import { ErrorCodeInvalidParams } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Call, Methods } from './call.ts';
import { ServerError } from './errors.ts';

export const changes: Methods = {
  'Changes.getSyncKey': (call) => ({ syncKey: call.world.feedOf(call.account).key() }),

  'Changes.get': (call, { lastSyncKey, timeout }) => {
    // Comes first, so that a bad key throws before a poll begins.
    const since = positionOf(call, lastSyncKey, 'get');
    const poll = call.session.newPoll();
    call.closed.addEventListener('abort', () => poll.abort(), { once: true });
    return call.world.feedOf(call.account).read(since, timeout, poll.signal);
  },

  'Changes.killRequest': (call, { lastSyncKey }) => {
    // Only checks the key; the position isn't needed, as all polls of the session end.
    positionOf(call, lastSyncKey, 'killRequest');
    call.session.endPolls();
    return {};
  },
};

/** A key that the server hasn't made means that the client builds its own: an error is better than lost changes. */
function positionOf(call: Call, key: ApiRecord<'SyncKey'>, method: string): number {
  const position = call.world.feedOf(call.account).positionOf(key);
  if (position !== undefined) return position;
  const text = 'Invalid parameter. Parameter "%1" of unexpected type (expected "%2", "%3" given) in "%4::%5"';
  throw new ServerError(ErrorCodeInvalidParams, text, 'lastSyncKey', 'SyncKey', 'another key', 'Changes', method);
}

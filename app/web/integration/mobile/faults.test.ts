/*
 * Tests how the choices of sync folders survive failures, against a real server started once for
 * the whole run. Each test starts from a reset server, a fresh login and choices that are all
 * unticked but not yet saved. Faults are planted through the server's side calls, then a save goes
 * through the same API and transport classes that the integration page uses. What the user would
 * be told is collected in an array instead of being shown.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { startServer } from '../../../../server/start.ts';
import { side, TestClient } from '../../../../server/testClient.ts';
import type { HttpClient } from '../../webmail/api/calls/http.ts';
import { isSelectable, SyncChoices } from '../../webmail/common/syncFolders/SyncChoices.ts';
import { StandaloneApi } from './StandaloneApi.ts';
import { StandaloneTransport } from './StandaloneTransport.ts';

const server = await startServer();
afterAll(() => server.stop());

const http: HttpClient = {
  send({ body, headers, method, url }, done) {
    // Every outcome ends in one call of this kind. A fetch that rejects is reported as status 0
    // with an empty text, so the code under test gets an answer and never an exception.
    const end = (status: number, responseText = '') =>
      done({ status, responseText, statusText: '', getResponseHeader: () => null });
    fetch(server.origin + url, { body, headers, method })
      .then(async (response) => end(response.status, await response.text()))
      .catch(() => end(0));
    return () => undefined;
  },
};

/**
 * The API object is given this very object, so signIn changes the cookie inside it and doesn't
 * replace the object. That is how a test switches the user between two saves of the same choices.
 */
const jar = { cookie: '' };
let alerts: string[];
let choices: SyncChoices;

async function signIn(user: string): Promise<void> {
  jar.cookie = `TOKEN_QUORVEL_WEBMAIL=${(await TestClient.login(server, user)).token}`;
}

/**
 * Asks the server itself and not the choices under test, so a save that only looks successful in
 * the browser is noticed.
 */
async function chosenOnServer(): Promise<number> {
  const { list } = await side(server, 'as', { user: 'anna.berg', method: 'Integration.getASyncFolderList' });
  return list.filter((folder: Record<string, boolean>) => folder.isSelectable && folder.synchronize).length;
}

beforeEach(async () => {
  await side(server, 'reset');
  await signIn('anna.berg');
  alerts = [];
  const transport = new StandaloneTransport('ActiveSync', new StandaloneApi(http, jar), (text) => alerts.push(text));
  choices = new SyncChoices('ActiveSync', transport);
  await choices.reload();
  // Makes the choices differ from what the server holds. Without it there would be nothing to save
  // and isDirty couldn't prove that the ticks are still waiting.
  choices.checkAll(false);
});

test.each<[fault: object, alert: string | RegExp]>([
  [{ kind: 'error', code: 1000, message: 'No "%1".', parameters: ['<b>'] }, 'No "<b>".'],
  [{ kind: 'partial', indexes: [1, 2], code: 1000, message: 'Not this one.' }, 'Not this one.'],
  [{ kind: 'status', code: 503 }, 'Server is not responding'],
  [{ kind: 'drop' }, 'Server is not responding'],
  [{ kind: 'lost' }, 'Server is not responding'],
  [{ kind: 'badJson' }, /^Unable to parse the JSON returned by the server.\n./],
  [{ kind: 'noResult' }, 'Unexpected response'],
])('%j is no save, and the ticks can be saved again', async (fault, alert) => {
  // The fault is bound to the saving method, so other calls still get through. It hits the first
  // save only: the second one below is expected to succeed without any reset.
  await side(server, 'fault', { ...fault, match: { method: 'Integration.setASyncFolderList' } });
  expect([await choices.save(), choices.isDirty()]).toEqual([false, true]);
  expect(alerts).toEqual([alert instanceof RegExp ? expect.stringMatching(alert) : alert]);
  // A failed save must not bring back the server's old ticks, so no selectable row may be ticked
  // here.
  expect(choices.getRange().some((row) => isSelectable(row) && row.isChecked)).toBe(false);
  expect([await choices.save(), await chosenOnServer()]).toEqual([true, 0]);
});

test('after the session has expired the ticks go to the same user only', async () => {
  await side(server, 'session', { user: 'anna.berg', do: 'expire' });
  expect(await choices.save()).toBe(false);
  await signIn('empty');
  // Another user is signed in by now, yet the save still has to fail, or the ticks of anna.berg
  // would land in the account of "empty".
  expect(await choices.save()).toBe(false);
  expect(alerts).toEqual(['Session expired', 'Session expired']);
  const { list } = await side(server, 'log', { method: 'Integration.setASyncFolderList' });
  // Calls that were logged without a user are let through, as they changed nobody's folders. An
  // entry with a user would mean that a save had reached an account.
  expect(list.filter(({ user }: { user?: string }) => user)).toEqual([]);
  await signIn('anna.berg');
  expect([await choices.save(), await chosenOnServer()]).toEqual([true, 0]);
});

test('a login check that fails goes on to the login of the integration page', async () => {
  jar.cookie += '; TOKEN_QUORVEL_INTEGRATION=second';
  await side(server, 'fault', { kind: 'status', code: 500, match: { method: 'Session.whoAmI' } });
  const asked: unknown[] = [];
  const watched: HttpClient = {
    send(request, done) {
      asked.push([request.url, request.headers['X-Token']]);
      return http.send(request, done);
    },
  };
  await new StandaloneApi(watched, jar).call('Integration.getASyncFolderList', {});
  // The first request is left out, since it is the login check that the fault makes fail. The one
  // after it must use the address and the token of the integration page.
  expect(asked.slice(1)).toEqual([['/integration/mobile/api/jsonrpc/', 'second']]);
});

/*
 * Runs the label loader, the assistant client and the reply search against a test server, with
 * faults, held calls and shifted clocks. One user and inbox serve all tests, while each test gets
 * a new loader that reads the ids in `listed`. `show` sets that list and starts a load, `labels`
 * reads the outcome from the cache, and `calls` tells which requests went out since the last mark.
 * The last step of every test checks that the user was shown no message.
 */
import { afterAll, afterEach, assert, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { side } from '../../../../../server/testClient.ts';
import { Mails, Server } from '../../api/api.ts';
import { assistant } from '../../common/assistant/OstrelClient.ts';
import { SessionToken } from '../../common/assistant/SessionToken.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import { constants } from '../../frame/start/constants.ts';
import { MailModel } from '../data/MailModel.ts';
import { MailUser } from '../data/testMails.ts';
import { linkDraft, takeDraftLink } from './draftLink.ts';
import { findReply } from './findReply.ts';
import { LabelLoader } from './LabelLoader.ts';
import { askedAsItself, readHeaders } from './mailHeaders.ts';

const PROXY = 'Server.proxyOstrelUserRequest';
const PERMIT = '<permit.4711@northhaven.example>';
const MINUTE = 60_000;

let user: MailUser;
let inbox: { id?: string; subject?: string }[];
let loader: LabelLoader;
let listed: string[];

/**
 * Subjects are matched by their beginning, and the inbox is sorted newest first, so `idOf` gives
 * the newest match.
 */
const idsOf = (subject: string) => inbox.flatMap((mail) => (mail.subject?.startsWith(subject) && mail.id) || []);
const idOf = (subject: string) => idsOf(subject)[0];
/**
 * In the order of `listed`, with undefined for a mail that has no label.
 */
const labels = () => listed.map((id) => assistant.getAiLabel(id)?.type);
/**
 * Forwarded calls are named by their endpoint, others by their method.
 */
const calls = async () => (await user.sent(PROXY, 'Mails.getById')).map(([method, { endpoint }]) => endpoint ?? method);
const until = (check: () => unknown) => vi.waitFor(check, 20_000);
const state = (values: object) => side(user.server, 'state', { user: 'anna.berg', ...values });

/** Keeps the next forwarded calls from leaving until `release`, or until they are given up. */
function hold(times: number) {
  // Taken before the spy is set, because the mock would otherwise call itself.
  const proxy = Server.proxyOstrelUserRequest;
  const waiting: (() => void)[] = [];
  const spy = vi.spyOn(Server, 'proxyOstrelUserRequest').mockImplementation((async (
    ...args: Parameters<typeof proxy>
  ) => {
    // `waiting` never shrinks, so once `times` calls were held all later ones pass straight
    // through, even after the release.
    if (waiting.length < times) {
      await new Promise<void>((go) => {
        waiting.push(go);
        // An aborted call stops waiting and goes on to the real function with its aborted signal.
        args[1]?.signal?.addEventListener('abort', () => go());
      });
    }
    return proxy(...args);
  }) as never);
  return {
    // Counts all forwarded calls, including those that weren't held.
    untilHeld: (count: number) => until(() => expect(spy).toHaveBeenCalledTimes(count)),
    aborted: () => spy.mock.calls.map(([, settings]) => settings?.signal?.aborted),
    release() {
      for (const go of waiting) go();
    },
  };
}

/**
 * The list is set before the load starts, because the loader reads it anew on each run.
 */
function show(...ids: string[]): Promise<void> {
  listed = ids;
  return loader.fetchAiLabelsForVisibleEmails();
}

async function asked(subject: string) {
  const mail = await askedAsItself(MailModel.byId(idOf(subject)));
  assert(mail);
  return mail;
}

beforeAll(async () => {
  user = await MailUser.start();
  constants.userEmails = ['anna.berg@north.example'];
  const query = {
    fields: ['id', 'subject'],
    start: 0,
    limit: -1,
    orderBy: [{ columnName: 'receiveDate', direction: 'Desc' as const }],
  };
  inbox = (await Mails.get({ folderIds: [user.folder('FSubInbox').id], query })).result.list;
});
// The token is fetched before the loader exists and the mark comes last, so the calls of this
// preparation aren't counted in the tests.
beforeEach(async () => {
  await ostrelApi.load();
  await assistant.session.ensureSessionToken();
  listed = [];
  loader = new LabelLoader(() => listed);
  await user.mark();
});
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // Destroyed before the logout and the reset, so that their events start no further batch.
  loader.destroy();
  ostrelApi.clearAuthOnLogout();
  await side(user.server, 'reset');
  // `splice` also empties the list, so one test's messages can't fail the next.
  expect(user.told.splice(0)).toEqual([]); // nothing here may show a box
});
afterAll(() => user.server.stop());

test('a page takes one read and one batch, gone mails aside; it is asked for again only after half an hour', async () => {
  // An id of the usual form with another number at its end, which belongs to no mail.
  const gone = idOf('Permit 4711').replace(/\d+$/, '999999');
  const page = [
    idOf('Permit 4711'),
    gone,
    idOf('Which birch'),
    idOf('A box of old'),
    ...idsOf('Re: A name for').slice(0, 2),
  ];
  await show(...page);
  expect(labels()).toEqual(['drafted', undefined, undefined, undefined, 'filtered', 'filtered']);
  await show(...page.filter((id) => id !== gone));
  // The second `show` adds no call: mails without a label have their answer cached too.
  expect(await calls()).toEqual(['Mails.getById', '/integrations/qv/email/labels']);

  expect(await loader.fetchAndCacheMetadata(MailModel.byId(idOf('A box of old')))).toBe(true);
  expect(labels()[2]).toBe('reasoning');

  await user.mark();
  // The argument is evaluated while the spy still passes through, so this is the real time plus
  // half an hour, and it stands still from here on.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 30 * MINUTE);
  // A stale label stays visible until the new answer comes.
  expect([assistant.cache.hasStaleLabels(), labels()[0]]).toEqual([true, 'drafted']);
  await show(...listed);
  // The headers aren't read a second time, only the labels are.
  expect(await calls()).toEqual(['/integrations/qv/email/labels']);
});

test('a reply is asked for by the mail that it answers for labels, and by itself for insights', async () => {
  const id = idOf('Re: A name for');
  const [{ inReplyTo, messageId }] = await readHeaders([id]);
  const [whole] = (await Mails.getById({ ids: [id] })).result.result;
  await show(id);
  const [[, { body }]] = await user.sent(PROXY);
  // The batch names the answered mail and the modified date; asked as itself, the same mail gives
  // its own message id and the receive date.
  expect(body).toMatchObject({
    emails: [{ full_message_id: inReplyTo, message_id: id, timestamp: whole.modifiedDate }],
  });

  const shown = MailModel.byId(id);
  await shown.load();
  expect(await askedAsItself(shown)).toEqual({
    full_message_id: messageId,
    message_id: id,
    timestamp: whole.receiveDate,
  });
});

test('a folder that is opened during a batch gets its labels after it', async () => {
  const held = hold(1);
  void show(idOf('Permit 4711'));
  await held.untilHeld(1);
  // Returns at once, since a batch is running; it only notes that another is wanted, and that one
  // reads the new list.
  await show(idOf('Hedge or'));
  held.release();
  await until(() => expect(labels()).toEqual(['responded']));
});

test('a report with only the full id reaches every mail that has it, and overtakes a silent batch', async () => {
  const replies = idsOf('Re: A name for').slice(0, 2);
  const [{ inReplyTo = '' }] = await readHeaders(replies);
  await show(...replies);
  const held = hold(1);
  void show(...replies, idOf('Hedge or'));
  await held.untilHeld(1);
  await state({ assistantMails: { [inReplyTo]: { labels: ['Routed by AI'] } } });
  // The full id belongs to the answered mail, which both replies name, so both lose their labels.
  // `release` is never called: the restart aborts the held batch, and that alone lets it go.
  assistant.refreshLabelsAfterChange({ fullMessageId: inReplyTo });
  expect(labels()).toEqual([undefined, undefined, undefined]);
  await until(() => expect(labels()).toEqual(['routed', 'routed', 'responded']));
});

test('the report of a sent draft changes its label, and no other one vanishes meanwhile', async () => {
  await show(idOf('Permit 4711'), idOf('Keys for'));
  // The message id matches no listed mail, so the label can only be found through the full id.
  await assistant.markEmailSent({ full_message_id: PERMIT, message_id: 'sent' });
  expect(labels()[1]).toBe('filtered');
  await until(() => expect(labels()).toEqual(['responded', 'filtered']));
});

test.each([
  { kind: 'error', code: -32601 },
  { kind: 'drop' },
  { kind: 'badJson' },
  { kind: 'noResult' },
  { kind: 'status', code: 500 },
])('with the fault %j nobody is told, feedback fails, and the next load brings the labels', async (fault) => {
  const mail = await asked('Permit 4711');
  // Four faults for four calls: the batch, the feedback, the report and the metadata. The fifth
  // call, the second `show`, is answered.
  await user.fault({ ...fault, match: { endpoint: '/email/' }, times: 4 });
  await show(mail.message_id);
  const outcomes = [await assistant.submitDraftFeedback(mail, 'THUMBS_UP'), await assistant.markEmailSent(mail)];
  expect([labels(), ...outcomes.map(({ ok }) => ok)]).toEqual([[undefined], false, false]);
  expect((await assistant.getEmailMetadata(mail)).success).toBe(false);
  await show(mail.message_id);
  expect(labels()).toEqual(['drafted']);
});

test('metadata are shared and cached, failures too; a silent service holds two connections at most', async () => {
  const mails = await Promise.all(['Permit 4711', 'Hedge or', 'Idea for the stairwell'].map(asked));
  const held = hold(3);
  const first = assistant.getEmailMetadata(mails[0]);
  await held.untilHeld(1);
  // The same mail twice shares one request, so these three make two calls and the total is three.
  const others = [mails[1], mails[1], mails[2]].map((mail) => assistant.getEmailMetadata(mail));
  await held.untilHeld(3);
  // The third connection pushes out the oldest one, whose caller gets a failure.
  expect(held.aborted()).toEqual([true, false, false]);
  held.release();
  expect((await first).success).toBe(false);
  expect((await Promise.all(others)).map(({ success }) => success)).toEqual([true, true, false]);

  await user.mark();
  for (const mail of mails) await assistant.getEmailMetadata(mail);
  // Only the request that was given up is sent again; the failure that the service itself answered
  // comes from the cache.
  expect(await calls()).toEqual([expect.stringContaining(encodeURIComponent(PERMIT))]);
});

test('of all kinds of requests three are open at most; the others follow, unless they were given up', async () => {
  const mail = await asked('Permit 4711');
  const held = hold(3);
  const ending = new AbortController();
  const outcomes = [
    assistant.getEmailLabelsAll(),
    assistant.submitDraftFeedback(mail, 'THUMBS_UP'),
    assistant.getEmailLabelsBatch([mail]),
    assistant.getEmailLabelsBatch([mail], ending.signal),
    assistant.submitDraftFeedback(mail, 'THUMBS_DOWN'),
  ];
  // Three of the five requests are under way, and the last two wait for a free place.
  await held.untilHeld(3);
  ending.abort();
  expect(await outcomes[3]).toMatchObject({ error: { aborted: true } });
  // Still three calls: the one given up while waiting was never sent.
  expect(held.aborted()).toHaveLength(3);
  held.release();
  expect((await Promise.all(outcomes)).map(({ ok }) => ok)).toEqual([true, true, true, false, true]);
});

test('an expired token is replaced before the next call', async () => {
  await side(user.server, 'clock', { advance: 61 * MINUTE });
  // Only the server's clock has moved so far, so the client still sends the token that has expired
  // there.
  expect((await assistant.getEmailLabelsAll()).ok).toBe(false);
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 61 * MINUTE);
  await show(idOf('Permit 4711'));
  expect(labels()).toEqual(['drafted']);
  expect(await assistant.getEmailLabelsAll(2, 3)).toMatchObject({
    value: { results: { length: 3 }, pagination: { page: 2 } },
  });
});

test('answers from before a logout leave neither token nor label', async () => {
  const mail = await asked('Permit 4711');
  const late = [assistant.getEmailLabelsBatch([mail]), assistant.getEmailMetadata(mail)];
  assistant.session.clear();
  // This wait begins after the token was cleared and must end with null at the logout, not with a
  // late token.
  const token = assistant.session.waitForSessionToken();
  ostrelApi.clearAuthOnLogout();
  await Promise.all(late);
  expect([await token, assistant.session.getToken(), assistant.cache.getLabelType(mail.message_id)]).toEqual([
    null,
    null,
    undefined,
  ]);
});

test.each([
  ['five times', () => undefined, 5],
  ['until the logout', (session: SessionToken) => session.clear(), 2],
])('a token that does not come is asked for %s', async (_, act, times) => {
  vi.useFakeTimers();
  // A number is no usable token, so each answer counts as a failure and leads to another try.
  const load = vi.spyOn(Server, 'getOstrelSessionToken').mockResolvedValue({ result: { token: 7 } } as never);
  const session = new SessionToken();
  const waits = Promise.all([session.waitForSessionToken(), session.waitForSessionToken()]);
  await vi.advanceTimersByTimeAsync(3000);
  act(session);
  await vi.advanceTimersByTimeAsync(MINUTE);
  // Both waits share their tries: five calls in all, not ten. Clearing the session after three
  // seconds stops them at two.
  expect([await waits, load.mock.calls.length]).toEqual([[null, null], times]);
});

test.each([
  ['Permit 4711', { id: expect.stringContaining('/drafts/'), isDraft: true }],
  ['The crane comes early', { id: expect.stringContaining('/sent/'), isDraft: false }],
  ['Which birch', undefined],
])('the reply to "%s" is looked for among drafts and sent mails', async (subject, reply) => {
  expect(await findReply(MailModel.byId(idOf(subject)))).toEqual(reply);
});

test('another draft ends a pending link without becoming a reply', () => {
  linkDraft('wanted', MailModel.byId(idOf('Permit 4711')));
  // Taking the link for another draft already drops it, so the intended draft finds nothing
  // afterwards.
  expect([takeDraftLink('other'), takeDraftLink('wanted')]).toEqual([undefined, undefined]);
});

/*
 * Pins down how a mail is turned into an answer, a quotation or the form that is sent, and from
 * which address the user writes. The tests share the MailFromStore instance, the constants and the
 * settings, which are put back to the same user, Anna, before each test. Most cases call one
 * function of composeData and compare plain values, with addresses reduced to strings. The last
 * group checks outgoingMail, which builds what goes over the wire.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import {
  applyPrefixToSubject,
  ensureUniqueRecipients,
  getReplyAddress,
  prepareBodyForReSend,
  setMimeHeader,
} from './composeData.ts';
import { MailFromStore, setDelegationSource } from './MailFromStore.ts';
import { MailModel } from './MailModel.ts';
import type { Email } from './mailFields.ts';
import { outgoingMail } from './outgoing.ts';

const ANNA = 'Anna@x.org';
const identities = () => MailFromStore.getInstance().records.map((one) => one.get('value'));
const delegation = (mailAddress: string, accepted = true, displayName = 'Boss') => ({
  accepted,
  principal: { mailAddress, displayName },
});
const addresses = (list: readonly Email[]) => list.map(({ address }) => address);
const people = (...list: string[]) => list.map((address) => ({ name: '', address }));

// The preferred address and the constants are set before resetData, the same order in which the
// first test below changes a preference and then refills the store.
beforeEach(() => {
  setDelegationSource(async () => []); // there is no server to ask
  Object.assign(constants, { loginName: 'anna@login.org', fullName: 'Anna Berg', userEmails: [ANNA, 'a.berg@x.org'] });
  settings.set('userDetails.preferredAddress', '');
  MailFromStore.getInstance().resetData([]);
});

describe('the addresses from which the user may write', () => {
  test.each([
    ['', [ANNA, 'a.berg@x.org']],
    ['A.BERG@x.org', ['A.BERG@x.org', ANNA]],
    ['shop@y.org', ['shop@y.org', ANNA, 'a.berg@x.org']],
  ])('begin with the preferred one "%s"', (preferred, expected) => {
    settings.set('userDetails.preferredAddress', preferred);
    MailFromStore.getInstance().resetData([]);
    expect(identities()).toEqual(expected);
  });

  test('end with the mailboxes of people for whom the user acts', () => {
    const store = MailFromStore.getInstance();
    store.resetData([
      delegation('boss@x.org'),
      delegation('no@x.org', false),
      delegation('A.Berg@X.org', true, 'Alias'),
    ]);
    expect(identities()).toEqual([ANNA, 'a.berg@x.org', 'boss@x.org']);
    // The answer is a position or false. The first address gives 0, so callers must compare with
    // false and not test for truth.
    expect([store.contains('ANNA@X.ORG'), store.contains(''), store.contains('no@x.org')]).toEqual([0, false, false]);
    expect(store.findMyAddress(['b@x.org', 'Boss@x.org', ANNA])).toEqual({ address: 'boss@x.org', name: 'Boss' });
    expect(store.findMyAddress(['boss@x.org', 'anna@x.org'], true)).toEqual({ address: ANNA, name: 'Anna Berg' });
    expect(store.findMyAddress(['a.berg@x.org'])).toEqual({ address: 'a.berg@x.org', name: 'Alias' });
    expect(store.findMyAddress([])).toEqual({ address: ANNA, name: 'Anna Berg' });
  });
});

describe('an answer goes', () => {
  // Bob is both sender and recipient, Eve stands in two fields in different case, and Anna appears
  // once by an own address and once by her login name.
  const received = {
    from: { name: 'Bob', address: 'bob@x.org' },
    to: people(ANNA, 'eve@x.org', 'BOB@x.org'),
    cc: people('tom@x.org', 'Eve@x.org', 'anna@login.org'),
  };

  // In the last case the sender is the user herself. She stays in To because the sender is added
  // before the own addresses are ruled out.
  test.each<[string, object, boolean, object]>([
    ['to the sender', received, false, { to: ['bob@x.org'], cc: [] }],
    ['to everybody once, but the user', received, true, { to: ['bob@x.org', 'eve@x.org'], cc: ['tom@x.org'] }],
    [
      'where the sender wants it',
      { ...received, replyTo: people('list@x.org') },
      false,
      { to: ['list@x.org'], cc: [] },
    ],
    ['nowhere if that is no address', { ...received, replyTo: people('list') }, false, { to: [], cc: [] }],
    [
      'to the user who has written it',
      { from: { address: ANNA }, to: people('b@x.org') },
      true,
      { to: [ANNA, 'b@x.org'], cc: [] },
    ],
  ])('%s', (_, mail, replyAll, expected) => {
    const { cc, from, to } = getReplyAddress(MailModel.from(mail), replyAll);
    expect({ to: addresses(to), cc: addresses(cc) }).toEqual(expected);
    expect(from).toEqual({ address: ANNA, name: 'Anna Berg' });
  });
});

// Just one leading prefix is exchanged, so "Re: Re: Plan" keeps its inner one. "Review:" stays
// because the colon must follow the prefix directly.
test.each([
  ['Plan', true, 'Re: Plan'],
  [' RE:  Plan', true, 'Re: Plan'],
  ['Re: Re: Plan', true, 'Re: Re: Plan'],
  ['FWD:Plan', false, 'Fwd: Plan'],
  ['Review: Plan', false, 'Fwd: Review: Plan'],
  ['', true, 'Re: '],
])('"%s" becomes (answer: %s) "%s"', (subject, isReply, expected) => {
  expect(applyPrefixToSubject(subject, isReply)).toBe(expected);
});

test('a quotation tells whose words they are, as text in its own order', () => {
  const mail = new MailModel({
    id: 'a',
    from: { name: '<b>\u202eBob</b>', address: 'b@x.org' },
    subject: 'A & B',
    body: '<p>Hi</p>',
  });
  const quote = prepareBodyForReSend(mail);
  expect(quote).toContain('<strong>From:</strong> &quot;&lt;b&gt;Bob&lt;/b&gt;&quot; &lt;b@x.org&gt;<br />');
  expect(quote).toContain('<strong>Subject:</strong> A &amp; B<br />');
  expect(quote).toMatch(/<blockquote class="mori" style="[^"]+"><p>Hi<\/p><\/blockquote>/);
  expect(quote).not.toContain('Cc:');
  // Without a body there is nothing to quote, but an encrypted mail gets its header and an empty
  // blockquote all the same.
  expect(prepareBodyForReSend(new MailModel({ id: 'b' }))).toBe('');
  expect(prepareBodyForReSend(new MailModel({ id: 'c', encryptInfo: { isEncrypted: true } }))).toContain('blockquote');
});

test('headers tie an answer to its mail, one of each kind', () => {
  const answer = new MailModel();
  setMimeHeader(answer, 'mhInReplayTo', 'old');
  setMimeHeader(answer, 'mhInReplayTo', '<1@x>');
  expect(answer.get('headers')).toEqual([{ type: 'mhInReplayTo', value: '<1@x>' }]);
  // Leaving out the value removes the header instead of storing an empty one.
  setMimeHeader(answer, 'mhInReplayTo');
  expect(answer.get('headers')).toEqual([]);
});

test('everybody is named once', () => {
  // Spelling counts here: B@x is kept beside b@x, while the exact repeats in Cc and Bcc are
  // dropped.
  const mail = new MailModel({ to: people('a@x', 'b@x', 'a@x'), cc: people('B@x', 'b@x'), bcc: people('a@x', 'c@x') });
  ensureUniqueRecipients(mail);
  expect((['to', 'cc', 'bcc'] as const).map((name) => addresses(mail.get(name)))).toEqual([
    ['a@x', 'b@x'],
    ['B@x'],
    ['c@x'],
  ]);
});

describe('a mail that is sent', () => {
  // The url has a bare ampersand, as it stands in CSS. In the HTML body the same address is
  // written with &amp;, and both forms have to be found.
  const picture = { id: 'p', name: 'p.png', contentId: 'pic', url: '/get?a=1&b=2', contentType: 'image/png', size: 5 };

  test('is one document that names its own pictures; others stay behind', () => {
    // The address also stands in the body as plain text, which must stay as it is. The picture q
    // is used nowhere, so it must not be sent.
    const mail = new MailModel({
      subject: 'Plan',
      send: true,
      css: '.a {background: url("/get?a=1&b=2")}',
      body: '<img src="/get?a=1&amp;b=2"> /get?a=1&amp;b=2',
      inlineAttachments: [picture, { ...picture, id: 'q', url: '/other' }],
      attachments: [{ id: 'f', name: 'f.pdf', url: '/f', size: 7 }],
    });
    const wire = outgoingMail(mail);
    expect(wire).toMatchObject({
      subject: 'Plan',
      send: true,
      attachments: [
        { id: 'f', name: 'f.pdf' },
        { id: 'p', name: 'p.png', contentId: 'pic' },
      ],
    });
    expect(wire.displayableParts).toEqual([
      {
        contentType: 'ctTextHtml',
        content:
          '<html><head><style type=text/css><!--\n.a {background: url("cid:pic")}\n--></style></head>' +
          '<body><img src="cid:pic"> /get?a=1&amp;b=2</body></html>',
      },
    ]);
    // The content travels in displayableParts and the used picture among the attachments, so the
    // fields they were made from must not go along as well.
    for (const name of ['body', 'css', 'inlineAttachments', 'size', 'received', 'id'])
      expect(wire).not.toHaveProperty(name);
  });
});

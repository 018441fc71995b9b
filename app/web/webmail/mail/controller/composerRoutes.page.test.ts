/*
 * Checks how the composer's locations become content: templates from the parameter of a new mail,
 * attachments from a packed list, and the filling that `loadFilling` makes for an existing mail. A
 * parameter can come from outside the application, so the cases pair its claims with what must win
 * over them: markup in the text is escaped, addresses follow from ids, and names and sizes come
 * from the server's mail.
 */
import { describe, expect, test, vi } from 'vitest';
import { connection } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { packArray } from '../../frame/navigation/hashText.ts';
import { MailModel } from '../data/MailModel.ts';
import { setPinned } from '../data/mailCache.ts';
import type { Composer } from './Composer.ts';
import type { ComposerPlace } from './composerPlaces.ts';
import { attachedItems, loadFilling } from './composerRoutes.ts';
import { composeTemplate, DIVIDER } from './composeTemplate.ts';

/**
 * Compares only the address, so a parsed name such as Ann's isn't checked.
 */
const to = (...addresses: string[]) => addresses.map((address) => expect.objectContaining({ address }));

// `toEqual` passes over undefined properties: the empty `bcc=` may leave the key out or undefined,
// while `from` and `attachments` must add no value.
test.each([
  ['subject:A$20b$3F?compose:a@x.org, b@x.org', { subject: 'A b?', to: to('a@x.org', 'b@x.org') }],
  ['subject:Soup', { subject: 'Soup' }],
  ['compose:Ann <a@x.org>', { to: to('a@x.org') }],
  [
    'mailto:a@x.org?cc=b@x.org&bcc=&subject=%3Cb%3E&body=%3Cimg%20src=x%3E%0D%0ABye&from=boss@x.org&attachments=1',
    { to: to('a@x.org'), cc: to('b@x.org'), subject: '<b>', body: '&lt;img src=x&gt;<br/>Bye' },
  ],
  ['body:<i>\nOne%divider%Two', { body: `&lt;i&gt;<br/>One${DIVIDER}Two` }],
  ['mailto:', {}],
  ['soup', {}],
])('a new mail from %j', (part, template) => expect(composeTemplate(part)).toEqual(template));

test('forwarded items get their addresses from their ids, whatever the link says', () => {
  const [mail, note] = ['mail', 'note'].map((kind) => `tavrostorage://${kind}/x.org/ann/f/1`);
  // Two of the four ids are no items: a web address, and a note whose path climbs out with `..`.
  // The fourth field, a script address, must not reach any `url`.
  const entries = [mail, note, 'https://evil.example/', `${note}/../../../logout`].map((id) => [
    ...[id, 'a;b', 7],
    'javascript:alert(1)',
  ]);
  expect(attachedItems(packArray(entries))).toEqual([
    {
      id: mail,
      name: 'a;b',
      size: 7,
      contentType: 'message/rfc822',
      url: expect.stringMatching(/^#window\/mail\/view\//),
    },
    {
      id: note,
      name: 'a;b',
      size: 7,
      contentType: 'source',
      url: expect.stringMatching(/^\/.*note\/x\.org\/ann\/f\/1\?/),
    },
  ]);
});

describe('a link can name any mail of the user', () => {
  const id = 'tavrostorage://mail/x.org/ann/inbox/1';
  const open = async (place: ComposerPlace, isDraft = false) => {
    const headers = [{ type: 'mhMessageID' as const, value: '<1@x.org>' }];
    const mail = { id, subject: 'Salaries', size: 5000, isDraft, headers };
    // Whatever ids are asked for, the server answers with this one mail.
    connection.http = new FakeServer().on('Mails.getById', () => ({ errors: [], result: [mail] }));
    const composer = {
      setFolderOwnerEmail: vi.fn(),
      setDraftDataToForm: vi.fn(),
      setOpenAsNewData: vi.fn(),
      setForwardAsAttachmentData: vi.fn(),
    };
    const filling = await loadFilling(place);
    filling?.fill(composer as unknown as Composer); // the other entries aren't used
    return { composer, filling };
  };

  test.each([true, false])('that is edited in place only as a draft: %s', async (isDraft) => {
    const { composer, filling } = await open({ action: 'edit', param: id }, isDraft);
    const { setDraftDataToForm, setOpenAsNewData } = composer;
    expect(filling?.action).toBe(isDraft ? 'edit' : 'asnew');
    expect([setDraftDataToForm, setOpenAsNewData].map(({ mock }) => mock.calls.length)).toEqual(
      isDraft ? [1, 0] : [0, 1],
    );
  });

  test('that is attached under its own name and size', async () => {
    const { composer } = await open({ action: 'fwdasattach', param: packArray([[id, 'menu.txt', 12]]) });
    // Unpacks the first call, its first argument and the first attachment in that.
    const [[[file]]] = composer.setForwardAsAttachmentData.mock.calls;
    expect(file).toMatchObject({ id, name: 'Salaries.eml', size: 5000 });
  });

  test('that is attached out of a list, and gets the message id by which it is found if it moves', async () => {
    const listed = MailModel.byId(id);
    // `nameMails` must find the record in `mailCache`; otherwise it reads the mail itself, and the
    // path over `refreshMails` isn't taken.
    setPinned(listed, true);
    await open({ action: 'fwdasattach', param: packArray([[id, 'menu.txt', 12]]) });
    // `loadFilling` doesn't wait for that refresh, so the header may come later.
    await expect.poll(() => listed.getMimeHeader('mhMessageID')).toBe('<1@x.org>');
    setPinned(listed, false);
  });
});

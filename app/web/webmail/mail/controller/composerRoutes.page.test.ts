import { expect, test } from 'vitest';
import { packArray } from '../../frame/navigation/hashText.ts';
import { attachedItems } from './composerRoutes.ts';
import { composeTemplate, DIVIDER } from './composeTemplate.ts';

const to = (...addresses: string[]) => addresses.map((address) => expect.objectContaining({ address }));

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

/*
 * Follows a mail through the life of the map: built from the mail's files, asked for `cid:`
 * references as a body would, then flushed, after which the mail object itself is inspected. Each
 * test builds its own mail, because the constructor and the flush both change it.
 */
import { expect, test } from 'vitest';
import { AttachmentsFilter } from './AttachmentsFilter.ts';

const file = (id: string, contentId = '', contentType = 'image/png') => ({ id, contentId, contentType, url: `/${id}` });
const ids = (list: { id?: string }[] | undefined) => list?.map(({ id }) => id).join();

test('pictures that the text shows leave the list of files', () => {
  const attachments = [
    file('a', '<x@1>'),
    file('b'),
    file('c', 'y'),
    file("d'", 'z'),
    file('drawing', 'v', 'image/svg+xml'),
    file('signature', '', 'Application/PKCS7-Signature; name=smime.p7s'),
  ];
  const mail = { attachments, inlineAttachments: [file('earlier')] };
  const map = new AttachmentsFilter(mail);
  // `cid:Y` and `CID:y` miss because case counts on both sides of the colon; the SVG `v` was never
  // made referable.
  expect(
    ['cid:z', 'cid:x%401', 'cid:x@1', 'cid:Y', 'CID:y', 'cid:v', 'cid:%'].map((id) => map.getInlineAttchPath(id)),
  ).toEqual(['/d%27', '/a', '/a', undefined, undefined, undefined, undefined]);
  map.flushChanges();
  expect(mail.attachments).toBe(attachments);
  // Files set aside by the constructor come before the unrequested `c`; pictures follow in the
  // order of the requests.
  expect([ids(mail.attachments), ids(mail.inlineAttachments)]).toEqual(['b,drawing,c', "earlier,d',a"]);
  // answers refer to the picture by its id, without the brackets of the header
  expect(mail.inlineAttachments.at(-1)?.contentId).toBe('x@1');
});

test('of two files with one content id the user sees both', () => {
  const mail = { attachments: [file('a', 'x'), file('b', 'x'), file('c')], inlineAttachments: undefined };
  const map = new AttachmentsFilter(mail);
  expect(map.getInlineAttchPath('cid:x')).toBe('/b');
  map.flushChanges();
  expect([ids(mail.attachments), ids(mail.inlineAttachments)]).toEqual(['a,c', 'b']);
});

/*
 * Checks which window opens or which link is clicked when attachments are handled, while nothing
 * is really opened or saved. The tests share `seen`: the replaced `openInNewWindow` adds windows
 * to it, and a click listener on the window adds the links that `clickLink` makes. As `seen` is a
 * list, the order counts as well as the content.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as api from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { locations } from '../../frame/application/Locations.ts';
import { AttachmentDownload, type OpenableAttachment } from './AttachmentDownload.ts';

/** What happened: windows that opened, and links that were clicked, each with the name under which it saves. */
let seen: string[];
/**
 * Cancelling the click keeps the browser from following the link. The address of a blob differs at
 * each run, so `bytes` stands for it; `href` is absolute, so the origin is cut off. `trim` removes
 * the blank that an empty `download` leaves.
 */
const noteLink = (event: MouseEvent) => {
  if (!(event.target instanceof HTMLAnchorElement)) return;
  event.preventDefault();
  const { href, download } = event.target;
  seen.push(`save ${href.startsWith('blob:') ? 'bytes' : href.replace(location.origin, '')} ${download}`.trim());
};

beforeEach(() => {
  seen = [];
  vi.spyOn(locations, 'openInNewWindow').mockImplementation((url, action, id) => {
    seen.push(['open', url, action, id].filter(Boolean).join(' '));
    return undefined;
  });
  addEventListener('click', noteLink);
});
afterEach(() => {
  vi.restoreAllMocks();
  removeEventListener('click', noteLink);
});

const SOURCE = '/webmail/api/download/source/';

// An empty text in the last two columns means that nothing happens.
test.each<[string, OpenableAttachment, opened: string, saved: string]>([
  ['a picture', { contentType: 'image/png' }, 'open /a?mode=view attachment', 'save /a?mode=download'],
  ['a page', { contentType: 'Text/HTML; charset=utf-8' }, 'open /a?mode=view filterContent', 'save /a?mode=download'],
  [
    'a drawing that may hold a script',
    { contentType: 'image/svg+xml' },
    'save /a?mode=download',
    'save /a?mode=download',
  ],
  ['the same as XML', { contentType: 'application/xhtml+xml' }, 'save /a?mode=download', 'save /a?mode=download'],
  ['what no browser shows', { contentType: 'application/zip' }, 'save /a?mode=download', 'save /a?mode=download'],
  [
    "a stranger's file that calls itself an item",
    { contentType: 'source' },
    'save /a?mode=download',
    'save /a?mode=download',
  ],
  [
    'a forwarded item',
    { url: `${SOURCE}a`, contentType: 'source', id: 'i' },
    `open ${SOURCE}a mail-view-source i`,
    `save ${SOURCE}a?mode=download`,
  ],
  ['bytes', { url: '', name: 'a.txt', contentBytes: 'QQ==' }, 'save bytes a.txt', 'save bytes a.txt'],
  ['nothing', { url: '' }, '', ''],
])('%s is opened and saved', (_, attachment, opened, saved) => {
  // A row's own `url` replaces `/a`, even an empty one: that is how the row with `contentBytes`
  // gets to `saveBytes`.
  const file = { url: '/a', ...attachment };
  AttachmentDownload.handleAttachment(file);
  AttachmentDownload.handleAttachment(file, true);
  expect(seen).toEqual([opened, saved].filter(Boolean));
});

test('several files come as one archive, and a refusal saves nothing', async () => {
  const server = new FakeServer();
  api.connection.http = server;
  server.on('Mails.exportAttachments', ({ attachmentIds }) => {
    if (attachmentIds.length > 2) throw { code: 1002, message: 'Gone.' };
    return { fileDownload: { url: '/all.zip', name: 'all.zip', length: 9 } };
  });
  await AttachmentDownload.asArchive(['1', '2']);
  await AttachmentDownload.asArchive(['1', '2', '3']);
  // The entry has no name, since `Download.download` passes on the address alone. The refused call
  // with three ids adds nothing.
  expect(seen).toEqual(['save /all.zip']);
});

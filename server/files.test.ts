/*
 * Checks uploads, downloads and the client's static files over HTTP against one running server.
 * The tests share that server and one login, so what a test changes there is still in force for
 * those after it. The side calls set up state and deliver mails, and the client then fetches what
 * the API's answers point to.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type RunningServer, startServer } from './start.ts';
import { side, TestClient } from './testClient.ts';

let server: RunningServer;
let anna: TestClient;

beforeAll(async () => {
  server = await startServer();
  anna = await TestClient.login(server);
});
afterAll(() => server.stop());

const PNG = Buffer.from('89504e470d0a1a0a', 'hex');

describe('an upload', () => {
  // The name may come plain or as a MIME encoded word. In "report=201.pdf" the =20 is a space and
  // the 1 belongs to the name. A bare underscore would mean a space there, so =5f has to come out
  // as a real underscore.
  test.each([
    ['plan.pdf', 'plan.pdf'],
    ['=?UTF-8?Q?report=201.pdf?=', 'report 1.pdf'],
    ['=?UTF-8?Q?a=5fb.txt?=', 'a_b.txt'],
    ['=?UTF-8?Q?=C3=89t=C3=A9.txt?=', 'Été.txt'],
  ])('called %s keeps its name', async (sent, name) => {
    const { fileUpload } = await anna.upload('attachment-upload', sent, 'text/plain', Buffer.from('Hello'));
    expect(fileUpload).toMatchObject({ name, contentType: 'text/plain', length: 5 });
    // The last part of the path is arbitrary: the name in the answer has to come from the upload,
    // not from the address.
    const file = await anna.fetch(`/webmail/api/download/tmp/${fileUpload.id}/anything?mode=download`);
    expect(file.headers.get('Content-Disposition')).toContain(`filename*=UTF-8''${encodeURIComponent(name)}`);
    expect(await file.text()).toBe('Hello');
  });

  test('over the limit is refused with an answer, and so is anything but a picture where one is asked for', async () => {
    // Nothing here sets the limit back, so later tests have to keep their uploads within it.
    await side(server, 'state', { constants: { POST_MAX_SIZE_MB: 1 } });
    // One byte more than a megabyte of 1,000,000 bytes. The same buffer without its first byte is
    // exactly at the limit and has to pass.
    const big = Buffer.alloc(1_000_001);
    await expect(anna.upload('attachment-upload', 'a', 'text/plain', big)).rejects.toMatchObject({ code: 413 });
    expect((await anna.upload('attachment-upload', 'a', 'text/plain', big.subarray(1))).fileUpload.length).toBe(
      1_000_000,
    );
    // Name and type both claim a PNG, so only a look at the content can refuse this one.
    await expect(anna.upload('image-upload', 'a.png', 'image/png', Buffer.from('<svg>'))).rejects.toMatchObject({
      code: 1000,
    });
    // Neither the name nor the empty type tells what it is, so image/png must be found from the
    // bytes.
    expect((await anna.upload('image-upload', 'a', '', PNG)).fileUpload.contentType).toBe('image/png');
  });
});

describe('a download', () => {
  // Delivers a new mail of the given kind to Anna and reads it back, so that the addresses of its
  // files are those a client would get.
  const attachments = async (kind: string) => {
    const { ids } = await side(server, 'deliver', { to: 'anna.berg', kind });
    const { result } = await anna.call('Mails.getById', { ids });
    return { id: ids[0], files: result[0].attachments ?? [] };
  };

  test('of a hostile file can’t act for the user', async () => {
    const { files } = await attachments('scriptFiles');
    for (const { url = '' } of files) {
      // The view mode shows the file in the browser, so the headers have to hold it back. A
      // sandbox without any allowance runs no scripts and gives the file an origin of its own, and
      // nosniff stops the browser from guessing another type.
      const { headers } = await anna.fetch(`${url}?mode=view`);
      expect(headers.get('Content-Security-Policy')).toMatch(/^sandbox;/);
      expect(headers.get('X-Content-Type-Options')).toBe('nosniff');
      expect(headers.get('Content-Disposition')).toMatch(/^inline/);
    }
  });

  test('finds files by id, whatever stands in the name', async () => {
    for (const kind of ['strangeNames', 'encodedUrl', 'inlinePictures']) {
      for (const { url = '', size } of (await attachments(kind)).files) {
        expect((await (await anna.fetch(url)).arrayBuffer()).byteLength, url).toBe(size);
      }
    }
  });

  test('is for those who may read the mail', async () => {
    const { id, files } = await attachments('pdf');
    const source = `/webmail/api/download/source/${id.replace('tavrostorage://', '')}`;
    const ben = await TestClient.login(server, 'ben.ortiz');
    // Another user gets 404, the answer for something that doesn't exist, and a request without a
    // login gets 401. Anna's 200 shows that the address itself is right.
    for (const path of [files[0].url ?? '', source]) {
      expect((await anna.fetch(path)).status).toBe(200);
      expect((await ben.fetch(path)).status).toBe(404);
      expect((await fetch(server.origin + path)).status).toBe(401);
    }
    expect(await (await anna.fetch(source)).text()).toContain(
      'Subject: Ground floor, the version with the round table',
    );
  });

  test('has a name that fits a header, whatever the subject or the sender of a file says', async () => {
    const { fileUpload } = await anna.upload('attachment-upload', 'a', 'text/plain', PNG);
    // Percent-encoded, each of these emoji takes 12 characters, so the whole subject would need
    // 60,000 in the header; it has to be cut. The file name ends its stem with half a surrogate
    // pair, on which encodeURIComponent throws.
    const { result } = await anna.call('Mails.create', {
      mails: [
        {
          subject: '😀'.repeat(5000),
          displayableParts: [{ contentType: 'ctTextPlain', content: '' }],
          attachments: [{ id: fileUpload.id, name: 'half \ud83d.txt' }],
        },
      ],
    });
    const id = result[0].id ?? '';
    const source = await anna.fetch(`/webmail/api/download/source/${id.replace('tavrostorage://', '')}`);
    expect(source.headers.get('Content-Disposition')?.length).toBeLessThan(3000);
    const [mail] = (await anna.call('Mails.getById', { ids: [id] })).result;
    expect((await anna.fetch(mail.attachments?.[0].url ?? '')).status).toBe(200);
  });

  test('packs several files into one', async () => {
    const { files } = await attachments('strangeNames');
    const { fileDownload } = await anna.call('Mails.exportAttachments', {
      attachmentIds: files.map(({ id = '' }) => id),
    });
    const zip = Buffer.from(await (await anna.fetch(fileDownload.url ?? '')).arrayBuffer());
    expect([zip.subarray(0, 2).toString(), zip.length]).toEqual(['PK', fileDownload.length]);
    // A zip holds its file names uncompressed, and latin1 maps each byte to one character, so a
    // name that climbs out of the folder would be found in this text.
    expect(zip.toString('latin1')).not.toContain('../x');
  });
});

// Among the paths are an encoded climb to the parent folders, a byte that isn't valid UTF-8, a
// null character and a name too long for usual file systems. Each has to end in a plain 404 and
// not in a server error.
test('files of the client come from its folder only', async () => {
  for (const path of [
    '/webmail/nothing',
    '/webmail/index.html',
    '/webmail/..%2F..%2Fpackage.json',
    '/webmail/%ff',
    '/webmail/%00',
    `/webmail/${'a'.repeat(5000)}`,
    '//',
    '/favicon.ico',
  ]) {
    expect((await anna.fetch(path)).status, path).toBe(404);
  }
  // The second origin answers the same double slash with a page, so the path must not break the
  // parsing of the address there either.
  expect((await fetch(`${server.secondOrigin}//`)).status).toBe(200);
});

/*
 * Runs the signature editor against a fake server and a mocked `fetch`, to see what becomes of a
 * picture pasted out of a mail. If the picture can be read, it is uploaded once and listed; with a
 * 404 it leaves the text and an error is shown.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { connection } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { insert, show } from '../../common/richtext/testEditor.ts';
import { msg } from '../../frame/application/Msg.ts';
import { SignatureEditor } from './SignatureEditor.ts';

const LOGO = '/webmail/api/download/attachment/1/logo.gif';

afterEach(() => {
  vi.restoreAllMocks();
  msg().hide();
});

test.each([
  [200, [{ id: 'up', url: LOGO, isNew: true }], `Anna<img src="${LOGO}" width="90">`],
  [404, [], 'Anna'],
])(
  'a picture that is pasted out of a mail belongs to the signature, or leaves it (%s)',
  async (status, images, value) => {
    const server = new FakeServer();
    connection.http = server;
    vi.spyOn(window, 'fetch').mockImplementation(async () => new Response('GIF', { status }));
    const editor = show(new SignatureEditor());
    insert(editor, `Anna<img src="${LOGO}" width="90">`);
    // Another insertion while the first upload is under way must not send the same picture again.
    insert(editor, '');
    expect(editor.pendingUploads).toBeDefined();
    // With a 404 the picture never gets as far as the server, so there is no request to wait for
    // or to answer.
    if (status === 200) await expect.poll(() => server.requests.length).toBe(1);
    server.requests[0]?.answer({ fileUpload: { id: 'up', name: 'logo.gif' } });
    await editor.pendingUploads;
    expect([editor.uploadedImages, editor.getValue(), msg().isVisible()]).toEqual([images, value, status === 404]);

    // once it is stored, the server no longer has the upload
    editor.setValue('');
    // `setValue` has cleared the remembered addresses, so the same picture makes a second request.
    insert(editor, `<img src="${LOGO}">`);
    if (status === 200) await expect.poll(() => server.requests.length).toBe(2);
  },
);

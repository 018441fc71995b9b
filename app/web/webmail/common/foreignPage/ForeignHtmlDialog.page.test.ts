/*
 * Follows one foreign page from its arrival to its end, with fake timers and a fake server in
 * place of the real connection. The clock is moved in steps around the typing pause and the
 * dialog's repeated question to the server.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { layer } from '../../../ui/floating/layer.ts';
import { noteKey, TYPING_PAUSE } from '../../../ui/typing.ts';
import * as api from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { ForeignHtmlDialog, showForeignPage } from './ForeignHtmlDialog.ts';

test('a page in place of an answer waits for a pause in typing, and goes when the server answers again', async () => {
  vi.useFakeTimers();
  const { http } = api.connection;
  const server = new FakeServer();
  api.connection.http = server;
  const text = document.body.appendChild(document.createElement('textarea'));
  // The connection is shared by the whole module, so it is restored even when an expectation
  // fails.
  onTestFinished(() => {
    vi.useRealTimers();
    api.connection.http = http;
    text.remove();
  });
  const isShown = () => layer.front instanceof ForeignHtmlDialog;
  const page = { status: 502, statusText: 'Bad gateway', responseText: '', getAllResponseHeaders: () => '' };
  const type = () => noteKey({ key: 'a', target: text } as unknown as KeyboardEvent);

  text.focus();
  type();
  showForeignPage(page);
  // One millisecond short of the pause, to pin down the exact moment at which the dialog appears.
  await vi.advanceTimersByTimeAsync(TYPING_PAUSE - 1);
  expect(isShown()).toBe(false);
  await vi.advanceTimersByTimeAsync(1);
  expect(isShown()).toBe(true);

  // The dialog asks after 3000 ms, so by now a question is waiting for its answer. An HTML page
  // with status 502 leaves the dialog open and starts the wait anew.
  await vi.advanceTimersByTimeAsync(5000);
  server.last.end({ status: 502, headers: { 'Content-Type': 'text/html', Server: 'gateway' } });
  await vi.advanceTimersByTimeAsync(1);
  expect(isShown()).toBe(true);
  server.on('Session.whoAmI', () => ({}) as never);
  await vi.advanceTimersByTimeAsync(5000);
  // The next question gets a real answer: the dialog closes and the focus is back in the text
  // field.
  expect([isShown(), document.activeElement]).toEqual([false, text]);
});

// For page tests: the whole library as a page has it when it is ready, with the server and the error report faked.
import { afterEach, beforeEach, vi } from 'vitest';
import { type HttpAnswer, type HttpRequest, pageHttp } from '../../../webmail/api/calls/http.ts';
import { lib } from './namespace.ts';
import { defineLibrary } from './start/state.ts';

export interface FakeRequest extends HttpRequest {
  /** The parameters of a call. */
  params: Record<string, unknown>;
  answer(status: number, body?: unknown): void;
}

export const requests: FakeRequest[] = [];
/** The messages of the reported internal errors. */
export const reports: string[] = [];

defineLibrary();
await import('./wrapper.ts');
lib._t_setBrowserIdFlags();
lib._t_headElement = document.head;
lib._t_initFramework();
lib.t_ui.t_init();
lib.t_reportError = (message) => void reports.push(message);

beforeEach(() => {
  vi.spyOn(pageHttp, 'send').mockImplementation((request, done) => {
    const answer = (status: number, body: unknown = '') => {
      const responseText = typeof body === 'string' ? body : JSON.stringify(body);
      const result: HttpAnswer = { status, statusText: 'Status', responseText, getResponseHeader: () => null };
      done(result);
    };
    requests.push({ ...request, params: request.body ? JSON.parse(String(request.body)).params : {}, answer });
    return () => answer(-1);
  });
  new lib.T_Layout('page', { t_items: [new lib.T_Toolbar('bar', { t_items: [{ t_caption: 'Open' }] })] });
});

afterEach(() => {
  vi.useRealTimers();
  while (lib._t_alertStack.length > 0) lib._t_windowManager._t_messageBox?.t_extWidget.hide();
  for (const dialog of lib._t_windowManager._t_stack) dialog.t_hide();
  for (const id of Object.keys(lib.t_widgets)) lib.t_unregisterWidget(id);
  lib._t_settings = undefined;
  lib.t_isStateful = false;
  requests.length = 0;
  reports.length = 0;
  vi.restoreAllMocks();
});

export { lib };

/** The text in the message box; undefined while it is closed. */
export function boxText(): string | undefined {
  return document.querySelector('.libraryBox:not([hidden]) .msgText')?.textContent ?? undefined;
}

export function isMasked({ t_extWidget }: { t_extWidget: { el: HTMLElement } }): boolean {
  return t_extWidget.el.querySelector(':scope > .widgetMask') !== null;
}

/*
 * Checks which errors end in a report: none without the server's consent, and with it the client's
 * own faults but not failed calls or missing code. The tests share the module state behind
 * `watchErrors`, so each sets the constant and calls it anew.
 */
import { expect, test, vi } from 'vitest';
import { reportFault } from '../../ui/faults.ts';
import { Source } from '../../ui/Source.ts';
import { CallFailure } from '../api/calls/CallFailure.ts';
import { reportMissingCode } from '../frame/application/missingCode.ts';
import { constants } from '../frame/start/constants.ts';
import { tr } from '../locale/translate.ts';
import { loadReporter, watchErrors } from './errorReports.ts';

test('only a constant that is exactly true switches reports on', async () => {
  Object.assign(constants, { IS_WEBASSIST_ENABLED: 'true' });
  watchErrors();
  expect(await loadReporter()).toBeUndefined();
});

test('with reports off, a fault of the translator stops no view', () => {
  const hook = window.onerror;
  window.onerror = null;
  expect(() => tr('50%')).toThrow();
  constants.IS_WEBASSIST_ENABLED = false;
  watchErrors();
  expect(tr('50%')).toBe('50%');
  window.onerror = hook;
});

test('a failing listener is reported with its place and stops nobody; failed calls and missing code are not', async () => {
  const raised = vi.spyOn(window, 'reportError').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  constants.IS_WEBASSIST_ENABLED = true;
  watchErrors();
  // Awaited so that the reporter exists; until then a fault reaches `reportError` as it is, not as
  // a `DedovException`.
  await loadReporter();

  // The event below announces this same object as missing code, so `reportFault(payload)` only
  // warns.
  const payload = new TypeError('Failed to fetch dynamically imported module');
  reportMissingCode(window, () => undefined);
  dispatchEvent(Object.assign(new Event('vite:preloadError'), { payload }));
  reportFault(payload);
  reportFault(Object.create(CallFailure.prototype));

  const source = new Source();
  const next = vi.fn();
  source.on('destroy', () => JSON.parse('{'));
  source.on('destroy', next);
  source.destroy();
  expect(next).toHaveBeenCalled();
  // The array lengths must match too, so exactly one report is allowed: that of the `JSON.parse`
  // listener.
  expect(raised.mock.calls).toMatchObject([
    [{ name: 'DedovException', fileName: expect.stringContaining('errorReports.page.test.ts') }],
  ]);
});

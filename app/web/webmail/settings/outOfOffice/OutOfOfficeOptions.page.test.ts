/*
 * Runs the automatic reply page with its controller against a fake server, and plays a second
 * client by changing the stored record directly.
 */
import { expect, onTestFinished, test } from 'vitest';
import { setEnvironment } from '../../../ui/environment.ts';
import { connection } from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import type { OutOfOfficeSettings } from '../../api/catalogue/types.ts';
import { uiClock } from '../../locale/uiTexts.ts';
import { OutOfOfficeOptionsController } from './OutOfOfficeOptionsController.ts';

test('what the phone has changed stays and shows after a save, but never in place of what is typed meanwhile', async () => {
  setEnvironment(uiClock());
  const server = new FakeServer();
  connection.http = server;
  let stored: OutOfOfficeSettings = { isEnabled: true, isTimeRangeEnabled: false, text: 'Away' };
  // Called while the server handles a save, so it stands for typing before the answer has arrived.
  let typeOn: (() => void) | undefined;
  server
    .on('Session.getOutOfOffice', () => ({ settings: stored }))
    .on('Session.setOutOfOffice', ({ settings }) => {
      stored = settings;
      typeOn?.();
      return {};
    });
  const page = new OutOfOfficeOptionsController();
  onTestFinished(() => {
    page.viewport.destroy();
    page.destroy();
  });
  page.viewport.mount(document.body);
  page.activate();
  const { message, send } = page.viewport.form.fields;
  // Activating loads asynchronously; the form must be filled before the test changes it.
  await expect.poll(() => message.getValue()).toBe('Away');
  const save = async () => {
    await page.startSave();
    return [stored.isEnabled, stored.text, send.checked, message.getValue()];
  };

  // The other client switches the reply off, while the page still shows it as on.
  stored = { ...stored, isEnabled: false };
  message.setValue('Away now');
  typeOn = () => message.setValue('Away now, back soon');
  // The stored switch stays off, but the box is still ticked: refilling the page would have lost
  // the newer text.
  expect(await save()).toEqual([false, 'Away now', true, 'Away now, back soon']);
  typeOn = undefined;
  // Nothing is typed during this save, so the page now shows the switch as stored.
  expect(await save()).toEqual([false, 'Away now, back soon', false, 'Away now, back soon']);
  expect(page.hasUnsentChanges).toBe(false);
});

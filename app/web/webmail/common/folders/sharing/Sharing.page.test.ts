/*
 * Drives the sharing dialog through its buttons and its address field, against a fake server that
 * knows 'ann' and 'anna' and leaves each look-up by address to be answered by the test. `saved`
 * gets one list of ids for each `save` event, so an empty `saved` means that nothing was sent off.
 * The tests cover the refusal of the user's own address, a Save that waits for a look-up, and the
 * merging with rights that have changed on the server.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { query } from '../../../../ui/query.ts';
import { redrawn } from '../../../../ui/testWaits.ts';
import * as api from '../../../api/api.ts';
import { FakeServer } from '../../../api/calls/FakeServer.ts';
import { msg } from '../../../frame/application/Msg.ts';
import { constants } from '../../../frame/start/constants.ts';
import { Folder } from '../data/Folder.ts';
import { Sharing } from './Sharing.ts';

/**
 * Kept so that `afterEach` can put the real connection back; the connection is shared by the whole
 * module.
 */
const { http } = api.connection;
const person = (id: string) => ({ id, type: 'ptUser', displayName: id, mailAddress: `${id}@x.org` }) as const;
let server: FakeServer;
let sharing: Sharing;
let saved: (string | undefined)[][];

beforeEach(async () => {
  server = new FakeServer().on('Principals.get', () => ({ list: ['ann', 'anna'].map(person) }));
  api.connection.http = server;
  Object.assign(constants, { loginName: 'ann@x.org', userEmails: ['Ann@x.org'] });
  sharing = new Sharing({ folderName: 'Plans' });
  saved = [];
  // Applied to an empty list of present rights, so that what the user has added is what is
  // recorded.
  sharing.on('save', () => saved.push(sharing.applyTo([]).map(({ principal }) => principal.id)));
  sharing.showBy(document.body);
  // Add and Save are disabled until the dialog has its data, so the presses of the tests need this
  // call.
  sharing.setData([], new Folder({ id: 'plans' }));
  await redrawn();
});
afterEach(() => {
  msg().hide();
  sharing.dialog.destroy();
  api.connection.http = http;
});

const field = () => query('addcontacteditor', sharing)?.field;
const press = (itemId: string) => query(`webmailbutton#${itemId}`, sharing.dialog)?.click();
const lookUp = () => server.requests.findLast(({ method }) => method === 'Principals.getByEmail');

function addRow(text: string): void {
  press('btnAdd');
  field()?.setValue(text);
}

test("only the user's own address is refused, not those that begin like it", async () => {
  addRow('ANN@x.org');
  press('btnSave');
  await redrawn();
  expect([saved, msg().el.textContent]).toEqual([[], expect.stringContaining("this folder's owner")]);
  msg().hide();
  field()?.setValue('anna@x.org');
  press('btnSave');
  // Anna is among the loaded people: no look-up is sent, and the save has already happened when
  // the press returns.
  expect([saved, lookUp()]).toEqual([[['anna']], undefined]);
});

test('Save waits for a look-up, and after a failed one for the mended address', async () => {
  addRow('eve@y.org');
  // Enter ends the edit before Save is pressed, so Save finds no open field, just a row that is
  // still being looked up.
  field()?.input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  press('btnSave');
  expect(saved).toEqual([]);
  lookUp()?.fail(1002, 'User not found.');
  await vi.waitFor(() => expect(msg().el.textContent).toContain('Cannot add access right'));
  msg().hide();
  expect([saved, field()?.getValue()]).toEqual([[], 'eve@y.org']);

  field()?.setValue('eve@z.org');
  query('addcontacteditor', sharing)?.completeEdit();
  lookUp()?.answer({ principal: person('eve') });
  // Save isn't pressed a second time: the first press has outlived the failed look-up.
  await vi.waitFor(() => expect(saved).toEqual([['eve']]));
});

test('a Save that waits for a row goes with that row', async () => {
  addRow('eve@y.org');
  press('btnSave');
  await redrawn();
  // Taken before the row is removed, so that the answer can come after it and has to be ignored.
  const late = lookUp();
  await userEvent.click(sharing.dialog.el.querySelector('[title=Remove]') ?? document.body);
  late?.answer({ principal: person('eve') });
  addRow('anna@x.org');
  query('addcontacteditor', sharing)?.completeEdit();
  await redrawn();
  expect([saved, sharing.getData().map(({ principal }) => principal.id)]).toEqual([[], ['anna']]);
});

test('with nothing changed but a blank row, Save closes without a write', () => {
  addRow('');
  press('btnSave');
  // The blank row is dropped first, which leaves the list as it was loaded.
  expect([saved, sharing.destroyed]).toEqual([[], true]);
});

test('a save does what the user has changed to the rights that there are by then', async () => {
  const right = (id: string, access: api.FolderAccess = 'FAccessReadOnly') => ({ access, principal: person(id) });
  const given = (...present: api.FolderPermission[]) =>
    sharing.applyTo(present).map(({ access, principal }) => `${principal.id} ${access}`);
  sharing.setData([right('clara'), right('tove')], new Folder({ id: 'plans' }));
  addRow('anna@x.org');
  query('addcontacteditor', sharing)?.completeEdit();
  await redrawn();
  // another owner has taken Clara out, and given Tove more and Luca a first right
  const theirs = [right('luca'), right('tove', 'FAccessAdmin')];
  // Clara is in the dialog both before and after the user's change, so she counts as unchanged and
  // isn't given back her right.
  expect(given(...theirs)).toEqual(['tove FAccessAdmin', 'anna FAccessReadOnly', 'luca FAccessReadOnly']);

  // the answer is lost, and the user takes Anna out again
  await sharing.whileSaving(Promise.resolve({ uncertain: true }));
  await redrawn();
  await userEvent.click(sharing.dialog.el.querySelector('[aria-label="Remove anna"]') ?? document.body);
  const done = ['tove FAccessAdmin', 'luca FAccessReadOnly'];
  // The server may or may not have stored Anna. Compared with the loaded list she is no change,
  // compared with the sent one she is a removal, so she is out in both cases.
  expect([given(...theirs), given(...theirs, right('anna'))]).toEqual([done, done]);
});

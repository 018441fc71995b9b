/*
 * Tests how the settings module moves between its pages and guards unsaved input, with a small
 * page of one required field in place of the real ones. Addresses go in through the locator or the
 * location hash, and the module answers with a page, a failure note or the question whether to
 * save. Each save of the small page waits in a list until the test answers it, so leaving, typing
 * and saving again can happen meanwhile. Throughout, onBeforeUnload() returning true means that
 * nothing would be lost. One test runs the real spam page instead, against a fake server.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Form } from '../../ui/fields/Form.ts';
import { TextField } from '../../ui/fields/TextField.ts';
import { redrawn } from '../../ui/testWaits.ts';
import { connection, hooks } from '../api/api.ts';
import { FakeServer } from '../api/calls/FakeServer.ts';
import type { ApplicationServices } from '../frame/application/ModuleDefinition.ts';
import { msg } from '../frame/application/Msg.ts';
import { locator } from '../frame/navigation/navigation.ts';
import { statusNotifier } from '../frame/notices/status/StatusNotifier.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import '../styles/client.css';
import { AbstractSettingsController, type SaveResult } from './AbstractSettingsController.ts';
import { Settings } from './Settings.ts';
import { SettingsController } from './SettingsController.ts';
import { SettingsPanel } from './SettingsPanel.ts';
import { SpamController } from './spam/SpamController.ts';

class NameView extends SettingsPanel {
  /**
   * The field must not be blank, which gives the last test an invalid form to save.
   */
  override readonly form = this.own(new Form({ name: new TextField({ label: 'Name', allowBlank: false }) }));
  constructor() {
    super();
    this.setItems([this.form.fields.name]);
  }
}

/**
 * Read at every load, so a test can let the first one fail and a later try succeed.
 */
let canLoad: boolean;
/** The saves that have gone out, each with the way to answer it. */
let saves: { name: string; answer(result: SaveResult): void }[];

/**
 * Stands in for every page of the menu. Its load always brings "Ann", so any other name on the
 * page is input that was kept.
 */
class NamePage extends AbstractSettingsController<NameView> {
  constructor() {
    super(new NameView());
  }
  protected override load(): boolean {
    if (canLoad) this.viewport.form.load({ name: 'Ann' });
    return canLoad;
  }
  protected override save(): Promise<SaveResult> {
    // The name is read when the save starts and not when it is answered, so later typing doesn't
    // change the record. The promise stays open until answer() is called.
    return new Promise((answer) => saves.push({ name: this.viewport.form.allValues.name, answer }));
  }
}

let controller: SettingsController;
let sendSlowCode: () => void;
let hasCode: boolean;
const name = () => page.getByRole('textbox', { name: 'Name' });
const button = (text: string) => page.getByRole('button', { name: text, exact: true });
const shownPage = () => controller.activeController?.viewport.itemId;
async function go(action: string): Promise<void> {
  locator.go({ module: 'settings', action });
  // The page changes after the address does, so the helper waits for the redraw before the test
  // looks at it.
  await redrawn();
}
async function answer(result: SaveResult): Promise<void> {
  // Answers the newest save. When none has gone out this does nothing, and the test fails at its
  // later checks.
  saves.at(-1)?.answer(result);
  await redrawn();
}

beforeEach(() => {
  canLoad = true;
  hasCode = false;
  saves = [];
  vi.spyOn(statusNotifier, 'notify').mockImplementation(() => undefined);
  // One promise for all calls, settled by sendSlowCode(), which lets a test visit another page
  // before the code of this one arrives.
  const slowCode = new Promise<typeof NamePage>((send) => (sendSlowCode = () => send(NamePage)));
  locator.setParts(['module', 'action', 'param']);
  // Starts outside the settings, so that entering them is a change of address of its own.
  locator.run({ module: 'mail' });
  controller = new SettingsController();
  controller.init();
  // The menu covers the cases of an entry: with code, without code as a mere group, inside that
  // group, with late code, and with code that fails until hasCode is set. Its viewport is owned,
  // so it goes when the controller is destroyed.
  controller.viewport = controller.own(
    new Settings([
      { itemId: 'mailOptions', text: 'Email', load: async () => NamePage },
      { itemId: 'group', text: 'Security' },
      { itemId: 'other', text: 'Other', group: 'group', load: async () => NamePage },
      { itemId: 'slow', text: 'Slow', load: () => slowCode },
      { itemId: 'missing', text: 'Missing', load: async () => (hasCode ? NamePage : Promise.reject(new Error())) },
    ]),
  );
  controller.viewport.mount(document.body);
  controller.onLaunch({} as ApplicationServices);
  controller.activate();
});
afterEach(() => {
  msg().hide();
  // The order matters: the page is left first, then the address moves away while the controller
  // still exists, and only then is it destroyed.
  controller.deactivate();
  locator.go({ module: 'mail' }); // ends the guard
  controller.destroy();
  vi.restoreAllMocks();
});

test('an address without a page leads to the first one, a page opens its group, and late code stays unseen', async () => {
  // "group" has no code to load, so it counts as no page, and the address is corrected to the
  // first entry that has one.
  await go('group');
  expect([shownPage(), location.hash]).toEqual(['mailOptions', '#settings/mailOptions']);
  await go('slow');
  await go('other');
  // The code of the page that was left arrives now. It must not replace "other", which was chosen
  // later.
  sendSlowCode();
  await redrawn();
  expect(shownPage()).toBe('other');
  await expect.element(button('Security')).toHaveAttribute('aria-expanded', 'true');
});

test("a page whose code can't be loaded says so in its place, and comes with another try", async () => {
  const failure = page.getByText('Missing could not be opened.');
  await go('mailOptions');
  await go('missing');
  await expect.element(failure).toBeVisible();
  // The address stays on the failed page although no controller is active, so that "Try again"
  // knows what to load.
  expect([shownPage(), location.hash]).toEqual([undefined, '#settings/missing']);
  await go('mailOptions');
  await expect.element(name()).toHaveValue('Ann');
  await go('missing');
  // The failed attempt must not be remembered: the code is asked for once more and now comes.
  hasCode = true;
  await button('Try again').click();
  await expect.poll(shownPage).toBe('missing');
  await expect.element(failure).not.toBeVisible();
});

test('a page that failed to load can be neither changed nor saved, until another try succeeds', async () => {
  canLoad = false;
  await go('mailOptions');
  const shown = controller.activeController;
  // Set past the inert fields, to show that even values which get into the form are neither saved
  // nor counted as a change.
  shown?.viewport.form?.setValues({ name: 'from nowhere' });
  shown?.onSaveClick();
  expect([saves, shown?.viewport.contentEl.inert, controller.onBeforeUnload()]).toEqual([[], true, true]);
  canLoad = true;
  await button('Try again').click();
  await expect.element(name()).toHaveValue('Ann');
});

test('one save runs at a time, and what is typed meanwhile stays a change', async () => {
  await go('mailOptions');
  await name().fill('Anna');
  // The second click falls into the running save and must not start another one.
  await button('Save').dblClick();
  // The save carries "Anna", which becomes the stored value when it succeeds. "Ann" then differs
  // from it and is a change, although it is what the page had loaded; typing "Anna" again ends the
  // change.
  await name().fill('Ann'); // what was stored before this save
  await answer('saved');
  expect([saves.length, controller.onBeforeUnload()]).toEqual([1, false]);
  expect(statusNotifier.notify).toHaveBeenCalledOnce();
  await name().fill('Anna');
  expect(controller.onBeforeUnload()).toBe(true);
});

// Each row has the button or key, the answer to the save if there is one, and the page on which it
// ends. "unchanged" lets the user go just as "saved" does; a failure or Escape keeps the page.
test.each<[string, SaveResult | undefined, string]>([
  ['Save', 'saved', 'other'],
  ['Save', 'unchanged', 'other'],
  ['Save', 'failed', 'mailOptions'],
  ['Discard', undefined, 'other'],
  ['Escape', undefined, 'mailOptions'],
])('leaving a changed page: %s, then %s, ends on %s', async (choice, result, expected) => {
  await go('mailOptions');
  await name().fill('Anna');
  location.hash = '#settings/other'; // as the history does: the address has changed before the guard is asked
  const question = page.getByRole('alertdialog');
  await expect.element(question).toBeVisible();
  if (choice === 'Escape') await userEvent.keyboard('{Escape}');
  else await question.getByRole('button', { name: choice }).click();
  if (result) await answer(result);
  // Page and address are checked together, because the hash had already moved to "other" and has
  // to be set back when the user stays.
  await expect.poll(() => [shownPage(), location.hash]).toEqual([expected, `#settings/${expected}`]);
  // Staying keeps the input "Anna", while the other page shows its own loaded "Ann".
  await expect.element(name()).toHaveValue(expected === 'other' ? 'Ann' : 'Anna');
  expect(statusNotifier.notify).not.toHaveBeenCalled();
});

test('"Back" from a changed page leads to the page before, and "Forward" to the changed one again', async () => {
  await go('other');
  await go('mailOptions');
  await name().fill('Anna');
  history.back();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Discard' }).click();
  await expect.poll(shownPage).toBe('other');
  // A browser drops its forward entries when a new address is pushed. This works only if the
  // question and the discarding have left the history as it was.
  history.forward();
  await expect.poll(shownPage).toBe('mailOptions');
});

test('after a failed save the old value is a change too, until it is saved or discarded', async () => {
  // After a failure nobody knows whether the server took "Anna". Typing the loaded "Ann" again
  // must therefore still count as a change that can be sent.
  const failAndGoBack = async () => {
    await name().fill('Anna');
    await button('Save').click();
    await answer('failed');
    await name().fill('Ann');
  };
  await go('mailOptions');
  await failAndGoBack();
  await button('Save').click();
  await answer('saved');
  expect([saves.map((save) => save.name), controller.onBeforeUnload()]).toEqual([['Anna', 'Ann'], true]);

  await failAndGoBack();
  location.hash = '#settings/other';
  // The question appears only for a changed page, so finding its button proves that "Ann" was
  // still regarded as one.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Discard' }).click();
  await expect.poll(shownPage).toBe('other');
});

// Each row has the list before, the list of the failing save, and whether the server stored that
// list in spite of the error or lost it. The page can't tell the two apart.
test.each([
  ['added', ['a@x.org'], ['a@x.org', 'b@x.org'], 'stored'],
  ['added', ['a@x.org'], ['a@x.org', 'b@x.org'], 'lost'],
  ['removed', ['a@x.org', 'b@x.org'], ['a@x.org'], 'stored'],
  ['removed', ['a@x.org', 'b@x.org'], ['a@x.org'], 'lost'],
])('what a failed save has %s on the whitelist can be taken back (%s, %s, %s)', async (_, before, sent, fate) => {
  let stored: readonly string[] | undefined = before;
  let isFirst = true;
  const server = new FakeServer();
  connection.http = server;
  vi.spyOn(hooks, 'serverErrors').mockReturnValue();
  server.on('Session.getSpamSettings', () => ({ settings: { isEnabled: true, whiteList: [...(stored ?? [])] } }));
  server.on('Session.setSpamSettings', ({ settings }) => {
    // With "stored", the first save takes effect and fails afterwards. With "lost", it only fails.
    if (!isFirst || fate === 'stored') stored = settings.whiteList;
    if (!isFirst) return {};
    isFirst = false;
    throw { code: 2001, message: 'Failed.' };
  });
  const spam = new SpamController();
  spam.viewport.mount(document.body);
  spam.activate();
  await expect.poll(() => spam.viewport.whitelist.getAddresses()).toEqual(before);
  // The first round fails; the second puts the old list back. That one equals what was loaded, so
  // it goes out only because the page remembers the uncertain addresses.
  for (const addresses of [sent, before]) {
    spam.viewport.whitelist.setAddresses(addresses);
    await spam.startSave();
  }
  expect([stored, spam.isDirty()]).toEqual([before, false]);
  spam.viewport.destroy();
  spam.destroy();
});

test('a page may be left while it saves; when that fails, its input waits for the next visit', async () => {
  await go('mailOptions');
  await name().fill('Anna');
  await userEvent.keyboard('{Enter}');
  await go('other');
  await answer('failed');
  await button('Save').click(); // of the other page, which is unchanged
  await go('mailOptions');
  await expect.element(name()).toHaveValue('Anna');
  // The click on the other page has added no save, and the input of the first page is back without
  // a fresh load over it.
  expect(saves.map((save) => save.name)).toEqual(['Anna']);
});

test('a second try to leave, while the question is open, asks no second question', async () => {
  await go('mailOptions');
  await name().fill('Anna');
  await go('other');
  await go('other');
  await button('Discard').click();
  await expect.poll(shownPage).toBe('other');
  // A second question would still stand here, as only one has been answered.
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
});

test("a host's field counts for the form, and the host hears of a valid save only", async () => {
  const dispatch = vi.spyOn(appInterface, 'dispatch');
  vi.spyOn(appInterface, 'modifySettingItems').mockImplementation((_, items) => [
    ...items,
    new TextField({ name: 'tray', label: 'Tray' }),
  ]);
  // Narrows the calls to the save actions, which also gives their type to the check below.
  const heard = () => dispatch.mock.calls.flatMap(([action]) => (action.type === 'settingsSave' ? [action] : []));
  await go('mailOptions');
  await page.getByLabelText('Tray').fill('on');
  await name().fill('');
  await button('Save').click();
  // Closes the warning about the blank name. This attempt must not reach the host.
  await button('OK').click();
  await name().fill('Ann');
  await button('Save').click();
  // The save has not been answered at this point: the host hears of it when it starts, with its
  // own field among the values.
  expect(heard().map(({ fieldValueMap }) => fieldValueMap)).toEqual([{ name: 'Ann', tray: 'on' }]);
});

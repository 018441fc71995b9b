/*
 * Provokes errors in the running client and checks the report form that opens in the `#webAssist`
 * frame, what it sends and when it stays away. The scripts come from the page's own origin, so the
 * file and line in a report can be compared with the source given here. Reports that reach the
 * server are read back from its log, while the tests steer faults, settings and plug-ins through
 * `client.side`. The tests share one client, and each opens a page of its own.
 */
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { useClient } from './journey.ts';
import { folder } from './mailbox.ts';

const client = await useClient();

/**
 * The frame element itself: its count tells whether a report is open, whereas `report` looks at
 * what is inside it.
 */
const frame = (page: Page) => page.locator('#webAssist');
const report = (page: Page) => page.frameLocator('#webAssist');
const field = (page: Page, name: string) => report(page).locator(`[name=${name}]`).inputValue();
const received = async () => (await client.side('log', { method: 'report' })).list;
/**
 * Scripts that should be caught by a loaded reporter have to wait for this global.
 */
const reporterIsThere = (page: Page) => page.waitForFunction(() => 't_webAssist' in window);

/** Runs a script of the page's own origin, whose errors have a file and a line. */
async function runScript(page: Page, source: string): Promise<void> {
  // The route serves one request and is then gone, so each call can give the same address another
  // source.
  await page.route('**/faulty.js', (route) => route.fulfill({ contentType: 'text/javascript', body: source }), {
    times: 1,
  });
  await page.addScriptTag({ url: '/faulty.js' });
}

async function openAbout(page: Page): Promise<void> {
  await page.locator('.userMenuButton').click();
  await page.getByRole('menuitem', { name: 'About' }).click();
}

test('an error opens one report, which keys alone send, and reporting can be switched off', async () => {
  const page = await client.signIn();
  const alerts: string[] = [];
  // Once a listener is set, Playwright no longer closes native dialogs by itself; without `accept`
  // the page would stay blocked.
  page.on('dialog', (box) => {
    alerts.push(box.message());
    void box.accept();
  });
  await reporterIsThere(page);

  // refused and cut calls are no faults of the client
  await client.side('fault', { kind: 'drop', match: { method: 'Mails.get' } });
  // The dropped call ends in the client's own alert, and only after that is closed does the count
  // of frames mean anything.
  await folder(page, 'Drafts').first().click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  expect(await frame(page).count()).toBe(0);

  // over a modal dialog; the second error is dropped
  await openAbout(page);
  const about = page.getByRole('dialog', { name: /Quorvel/ });
  await about.waitFor();
  await runScript(page, '\nsetTimeout(() => {\n  null.timer;\n});\nsetTimeout(() => null.second);');
  await report(page).getByText('Quorvel Client error').waitFor();
  await page.keyboard.type('I only looked');
  // The first sending fails with 503. The form stays open with its text, and a second Enter sends
  // it again without any use of the mouse.
  await client.side('fault', { kind: 'status', code: 503, match: { method: 'report' } });
  for (const key of ['Tab', 'Enter']) await page.keyboard.press(key);
  await report(page).getByRole('alert').getByText('Server is not responding').waitFor();
  await page.keyboard.press('Enter');
  await expect.poll(() => alerts).toEqual(['Thank you for report.']);
  const [{ params }] = await received();
  // A fixed number of fields: whoever adds one to the report or takes one away has to change it
  // here.
  expect(Object.keys(params)).toHaveLength(24);
  expect(params).toMatchObject({
    userComment: 'I only looked',
    userEmail: expect.stringContaining('anna.berg@'),
    errorMessage: expect.stringContaining('timer'),
    url: '/faulty.js',
    line: '3',
    navigationItemId: 'mail',
  });
  // This field is JSON inside a string, hence the parsing. `reportsCount` is 1 although two errors
  // were thrown.
  expect(JSON.parse(params.customAppData)).toMatchObject({ reportsCount: 1, activePanel: 'about', mailsPerPage: 50 });
  await page.keyboard.press('Escape'); // the dialog has its keys back
  await about.waitFor({ state: 'hidden' });

  // a promise, while the user types; a switch-off that fails, then one that holds
  const search = page.getByRole('search').getByRole('combobox');
  await search.click();
  await page.keyboard.type('pl');
  // The error comes between "pl" and "an". The field ends up with "plan" only if the opening
  // report leaves the focus where the user types.
  await runScript(page, 'Promise.resolve().then(() => {\n  null.promise;\n});');
  await page.keyboard.type('an');
  expect(await search.inputValue()).toBe('plan');
  expect([await field(page, 'url'), await field(page, 'line')]).toEqual(['/faulty.js', '2']);
  const box = report(page).getByRole('checkbox');
  // The first click meets a refused save and the box goes back to unchecked. The second click is
  // saved, after which the box is locked.
  await client.side('fault', { kind: 'error', code: 1000, match: { method: 'Session.setSettings' } });
  await box.click();
  await report(page).getByText('Error saving settings').waitFor();
  expect(await box.isChecked()).toBe(false);
  await box.click();
  await expect.poll(() => box.isDisabled()).toBe(true);
  await page.keyboard.press('Escape');
  // Once in the running page and once after a reload, to show that the choice was stored and not
  // just remembered by the page.
  for (const isReloaded of [false, true]) {
    if (isReloaded) await page.reload();
    await openAbout(page);
    await runScript(page, 'null.ignored;');
    expect(await about.getByRole('checkbox').isChecked()).toBe(false);
    expect(await frame(page).count()).toBe(0);
  }
});

test('an unreadable answer is reported, also before the reporter has come, and with the server gone', async () => {
  const page = await client.signIn();
  await client.side('fault', { kind: 'badJson', match: { method: 'Folders.get' }, times: 0 });
  await page.reload();
  // Nothing waits for the reporter here: the error happens while the page starts, and the report
  // must still come.
  expect(await field(page, 'errorMessage')).toContain('Invalid response');
  await client.side('reset');
  await page.reload();
  await reporterIsThere(page);

  // From here on every request fails except the one for the faulty script: `runScript` adds its
  // route later, and Playwright asks the newest route first. The reporter must therefore be loaded
  // before this line.
  await page.route('**/*', (route) => route.abort());
  await runScript(page, 'null.offline;');
  await report(page).getByLabel('What were you doing').fill('Still here');
  await report(page).getByRole('button', { name: 'Send Report' }).click();
  await report(page).getByText('Server is not responding').waitFor();
  expect(await field(page, 'userComment')).toBe('Still here');
});

test('the page of the administration reports too', async () => {
  const page = await client.signIn('empty');
  await page.goto(`${client.origin}/admin/`);
  // An open dialog gives the report an `activeDialogId` to name.
  await page.getByRole('button', { name: 'Add alias…' }).click();
  await page.getByRole('dialog').waitFor();
  await runScript(page, 'Promise.resolve().then(() => {\n  null.promise;\n});');
  expect([await field(page, 'url'), await field(page, 'line')]).toEqual(['/faulty.js', '2']);
  expect(await field(page, 'activeDialogId')).toContain('addAlias');
});

test('a plug-in changes the first screen, and a failing one is reported with its own file and line', async () => {
  await client.side('state', { plugins: ['sample'] });
  // the start waits one second for plug-ins, which a busy machine may miss
  const page = await client.open('/webmail/login/');
  // Runs before the page's own scripts on each later navigation, the reload below included. Only a
  // delay of exactly 1000 ms is stretched, to 20,000; one of 500 stays 500. The native function is
  // kept in `later`, since calling `setTimeout` after the replacement would recurse.
  await page.context().addInitScript(() => {
    const later = setTimeout;
    const patient = (run: () => void, ms = 0, ...args: []) => later(run, ms === 1000 ? 20_000 : ms, ...args);
    Object.assign(window, { setTimeout: patient });
  });
  await client.fillIn(page, 'empty');
  await page.locator('.samplePlugin').getByText('Write to us').waitFor();

  await client.side('state', { plugins: ['failing'] });
  await page.reload();
  expect(await field(page, 'errorMessage')).toBe('Error: This plug-in always fails.');
  expect([await field(page, 'url'), await field(page, 'line')]).toEqual(['/plugins/webmail/failing/plugin.js', '5']);
  // No click comes first, so the text arrives in the comment only if the report has taken the
  // focus.
  await page.keyboard.type('The box beneath takes no keys');
  expect(await field(page, 'userComment')).toBe('The box beneath takes no keys');
});

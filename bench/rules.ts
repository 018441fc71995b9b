/*
 * Measures the settings pages of a real client against a test server. Node writes the data and
 * steers the page, while `visit`, `openEditors` and `openPickers` are sent into the page and time
 * themselves there; so they can use their argument and the page's globals, but no constants or
 * helpers from here. The steps build on one another: lists first, then editors on the rules page,
 * and the pickers last, since their many folders need a reload.
 */
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { heapGrowth } from './helpers/heapGrowth.ts';
import { sinceLastAnswer } from './helpers/sinceLastAnswer.ts';

const RUNS = 9;
const RULES = 200;
const FOLDERS = 2000;
const ADDRESSES = 5000;
const OPENINGS = 200;

const times = <T>(length: number, make: (n: number) => T) => Array.from({ length }, (_, n) => make(n));
/**
 * The first entry becomes the type and the rest its parameters: `['FaKeep']` gives an empty list,
 * `['FaReject', 'Text']` gives `['Text']`.
 */
const ACTIONS = [
  ['FaFileInto', 'INBOX'],
  ['FaRedirect', 'a@x.org'],
  ['FaKeep'],
  ['FaNotify', 'a@x.org', 'Subject', 'Text'],
  ['FaReject', 'Text'],
  ['FaSetReadFlag'],
  ['FaAutoReply', 'Text'],
].map(([type, ...parameters]) => ({ type, parameters }));

/** How fast long lists of rules, folders and addresses are drawn, and whether closed editors stay in memory. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    await fill(client);
    const page = await client.signIn('anna.berg', '#settings/spam');
    await page.locator('.spamRulesList .listRow').first().waitFor();
    const [lists, whitelists] = [[], []] as number[][];
    for (let run = 0; run < RUNS; run++) {
      // other rules each time, so that no row is kept
      await writeRules(client, run);
      // The two pages take turns because `visit` waits for a change of the hash; going to the page
      // that is already open would wait without end.
      lists.push(await timeFromAnswer(page, 'filterSettings'));
      whitelists.push(await timeFromAnswer(page, 'spam'));
    }
    // The loop ends on the whitelist, so this goes back to the rules, where `openEditors` finds
    // its `.ruleName`.
    await timeFromAnswer(page, 'filterSettings');
    const openings = await page.evaluate(openEditors, RUNS);
    // The nine timed openings come before this, so the first opening of an editor isn't counted as
    // growth.
    const left = await heapGrowth(page, () => page.evaluate(openEditors, OPENINGS));

    await addFolders(page);
    const pickers = await page.evaluate(openPickers, RUNS);
    return [
      { name: `rules: ${RULES} rules, from the answer to the laid-out list`, value: median(lists), unit: 'ms' },
      { name: 'rules: an editor with 20 conditions and 7 actions, laid out', value: median(openings), unit: 'ms' },
      { name: `rules: the picker opens with ${FOLDERS} folders`, value: median(pickers), unit: 'ms' },
      { name: `rules: a whitelist of ${ADDRESSES} addresses, from the answer`, value: median(whitelists), unit: 'ms' },
      { name: `rules: heap left by ${OPENINGS} editors`, value: left, unit: 'kB' },
    ];
  } finally {
    await client.stop();
  }
}

async function fill(client: TestClient): Promise<void> {
  const { settings } = await client.as('anna.berg', 'Session.getSpamSettings');
  // 7919 and 5000 have no common factor, so each number below 5000 comes up once, in mixed order:
  // 0, 2919, 838 and so on.
  const whiteList = times(ADDRESSES, (n) => `sender-${(n * 7919) % ADDRESSES}@partners.example`);
  await client.as('anna.berg', 'Session.setSpamSettings', { settings: { ...settings, whiteList } });
}

/** The first rule is a large one. */
async function writeRules(client: TestClient, run: number): Promise<void> {
  const condition = (n: number) => ({ testedTarget: 'CtSubject', comparator: 'CcContain', parameters: [`word ${n}`] });
  // Rule 0 gets 20 conditions and all seven actions, the others two conditions and one action. The
  // run is part of the description, so it differs from run to run.
  const filters = times(RULES, (n) => ({
    description: `Rule ${run}.${n}`,
    isEnabled: true,
    conditions: times(n === 0 ? 20 : 2, condition),
    actions: n === 0 ? ACTIONS : ACTIONS.slice(0, 1),
  }));
  // Read anew for each writing, since the call before has replaced the rules that an older stamp
  // belongs to.
  const { dataStamp } = await client.as('anna.berg', 'Filters.get');
  await client.as('anna.berg', 'Filters.set', { currentDataStamp: dataStamp, filters });
}

/** Starts the client anew with many more folders. */
async function addFolders(page: Page): Promise<void> {
  await page.route('**/jsonrpc/**', async (route) => {
    // Other calls go on unchanged; the answer with the folders is fetched from the server and
    // lengthened on its way to the page.
    if (route.request().postDataJSON().method !== 'Folders.get') return route.fallback();
    const response = await route.fetch();
    const json = await response.json();
    // The copies take over the fields of an existing folder and differ in id and name. Without a
    // folder called "Empty" there would be no id to build on, and the handler would fail.
    const model = json.result.list.find(({ name }: { name: string }) => name === 'Empty');
    json.result.list.push(...times(FOLDERS, (n) => ({ ...model, id: `${model.id}-${n}`, name: `Folder ${n}` })));
    return route.fulfill({ response, json });
  });
  await page.reload();
  // Opens the first rule, which `openPickers` expects to be open.
  await page.locator('.ruleName').first().press('Enter');
}

async function timeFromAnswer(page: Page, id: string): Promise<number> {
  // The visit is awaited first; it gives the end of the span, on the page's own clock.
  return sinceLastAnswer(page, await page.evaluate(visit, id));
}

/** Runs in the page: goes to a page, and gives the moment at which its values are drawn and laid out. */
async function visit(id: string): Promise<number> {
  // Leaves the requests of this visit as the ones on record, so that an earlier answer isn't taken
  // for the last one.
  performance.clearResourceTimings();
  location.assign(`#settings/${id}`);
  // Listening after the assignment is early enough, because `hashchange` comes in a later task.
  await new Promise((done) => addEventListener('hashchange', done, { once: true }));
  await new Promise<void>((done) => {
    const observer = new MutationObserver(() => {
      const list = id === 'spam' ? '.spamRulesList' : '.filtersList';
      // The row has to be in the panel that is shown and active, as a hidden or inert panel may
      // still hold rows of its own.
      if (!document.querySelector(`.settingspanel:not([hidden]) > .panelBody:not([inert]) ${list} .listRow`)) return;
      observer.disconnect();
      done();
    });
    // Attributes are watched too, since `hidden` and `inert` can change without a node being
    // added.
    observer.observe(document.body, { attributes: true, childList: true, subtree: true });
  });
  document.body.getBoundingClientRect();
  return performance.now();
}

/** Runs in the page: opens and closes the first rule, as the keys do. */
async function openEditors(count: number): Promise<number[]> {
  const durations: number[] = [];
  for (let run = 0; run < count; run++) {
    const start = performance.now();
    document.querySelector<HTMLElement>('.ruleName')?.click();
    // Lets drawing that hangs on promises finish without giving up the turn, so that no wait for a
    // timer or a frame gets into the time.
    for (let turn = 0; turn < 20; turn++) await Promise.resolve();
    const editor = document.querySelector('.ruleEditor');
    // Asking for the height forces the layout within the measured span, and 0 or a missing editor
    // ends the run instead of giving a time for nothing.
    if (!editor?.getBoundingClientRect().height) throw new Error('The editor has not opened.');
    durations.push(performance.now() - start);
    await new Promise(requestAnimationFrame);
    editor.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    await new Promise(requestAnimationFrame);
  }
  return durations;
}

/** Runs in the page, with the first rule open: each time the list of a new picker drops down. */
async function openPickers(count: number): Promise<number[]> {
  const press = async (selector: string) => {
    document.querySelector<HTMLElement>(selector)?.click();
    // A pause outside the clock, for whatever the click sets off.
    await new Promise((done) => setTimeout(done, 100));
  };
  const durations: number[] = [];
  for (let run = 0; run < count; run++) {
    await press('.ruleEditorBar > :last-child > :not([hidden]) > button'); // Edit
    const start = performance.now();
    // From here to the height the code runs without a break, so the picker must open within the
    // click itself.
    document.querySelector<HTMLElement>('.actionFieldsColumn [role=combobox]')?.click();
    if (!document.querySelector('.picker.virtual:not([hidden]) .choice')?.getBoundingClientRect().height) {
      throw new Error('The picker has not opened.');
    }
    durations.push(performance.now() - start);
    await press('.ruleEditorBar > :last-child > :not([hidden]) > button'); // Cancel
  }
  return durations;
}

function median(values: readonly number[]): number {
  // Sorts a copy and leaves the caller's values in their order; nine values give index 4.
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
}

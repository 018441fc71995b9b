/*
 * Compares the mail list with the assistant enabled and without it: time to the first row, time to
 * lay out the labels, calls on returning to folders, and heap growth. The state is set on the
 * server and the page reloaded, since `noteTimes` measures afresh in each load. It logs a figure's
 * name once it has the value, and `start` waits for that message before reading it. The inbox is
 * filled only after the start times are taken, so these aren't affected by the larger page.
 */
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { folder, folderId, mailsIn } from '../tests/mailbox.ts';
import { heapGrowth } from './helpers/heapGrowth.ts';
import { median } from './maillist.ts';

const ANNA = 'anna.berg';
const RUNS = 9;
const PAGE_SIZE = 500;
const FOLDER_CHANGES = 200;

/** What the page notes of itself, in milliseconds. */
interface Times {
  /** From the page's request to the first row. */
  list?: number;
  /** From the arrival of the labels' answer to the laid-out chips. */
  labels?: number;
}

/** What the assistant costs the mail list: at the start, for a page of labels, on coming back, and in memory. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    client.keepsAssistant = true;
    const page = await client.signIn(ANNA);
    await page.addInitScript(noteTimes);
    const start = async (provisioning: string, awaited: keyof Times) => {
      await client.side('state', { user: ANNA, assistantUser: { provisioning } });
      // The listener has to be there before the reload, or an early message would be lost.
      await Promise.all([page.waitForEvent('console', (said) => said.text() === awaited), page.reload()]);
      return page.evaluate((name) => (Reflect.get(window, 'times') as Times)[name] ?? Number.NaN, awaited);
    };
    const [without, withIt, labels]: number[][] = [[], [], []];
    // The two states take turns, so that a machine growing slower or faster affects both alike.
    for (let run = 0; run < RUNS; run++) {
      without.push(await start('unknown', 'list'));
      withIt.push(await start('enabled', 'list'));
    }

    await fillInbox(client);
    for (let run = 0; run < RUNS; run++) labels.push(await start('enabled', 'labels'));

    const changeFolders = async (times: number) => {
      // Even steps open Projects and odd ones the Inbox, so an even number of changes ends in the
      // Inbox, where the next round can start.
      for (let change = 0; change < times; change++) await open(page, change % 2 ? 'Inbox' : 'Projects');
    };
    // Shows Projects and then the Inbox once, with time for late calls, so that the two changes
    // counted below are returns to folders already seen.
    await changeFolders(1);
    await page.waitForTimeout(1000);
    await open(page, 'Inbox');
    await page.waitForTimeout(1000);
    // The last logged call so far; the count below starts from here.
    const since = (await client.side('log')).list.at(-1).number;
    await changeFolders(2);
    await page.waitForTimeout(1000);
    const calls = (await client.side('log', { since, method: 'Server.proxyOstrelUserRequest' })).list.length;
    const growth = await heapGrowth(page, () => changeFolders(FOLDER_CHANGES));
    // Only the reload without the assistant matters here; the time is dropped. The heap is then
    // compared on a fresh page.
    await start('unknown', 'list');
    const growthWithout = await heapGrowth(page, () => changeFolders(FOLDER_CHANGES));

    return [
      { name: 'assistant: start to the mail list, without it', value: median(without), unit: 'ms' },
      { name: 'assistant: start to the mail list, with it', value: median(withIt), unit: 'ms' },
      {
        name: `assistant: labels of ${PAGE_SIZE} mails, from their answer to the rows`,
        value: median(labels),
        unit: 'ms',
      },
      { name: 'assistant: calls on coming back to two pages', value: calls, unit: '' },
      { name: `assistant: heap left by ${FOLDER_CHANGES} folder changes, with it`, value: growth, unit: 'kB' },
      { name: 'assistant: the same without it', value: growthWithout, unit: 'kB' },
    ];
  } finally {
    await client.stop();
  }
}

/** Makes the Inbox a full page of the largest size, with mails older than those that have labels. */
async function fillInbox(client: TestClient): Promise<void> {
  const inbox = await mailsIn(client, folderId('inbox'));
  const ids = inbox.slice(inbox.length - PAGE_SIZE).map(({ id }) => id);
  await client.as(ANNA, 'Mails.copy', { ids, folder: folderId('inbox') });
  // Saved in the user's settings, so that it holds for the reloads that follow.
  await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { pageSize: PAGE_SIZE } } });
}

async function open(page: Page, name: 'Inbox' | 'Projects'): Promise<void> {
  // `force` skips the checks whether the element can be clicked, such as whether another one
  // covers it.
  await folder(page, name).first().click({ force: true });
  // The click alone proves nothing; a mail with the expected subject shows that the list has
  // changed.
  await page
    .locator(name === 'Inbox' ? '.subject[title^="Storm warning"]' : '.subject[title^="All projects"]')
    .first()
    .waitFor();
}

/** Runs in the page. */
function noteTimes(): void {
  const times: Times = {};
  Reflect.set(window, 'times', times);
  // 0 means that no labels have been answered yet. Chips that appear without an answer then yield
  // NaN below, not the time since the page's start.
  let answeredAt = 0;
  const { send } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.send = function (body) {
    if (String(body).includes('/labels'))
      this.addEventListener('readystatechange', () => (answeredAt = performance.now()));
    send.call(this, body);
  };
  const note = (name: keyof Times, selector: string, since: number) => {
    // A figure is taken once per load. The box is always truthy, so only a missing element ends
    // this here; asking for it forces the layout into the measured time.
    if (times[name] !== undefined || !document.querySelector(selector)?.getBoundingClientRect()) return;
    times[name] = performance.now() - since;
    // Comes after the value is set, because `start` reads it as soon as it sees this message.
    console.info(name);
  };
  new MutationObserver(() => {
    note('list', '.mailListView [role="option"]', 0);
    note('labels', '.ai-label', answeredAt || Number.NaN);
  }).observe(document, { childList: true, subtree: true });
}

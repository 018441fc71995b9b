import type { Page } from 'playwright';
import { writeToAnna } from '../tests/chat.ts';
import { TestClient } from '../tests/client.ts';

const RUNS = 5;
const STEPS = 1000;

/** The button of each module, and what its first screen is filled with. */
const MODULES: Readonly<Record<string, string>> = {
  Chat: '.threadRows [role=option]',
  Calendar: '.calEvent',
  Contacts: '.contactsList [role=option]',
  Tasks: '.tasksList [role=option]',
  Notes: '.notesList [role=option]',
  Settings: '.settingspanel',
  Mail: '.mailListView [role=option]',
};

/** How soon each module stands after its first click, and what a long day of going from one to the other leaves behind. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const page = await client.signIn();
    const names = Object.keys(MODULES).filter((name) => name !== 'Mail');
    const times = new Map(names.map((name) => [name, [] as number[]]));
    for (let run = 0; run < RUNS; run++) {
      for (const [name, taken] of times) {
        await open(page, 'Mail');
        await page.reload();
        await page.locator(MODULES.Mail).first().waitFor();
        await page.waitForTimeout(2000); // the user looks at the mails first
        taken.push(await open(page, name));
      }
    }
    const results = [...times].map(([name, taken]) => {
      const value = taken.sort((a, b) => a - b)[RUNS >> 1];
      return { name: `modules: ${name}, from the first click to its filled screen, warm cache`, value, unit: 'ms' };
    });

    const tools = await page.context().newCDPSession(page);
    const state = async () => {
      for (let round = 0; round < 3; round++) await tools.send('HeapProfiler.collectGarbage');
      const { jsEventListeners, nodes } = await tools.send('Memory.getDOMCounters');
      return { heap: (await tools.send('Runtime.getHeapUsage')).usedSize / 1000, jsEventListeners, nodes };
    };
    const walk = async () => {
      for (let step = 0; step < STEPS; step++) {
        await open(page, Object.keys(MODULES)[step % Object.keys(MODULES).length]);
        if (step % 20 === 0) await writeToAnna(client, 'clara.novak', `Step ${step}`);
      }
    };
    await walk(); // the first time fills caches and makes every screen
    const before = await state();
    await walk();
    const after = await state();
    const grown = `modules: left by the second ${STEPS} steps through all of them while a colleague writes`;
    return [
      ...results,
      { name: `${grown}: heap`, value: after.heap - before.heap, unit: 'kB' },
      { name: `${grown}: listeners`, value: after.jsEventListeners - before.jsEventListeners, unit: '' },
      { name: `${grown}: nodes`, value: after.nodes - before.nodes, unit: '' },
    ];
  } finally {
    await client.stop();
  }
}

async function open(page: Page, name: string): Promise<number> {
  const button = page.getByRole('button', { name: new RegExp(`^${name}(,|$)`) }).first();
  return button.evaluate(clickAndWait, MODULES[name]);
}

/** Runs in the page: the milliseconds from the click until something is seen and laid out. */
async function clickAndWait(button: HTMLElement | SVGElement, selector: string): Promise<number> {
  const start = performance.now();
  button.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  const isSeen = () =>
    [...document.querySelectorAll(selector)].some((one) => one.checkVisibility({ visibilityProperty: true }));
  while (!isSeen()) await new Promise((later) => setTimeout(later));
  return performance.now() - start;
}

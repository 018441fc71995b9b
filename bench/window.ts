import { TestClient } from '../tests/client.ts';
import { folderId, mailsIn } from '../tests/mailbox.ts';

const RUNS = 9;

/** How long a message window takes from its opening to the text of its mail. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const page = await client.signIn();
    const [{ id }] = await mailsIn(client, folderId('projects'));
    await page.evaluate(timeOfWindow, id); // fills the cache
    const times: number[] = [];
    for (let run = 0; run < RUNS; run++) times.push(await page.evaluate(timeOfWindow, id));
    const value = times.sort((a, b) => a - b)[Math.floor(RUNS / 2)];
    return [{ name: 'message window: from its opening to the mail, warm cache', value, unit: 'ms' }];
  } finally {
    await client.stop();
  }
}

/** Runs in the main window. */
async function timeOfWindow(id: string): Promise<number> {
  // the names by which other windows and a host reach the client
  const { dedov } = window as unknown as {
    dedov: { wm: { Locations: { openPreview(id: string, inNewWindow: boolean): Window } } };
  };
  const start = performance.now();
  const opened = dedov.wm.Locations.openPreview(id, true);
  while (!opened.document.querySelector('.letter')) await new Promise((later) => setTimeout(later, 2));
  const time = performance.now() - start;
  opened.close();
  return time;
}

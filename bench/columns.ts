/*
 * Measures two things in one client: leafing through a folder in pages of 500 mails, and stepping
 * through the pictures of one mail. The settings and the mail with pictures are put in place
 * before the sign-in. The slide show times itself in the page, while the list's times come from
 * `timeAnswers`, installed there, and are fetched one by one with `nextTime`.
 */
import { TestClient } from '../tests/client.ts';
import { list } from '../tests/mailbox.ts';
import { median, nextTime, timeAnswers } from './maillist.ts';

const RUNS = 9;

/** The list in columns with pages of 500 out of 6,000 mails, and a step of the slide show. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const webmail = { emailPreviewPlace: 'bottom', pageSize: 500 };
    await client.as('big', 'Session.setSettings', { settings: { webmail } });
    await client.side('deliver', { to: 'big', kind: 'eightPictures', seen: true });
    const page = await client.signIn('big');
    await list(page).getByText('Eight pictures').first().click();
    await page.getByText('View slide show').click();
    await page.locator('.t-image-display').waitFor();
    const steps = await page.evaluate(timeSlides);
    await page.keyboard.press('Escape');

    await page.evaluate(timeAnswers);
    await page.locator('.mailFolderPanel').getByText('Building log', { exact: true }).first().click();
    // Takes the time of opening the folder and drops it, so that the loop starts with the first
    // step to another page.
    await nextTime(page);
    const leafed: number[] = [];
    // With 6,000 mails there are 12 pages, so nine steps from the first end on the tenth.
    for (let run = 0; run < RUNS; run++) {
      await page.locator('.mailListPagingToolbar').getByRole('button', { name: 'Next page' }).click();
      leafed.push(await nextTime(page));
    }
    return [
      { name: 'columns: a page of 500 mails, from answer to rows', value: median(leafed), unit: 'ms' },
      { name: 'slide show: from key to the frame with a picture fetched ahead', value: median(steps), unit: 'ms' },
    ];
  } finally {
    await client.stop();
  }
}

/** Runs in the page: goes through the first four pictures, and back. */
async function timeSlides(): Promise<number[]> {
  const times: number[] = [];
  // A timer set inside a frame callback runs after that callback, which gives the browser the
  // chance to paint.
  const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  // Three steps each way lead from picture 1 to 4, back to 1 and to 4 again, which makes nine
  // times.
  for (const key of ['ArrowRight', 'ArrowLeft', 'ArrowRight']) {
    for (let step = 0; step < 3; step++) {
      await new Promise((done) => setTimeout(done, 300)); // a user looks at each picture for a moment
      const before = document.querySelector('.t-image-display');
      const start = performance.now();
      document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
      // Waits for at least one frame. While no picture is on the stage, `before` stands in for it,
      // so the gap doesn't count as the new picture.
      do await frame();
      while ((document.querySelector('.t-stage > img') ?? before) === before);
      times.push(performance.now() - start);
    }
  }
  return times;
}

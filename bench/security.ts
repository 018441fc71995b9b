/*
 * Measures security functions in two places: typing and marking come from a page of their own,
 * unlocking and the dialogs from a real client with a test server. Each unlock is followed by
 * closing the certificate store and reloading, so that the next run finds the mail locked again.
 * The heap is measured last, on such a locked page.
 */
import type { Page } from 'playwright';
import { TestClient } from '../tests/client.ts';
import { button, dialog, submitPassword } from '../tests/security.ts';
import { certificateOptions } from '../tools/localCertificate.ts';
import { heapGrowth } from './helpers/heapGrowth.ts';
import { measurePage } from './helpers/measurePage.ts';
import type { SecurityTimes } from './pages/security.ts';

const RUNS = 7;
const DIALOGS = 200;

/** How fast an unlock shows the text, the hint follows a key and recipients are marked; what dialogs leave behind. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const { key, marking } = await measurePage<SecurityTimes>('bench/pages/security.ts');
  const client = await TestClient.start(...(await certificateOptions()));
  try {
    await client.side('deliver', { to: 'anna.berg', kind: 'encryptedOpen' });
    const page = await client.signIn();
    const unlocks: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      await button(page, 'Display').click();
      // The watcher is sent to the page ahead of the password, as it has to see the dialog
      // disappear.
      const [time] = await Promise.all([
        page.evaluate(timeFromUnlock),
        submitPassword(dialog(page, 'locked'), client.password),
      ]);
      unlocks.push(time);
      await client.side('state', { user: 'anna.berg', certStoreStatus: 'Closed' });
      await page.reload();
    }
    // After the last reload the button shows that the mail is there, still locked.
    await button(page, 'Display').waitFor();
    const left = await heapGrowth(page, () => openAndClose(page));
    return [
      { name: "security: from the unlock's answer to the decrypted text", value: median(unlocks), unit: 'ms' },
      { name: 'security: the password hint, for each key', value: median(key), unit: 'ms' },
      { name: 'security: marking 200 recipients among 25,000 contacts', value: median(marking), unit: 'ms' },
      { name: `security: heap left by ${DIALOGS} dialogs`, value: left, unit: 'kB' },
    ];
  } finally {
    await client.stop();
  }
}

/** Runs in the page. The dialog closes in the turn of the answer. */
function timeFromUnlock(): Promise<number> {
  let answeredAt: number | undefined;
  return new Promise((done) => {
    const observer = new MutationObserver(() => {
      // `??=` keeps the first moment at which the dialog was gone; later changes to the page don't
      // move it.
      if (!document.querySelector('.openCertStoreDialog')) answeredAt ??= performance.now();
      // Both may be true in the same call, or the text may follow later; until then the observer
      // goes on watching.
      if (answeredAt === undefined || !document.querySelector('.letter')?.textContent) return;
      observer.disconnect();
      document.body.getBoundingClientRect();
      done(performance.now() - answeredAt);
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });
}

function openAndClose(page: Page): Promise<void> {
  // The function is sent to the page as text, so `press` is defined inside it and the number of
  // dialogs comes as an argument.
  return page.evaluate(async (count) => {
    const press = async (selector: string) => {
      const found = document.querySelector<HTMLElement>(selector);
      // A missing button stops the measurement; otherwise rounds without a dialog would pass as
      // dialogs that leave nothing behind.
      if (!found) throw new Error(`Nothing fits ${selector}.`);
      found.click();
      // A timer without delay ends the turn, so work waiting in microtasks is done before the next
      // click.
      await new Promise((done) => setTimeout(done));
    };
    for (let n = 0; n < count; n++) {
      await press('.emailPreview .encodedMail-action-btn button');
      // Cancelled, not unlocked, so that the mail stays locked and its button is there for the
      // next round.
      await press('.openCertStoreDialog .cancel button');
    }
  }, DIALOGS);
}

function median(values: readonly number[]): number {
  // The middle of the sorted copy: index 3 for the seven unlocks, index 4 for the nine values from
  // the page.
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
}

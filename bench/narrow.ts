/*
 * Creates 500 folders, signs in as on a phone, and times three taps inside the page: on a mail, on
 * the menu button and on the group of folders. A first walk through the same screens comes before
 * the processor is slowed, so the rounds meet a mail that is already loaded. The last figure needs
 * no browser: `timeDivision` runs in this process, divides one call among ten owners and joins
 * made-up answers.
 */
import { folderIdFromItemId } from '../app/web/webmail/api/feed/GuidParser.ts';
import { divide } from '../app/web/webmail/api/multiServer/divide.ts';
import { joinByInputs } from '../app/web/webmail/api/multiServer/join.ts';
import { TestClient } from '../tests/client.ts';
import { list } from '../tests/mailbox.ts';
import { PHONE, viaMenu } from '../tests/phone.ts';
import { median } from './maillist.ts';

/**
 * With seven times, `median` takes index floor(7 / 2) = 3, the fourth smallest.
 */
const RUNS = 7;

/** A phone, by a processor slowed four times; and what several servers cost a large write. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const client = await TestClient.start();
  try {
    const folders = Array.from({ length: 500 }, (_, number) => ({
      parentId: '',
      name: `Site ${number}`,
      type: 'FMail',
    }));
    // The folders must exist before the sign-in, so that the client finds them when it starts.
    await client.as('anna.berg', 'Folders.create', { folders });
    const page = await client.signIn('anna.berg', '', PHONE);
    const back = page.getByRole('button', { name: 'Back', exact: true }).filter({ visible: true });
    await list(page).getByRole('option').first().tap();
    await page.locator('.header-subject').waitFor();
    await back.tap();
    await viaMenu(page, /^Folders$/, /^Site 0$/);
    await viaMenu(page, 'Back', /^Inbox/);
    await list(page).getByRole('option').first().waitFor();

    // Slowed only now, so that the preparation runs at full speed. The rate holds for this page
    // and doesn't touch `timeDivision`.
    await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
    const [menu, group, mail]: number[][] = [[], [], []];
    // Each round must end where it began, on the list of mails: one tap leaves the mail, and two
    // more leave the group and close the menu. These taps are not timed.
    for (let run = 0; run < RUNS; run++) {
      mail.push(await list(page).locator('.subject').first().evaluate(timeTap));
      await back.tap();
      menu.push(await page.locator('.openMobileMenuBtn button').evaluate(timeTap));
      group.push(
        await page
          .locator('.mobileMenu')
          .getByRole('button', { name: /^Folders$/ })
          .evaluate(timeTap),
      );
      await page.locator('.mobileMenuBack').tap();
      await page.locator('.mobileMenu .closeIcon').tap();
    }
    return [
      { name: 'narrow: the menu opens, over 500 folders', value: median(menu), unit: 'ms' },
      { name: 'narrow: the menu lists 500 folders', value: median(group), unit: 'ms' },
      { name: 'narrow: a tap shows a loaded mail', value: median(mail), unit: 'ms' },
      { name: 'several servers: 5,000 ids of 10 owners, divided and joined', value: timeDivision(), unit: 'ms' },
    ];
  } finally {
    await client.stop();
  }
}

/** Runs in the page: from the tap to the end of the next frame. */
async function timeTap(element: Element): Promise<number> {
  const start = performance.now();
  for (const type of ['mousedown', 'mouseup', 'click']) element.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  // The callback runs before its frame is drawn; the timer set within it fires after that, so
  // style, layout and painting count too.
  await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
  return performance.now() - start;
}

function timeDivision(): number {
  const ids = Array.from(
    { length: 5000 },
    (_, number) => `tavrostorage://mail/x.org/user${number % 10}/inbox/${number}`,
  );
  // The owner is the number modulo 10, so the first ten ids name each owner once: id 4,237 belongs
  // to user7, as id 7 does.
  const owners = new Map(ids.slice(0, 10).map((id, number) => [folderIdFromItemId(id), `user${number}@x.org`]));
  const times = Array.from({ length: RUNS }, () => {
    const start = performance.now();
    // Each part gets one result for each of its positions, numbered from 0 within the part, as if
    // its server had seen no other ids.
    const parts = divide('Mails.move', { ids }, (id) => owners.get(id) ?? '').map(({ positions = [] }) => ({
      positions,
      answer: { result: { errors: [], result: positions.map((_, inputIndex) => ({ inputIndex, id: 'new' })) } },
    }));
    joinByInputs(parts);
    return performance.now() - start;
  });
  return median(times);
}

/*
 * Gives one user three conversations and checks the chat list, a refused message, the filter and
 * an empty search, then follows a phone call that starts from a number in a mail. Each fault is
 * planted just before the action that is to meet it. The call comes last and needs the telephony
 * state that is set before the page goes to the mail.
 */
import { type Tour, testTours } from '../axe.ts';
import { chatButton, contact, deliverNumber, selectInMail } from '../chat.ts';
import { pressArrived } from '../mailbox.ts';

const chatTour: Tour = async ({ page, client, check, checkAndClose }) => {
  // Three cases for the list: 2 of 12 messages unread, the single message unread, and the same in
  // a muted conversation.
  await client.side('state', {
    user: 'anna.berg',
    chats: [
      { partner: 'ben.ortiz', count: 12, unread: 2 },
      { partner: 'clara.novak', count: 1, unread: 1 },
      { partner: 'luca.ferri', count: 1, unread: 1, muted: true },
    ],
  });
  await page.reload(); // for the new conversations
  await chatButton(page).click();
  await checkAndClose('welcome', page.getByRole('dialog'));
  await contact(page, 'Ben Ortiz').click();
  // Must be in place before the newline below sends the message; the wait for `.sentFailed` shows
  // that the fault was met.
  await client.side('fault', { kind: 'error', code: 1000, match: { method: 'im.sendMessage' } });
  await page.keyboard.type('Refused\n');
  await page.locator('.sentFailed').waitFor();
  await check('list and conversation');
  await page.getByRole('button', { name: 'All contacts' }).click();
  await checkAndClose('filter', page.getByRole('menu'));
  // With this fault Clara's conversation opens without messages, so one check covers two empty
  // states: the list and the conversation.
  await client.side('fault', { kind: 'error', code: 1000, match: { method: 'im.subscribeMessages' } });
  await contact(page, 'Clara').click();
  await page.getByRole('searchbox').fill('nobody');
  await page.getByText('No contacts').waitFor();
  await check('no match and no messages');

  await deliverNumber(client);
  await client.side('state', { user: 'anna.berg', telephony: { isLoggedIn: false } });
  await page.goto(`${client.origin}/webmail/#mail`);
  await pressArrived(page, page.getByRole('option').filter({ hasText: 'Ring me' }));
  await selectInMail(page, 'b');
  await check('call bubble', page.locator('.callHelper'));
  await page.locator('.callHelper').click();
  await check('telephony login', page.getByRole('dialog'));
  await page.keyboard.type(`${client.password}\n`);
  await check('line choice', page.getByRole('dialog', { name: /^Call to/ }));
  await page.keyboard.press('Enter');
  await check('call window', page.locator('.callProgressDlg'));
};

await testTours({ chat: chatTour });

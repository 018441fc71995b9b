/*
 * Finds the parts of the chat and prepares data for journeys through it and the mail preview. The
 * locators are looked up afresh at each use, so they can be made before their element exists.
 * Messages, mails and settings go in through the server, past the page under test, and text is
 * selected with real mouse events.
 */
import type { Page } from 'playwright';
import type { TestClient } from './client.ts';

export const chatButton = (page: Page) => page.getByRole('button', { name: /^Chat/ });
export const contact = (page: Page, name: string) => page.locator('.threadRows').getByRole('option', { name });
export const editor = (page: Page) => page.getByRole('textbox', { name: /^Message to/ });
export const messages = (page: Page) => page.locator('.messageText');

export function setSettings(client: TestClient, webmail: object, user = 'anna.berg'): Promise<unknown> {
  return client.as(user, 'Session.setSettings', { settings: { webmail } });
}

export function writeToAnna(client: TestClient, from: string, text: string): Promise<unknown> {
  // The recipient is both names, sorted and joined: 'ben.ortiz' gives 'anna.berg+ben.ortiz', in
  // the same order whichever of the two writes.
  return client.as(from, 'im.sendMessage', {
    message: { to: ['anna.berg', from].sort().join('+'), text },
    markAsRead: false,
  });
}

/** A mail from Ben with a phone number in bold. */
export function deliverNumber(client: TestClient): Promise<unknown> {
  const from = { name: 'Ben Ortiz', address: 'ben.ortiz@north.example' };
  const content = '<p>Call <b>+420 (123) 456-789</b> or <i>123 abc</i></p>';
  const mail = { from, subject: 'Ring me', displayableParts: [{ contentType: 'ctTextHtml', content }] };
  return client.side('deliver', { to: 'anna.berg', mail });
}

/** Drags the pointer over an element of the mail. */
export async function selectInMail(page: Page, tag: 'b' | 'i'): Promise<void> {
  const element = page.locator(`.emailPreview .letter ${tag}`);
  await page.locator('.emailPreview .header-subject').click(); // a press on a selection would drag it
  await element.hover({ position: { x: 1, y: 6 } });
  await page.mouse.down();
  // Measured while the button is down, so that the release falls one pixel inside the right edge:
  // a width of 60 ends at x 59.
  const { width = 0 } = (await element.boundingBox()) ?? {};
  await element.hover({ position: { x: width - 1, y: 6 } });
  await page.mouse.up();
}

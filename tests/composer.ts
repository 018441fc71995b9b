/*
 * Drives the mail editor and the message boxes. The text lies in an iframe and is reached through
 * its frame, the other fields directly.
 */
import type { Page } from 'playwright';

export const composer = (page: Page) => page.locator('.emailEditor');
export const text = (page: Page) => composer(page).frameLocator('iframe').locator('body');
export const subject = (page: Page) => composer(page).getByRole('textbox', { name: 'Subject' });
export const press = (page: Page, name: string) => composer(page).getByRole('button', { name, exact: true }).click();

/** Presses a button of the message box with this title. */
export async function answer(page: Page, question: string, button: string): Promise<void> {
  const box = page.getByRole('alertdialog', { name: question });
  await box.getByRole('button', { name: button, exact: true }).click();
  // Without this, the next step could still meet the closing box.
  await box.waitFor({ state: 'hidden' });
}

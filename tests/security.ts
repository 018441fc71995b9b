import type { Locator, Page } from 'playwright';
import { composer, press } from './composer.ts';

export const shownPage = (page: Page) => page.locator('.settingspanel:visible');
export const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
export const dialog = (page: Page, name: string) => page.getByRole('dialog', { name });
export const rowOf = (page: Page, text: string) => shownPage(page).getByRole('listitem').filter({ hasText: text });

/** Goes to a settings page, and waits until it shows this text and can be used. */
export async function openPage(page: Page, id: string, text: string | RegExp): Promise<Locator> {
  await page.evaluate((hash) => location.assign(hash), `#settings/${id}`);
  await shownPage(page).locator('.panelBody:not([inert])').getByText(text).filter({ visible: true }).first().waitFor();
  return shownPage(page);
}

/** Types a password into the last field that asks for one, and presses Enter. */
export async function submitPassword(within: Locator, password: string): Promise<void> {
  const field = within.locator('input[type=password]:visible').last();
  await field.fill(password);
  await field.press('Enter');
}

export async function chooseInRow(row: Locator, command: string): Promise<void> {
  await button(row, 'More').press('Enter');
  await row.page().getByRole('menuitem', { name: command }).click();
}

/** Checks or unchecks an item of the composer's Security menu. */
export async function toggle(page: Page, item: 'Sign' | 'Encrypt'): Promise<void> {
  await press(page, 'Security');
  await page.getByRole('menuitemcheckbox', { name: item }).click();
}

export async function addRecipient(page: Page, address: string): Promise<void> {
  const field = composer(page).getByRole('combobox', { name: /^To:?$/ });
  await field.fill(address);
  await field.press(',');
}

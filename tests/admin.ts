import type { BrowserContextOptions, Locator, Page } from 'playwright';
import type { TestClient } from './client.ts';

export const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });

/** The rows that are drawn in the grid in sight. */
export const gridRows = (within: Page | Locator) => within.locator('.listRows:not(.samples) > .listRow:visible');

/** The administration's page, once its first screen shows its rows. */
export async function openAdmin(client: TestClient, options?: BrowserContextOptions): Promise<Page> {
  const page = await client.signIn('anna.berg', '', options);
  await page.goto(`${client.origin}/admin/`);
  await gridRows(page).first().waitFor();
  return page;
}

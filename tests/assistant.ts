import type { Page } from 'playwright';
import { list } from './mailbox.ts';

/** Has room for the first forty rows of the Inbox. */
export const LONG_LIST = { viewport: { width: 1280, height: 3400 } };

export const row = (page: Page, subject: string) => list(page).getByRole('option').filter({ hasText: subject }).first();
export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
export const application = (page: Page) => page.frameLocator('#ostrel-iframe');

// For the journeys, the tour and the bench of the event editor.

import type { Page } from 'playwright';
import type * as api from '../app/web/webmail/api/catalogue/types.ts';
import type { TestClient } from './client.ts';
import { folderId } from './mailbox.ts';

/** A Wednesday; the seed lies around it. */
export const NOW = '2026-03-11T10:00:00+01:00';
export const SERVER_ARGS = ['--now', NOW, '--time-zone', 'Europe/Oslo'];

export const editorOf = (page: Page) => page.locator('.calEditorWindow');

/** Signs in with the page's clock on the server's day. */
export async function openCalendar(client: TestClient, user = 'anna.berg', hash = '#calendar'): Promise<Page> {
  await client.side('state', { user, reminders: 'dismissed' });
  const page = await client.open(`/webmail/login/${hash}`, user, { timezoneId: 'Europe/Oslo' });
  await page.clock.setSystemTime(new Date(NOW));
  await client.fillIn(page, user);
  await page.locator('.modules').waitFor();
  return page;
}

/** The occurrences of March and April in one of the user's calendars, the earliest first. */
export async function occurrences(
  client: TestClient,
  user = 'anna.berg',
  segment = 'calendar',
): Promise<api.Occurrence[]> {
  const conditions = [
    { fieldName: 'start', comparator: 'GreaterEq', value: '20260301T000000+0100' },
    { fieldName: 'end', comparator: 'LessThan', value: '20260501T000000+0200' },
  ];
  const { list } = await client.as(user, 'Occurrences.get', {
    folderIds: [folderId(segment, user)],
    query: { conditions },
  });
  return list.sort((one: api.Occurrence, other: api.Occurrence) => one.start?.localeCompare(other.start ?? ''));
}

export async function named(
  client: TestClient,
  summary: string,
  user?: string,
  segment?: string,
): Promise<api.Occurrence[]> {
  return (await occurrences(client, user, segment)).filter((one) => one.summary?.endsWith(summary));
}

/** Opens an occurrence by its link. */
export async function edit(page: Page, { id = '' }: api.Occurrence): Promise<void> {
  await page.evaluate((hash) => (location.hash = hash), `#calendar/edit/${encodeURIComponent(id)}`);
  await editorOf(page).waitFor();
}

import { measurePage } from './helpers/measurePage.ts';

/** The time until a mailbox with 2,000 open folders is on the screen. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const { rows, time } = await measurePage<{ rows: number; time: number }>('bench/pages/folders.ts');
  return [{ name: `folders: from the data to ${rows} painted rows`, value: time, unit: 'ms' }];
}

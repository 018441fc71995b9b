import { measurePage } from './helpers/measurePage.ts';

/** The list of 25,000 records in groups, of two heights, in a real browser and as it is shipped. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const { far, first, near } = await measurePage<{ first: number; near: number; far: number }>('bench/pages/list.ts');
  return [
    { name: 'list of 25,000 records: first drawing', value: first, unit: 'ms' },
    { name: 'list of 25,000 records: script per frame, scrolled by wheel', value: near, unit: 'ms' },
    { name: 'list of 25,000 records: script per frame, all rows new', value: far, unit: 'ms' },
  ];
}

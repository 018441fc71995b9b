import type { Page } from 'playwright';

/** The kilobytes that some work leaves on a page's heap. */
export async function heapGrowth(page: Page, work: () => Promise<unknown>): Promise<number> {
  const tools = await page.context().newCDPSession(page);
  const heap = async () => {
    for (let round = 0; round < 3; round++) await tools.send('HeapProfiler.collectGarbage');
    return (await tools.send('Runtime.getHeapUsage')).usedSize / 1000;
  };
  await work(); // the first time fills caches and compiles code
  const before = await heap();
  await work();
  return (await heap()) - before;
}

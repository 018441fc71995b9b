/*
 * Starts a server of its own, logs in as one user and times `Occurrences.get` over three sets of
 * folders, without a browser. Each figure is the middle one of nine calls made one after another,
 * whose conditions depend on the number of the run. The server is stopped even when a call fails.
 */
import { startServer } from '../server/start.ts';
import { TestClient } from '../server/testClient.ts';

const DAY = 86_400_000;

/** How quickly the local server lists and searches big calendars. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const server = await startServer();
  try {
    const big = await TestClient.login(server, 'big');
    // The first ten characters of an ISO time are its UTC day, which leaves eight digits without
    // the hyphens.
    const stamp = (days: number) => new Date(Date.now() + days * DAY).toISOString().slice(0, 10).replaceAll('-', '');
    const range = (from: number, days: number) => [
      { fieldName: 'start', value: stamp(from) },
      { fieldName: 'end', value: stamp(from + days) },
    ];
    const time = async (name: string, segments: string[], conditions: (run: number) => object[], limit = -1) => {
      const folderIds = segments.map((segment) => `tavrostorage://folder/north.example/big/${segment}`);
      const times: number[] = [];
      for (let run = 0; run < 9; run++) {
        const from = performance.now();
        await big.call('Occurrences.get', { folderIds, query: { conditions: conditions(run), limit } });
        times.push(performance.now() - from);
      }
      // Nine sorted times have their median at index 4. Without the comparator, sort would compare
      // them as text.
      return { name: `server: ${name}`, value: times.sort((a, b) => a - b)[4], unit: 'ms' };
    };
    const words = (run: number) => [{ fieldName: 'QUICKSEARCH', value: ['r', 'ro', 'rou'][run % 3] }];
    return [
      await time('a week out of 10,000 events', ['calendar'], (run) => range(7 * run, 7)),
      await time('a month of 200 series', ['rounds'], (run) => range(30 * run, 35)),
      await time('a search in 11,500 events', ['calendar', 'trades', 'rounds'], words, 10),
    ];
  } finally {
    await server.stop();
  }
}

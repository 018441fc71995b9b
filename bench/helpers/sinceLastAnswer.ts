import type { Page } from 'playwright';

/** The milliseconds from the last answer of the API before a moment of the page's clock until that moment. */
export function sinceLastAnswer(page: Page, moment: number): Promise<number> {
  return page.evaluate(async (until) => {
    await new Promise((done) => setTimeout(done, 30)); // the browser lists an answer a moment after it has come
    const answers = performance.getEntriesByType('resource').filter(({ name }) => name.includes('jsonrpc'));
    const ends = answers.map(({ duration, startTime }) => startTime + duration);
    return until - Math.max(...ends.filter((end) => end <= until));
  }, moment);
}

/** For tests: resolves when pending redraws have run and the browser has laid them out and told its observers. */
export function redrawn(): Promise<void> {
  return new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => done())));
}

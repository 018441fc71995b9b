/**
 * Dialogs fetch their code when they are first opened. When it doesn't come, and nobody has dealt with that, `tell` runs:
 * else the click would seem to do nothing.
 */
export function tellOfMissingCode(page: Window, tell: () => void): void {
  const faults = new WeakSet<object>();
  page.addEventListener('vite:preloadError', ({ payload }) => void faults.add(payload));
  page.addEventListener('unhandledrejection', ({ reason }) => {
    if (typeof reason === 'object' && reason && faults.has(reason)) tell();
  });
}

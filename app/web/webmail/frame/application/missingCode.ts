const faults = new WeakSet<object>();

/** Whether an error only says that a script didn't arrive. */
export const isMissingCode = (error: unknown): boolean => faults.has(Object(error));

/**
 * Dialogs fetch their code when they are first opened. When it doesn't come, and nobody has dealt with that, `tell` runs:
 * else the click would seem to do nothing.
 */
export function tellOfMissingCode(page: Window, tell: () => void): void {
  page.addEventListener('vite:preloadError', ({ payload }) => void faults.add(payload));
  page.addEventListener('unhandledrejection', ({ reason }) => {
    if (isMissingCode(reason)) tell();
  });
}

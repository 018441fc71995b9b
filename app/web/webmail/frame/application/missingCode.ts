const faults = new WeakSet<object>();

/** Whether an error only means that a script couldn't be loaded. */
export const isMissingCode = (error: unknown): boolean => faults.has(Object(error));

/**
 * Dialogs load their code when they are first opened. If that fails and no other code handles it, `tell` runs, else the
 * click would seem to do nothing.
 */
export function reportMissingCode(page: Window, tell: () => void): void {
  page.addEventListener('vite:preloadError', ({ payload }) => void faults.add(payload));
  page.addEventListener('unhandledrejection', ({ reason }) => {
    if (isMissingCode(reason)) tell();
  });
}

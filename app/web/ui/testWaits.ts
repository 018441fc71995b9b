import { onTestFinished } from 'vitest';
import { commands } from 'vitest/browser';

declare module 'vitest/browser' {
  interface BrowserCommands {
    lockClipboard(): Promise<void>;
    unlockClipboard(): Promise<void>;
  }
}

/**
 * For tests: resolves when pending redraws have run, the browser has laid them out, and its observers have been called.
 */
export function redrawn(): Promise<void> {
  return new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => done())));
}

/** For tests that copy or paste: files run side by side and share the clipboard. It is this test's until it ends. */
export async function useClipboard(): Promise<void> {
  onTestFinished(() => commands.unlockClipboard());
  await commands.lockClipboard();
}

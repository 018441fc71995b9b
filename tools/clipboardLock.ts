import type { BrowserCommand } from 'vitest/node';

let queue: Promise<void> = Promise.resolve();
const releases = new Map<string, () => void>();

/** Commands for `useClipboard`. The lock is here because the pages of the tests share nothing but the clipboard. */
export const clipboardCommands: Record<string, BrowserCommand<[]>> = {
  lockClipboard({ sessionId }) {
    const turn = queue;
    const released = new Promise<void>((release) => releases.set(sessionId, release));
    queue = turn.then(() => released);
    return turn;
  },
  unlockClipboard({ sessionId }) {
    releases.get(sessionId)?.();
  },
};

import { toHash } from '../navigation/hashText.ts';

/** Whether this window was opened by a window of the client, whose stores and services it may then use. */
export function isOwnOpener(): boolean {
  try {
    const opener: (Window & { dedov?: { wm?: unknown } }) | null = window.opener;
    return Boolean(opener && !opener.closed && opener.dedov?.wm);
  } catch {
    return false; // a page of another origin
  }
}

/** Opens the client anew at a place, for a message window that has outlived its main window. */
export function openMainWindow(...place: string[]): void {
  window.open(location.pathname + toHash(place), '_blank', 'noopener');
}

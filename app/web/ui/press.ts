import type { Source } from './Source.ts';

/** A menu may take the release away, and keys show that the press is over. */
const ENDS = ['pointerup', 'pointercancel', 'contextmenu', 'keydown'] as const;

/**
 * Runs something when no mouse button or finger is down, at once or after the click: what moves under the pointer meanwhile
 * would not be hit. Ends with its owner.
 */
export function afterPress(owner: Source, run: () => void): void {
  // the end of a press in a frame is not heard here
  if (!document.querySelector(':active') || document.activeElement instanceof HTMLIFrameElement) {
    run();
    return;
  }
  const end = () => {
    for (const off of offs) off();
    owner.after(0, run);
  };
  const offs = ENDS.map((name) => owner.listen(window, name, end, { capture: true }));
}

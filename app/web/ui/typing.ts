import type { Off } from './Source.ts';
import { Timer } from './timers.ts';

/** In milliseconds: longer than the gap between two words or sentences. */
export const TYPING_PAUSE = 2000;

/** The keys that change a text. That of a phone's keyboard is unidentified. */
export const TYPED = /^(?:.|Backspace|Delete|Dead|Process|Unidentified)$/u;

const waiting = new Set<() => void>();
const pause = new Timer(() => {
  const all = [...waiting];
  waiting.clear();
  for (const run of all) run();
});

/** The field or editor that has the focus, in which the user may be writing. */
export function focusedText(): HTMLElement | undefined {
  const { activeElement } = document;
  return activeElement?.matches('iframe, :read-write') ? (activeElement as HTMLElement) : undefined;
}

/** The same for a press in a list or tree, which leaves the keys to that text. Who presses a hit has done with the search. */
export function textBeside(pressed: Element): HTMLElement | undefined {
  const text = focusedText();
  return text?.closest('[role="search"]') && pressed.closest('[role="listbox"]') ? undefined : text;
}

/**
 * Runs now, or when the user has stopped typing, and gives a way to call it off until then. For what takes the focus
 * without being asked for: it would swallow the next letters, and the next space would press a button in it.
 */
export function whenTypingPauses(run: () => void): Off | undefined {
  if (!pause.isPending) {
    run();
    return undefined;
  }
  waiting.add(run);
  return () => waiting.delete(run);
}

/** Call it for every key in the page and in its frames. */
export function noteKey({ altKey, ctrlKey, key, metaKey, target }: KeyboardEvent): void {
  const text = (target as Element | null)?.closest?.(':read-write'); // a frame's elements fail `instanceof`
  const isCommand = (ctrlKey && !altKey) || metaKey; // both keys together type the third sign of a key
  const isLine = key === 'Enter' && !isCommand && text?.matches(':not(input)');
  if (text && (isLine || (TYPED.test(key) && !isCommand))) pause.restart(TYPING_PAUSE);
  else if (key === 'Enter' || key === 'Escape') endTyping();
}

/** The user has given a command, and waits for its outcome. */
export function endTyping(): void {
  if (waiting.size > 0)
    pause.restart(0); // the command goes first
  else pause.cancel();
}

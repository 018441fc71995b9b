import { environment } from './environment.ts';

/** The Latin letter or sign of a key; by the key's place where the layout has other letters. */
export function latinKey({ code, key }: Pick<KeyboardEvent, 'code' | 'key'>): string | undefined {
  return /^[ -~]$/.test(key) ? key.toLowerCase() : /^Key([A-Z])$/.exec(code)?.[1].toLowerCase();
}

/** What was pressed with Ctrl, on macOS with Cmd. */
export function shortcutLetter(event: KeyboardEvent): string | undefined {
  if (!(environment.isMac ? event.metaKey : event.ctrlKey) || event.altKey || event.isComposing) return undefined;
  return latinKey(event);
}

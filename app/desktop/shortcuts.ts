/** The keys of a press, in the form of the menu's accelerators: "Ctrl+Shift+R". */
export function acceleratorOf(event: KeyboardEvent): string {
  const { altKey, code, ctrlKey, key, metaKey, shiftKey } = event;
  // on a keyboard without Latin letters, or with symbols in its row of digits, the key's position is used
  const byPlace = /^Digit(\d)$/.exec(code)?.[1] ?? (/^[ -~]$/.test(key) ? undefined : /^Key([A-Z])$/.exec(code)?.[1]);
  const name = byPlace ?? (key.length === 1 ? key.toUpperCase() : key);
  return [ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift', metaKey && 'Cmd', name].filter(Boolean).join('+');
}

/** Keys that would make Chromium show tabs, pages or bars of its own, or reload. Zoom stays. */
const BROWSER_KEYS = [
  /^(?:Ctrl|Cmd)\+(?:[DFGHJLNOPRSTW\d]|F4|F5)$/,
  /^(?:Ctrl\+Shift|Shift\+Cmd|Alt\+Cmd)\+(?:[ABCDGIJMNOPQRTW]|Delete)$/,
  /^(?:Shift\+)?F(?:1|3|5|6|7|10|11|12)$/,
  /^Alt\+(?:Home|[DEF]|Shift\+I)$/,
  /^Shift\+Escape$/,
];

export function isBrowserKey(accelerator: string): boolean {
  // Shift+F10 opens the context menu, and Ctrl+0 resets the zoom
  return !/^(?:Shift\+F10|(?:Ctrl|Cmd)\+0)$/.test(accelerator) && BROWSER_KEYS.some((keys) => keys.test(accelerator));
}

const MAC_SIGNS: Record<string, string> = { Ctrl: '⌃', Alt: '⌥', Shift: '⇧', Cmd: '⌘', Delete: '⌦' };

/** An accelerator as the system writes it. */
export function shortcutText(accelerator: string, isMac: boolean): string {
  return isMac ? accelerator.replace(/(\w+)\+?/g, (_, name: string) => MAC_SIGNS[name] ?? name) : accelerator;
}

/** Where keys write or change text. Elements of an editor's frame fail `instanceof`. */
export function isEditable(target: EventTarget | null): boolean {
  const element = target as Partial<HTMLElement> | null; // a document or a text has neither member
  const typed = 'input:not([type=checkbox], [type=radio], [type=button], [type=submit]), textarea';
  return element?.isContentEditable === true || element?.matches?.(typed) === true;
}

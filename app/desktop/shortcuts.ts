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

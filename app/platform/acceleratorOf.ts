/** The keys of a press, in the form of the menu's accelerators: "Ctrl+Shift+R". */
export function acceleratorOf(event: KeyboardEvent): string {
  const { altKey, code, ctrlKey, key, metaKey, shiftKey } = event;
  // on a keyboard without Latin letters, or with symbols in its row of digits, the key's position is used
  const byPlace = /^Digit(\d)$/.exec(code)?.[1] ?? (/^[ -~]$/.test(key) ? undefined : /^Key([A-Z])$/.exec(code)?.[1]);
  const name = byPlace ?? (key.length === 1 ? key.toUpperCase() : key);
  return [ctrlKey && 'Ctrl', altKey && 'Alt', shiftKey && 'Shift', metaKey && 'Cmd', name].filter(Boolean).join('+');
}

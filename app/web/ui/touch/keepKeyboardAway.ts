/**
 * Call it before a text gets the focus without having been tapped: the keyboard on the screen comes only for a tap into
 * the text, and other keys type all the same.
 */
export function keepKeyboardAway(text: HTMLElement): void {
  const { inputMode } = text;
  if (inputMode === 'none') return;
  const restore = () => (text.inputMode = inputMode);
  text.inputMode = 'none';
  for (const name of ['pointerdown', 'blur']) text.addEventListener(name, restore, { once: true });
}

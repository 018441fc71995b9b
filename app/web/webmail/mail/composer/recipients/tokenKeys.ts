import { HiddenSelectionField } from '../../../../ui/fields/HiddenSelectionField.ts';
import { latinKey } from '../../../../ui/shortcuts.ts';
import type { MailAddressInput } from './MailAddressInput.ts';

// The keys of a token field, by where the focus is: in the typed text, on the caret before a token, or on a selection.

/** What keys do, by their names as `nameOf` gives them. */
type Keys = Readonly<Record<string, (() => unknown) | undefined>>;

const MODIFIERS = ['Control', 'Shift', 'Meta', 'OS'];

export function onComboKeyDown(field: MailAddressInput, event: KeyboardEvent): void {
  const { combo, selection } = field;
  const tokens = field.getAllItems();
  const last = tokens.length - 1;
  if (last < 0 || event.altKey) return;
  const atStart: Keys = {
    Backspace: () => field.removeItems([tokens[last]]),
    ArrowLeft: () => field.focusAt(last),
    'Shift+ArrowLeft': () => selection.select(last),
    'Shift+Home': () => selection.select(last, 0),
  };
  const keys: Keys = {
    ...(combo.isAtStart && atStart),
    Home: () => field.focusAt(0),
    'Ctrl+A': combo.getRawValue() === '' ? () => selection.selectAll() : undefined,
  };
  const run = keys[nameOf(event)];
  if (!run) return;
  event.preventDefault();
  run();
}

/** The caret is in front of the token at this position. */
export function onItemKeyDown(field: MailAddressInput, position: number, event: KeyboardEvent): void {
  const { selection } = field;
  const tokens = field.getAllItems();
  const name = nameOf(event);
  if (name === 'Shift+Tab' && position === 0) return; // leaves the field
  swallow(event);
  const back = () => field.focusAt(Math.max(position - 1, 0));
  const forth = () => field.focusAt(position + 1);
  const keys: Keys = {
    ArrowLeft: back,
    'Shift+Tab': back,
    ArrowRight: forth,
    Tab: forth,
    Home: () => field.focusAt(0),
    End: () => field.focus(),
    'Shift+ArrowLeft': () => selection.select(position - 1),
    'Shift+ArrowRight': () => selection.select(position),
    'Shift+Home': () => selection.select(position - 1, 0),
    'Shift+End': () => selection.select(position, tokens.length - 1),
    'Ctrl+A': () => selection.selectAll(),
    Delete: () => field.removeItems([tokens[position]]),
    Backspace: () => position > 0 && field.removeItems([tokens[position - 1]]),
  };
  keys[name]?.();
}

export function onHiddenSelectionKey(field: MailAddressInput, event: KeyboardEvent): void {
  const { selection } = field;
  const name = nameOf(event);
  if (MODIFIERS.includes(event.key)) return;
  if (name === 'Ctrl+C') {
    HiddenSelectionField.getInstance().selectText(); // the platform copies it
    return;
  }
  if (name.length === 1) {
    event.stopPropagation();
    field.focus(); // the platform writes the letter where the focus is by then
    return;
  }
  swallow(event);
  const before = () => field.focusAt(selection.first);
  const after = () => field.focusAt(selection.last + 1);
  const keys: Keys = {
    ArrowLeft: before,
    'Shift+Tab': before,
    ArrowRight: after,
    Tab: after,
    Home: () => field.focusAt(0),
    'Shift+ArrowLeft': () => selection.moveFreeEnd(-1),
    'Shift+ArrowRight': () => selection.moveFreeEnd(1),
    'Shift+Home': () => selection.extendTo(0),
    'Shift+End': () => selection.extendTo(field.getAllItems().length - 1),
    'Ctrl+A': () => selection.selectAll(),
    Delete: () => field.removeSelectedItems(),
    Backspace: () => field.removeSelectedItems(),
  };
  (keys[name] ?? (() => field.focus()))();
}

/** `Ctrl+A`, `Shift+Home`, `Delete`. Command is Ctrl here, which matters only with letters. */
function nameOf(event: KeyboardEvent): string {
  const { ctrlKey, key, metaKey, repeat, shiftKey } = event;
  if (key.length === 1) return ctrlKey || metaKey ? `Ctrl+${latinKey(event)?.toUpperCase()}` : key;
  // a key that is held to clear the typed text stops there, and removes no recipient
  if (key === 'Delete' || key === 'Backspace') return repeat ? '' : key;
  return shiftKey ? `Shift+${key}` : key;
}

function swallow(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

import { Button } from '../buttons/Button.ts';
import { componentOf } from '../Component.ts';
import type { Off, Source } from '../Source.ts';

/** Which keys a container answers by pressing a button: both, none, or those named. */
export type HandledKeys = boolean | readonly ('Enter' | 'Escape')[];

export type ButtonRole = 'isDefault' | 'isCancel';

/** The role of the button that this key is meant for; undefined when the key has another use where it was pressed. */
export function pressedRole(event: KeyboardEvent, keys: HandledKeys): ButtonRole | undefined {
  const { key } = event;
  if (key !== 'Enter' && key !== 'Escape') return undefined;
  if (Array.isArray(keys) && !keys.includes(key)) return undefined;
  if (event.ctrlKey || event.shiftKey || event.defaultPrevented) return undefined;
  if (key === 'Escape') return 'isCancel';
  return hasOwnEnter(event.target) ? undefined : 'isDefault';
}

/** Presses the first button of this role that is seen and enabled, and stops the key when there is one. */
export function pressRole(within: Element, role: ButtonRole, event: Event): boolean {
  for (const element of within.querySelectorAll(`.${Button.cls}`)) {
    const button = componentOf(element);
    if (!(button instanceof Button) || !button[role] || !button.live || element.closest('[data-disabled]')) continue;
    event.preventDefault();
    event.stopPropagation();
    button.click(event);
    return true;
  }
  return false;
}

/** Leaves a dialog, a menu or an editor as the user's own key does, which may ask first. */
export function pressEscape(within: Element): void {
  within.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
}

function hasOwnEnter(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  // a button that has the focus acts itself: Tab to Cancel and Enter must not save
  return target.isContentEditable || target.matches('textarea, input[type="file"], button, a[href], summary');
}

export interface KeyRule {
  /** As in `KeyboardEvent.key`, or several of these. */
  key: string | readonly string[];
  /** Required (true) or forbidden (false); missing: it doesn't matter. */
  ctrl?: boolean;
  shift?: boolean;
  alt?: boolean;
  meta?: boolean;
  /** Answering false leaves the key to others. */
  run(event: KeyboardEvent): unknown;
}

/** Binds keys on an element until the owner is destroyed. A key that was used goes no further. */
export function keyMap(owner: Source, target: EventTarget, rules: readonly KeyRule[]): Off {
  return owner.listen(target, 'keydown', (event: Event) => {
    if (event instanceof KeyboardEvent || 'key' in event) useKey(event as KeyboardEvent, rules);
  });
}

/** Runs the first rule that fits, also for events from the document of a frame. */
export function useKey(event: KeyboardEvent, rules: readonly KeyRule[]): boolean {
  for (const rule of rules) {
    const isKey = typeof rule.key === 'string' ? rule.key === event.key : rule.key.includes(event.key);
    const fits =
      isKey &&
      (rule.ctrl ?? event.ctrlKey) === event.ctrlKey &&
      (rule.shift ?? event.shiftKey) === event.shiftKey &&
      (rule.alt ?? event.altKey) === event.altKey &&
      (rule.meta ?? event.metaKey) === event.metaKey;
    if (!fits || rule.run(event) === false) continue;
    event.preventDefault();
    event.stopPropagation();
    return true;
  }
  return false;
}

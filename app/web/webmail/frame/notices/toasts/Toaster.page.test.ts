/*
 * Drives a toaster through its public calls and through clicks in its mounted view, then reads
 * what the page shows. Sorting, folding and redrawing all lie between the two, so fake time has to
 * pass before a result is read. Each test has its own toaster and view, and toasts left over from
 * one can't outrank those of the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Window } from '../../../../ui/floating/Window.ts';
import { Toaster } from './Toaster.ts';
import type { ToasterView } from './ToasterView.ts';

let toaster: Toaster;
let view: ToasterView;
beforeEach(() => {
  vi.useFakeTimers();
  toaster = new Toaster();
  view = toaster.getView().mount(document.body);
});
afterEach(() => {
  // This also takes away the element that is read aloud, which the view has put into the body
  // outside its own element.
  view.destroy();
  vi.useRealTimers();
});

/** What the user sees once nothing moves any more. */
function seen(): string | undefined {
  // More than the 300 ms in which the old toast folds away before the next one is drawn.
  vi.advanceTimersByTime(1000);
  return view.el.querySelector('.toastMsg')?.textContent ?? undefined;
}
const press = (cls: string) => view.el.querySelector<HTMLElement>(`.${cls}`)?.click();
function notify(msg: string, type?: 'info' | 'warning' | 'error'): string {
  // The time of making is the toast's priority, so each one gets a later millisecond than the one
  // before.
  vi.advanceTimersByTime(1);
  return toaster.notify({ msg, type });
}

test('the newest of the most severe is seen, and the others come back', () => {
  notify('info 1');
  const error = notify('error', 'error');
  notify('info 2');
  notify('warning 1', 'warning');
  const warning = notify('warning 2', 'warning');
  expect(seen()).toBe('error');
  toaster.removeById(error);
  expect(seen()).toBe('warning 2');
  // milder than all others, but newer than the first
  toaster.notify({ type: 'info', msg: 'calmer' }, warning);
  // The changed toast keeps its time of making, so the order is now info 1, info 2, calmer,
  // warning 1, and the last is seen.
  expect(seen()).toBe('warning 1');
  press('toastDismiss');
  expect(seen()).toBe('calmer');
  press('toastDismiss');
  expect(seen()).toBe('info 2');
  press('toastDismiss');
  expect(seen()).toBe('info 1');
  press('toastDismiss');
  expect([seen(), view.el.classList.contains('open')]).toEqual([undefined, false]);
});

test('a toast that is gone before its turn is never seen', () => {
  notify('first');
  const second = notify('second');
  toaster.removeById(second);
  expect(seen()).toBe('first');
  // The view still folds when this one is removed again, and only at the end of the folding does
  // it take what is wanted by then.
  const third = notify('third');
  vi.advanceTimersByTime(100); // the first one folds away
  toaster.removeById(third);
  expect(seen()).toBe('first');
});

test('the buttons tell who made the toast, also after a change and once the toast is gone', () => {
  const told: string[] = [];
  const id = toaster.notify({ msg: 'Shall I?', button: { text: 'Yes', fn: (toast) => told.push(`yes ${toast}`) } });
  expect(seen()).toBe('Shall I?');
  press('toastAction');
  const scope = { name: 'mine' };
  const dismissButton = {
    scope,
    fn(this: typeof scope, toast: string) {
      told.push(`${this.name} ${toast}`);
      // it may ask again at once
      toaster.notify({ msg: 'Really?' }, toast);
    },
  };
  // The callback to dismiss outweighs `hasDismissBtn: false`, since without the button it could
  // not be reached.
  toaster.notify({ msg: 'Shall I now?', hasDismissBtn: false, dismissButton }, id);
  vi.advanceTimersByTime(0);
  press('toastDismiss');
  expect([told, seen()]).toEqual([[`yes ${id}`, `mine ${id}`], 'Really?']);
  // The first toast's action went with it: the new one has the same id but no button, so nothing
  // is added.
  press('toastAction');
  expect(told).toHaveLength(2);
});

test('a text stays text, and icon and buttons are there when asked for', () => {
  toaster.notify({ msg: '<b>5 < 6</b>', icon: false, hasDismissBtn: false });
  expect(seen()).toBe('<b>5 < 6</b>');
  expect(view.el.querySelectorAll('.icon, button')).toHaveLength(0);
  toaster.notify({ msg: 'x', icon: 'quota-icon', type: 'error' });
  seen();
  expect(view.el.querySelector('.toast')?.className).toBe('toast error hasIcon');
  expect(view.el.querySelector('.icon')?.className).toBe('icon quota-icon');
});

test('who has pressed a button goes on where he was', () => {
  const field = document.createElement('input');
  document.body.append(field);
  notify('first');
  notify('second');
  seen();
  field.focus();
  for (const isLast of [false, true]) {
    const button = view.el.querySelector<HTMLElement>('.toastDismiss');
    button?.focus();
    button?.click();
    seen();
    // After the first press another toast follows and the focus stays in the strip; after the last
    // one it returns to the field.
    expect(document.activeElement === field).toBe(isLast);
  }
  field.remove();
});

test('toasts are read aloud while a dialog covers the page', async () => {
  const dialog = new Window();
  dialog.show();
  const id = notify('first');
  seen();
  toaster.notify({ msg: 'changed' }, id);
  await vi.advanceTimersByTimeAsync(0);
  const voice = document.querySelector('[aria-live]:not([inert], [inert] *)');
  expect(voice?.textContent).toBe('changed');
  dialog.close();
});

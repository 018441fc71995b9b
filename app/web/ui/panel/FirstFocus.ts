import type { Component } from '../Component.ts';
import { Timer } from '../timers.ts';
import { firstTextField, focusField } from './focus.ts';

/**
 * Gives the focus to the first field of a form that has just been shown or filled: after a moment, since parts of it
 * may still come, and not when the user has gone to another field by then.
 */
export class FirstFocus {
  readonly #timer = new Timer();

  give(form: Component): void {
    const before = document.activeElement;
    this.#timer.restart(250, () => {
      const now = document.activeElement;
      const field = form.live ? firstTextField(form.el, false) : undefined;
      if (field && (now === before || !form.el.contains(now))) focusField(field, form);
    });
  }

  destroy(): void {
    this.#timer.cancel();
  }
}

import type { Component } from '../Component.ts';
import type { Off } from '../Source.ts';
import { layer } from './layer.ts';

/** Tells of presses elsewhere from each `show` of an ordinary component to its next `hide`. */
export function whileShownOnPressOutside(component: Component, run: (event: Event) => void): void {
  let off: Off | undefined;
  const stop = () => {
    off?.();
    off = undefined;
  };
  component.on('show', () => (off ??= layer.onPressOutside(component, run)));
  component.on('hide', stop);
  component.own(stop);
}

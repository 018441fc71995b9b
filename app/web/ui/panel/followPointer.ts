/**
 * Follows a pressed pointer until it is released, also outside the window; the same for mouse and finger. `moved` gets
 * the way from the press. Once the pointer was released or lost, `ended` runs.
 */
export function followPointer(press: PointerEvent, moved: (x: number, y: number) => void, ended?: () => void): void {
  const target = press.currentTarget as HTMLElement; // the element that the caller listens on
  const { clientX, clientY, pointerId } = press;
  try {
    target.setPointerCapture(pointerId);
  } catch {
    // released in the meantime; `lostpointercapture` will never come, `pointerup` may
  }
  const move = (event: PointerEvent) => {
    if (event.pointerId === pointerId) moved(event.clientX - clientX, event.clientY - clientY);
  };
  const stop = (event: PointerEvent) => {
    if (event.pointerId !== pointerId) return;
    for (const name of ENDS) target.removeEventListener(name, stop);
    target.removeEventListener('pointermove', move);
    ended?.();
  };
  target.addEventListener('pointermove', move);
  for (const name of ENDS) target.addEventListener(name, stop);
}

const ENDS = ['pointerup', 'pointercancel', 'lostpointercapture'] as const;

/*
 * Sends made-up wheel events through a fresh device for each test, under fake timers, since a
 * burst ends by a timeout.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PointingDevice, type WheelStep } from './PointingDevice.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function watched() {
  const device = new PointingDevice();
  const element = new EventTarget();
  device.registerWheelScroller(element);
  const turn = (step: Partial<WheelStep>) =>
    element.dispatchEvent(Object.assign(new Event('wheel'), { deltaX: 0, deltaY: 0, ...step }));
  return { device, element, turn };
}

// One small axis is enough, so -4 beside 120 is precise; 12 is not below the limit of 12, and
// steps in lines never count.
test.each([
  [{ deltaY: 4 }, true],
  [{ deltaX: -4, deltaY: 120 }, true],
  [{ deltaY: 12 }, false],
  [{ deltaY: -120 }, false],
  [{ deltaY: 3, deltaMode: 1 }, false],
])('a burst that begins with %o is precise: %s', (step, isPrecise) => {
  const { device, turn } = watched();
  turn(step);
  expect(device.isResponsiveScrolling).toBe(isPrecise);
});

test('a burst keeps its kind until the wheel rests, and counts each event once', () => {
  const { device, element, turn } = watched();
  // The second registration adds another listener, so each event is heard twice but must count
  // once.
  device.registerWheelScroller(element);
  turn({ deltaY: 120 });
  vi.advanceTimersByTime(100);
  turn({ deltaY: 4 });
  expect(device).toMatchObject({ isResponsiveScrolling: false, eventCounter: 2 });
  // 250 ms exceeds the 200 ms delay, so the next event opens a new burst.
  vi.advanceTimersByTime(250);
  turn({ deltaY: 4 });
  expect(device).toMatchObject({ isResponsiveScrolling: true, eventCounter: 1 });
});

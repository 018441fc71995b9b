/*
 * Exercises the event and ownership rules of `Source` through a small door that asks before it
 * opens. Listeners write to a log or a mock, so each test can compare both what was heard and in
 * which order. Faults and selector bindings are kept outside the sources, so tests that touch them
 * have to put them back.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { bind } from './bindings.ts';
import { setFaultSink } from './faults.ts';
import { type Question, Source, type SourceEvents } from './Source.ts';

interface DoorEvents extends SourceEvents {
  beforeopen: Question<[who: string]>;
  open: [who: string];
}
class Door extends Source {
  static readonly alias: string = 'door';
  declare readonly events: DoorEvents;

  open(who: string): void {
    if (this.ask('beforeopen', who)) this.fire('open', who);
  }
}
class GlassDoor extends Door {
  static override readonly alias: string = 'glassdoor';
}

// The sink outlives a test; left in place, it would collect the faults of later ones.
afterEach(() => setFaultSink(undefined));

test('a refused question stops what it asks, an exception does not', () => {
  const faults: unknown[] = [];
  setFaultSink((error) => faults.push(error));
  const door = new Door();
  const log: string[] = [];
  door.on('open', (who) => log.push(who));
  door.on('beforeopen', () => {
    throw new Error('no answer');
  });
  door.on('beforeopen', (who) => who !== 'thief');
  // Asked last, so it never hears of the thief: `ask` stops at the first `false`. `void` hides the
  // number that `push` returns, which a question's listener may not answer.
  door.on('beforeopen', (who) => void log.push(`asked for ${who}`));
  door.open('ann');
  door.open('thief');
  expect(log).toEqual(['asked for ann', 'ann']);
  // The throwing listener comes first and runs for both visitors, hence two faults.
  expect(faults).toHaveLength(2);
});

test('listeners added while an event runs are heard, one that adds itself again waits for the next event', () => {
  const door = new Door();
  const log: string[] = [];
  const again = () => {
    log.push('once');
    door.on('open', again, { once: true });
  };
  door.on('open', again, { once: true });
  door.on('open', () => door.on('open', () => log.push('late'), { once: true }), { once: true });
  door.open('ann');
  // `again` is removed before it runs and re-enters at the end of the map, where the same loop
  // meets it once more and skips it; `late` is new and runs.
  expect(log).toEqual(['once', 'late']);
  door.open('ann');
  expect(log).toEqual(['once', 'late', 'once']);
});

test('what is owned or listened to ends with either side', () => {
  const [door, guest] = [new Door(), new Source()];
  const heard = vi.fn();
  guest.listen(door, 'open', heard);
  const later = vi.fn();
  vi.useFakeTimers();
  guest.after(10, later);
  door.open('ann');
  guest.destroy();
  door.open('bob');
  vi.advanceTimersByTime(20);
  vi.useRealTimers();
  expect(heard).toHaveBeenCalledTimes(1);
  expect(later).not.toHaveBeenCalled();

  const child = door.own(new Door());
  door.destroy();
  expect(child.destroyed).toBe(true);
});

test('what is heard only once keeps nobody in memory afterwards', () => {
  const [door, guest, element] = [new Door(), new Source(), new EventTarget()];
  const heard = vi.fn();
  const forgotten = vi.spyOn(guest, 'disown');
  guest.listen(door, 'open', heard, { once: true });
  guest.listen(element, 'click', heard, { once: true });
  for (const _ of [1, 2]) {
    door.open('ann');
    element.dispatchEvent(new Event('click'));
  }
  // The mock's two calls, one per side, don't prove the release; the two calls of `disown` show
  // that the guest let go of both.
  expect([heard.mock.calls.length, forgotten.mock.calls.length]).toEqual([2, 2]);
});

test('suspended events are dropped, or kept in their order', () => {
  const door = new Door();
  const log: string[] = [];
  door.on('open', (who) => log.push(who));
  door.suspendEvents();
  door.open('lost');
  door.resumeEvents();
  // One resume too many must leave the count at 0; at -1 the next suspension would hold nothing
  // back.
  door.resumeEvents();
  door.suspendEvents(true);
  door.open('a');
  door.open('b');
  expect(log).toEqual([]);
  door.resumeEvents();
  expect(log).toEqual(['a', 'b']);
});

test('a binding catches sources made later, derived ones too, below the owner that it names', () => {
  const log: string[] = [];
  const off = bind('house door#front', 'open', (who) => log.push(String(who)));
  class House extends Source {
    static readonly alias: string = 'house';
  }
  const house = new House();
  const hall = house.own(new Source());
  const inside = hall.own(new GlassDoor());
  inside.itemId = 'front';
  const outside = new GlassDoor();
  outside.itemId = 'front';
  inside.open('ann');
  outside.open('bob');
  // The selector is matched at each event, so a renamed door drops out of the binding.
  inside.itemId = 'back';
  inside.open('cat');
  expect(log).toEqual(['ann']);
  // Bindings don't end with the sources they match, so this one is undone by hand.
  off();
});

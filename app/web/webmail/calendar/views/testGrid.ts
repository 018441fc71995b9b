// A grid in the page with a handful of events, and a mouse, for the tests of the views.

import { afterEach, beforeEach, expect, vi } from 'vitest';
import '../../styles/client.css';
import { bind } from '../../../ui/bindings.ts';
import { setEnvironment } from '../../../ui/environment.ts';
import { Folder, type FolderValues } from '../../common/folders/data/Folder.ts';
import { ColorProvider } from '../../frame/utils/ColorProvider.ts';
import { Occurrence } from '../data/Occurrence.ts';
import type { OccurrenceValues } from '../data/occurrenceFields.ts';
import { overlaps } from '../data/times.ts';
import { dayEntries, type RangeViewType } from '../days.ts';
import { CalendarNode } from '../folders/CalendarNode.ts';
import { topOf } from './gridTime.ts';
import { RangeViewPanel } from './RangeViewPanel.ts';
import { at, short } from './testDays.ts';

export type Point = readonly [x: number, y: number];

const DAY_COUNTS = { dayView: 1, weekView: 7, monthView: 35 };

let shown: TestGrid | undefined;

/** Call once in a test file. "Now" is 14:35 on day 2. */
export function useGrids(): void {
  beforeEach(() => {
    vi.useFakeTimers({ now: at('2 14:35'), toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  });
  afterEach(() => {
    shown?.panel.destroy();
    vi.runOnlyPendingTimers();
    vi.useRealTimers();
    setEnvironment({ look: 'newer' });
  });
}

/** Named by its summary; all-day where the start has no time. By default it lies in the user's own calendar. */
export function event(
  summary: string,
  start: string,
  end: string,
  { calendar, ...values }: OccurrenceValues & { calendar?: Partial<FolderValues> } = {},
): Occurrence {
  const isAllDay = !start.includes(':');
  const record = new Occurrence({
    id: summary,
    folderId: 'own',
    summary,
    start: at(start),
    end: at(end),
    isAllDay,
    ...values,
  });
  const folder = new Folder({ id: 'own', access: 'FAccessAdmin', placeType: 'FPlaceMailbox', ...calendar });
  const node = new CalendarNode(folder, new ColorProvider());
  record.t_getFolderRecord = () => node;
  return record;
}

export class TestGrid {
  readonly panel: RangeViewPanel;
  records: Occurrence[];

  constructor(type: RangeViewType, records: Occurrence[], height = 700) {
    shown?.panel.destroy();
    shown = this;
    this.records = records;
    this.panel = new RangeViewPanel({
      t_id: type,
      store: { t_getEventsRange: (start, end) => this.records.filter((record) => overlaps(record, { start, end })) },
    });
    this.panel.el.style.cssText = `position:fixed;left:0;top:0;width:1050px;height:${height}px`;
    this.panel.mount(document.body);
    this.showFrom('0');
    // the hours begin with 07:00 at once, without the wait for the browser's events
    const { scroller } = this.panel.view;
    this.panel.t_doScroll();
    scroller.scrollTop = type === 'monthView' ? 0 : topOf(7 * 60);
    scroller.dispatchEvent(new Event('scroll'));
  }

  showFrom(day: string): void {
    this.panel.t_setDays(dayEntries(at(day), DAY_COUNTS[this.panel.t_id], new Date()));
    this.panel.view.flush();
  }

  redraw(): void {
    this.panel.t_handleEvents();
    this.panel.view.flush();
  }

  all(selector: string): HTMLElement[] {
    return [...this.panel.el.querySelectorAll<HTMLElement>(selector)];
  }

  /** The event's first box, or something in it. */
  box(summary: string, inside = ''): HTMLElement {
    const box = this.all('.calEvent').find((one) => summaryOf(one) === summary);
    return (inside ? box?.querySelector<HTMLElement>(inside) : box) ?? expect.unreachable(`no box of ${summary}`);
  }

  /** "2 09:40" in the hours, "2" in the first row of bars; `down` is more pixels from there. */
  point(text: string, down = 5): Point {
    const [day, hour, minute] = text.split(/[ :]/).map(Number);
    const { barLayers, t_dayColumns } = this.panel.view;
    const layer = hour === undefined ? barLayers[Math.floor(day / 7)] : this.all('.calContentBody')[0];
    const { left, top, width } = layer.getBoundingClientRect();
    const y = hour === undefined ? 0 : topOf(hour * 60 + minute);
    return [left + (((day % 7) + 0.5) * width) / t_dayColumns, top + y + down];
  }

  /** The days that the elements cover, as "first-last". */
  daysOf(selector: string): string[] {
    return this.all(selector).map((element) => {
      const { left, right, top } = element.getBoundingClientRect();
      return [left + 4, right - 4]
        .map((clientX) => this.panel.view.dayIndexAt({ clientX, clientY: top + 2 }))
        .join('-');
    });
  }

  /** From now on, a line for each of these events of the sources, with its days and texts. */
  log(alias: string, ...names: string[]): string[] {
    const lines: string[] = [];
    for (const name of names) {
      this.panel.own(bind(alias, name, (...args) => void lines.push([name, ...args.flatMap(wordsOf)].join(' '))));
    }
    return lines;
  }
}

function wordsOf(value: unknown): string[] {
  if (value instanceof Date) return [short(value)];
  if (value instanceof Occurrence) return [String(value.id)];
  if (typeof value === 'string' || typeof value === 'number') return [String(value)];
  const isPlain = typeof value === 'object' && value?.constructor === Object;
  return isPlain ? Object.values(value).flatMap(wordsOf) : [];
}

export function summaryOf(box: HTMLElement): string {
  return box.querySelector('.calEventPropertiesSummary')?.textContent ?? '';
}

export function middleOf(element: Element): Point {
  const { left, top, width, height } = element.getBoundingClientRect();
  return [left + width / 2, top + height / 2];
}

/** Sends its events to whatever lies under the point. */
export const mouse = {
  send(name: string, [clientX, clientY]: Point, more: PointerEventInit & WheelEventInit = {}): void {
    const target = document.elementFromPoint(clientX, clientY) ?? document.body;
    const init = { bubbles: true, cancelable: true, pointerId: 1, pointerType: 'mouse', clientX, clientY, ...more };
    target.dispatchEvent(name === 'wheel' ? new WheelEvent(name, init) : new PointerEvent(name, init));
  },
  /** Presses at the first point and moves over the others, without letting go. */
  pull(from: Point, ...way: Point[]): void {
    mouse.send('pointerdown', from);
    for (const point of way) mouse.send('pointermove', point);
  },
  drag(from: Point, to: Point): void {
    mouse.pull(from, to);
    mouse.release(to);
  },
  release(point: Point, name: 'pointerup' | 'pointercancel' = 'pointerup'): void {
    mouse.send(name, point);
    vi.advanceTimersByTime(0); // ends the guard against the click of a release
  },
};

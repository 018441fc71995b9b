// Both windows open at once, before any code or data is fetched: browsers allow that only within the user's click.

import { locations } from '../../frame/application/Locations.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import type { CalendarController } from '../CalendarController.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { DayEntry } from '../days.ts';

export function printCalendar(controller: CalendarController): void {
  const { view, days } = controller.navigation;
  if (!view) return;
  const defaultFn = (_view: HTMLElement, _days: readonly DayEntry[]) => {
    const opened = openWindow();
    if (opened) void fill(opened, async () => (await import('./PrintPreview.ts')).printView(opened, controller));
  };
  appInterface.openCalendarPrintWindow({ defaultFn, args: [view.el, days] });
}

/** The record may be a copy with unsaved values, which is in no store. */
export function printEvent(record: Occurrence): void {
  const opened = openWindow();
  if (!opened) return;
  const defaultFn = (target: Window, _text: undefined, event: Occurrence) =>
    void fill(target, async () => (await import('./eventSheet.ts')).printEvent(target, event));
  appInterface.openEventPrintWindow({ defaultFn, args: [opened, undefined, record] });
}

const openWindow = () => locations.openInNewWindow('', 'printPreview');

/** A window that can't be filled closes again. */
async function fill(opened: Window, print: () => Promise<boolean>): Promise<void> {
  let isFilled = false;
  try {
    isFilled = await print();
  } finally {
    if (!isFilled) opened.close();
  }
}

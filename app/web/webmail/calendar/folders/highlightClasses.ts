import { daysBetween } from '../../../ui/dates/days.ts';
import type { HighlightDays } from '../days.ts';

const CELLS = 42;

/** The classes of the mini calendar's cell at `index`. A corner is round where the band has no neighbour on both sides. */
export function highlightClasses({ firstDay, dayCount }: HighlightDays, date: Date, index: number): string[] {
  const offset = daysBetween(firstDay, date);
  if (offset === dayCount) return ['calMinicalViewPanelEndDate'];
  if (offset < 0 || offset > dayCount) return [];
  const isMarked = (step: number) =>
    offset + step >= 0 && offset + step < dayCount && index + step >= 0 && index + step < CELLS;
  const left = index % 7 === 0 || !isMarked(-1);
  const right = index % 7 === 6 || !isMarked(1);
  const [top, bottom] = [!isMarked(-7), !isMarked(7)];
  const classes = {
    calMinicalViewPanelDate: offset === 0,
    calWeekHighlight: dayCount > 1,
    leftTop: left && top,
    leftBottom: left && bottom,
    rightTop: right && top,
    rightBottom: right && bottom,
  };
  return Object.entries(classes).flatMap(([name, isOn]) => (isOn ? name : []));
}

import { type BoxModel, columnsWide } from '../parts.ts';

/** The edges of a box over so many day columns, less some pixels at its right. */
export function overDays(
  column: number,
  dayCount: number,
  dayColumns: number,
  rightSpace = 0,
): Pick<BoxModel, 't_left' | 't_right'> {
  const right = columnsWide(dayColumns - column - dayCount, dayColumns);
  return { t_left: columnsWide(column, dayColumns), t_right: rightSpace ? `calc(${right} + ${rightSpace}px)` : right };
}

/*
 * Checks the places that the week layout gives to events, and the arithmetic for scrolling to
 * them. Days are written as numbers counted from one first day. The layout tests send their
 * records through the real EventOperations, which brings them into display order, lay them out
 * without a page and read the parts back by id. Expected edges are pixels in a week of seven days
 * at 150 px, of which timed boxes may use 138; vertically, half an hour is 24 px.
 */
import { describe, expect, test } from 'vitest';
import { Occurrence } from '../../data/Occurrence.ts';
import type { OccurrenceValues } from '../../data/occurrenceFields.ts';
import { overlaps } from '../../data/times.ts';
import { dayEntries } from '../../days.ts';
import { EventOperations } from '../EventOperations.ts';
import { at } from '../testDays.ts';
import { jumperTargets, limitTopRow, topRowForJump, topRowShowing } from './scrolling.ts';
import { layOutWeek, type WeekFrame } from './weekLayout.ts';

/**
 * The summary doubles as the id by which a test finds its part, so it must be unique within a
 * test. A start without a colon makes an all-day event, and `more` comes last so that it can
 * overrule the other values.
 */
function event(summary: string, start: string, end: string, more: OccurrenceValues = {}): Occurrence {
  const isAllDay = !start.includes(':');
  return new Occurrence({ id: summary, folderId: 'own', summary, start: at(start), end: at(end), isAllDay, ...more });
}

function layOut(records: Occurrence[], { first = '0', count = 7, look = 'older' as WeekFrame['look'] } = {}) {
  const days = dayEntries(at(first), count, at('0'));
  const operations = new EventOperations({
    t_getEventsRange: (start, end) => records.filter((record) => overlaps(record, { start, end })),
  });
  // The records take this way because layOutWeek relies on display order and on getting nothing
  // that lies outside the shown days.
  const shown = operations.t_getEvents(days[0].t_date, at(`${Number(first) + count}`));
  const container = {} as HTMLElement; // the layout only hands the containers on
  const week = layOutWeek(shown, {
    days,
    look,
    rightSpace: 12,
    dayWidth: 150,
    allDayContainer: container,
    partDayContainer: container,
  });
  // Object.entries later gives these ids back in display order, as long as none looks like a whole
  // number, which JavaScript would move to the front.
  const parts = Object.fromEntries([...week.layout].map(([record, [part]]) => [record.id, part]));
  return { ...week, parts };
}

/** A CSS length of the layout, in a week whose days are 150 px wide. */
function pixels(length: string): number {
  // Bars have a bare percentage, timed boxes also a pixel term. For the second of two columns on
  // day 1, the left edge is 1.5 of 7 columns less 6 px: 225 - 6 = 219.
  const [, percent, sign, rest] = /([\d.]+)%(?: ([+-]) ([\d.]+)px)?/.exec(length) ?? [];
  return Math.round(Number(percent) * 10.5 + (rest ? Number(sign + rest) : 0));
}

/** The left and right edge of each box. */
function edges(records: Occurrence[]) {
  const { parts } = layOut(records);
  // `t_right` counts from the right side of the week, so it is taken from 1050 to get an edge
  // counted from the left.
  return Object.entries(parts).map(
    ([id, { t_boxModel }]) => `${id} ${pixels(t_boxModel.t_left)}-${1050 - pixels(t_boxModel.t_right)}`,
  );
}

describe('timed events', () => {
  test('those that hang together by overlaps share the day in equal columns, and others keep its whole width', () => {
    const records = [
      event('H', '0 13:00', '0 14:00'),
      event('G', '0 12:00', '0 13:00'),
      event('B', '0 09:00', '0 10:00'),
      event('A', '0 09:00', '0 12:00'),
      event('C', '0 09:00', '0 11:00'),
      event('D', '0 10:30', '0 11:30'),
      event('E', '0 11:00', '0 11:45'),
      event('F', '0 11:30', '0 12:30'),
      event('beta', '1 09:00', '1 10:00'),
      event('Zulu', '1 09:00', '1 10:00'),
    ];
    // A to G form one chain of overlaps and share three columns of 46 px; H only touches the end
    // of G and has the full 138. D reuses the column that B left at 10:00. On day 1, a plain
    // comparison of character codes would put Zulu before beta.
    expect(edges(records)).toEqual([
      ...['A 0-46', 'C 46-92', 'B 92-138', 'D 92-138', 'E 46-92', 'F 92-138', 'G 46-92', 'H 0-138'],
      ...['beta 150-219', 'Zulu 219-288'],
    ]);
  });

  test('an event grows into the columns at its right that are free all the while', () => {
    const records = [
      event('A', '0 09:00', '0 12:00'),
      event('B', '0 09:00', '0 10:30'),
      event('C', '0 09:00', '0 10:00'),
      event('D', '0 10:30', '0 11:30'),
    ];
    // D starts just when B ends and takes the second column; C has left the third by then, so D
    // gets both.
    expect(edges(records)).toEqual(['A 0-46', 'B 46-92', 'C 92-138', 'D 46-138']);
  });

  // In the last two cases the written times do not overlap. Ten minutes from 09:00 count until
  // 09:30, past the start at 09:20. A travel of 15 minutes would only touch the end at 09:45, so
  // the overlap shows that it counts as 30.
  test.each([
    ['one ends as the other starts', '0 10:00', '0 10:00', 0, false],
    ['ten minutes claim half an hour', '0 09:10', '0 09:20', 0, true],
    ['a short travel claims half an hour', '0 09:45', '0 10:00', 15, true],
  ])('%s', (_, firstEnd, secondStart, travelMinutes, areSideBySide) => {
    const records = [event('A', '0 09:00', firstEnd), event('B', secondStart, '0 11:00', { travelMinutes })];
    expect(edges(records)).toEqual(areSideBySide ? ['A 0-69', 'B 69-138'] : ['A 0-138', 'B 0-138']);
  });

  // In the first case 09:10 lies at 440 px and 10:15 at 492. The older look starts 1 px higher, at
  // 439, with a height of 492 - 440 + 1 - 2 = 51. An event at 23:40 is drawn from 23:30, at 1128
  // px, and a travel that would begin on the day before is cut at midnight.
  test.each([
    ['older', '0 09:10', '0 10:15', 0, [439, 51, undefined]],
    ['older', '0 09:00', '0 09:00', 0, [431, 23, undefined]],
    ['older', '0 00:00', '0 00:00', 30, [0, 23, undefined]],
    ['older', '0 22:00', '1 00:00', 0, [1055, 95, undefined]],
    ['older', '0 23:40', '0 23:55', 0, [1127, 23, undefined]],
    ['newer', '0 23:40', '0 23:55', 0, [1128, 23.5, undefined]],
    ['newer', '0 10:00', '0 11:00', 15, [480, 47.5, 24]],
    ['newer', '0 01:00', '0 02:00', 120, [48, 47.5, 47]],
  ] as const)('%s look, %s to %s with %i minutes of travel', (look, start, end, travelMinutes, expected) => {
    const { t_boxModel } = layOut([event('A', start, end, { travelMinutes })], { look, count: 1 }).parts.A;
    expect([t_boxModel.t_top, t_boxModel.t_height, t_boxModel.t_travelHeight]).toEqual(expected);
  });
});

describe('bars', () => {
  test('each takes the first row that has room', () => {
    const { parts, allDayRows } = layOut([
      event('Mon', '0', '0'),
      event('Mon-Wed', '0', '2'),
      event('Tue', '1', '1'),
      event('Thu', '3', '3'),
    ]);
    const rows = Object.entries(parts).map(([id, part]) => [id, part.t_rowIndex, part.t_boxModel.t_top]);
    // Mon and Tue never meet and share the second row, 21 px down; Thu returns to the first, which
    // is free again after Wednesday.
    expect(rows.map((row) => row.join(' '))).toEqual(['Mon-Wed 0 0', 'Mon 1 21', 'Tue 1 21', 'Thu 0 0']);
    expect(allDayRows).toBe(2);
  });

  test('they cover exactly their days, cut to those that are shown', () => {
    // Midnight belongs to the day before it: "until midnight" covers days 0 and 1 only, and "ended
    // at midnight" must not appear at all.
    const records = [
      event('centuries', '-73000', '73000'),
      event('ends on the first day', '-3', '0'),
      event('until midnight', '0 10:00', '2 00:00'),
      event('runs on', '6 20:00', '7 02:00'),
      event('ended at midnight', '-2 10:00', '0 00:00'),
      event('next week', '7', '7'),
    ];
    expect(edges(records)).toEqual([
      'centuries 0-1050',
      'ends on the first day 0-150',
      'until midnight 0-300',
      'runs on 900-1050',
    ]);
    const { parts } = layOut(records);
    expect(parts['until midnight']).toMatchObject({
      t_showFromTime: true,
      t_showToTime: true,
      t_isPartlyHidden: false,
    });
    expect(parts['runs on']).toMatchObject({ t_showFromTime: true, t_showToTime: false, t_isPartlyHidden: true });
    expect(parts['ends on the first day']).toMatchObject({ t_isStartVisible: false, t_isEndVisible: true });
  });

  test('three days that begin on any weekday count from their first', () => {
    const { parts } = layOut([event('Sun', '6', '6'), event('Sat-Mon', '5', '7')], { first: '5', count: 3 });
    // The shown days are 5, 6 and 7, so day 6 has index 1, whatever weekday it is.
    expect(parts.Sun).toMatchObject({ t_weekDay: 1, t_countOfVisibleDays: 1 });
    expect(parts['Sat-Mon']).toMatchObject({ t_weekDay: 0, t_countOfVisibleDays: 3 });
  });
});

describe('scrolling', () => {
  // A view of 480 px holds 20 rows, which are ten hours.
  const from = (row: number) => ({ scrollTop: row * 24, height: 480 });

  // Undefined means that the hour is in sight already and nothing has to move. For 20:00 the
  // answer 24 shows 12:00 to 22:00.
  test.each([
    [8, undefined],
    [20, 24],
    [1, 0],
    [23.5, 29],
  ])('a grid of ten hours from 07:30 shows hour %d from row %s', (hour, expected) => {
    const row = topRowShowing(hour * 60, from(15));
    expect(row === undefined ? row : limitTopRow(row, from(15))).toBe(expected);
  });

  test('jumpers lead to the nearest events that are wholly out of sight, and leave a row beyond them', () => {
    const hours = ['06:00 07:00', '07:00 08:00', '07:30 08:30', '17:30 19:00', '18:00 19:00', '20:00 21:00'];
    const { timed } = layOut(hours.map((text) => event(text, `0 ${text.slice(0, 5)}`, `0 ${text.slice(6)}`)));
    // The view runs from 08:00 to 18:00. Events that only touch these limits are out of sight,
    // while those at 07:30 and 17:30 show in part and are no targets.
    const { prev, next } = jumperTargets(timed, from(16));
    expect([prev?.record.id, next?.record.id]).toEqual(['07:00 08:00', '18:00 19:00']);
    // 07:00 is row 14, and the spare row above it makes 13. Downwards the end counts: 19:00 is row
    // 38, and with a spare row and 20 rows in view the top is 39 - 20 = 19.
    expect(prev && topRowForJump(prev, false, from(16))).toBe(13);
    expect(next && topRowForJump(next, true, from(16))).toBe(19);

    // By its times alone this event ends where the view begins and would count as lying above it.
    // Its box has a minimum height and is in sight, so no jumper may lead there.
    const atMidnight = layOut([event('A', '0 00:00', '0 00:00')]).timed;
    expect(jumperTargets(atMidnight, from(0))).toEqual({ prev: undefined, next: undefined });
  });
});

/*
 * Checks the time grid as a browser lays it out: where its columns stand, how a redraw treats
 * boxes and focus, and what presses, drags and wheel turns lead to. Places are written as a day
 * index with an optional time, so '1 09:40' lies in the second column and '4' in the all-day area.
 * Panel events are logged as strings and compared in order. Updates wait for redraw(), so a test
 * calls it before it looks at their result. An hour is 48 px high, which explains the expected
 * offsets.
 */
import { describe, expect, test, vi } from 'vitest';
import { setEnvironment } from '../../../../ui/environment.ts';
import { redraw } from '../../../../ui/redraw.ts';
import { at } from '../testDays.ts';
import { event, middleOf, mouse, type Point, TestGrid, useGrids } from '../testGrid.ts';

useGrids();

const moved = ([x, y]: Point, right: number, down: number): Point => [x + right, y + down];

function wheel(grid: TestGrid, init: WheelEventInit): boolean {
  // The event must be cancelable, or preventDefault() would leave no trace in the result. A
  // scripted wheel event scrolls nothing by itself, so a changed offset comes from the grid's own
  // code.
  const turn = new WheelEvent('wheel', { bubbles: true, cancelable: true, ...init });
  grid.panel.view.scroller.dispatchEvent(turn);
  return turn.defaultPrevented;
}

/** The module has no objection to a new range. */
function emptyWeek(): [TestGrid, string[]] {
  const grid = new TestGrid('weekView', []);
  // False is the answer that lets a range begin; without this listener none does, as the `busy`
  // grid below shows.
  grid.panel.on('beforeproxybox', () => false);
  const names = ['proxyboxstart', 'proxyboxupdate', 'proxyboxend', 'proxyboxcancel', 'newevent', 'contextmenuopened'];
  return [grid, grid.log('t_calviewpanel', ...names)];
}

describe('the frame', () => {
  // The all-day area grows with its rows up to a limit: nine rows come to 85 px in both looks.
  test.each([
    ['newer', 0, 30],
    ['newer', 3, 74.5],
    ['newer', 9, 85],
    ['older', 2, 67],
    ['older', 9, 85],
  ] as const)('%s look, %i rows of bars: names, bars and boxes stand over each other', (look, rows, height) => {
    setEnvironment({ look });
    document.documentElement.dataset.look = look;
    const bars = Array.from({ length: rows }, (_, row) => event(`Bar ${row}`, '6', '6'));
    const grid = new TestGrid('weekView', bars);
    redraw();
    const rightOf = (selector: string) => Math.round(grid.all(selector)[5].getBoundingClientRect().right);
    const edges = ['.calWeekDayHeaderContent', '.calAllDayColumn', '.calDayColumn', '.calJumpers > div'].map(rightOf);
    const measured = grid.all('.calAllDayHeaderScroller')[0].getBoundingClientRect().height;
    // Put back before the assertions, since a failing one would otherwise leave the older look to
    // later tests.
    document.documentElement.dataset.look = 'newer';
    expect(new Set(edges).size).toBe(1);
    expect(measured).toBe(height);
  });

  test('in narrow days the words of an event stay in one piece', async () => {
    const grid = new TestGrid('weekView', [event('Veranstaltungskalender', '1 09:00', '1 12:00')]);
    // A range over text yields one rectangle per line, so a single one means that the word wasn't
    // broken.
    const lines = () => {
      const text = document.createRange();
      text.selectNodeContents(grid.box('Veranstaltungskalender', '.calEventPropertiesSummary'));
      return text.getClientRects().length;
    };
    grid.panel.el.style.width = '390px';
    await expect.poll(lines).toBe(1);
  });

  test('a touch device shows three days in the newer look, and a name leads to its day', () => {
    setEnvironment({ isTouch: true });
    const grid = new TestGrid('weekView', []);
    // The number of columns is fixed when the view is built, so the setting can go back at once.
    setEnvironment({ isTouch: false });
    expect(grid.panel.view.t_dayColumns).toBe(3);
    const log = grid.log('t_calviewpanel', 'switchview');
    grid.all('.calWeekDayHeader')[2].click();
    expect(log).toEqual(['switchview dayView 2 00:00']);
  });

  test('the time line follows the clock, into the next day, and shows only with today', () => {
    const grid = new TestGrid('weekView', []);
    const [line] = grid.all('.calNowMarkerToday');
    // Four elements mark today: the day's name, its all-day column, its day column and the line.
    const state = () => {
      redraw();
      const hours = grid
        .all('.calTimeRowTime')
        .flatMap((label, hour) => (label.matches('.calCurrentHour') ? hour : []));
      return [grid.daysOf('.calNowMarkerToday, .calToday'), line.style.top, hours];
    };
    expect(state()).toEqual([Array(4).fill('2-2'), '699px', [14]]);
    line.scrollIntoView({ block: 'center' });
    const { left, top, width } = line.getBoundingClientRect();
    expect(document.elementFromPoint(left + width / 2, top + 1)).toBe(line); // it has a tooltip
    // 25 minutes are 20 px. The extra second matters because the line moves one second after the
    // full minute; without it the hour label would still be 14.
    vi.advanceTimersByTime(25 * 60_000 + 1000);
    expect(state()).toEqual([Array(4).fill('2-2'), '719px', [15]]);

    // Only the clock is set here and no timer runs, so it is the redraw for the new range that has
    // to move the line.
    vi.setSystemTime(at('3 00:01'));
    grid.showFrom('0');
    expect(state()).toEqual([Array(4).fill('3-3'), '0px', [0]]);
    grid.showFrom('7');
    expect([line.checkVisibility(), grid.all('.calToday, .calCurrentHour')]).toEqual([false, []]);
  });
});

describe('redrawing', () => {
  test('boxes stay, stand in the order of the Tab key, and hand the focus on', () => {
    const [late, early] = [event('Late', '1 11:00', '1 12:00'), event('Early', '1 09:00', '1 10:00')];
    const grid = new TestGrid('weekView', [late, early]);
    const box = grid.box('Early');
    box.focus();
    early.set({ start: at('3 09:00'), end: at('3 10:00') });
    grid.redraw();
    expect(grid.all('.calEvent')).toEqual([grid.box('Late'), box]);
    expect(document.activeElement).toBe(box);

    // An all-day event belongs in another container, so its old box goes and the focus passes to
    // the new one.
    early.set({ isAllDay: true, start: at('3'), end: at('3') });
    grid.redraw();
    expect(box.isConnected).toBe(false);
    expect(document.activeElement).toBe(grid.all('.calAllDayHeaderScrollerContent .calEvent')[0]);

    // With its event gone the focus has no box to go to, and falls back to the scroller.
    grid.records = [late];
    grid.redraw();
    expect(grid.all('.calEvent')).toHaveLength(1);
    expect(document.activeElement).toBe(grid.panel.view.scroller);
  });

  test('many requests are one redraw, and a refused range is none', async () => {
    const grid = new TestGrid('weekView', []);
    const log = grid.log('t_calviewpanel', 'eventsdrawn');
    grid.panel.on('beforehandleevents', () => false);
    grid.panel.t_handleEvents(at('14'), at('21'));
    redraw();
    expect(log).toHaveLength(0);
    // The refusing listener is still attached, but these calls name no new range and so are drawn,
    // together, once.
    for (let count = 0; count < 3; count++) grid.panel.t_handleEvents();
    redraw();
    expect(log).toHaveLength(1);
  });
});

describe('free space', () => {
  test('a range begins at the pressed row after 4 px up or down, and stays within the day', () => {
    const [grid, log] = emptyWeek();
    const press = grid.point('1 09:40', 0);
    // 30 px sideways don't count and 3 px down are too few. 09:40 lies in row 19, so the range
    // begins at 09:30, or minute 570. The later move to day 4 changes only the time, and a release
    // far below the grid is held at the last row, 23:30 or minute 1410.
    mouse.pull(press, moved(press, 30, 3));
    expect(log).toEqual([]);
    mouse.send('pointermove', moved(press, 0, 4));
    mouse.send('pointermove', grid.point('4 11:10'));
    mouse.release([2000, 5000]);
    expect(log).toEqual([
      'proxyboxstart 1 1 09:30',
      'proxyboxupdate 570',
      'proxyboxupdate 660',
      'proxyboxupdate 1410',
      'proxyboxend',
    ]);
    // Only the release lay beyond the lower edge, so the grid followed by a single step of 33 px.
    expect(grid.panel.view.scroller.scrollTop).toBe(7 * 48 + 33);
  });

  test('a range of days keeps its last day when the pointer leaves, and can be broken off', () => {
    const [grid, log] = emptyWeek();
    // The point at 2, 2 is outside the days, so the second update repeats day 4.
    mouse.pull(grid.point('2'), grid.point('4'), [2, 2]);
    mouse.release([2, 2], 'pointercancel');
    expect(log).toEqual([
      'proxyboxstart 2 2 00:00 0',
      'proxyboxupdate 4 4 00:00',
      'proxyboxupdate 4 4 00:00',
      'proxyboxcancel',
    ]);
  });

  test('no range begins on the axis, with the other button, by a finger, or against the module', () => {
    const [grid, log] = emptyWeek();
    const [from, to] = [grid.point('1 09:00'), grid.point('1 11:00')];
    // At x = 10 the press hits the hour labels, which belong to no day.
    mouse.drag([10, from[1]], to);
    for (const press of [{ button: 2 }, { pointerType: 'touch' }]) {
      mouse.send('pointerdown', from, press);
      mouse.send('pointermove', to);
      mouse.release(to);
    }
    expect(log).toEqual([]);

    const busy = new TestGrid('weekView', []);
    const starts = busy.log('t_calviewpanel', 'proxyboxstart');
    mouse.drag(from, to);
    expect(starts).toEqual([]);
  });

  test.each([
    ['dblclick', '3 14:10', 'newevent 3 14:00 3 15:00'],
    ['dblclick', '4', 'newevent 4 00:00 4 00:00'],
    ['contextmenu', '0 08:20', 'contextmenuopened 0 00:00 480'],
  ])('%s at %s', (name, place, expected) => {
    const [grid, log] = emptyWeek();
    // The names of the days are no free space of the grid, so this first event must add nothing to
    // the log.
    mouse.send(name, middleOf(grid.all('.calWeekDayHeader')[1]));
    mouse.send(name, grid.point(place));
    expect(log).toEqual([expected]);
  });
});

describe('scrolling', () => {
  test('each notch of a wheel is one row; a touchpad and sideways movement are left to the browser', () => {
    const grid = new TestGrid('weekView', []);
    const { scroller } = grid.panel.view;
    // The size of the turn doesn't matter: -480 moves one row just as -53 does. Three rows of 24
    // px make the 72 px expected at the end.
    expect([-120, -480, -53].map((deltaY) => wheel(grid, { deltaY }))).toEqual([true, true, true]);
    expect(wheel(grid, { deltaX: 120 })).toBe(false);
    vi.advanceTimersByTime(250);
    expect([3, 40].map((deltaY) => wheel(grid, { deltaY }))).toEqual([false, false]);
    expect(scroller.scrollTop).toBe(7 * 48 - 72);
  });

  test('a jumper names its event and leads to it', () => {
    const grid = new TestGrid('dayView', [event('<b>Swim</b>', '0 03:00', '0 04:00')]);
    redraw();
    const jumpers = () => grid.all('.calJumpers button').filter((button) => button.checkVisibility());
    expect(jumpers().map(({ id, ariaLabel }) => [id, ariaLabel])).toEqual([
      ['dayView-calPrevEvent-0', 'Preceding event: <b>Swim</b>'],
    ]);
    // The event begins in row 6 and the jump leaves one row above it, so the grid stops at row 5,
    // which is 120 px.
    jumpers()[0].click();
    redraw();
    expect([grid.panel.view.scroller.scrollTop, jumpers()]).toEqual([2.5 * 48, []]);
  });

  test('a grid that was hidden goes back to its hours, or to the time that was asked for meanwhile', () => {
    const { panel } = new TestGrid('weekView', []);
    const { scroller } = panel.view;
    const away = (meanwhile: () => void) => {
      panel.hide();
      panel.el.remove();
      meanwhile();
      panel.mount(document.body).show();
      panel.t_doScroll();
      return scroller.scrollTop;
    };
    expect(away(() => undefined)).toBe(7 * 48);
    // The request comes while the grid has no height; it is kept and wins over the old offset once
    // the grid is back.
    expect(away(() => panel.t_doScrollToTime(at('0 01:00')))).toBe(0);
  });
});

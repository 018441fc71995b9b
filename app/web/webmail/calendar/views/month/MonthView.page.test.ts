/*
 * Checks the month grid as it is laid out: its labels and links, how events are split and packed
 * into weeks, and what presses, menus and the wheel do on free space. Days are numbers counted
 * from Monday, 6 January 2031. Most checks compare either the cells that the boxes cover or a log
 * of the events that the panel fires.
 */
import { describe, expect, test, vi } from 'vitest';
import { setEnvironment } from '../../../../ui/environment.ts';
import { render } from '../../../../ui/render.ts';
import { dayEntries } from '../../days.ts';
import { at } from '../testDays.ts';
import { event, mouse, summaryOf, TestGrid, useGrids } from '../testGrid.ts';

useGrids();

const textsOf = (grid: TestGrid, selector: string) => grid.all(selector).map(({ textContent }) => textContent);

describe('the grid', () => {
  test('names weeks and days, marks the month and today, and its links follow the shown days', () => {
    setEnvironment({ look: 'older' });
    const grid = new TestGrid('monthView', []);
    grid.showFrom('-8'); // Sunday, 29 December 2030
    // The header holds the day's name in more than one form and the width decides which is seen,
    // so the text is taken from the visible one.
    const shownName = () =>
      grid.all('.calWeekDayHeaderContent > *').find((name) => name.checkVisibility())?.textContent;
    expect(shownName()).toBe('Sunday');
    grid.panel.el.style.width = '350px';
    expect(shownName()).toBe('Sun');
    grid.panel.el.style.width = '';
    expect(textsOf(grid, '.calWeekRowLink')).toEqual(['1', '2', '3', '4', '5']);
    // These are the days outside January: 35 days from 29 December end on 1 February.
    expect(textsOf(grid, '.even .calDayBoxLink')).toEqual(['29', '30', 'Dec 31', 'Feb 1']);
    expect(textsOf(grid, '.calToday .calToday')).toEqual(['Jan 8']);
    const log = grid.log('t_calviewpanel', 'switchview');
    // With -8 as the first day, the second week begins on -1, and the tenth day link belongs to
    // day 1.
    grid.all('.calWeekRowLink')[1].click();
    grid.all('.calDayBoxLink')[9].click();
    expect(log).toEqual(['switchview weekView -1 00:00', 'switchview dayView 1 00:00']);
  });

  test('splits events into weeks and packs them, however long they are', () => {
    const grid = new TestGrid('monthView', [
      event('Weekend', '12', '15'),
      event('First', '0', '2'),
      event('Second', '2', '4'),
      event('Third', '3', '4'),
      event('Late', '21 23:00', '22 00:00'),
      event('Night', '23 22:00', '24 02:00'),
      event('Ages', '29', '146000'),
    ]);
    // Bars follow each other at 21 pixels, so the quotient is the row in which a bar lies.
    const rows = grid.all('.calEvent').map((box) => `${summaryOf(box)} ${box.offsetTop / 21}`);
    // Second shares day 2 with First and goes to row 1, while Third begins after First has ended
    // and gets row 0 again. Late ends at midnight and doesn't touch day 22. Ages lasts for
    // centuries but is cut at day 34, the last one shown.
    expect(grid.daysOf('.calEvent').map((days, index) => `${rows[index]} ${days}`)).toEqual([
      'First 0 0-2',
      'Second 1 2-4',
      'Third 0 3-4',
      'Weekend 0 12-13',
      'Weekend 0 14-15',
      'Late 0 21-21',
      'Night 0 23-24',
      'Ages 0 29-34',
    ]);
  });

  test('counts what has no room on each of its days, lists the whole day, and draws it when there is room', async () => {
    const long = event('L'.repeat(40), '1 12:00', '2 09:00', { location: '<i>Somewhere far away</i>' });
    const grid = new TestGrid('monthView', [event('Fair', '1', '1'), event('Talk', '1 10:00', '1 11:00'), long], 500);
    // The long event has no room on day 1 or on day 2, and is counted on both.
    expect(textsOf(grid, '.calMoreLink').slice(0, 4)).toEqual(['', '+1 More', '+1 More', '']);

    const list = document.createElement('div');
    grid.panel.on('showtooltip', (_, { t_html }) => render(t_html, list));
    grid.all('.calMoreLink')[1].dispatchEvent(new PointerEvent('pointerenter'));
    // The list names the whole day, including what is drawn in the grid. Long texts are cut, the
    // name to 30 characters with its dots, and the tags in the place appear as plain text.
    expect([...list.querySelectorAll('tr')].map(({ cells }) => [...cells].map((cell) => cell.textContent))).toEqual([
      ['1/7/2031', 'Fair', ''],
      ['10:00 AM - 11:00 AM', 'Talk', ''],
      ['Jan 7 12:00 PM - Jan 8 9:00 AM', `${'L'.repeat(27)}...`, '<i>Somewhere...'],
    ]);

    grid.panel.el.style.height = '700px';
    // The grid doesn't redraw in the same step as the change of height, so the result is waited
    // for.
    await expect.poll(() => [grid.all('.calEvent').length, textsOf(grid, '.calMoreLink').join('')]).toEqual([3, '']);
  });

  // With 42 days the event is cut at day 41, the last shown day, and nothing is reported. With 49
  // days it also covers days 42 and 43, which are among the shown days but have no row, and
  // datenotfound tells of it.
  test.each([
    [42, [], ['33-34', '35-41']],
    [49, ['datenotfound'], ['33-34', '35-41']],
  ])('of %d days it draws up to six weeks, and reports an event that goes on', (dayCount, heard, drawn) => {
    const grid = new TestGrid('monthView', [event('Fair', '33', '43')]);
    const log = grid.log('t_calviewpanel', 'datenotfound');
    grid.panel.t_setDays(dayEntries(at('0'), dayCount, at('0')));
    grid.redraw();
    expect([log, grid.daysOf('.calEvent')]).toEqual([heard, drawn]);
  });
});

describe('free space', () => {
  // The hour comes from the clock and the day from the pointer: at 14:35 a click on day 9 proposes
  // 15:00 there, 900 minutes after midnight. At 23:10 the next full hour is 24:00, which is minute
  // 1440 of day 9 and the start of day 10.
  test.each([
    ['2 14:35', '9 15:00 9 16:00', 900],
    ['2 23:10', '10 00:00 10 01:00', 1440],
  ])('at %s a double click and the menu propose the next full hour', (now, times, minutes) => {
    vi.setSystemTime(at(now));
    const grid = new TestGrid('monthView', []);
    const log = grid.log('t_calviewpanel', 'newevent', 'contextmenuopened');
    for (const name of ['dblclick', 'contextmenu']) mouse.send(name, grid.point('9'));
    expect(log).toEqual([`newevent ${times}`, `contextmenuopened 9 00:00 ${minutes}`]);
  });

  // The first and second case lie on either side of the threshold: four pixels are still a click,
  // five mark the day. The third goes far enough but with the right button, which marks nothing.
  test.each([
    [4, 0, []],
    [5, 0, ['proxyboxstart 9 9 00:00 21', 'proxyboxend']],
    [50, 2, []],
  ])('a move of %d pixels with button %d', (pixels, button, heard) => {
    const grid = new TestGrid('monthView', []);
    grid.panel.on('beforeproxybox', () => false);
    const log = grid.log('t_calviewpanel', 'proxyboxstart', 'proxyboxend');
    mouse.send('pointerdown', grid.point('9', 25), { button });
    mouse.send('pointermove', grid.point('9', 25 + pixels));
    mouse.release(grid.point('9', 25 + pixels));
    expect(log).toEqual(heard);
  });

  // A notch of 100 pixels turns one week. The touch pad sends 25 turns of 3 pixels, 75 together,
  // and gets three weeks, so small turns are added up instead of each turning a week. A grid of
  // 400 pixels has to scroll, and there the wheel turns no weeks.
  test.each<[string, number, WheelEventInit[], string[]]>([
    ['notches', 700, [{ deltaY: 100 }, { deltaY: 100 }, { deltaY: -100 }], ['gonextweek', 'gonextweek', 'goprevweek']],
    ['a touch pad', 700, Array(25).fill({ deltaY: 3 }), Array(3).fill('gonextweek')],
    ['a sideways swipe', 700, [{ deltaX: 100 }], []],
    ['zooming', 700, [{ deltaY: 100, ctrlKey: true }], []],
    ['a grid that scrolls', 400, [{ deltaY: 100 }], []],
  ])('the wheel turns weeks: %s', (_, height, turns, pages) => {
    const grid = new TestGrid('monthView', [], height);
    const log = grid.log('t_calviewpanel', 'gonextweek', 'goprevweek');
    for (const turn of turns) mouse.send('wheel', grid.point('9'), turn);
    expect(log).toEqual(pages);
  });
});

/*
 * Plays pointer gestures over a laid-out grid and checks what they leave behind: the times asked
 * for, the boxes on show and the hint. Tests build their grid with gridOf, or with selecting,
 * which adds the selection box. A pull leaves the button down so that the state in mid-gesture can
 * be checked, and a release ends it. Times are a day number and an hour: day 0 is Monday, 6
 * January 2031, where the week begins, and an all-day event includes its last day.
 */
import { describe, expect, test } from 'vitest';
import { bind } from '../../../../ui/bindings.ts';
import { Tooltip } from '../../../../ui/floating/Tooltip.ts';
import type { Occurrence } from '../../data/Occurrence.ts';
import type { RangeViewType } from '../../days.ts';
import { at, short } from '../testDays.ts';
import { event, middleOf, mouse, TestGrid, useGrids } from '../testGrid.ts';
import { EventBoxProxy, type ResizeStart } from './EventBoxProxy.ts';

useGrids();

/** A grid with a tooltip, and the moves that it has asked for. */
function gridOf(type: RangeViewType, ...records: Occurrence[]) {
  const grid = new TestGrid(type, records);
  const tooltip = grid.panel.own(new Tooltip());
  grid.panel.on('showtooltip', (pointer, request) => tooltip.t_setContent(pointer, request));
  grid.panel.on('hidetooltip', () => tooltip.hide());
  // A closed tooltip gives undefined, whatever text its element still holds.
  const hint = () => (tooltip.isOpen ? tooltip.el.textContent.trim() : undefined);
  const moves: string[] = [];
  grid.panel.on('updateevent', (_, { start, end }) => moves.push(`${short(start)} to ${short(end)}`));
  return { grid, moves, hint, tooltip };
}

describe('a dragged event', () => {
  // An event moves by the way from the press to the drop: held at 11:00, an hour after its start,
  // and dropped at 15:00, it begins at 14:00. In the all-day area of a week, three days moved by
  // five would cover 5 to 7 and are kept at 4 to 6. A month lets the end run past its last day,
  // 34, but 8 moved back by ten days becomes 0, not -2. A start that lies before the month already
  // is simply moved along, from -9 to -7.
  test.each<[string, RangeViewType, [string, string], string, string, string]>([
    [
      'keeps the place at which it is held',
      'weekView',
      ['1 10:00', '1 12:00'],
      '1 11:00',
      '3 15:00',
      '3 14:00 to 3 16:00',
    ],
    [
      'keeps its minutes on another day',
      'weekView',
      ['1 08:07', '1 08:45'],
      '1 08:30',
      '3 08:25',
      '3 08:07 to 3 08:45',
    ],
    ['is taken by its travel time', 'dayView', ['0 10:00', '0 11:00'], '0 09:30', '0 12:00', '0 12:30 to 0 13:30'],
    ['stays whole in the all-day area', 'weekView', ['0', '2'], '1', '6', '4 00:00 to 6 00:00'],
    ['keeps its times in the all-day area', 'weekView', ['0 20:00', '1 02:00'], '0', '1', '1 20:00 to 2 02:00'],
    ['may run out of the month', 'monthView', ['1', '4'], '2', '34', '33 00:00 to 36 00:00'],
    ['starts on a shown day of the month', 'monthView', ['8', '11'], '11', '1', '0 00:00 to 3 00:00'],
    [
      'that began before the month follows the pointer',
      'monthView',
      ['-9 09:00', '2 10:00'],
      '1',
      '3',
      '-7 09:00 to 4 10:00',
    ],
  ])('%s', (_, type, [start, end], from, to, moved) => {
    // The 30 minutes of travel are drawn ahead of the start, so a press at 09:30 still meets the
    // event of 10:00. It is then held half an hour before its start, and a drop at 12:00 gives
    // 12:30.
    const { grid, moves } = gridOf(type, event('Talk', start, end, { travelMinutes: 30 }));
    mouse.drag(grid.point(from), grid.point(to));
    expect(moves).toEqual([moved]);
    // After the drop the copies must be gone, the event's own boxes shown again and the panel's
    // flag reset.
    expect([grid.all('.calDragElement, .calEventHidden'), grid.panel.t_isEventDragging]).toEqual([[], false]);
  });

  test('shows as a copy with its times beside the pointer, and reports each step once', () => {
    const { grid, hint } = gridOf('weekView', event('Talk', '1 10:00', '1 11:00'));
    const steps = grid.log('t_calviewpanel', 'xtimechanged');
    // The second move stays within the row of 13:00. The start doesn't change, so onDrag returns
    // before it draws or reports anything, and one step is logged.
    mouse.pull(grid.point('1 10:10'), grid.point('4 13:00'), grid.point('4 13:10'));
    const [copy] = grid.all('.calDragElement');
    // An hour is two rows of 24 pixels, so 13:00 lies 624 pixels below the top of the day.
    expect([grid.daysOf('.calDragElement'), copy.offsetTop, hint()]).toEqual([['4-4'], 13 * 48, '1:00 PM - 2:00 PM']);
    expect([steps, getComputedStyle(grid.box('Talk')).opacity]).toEqual([['xtimechanged 4 13:00 4 14:00'], '0']);
    mouse.release(grid.point('4 13:10'));
    expect(hint()).toBeUndefined();
  });

  test('shows as a bar in each week of the month, whose wheel rests meanwhile', () => {
    const { grid, hint } = gridOf('monthView', event('Fair', '0', '9'));
    const pages = grid.log('t_calviewpanel', 'gonextweek');
    // The event covers ten days, so from day 12 it lasts to day 21 and needs a copy in each of
    // three weeks.
    mouse.pull(grid.point('0'), grid.point('12'));
    expect([grid.daysOf('.calDragElement'), hint()]).toEqual([['12-13', '14-20', '21-21'], 'Jan 18 - Jan 27']);
    // A turn of the wheel under the pressed button must not be heard as gonextweek. The next move
    // begins on day 14, where two weeks are enough, so the third copy has to go.
    mouse.send('wheel', grid.point('12'), { deltaY: 100 });
    mouse.send('pointermove', grid.point('14'));
    expect([grid.daysOf('.calDragElement'), pages]).toEqual([['14-20', '21-23'], []]);
    mouse.release(grid.point('14'));
  });

  test('goes on when a notice replaces its box and changes its length', () => {
    const talk = event('Talk', '1 10:00', '1 11:00');
    const { grid, moves } = gridOf('monthView', talk);
    mouse.pull(grid.point('1'), grid.point('3'));
    // The record changes in mid-drag. The redraw makes the drag look at the event again and place
    // its copies anew, and the drop works from the new times: the two hours of the notice count,
    // not the one hour of the press.
    talk.set({ start: at('8 10:00'), end: at('8 12:00') });
    grid.redraw();
    // The boxes that the redraw has made must be hidden as well, or the event would show beside
    // its own copy.
    expect(grid.all('.calEvent:not(.calEventHidden)')).toEqual([]);
    mouse.release(grid.point('4'));
    expect(moves).toEqual(['4 10:00 to 4 12:00']);
  });

  test.each<[RangeViewType, string, string]>([
    ['weekView', '1 10:00', '1 11:00'],
    ['weekView', '1', '2'],
    ['monthView', '1', '2'],
  ])('stays where it was when it is dropped on the list of calendars or above the grid: %s, %s', (type, start, end) => {
    const { grid, moves } = gridOf(type, event('Talk', start, end));
    // Moves the grid away from the corner of the page, so that an x of 100 lies left of it and a y
    // of 40 above it.
    grid.panel.el.style.left = '200px';
    grid.panel.el.style.top = '50px';
    for (const beside of [
      [100, 300],
      [700, 40],
    ] as const) {
      // The first drop changes nothing, so the second round can press the event at the same place.
      mouse.pull(grid.point(start), grid.point('3'), beside);
      // Spans are written as 1-1 or 1-2, and the first character is the day on which the copy
      // begins. Beside the grid it goes back to the event's own day.
      const [copy] = grid.daysOf('.calDragElement');
      mouse.release(beside);
      expect([copy[0], moves]).toEqual(['1', []]);
    }
  });

  // The causes take effect at different steps. A cancelled pointer and Esc end the drag at once; a
  // deletion, another kind or a lost right is noticed at the redraw; a refusal by the module
  // counts at the release, when beforeddeventupdate is asked. One order of pull, cause, redraw and
  // release therefore serves them all.
  test.each<[string, (grid: TestGrid) => void]>([
    ['the browser breaks it off', (grid) => mouse.release(grid.point('3 12:00'), 'pointercancel')],
    [
      'the user presses Esc',
      () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
    ],
    ['it is deleted', (grid) => grid.records.pop()],
    ['it becomes an all-day event', (grid) => grid.records[0].set({ isAllDay: true })],
    ['the right to it ends', (grid) => grid.records[0].set({ access: 'EAccessReadOnly' })],
    ['the module refuses', (grid) => grid.panel.on('beforeddeventupdate', () => false)],
  ])('is not written when %s', (_, happen) => {
    const { grid, moves, hint } = gridOf('weekView', event('Talk', '1 10:00', '1 11:00'));
    mouse.pull(grid.point('1 10:10'), grid.point('3 12:00'));
    happen(grid);
    grid.redraw();
    mouse.release(grid.point('3 12:00'));
    const left = grid.all('.calDragElement, .calEventHidden');
    expect([moves, left, hint(), grid.panel.t_isEventDragging]).toEqual([[], [], undefined, false]);
  });
});

describe('a locked event', () => {
  const [READ_ONLY, INVITEE] = ['eventaccessreadonly', 'eventaccessinvitee'];

  // The two reasons are told independently. An invitation in a read-only calendar gives both,
  // read-only first, while a plain invitation isn't called read-only.
  test.each<[string, Parameters<typeof event>[3], string[]]>([
    ['read-only in a writable calendar', { access: 'EAccessReadOnly' }, [READ_ONLY]],
    ['in a published calendar', { calendar: { published: true } }, [READ_ONLY]],
    [
      'private in the calendar of a colleague',
      { isPrivate: true, calendar: { placeType: 'FPlacePeople' } },
      [READ_ONLY],
    ],
    ['an invitation', { access: 'EAccessInvitee' }, [INVITEE]],
    [
      'an invitation that is read-only',
      { access: 'EAccessInvitee', calendar: { access: 'FAccessReadOnly' } },
      [READ_ONLY, INVITEE],
    ],
  ])('says why once the pointer has moved: %s', (_, values, refusals) => {
    const { grid, moves } = gridOf('weekView', event('Talk', '1 10:00', '1 11:00', values));
    const log = grid.log('t_caleventbox', READ_ONLY, INVITEE);
    // Three pixels aren't a drag yet, so a slightly unsteady click brings no message. The further
    // moves belong to the same gesture, and each reason must be logged once, not once for each
    // move.
    mouse.pull(grid.point('1 10:10', 0), grid.point('1 10:10', 3));
    expect(log).toEqual([]);
    for (const down of [4, 50]) mouse.send('pointermove', grid.point('1 10:10', down));
    mouse.release(grid.point('1 14:00'));
    expect([log, moves]).toEqual([refusals, []]);
  });

  test('stays silent when it reaches beyond the week, while drags are off, and under a finger', () => {
    const invitation = event('Party', '2 10:00', '2 11:00', { access: 'EAccessInvitee' });
    // Fair begins on day -1, so its box in this week is partly hidden. It may be moved in
    // principle, so there is no refusal to report, but no drag starts either.
    const { grid, moves } = gridOf(
      'weekView',
      event('Fair', '-1', '2'),
      event('Talk', '1 10:00', '1 11:00'),
      invitation,
    );
    const log = grid.log('t_caleventbox', READ_ONLY, INVITEE);
    mouse.drag(grid.point('1'), grid.point('3'));
    // Under a mouse this invitation would be refused with a message; a finger gets neither message
    // nor drag.
    mouse.send('pointerdown', grid.point('2 10:10'), { pointerType: 'touch' });
    mouse.send('pointermove', grid.point('2 12:00'), { pointerType: 'touch' });
    // Bound after the other two gestures, so that it can't be the cause of their silence. The
    // panel owns the binding, which keeps it from outliving this grid.
    grid.panel.own(bind('t_caleventbox', 'draggingenabled', () => false));
    mouse.drag(grid.point('1 10:10'), grid.point('3 10:10'));
    expect([log, moves]).toEqual([[], []]);
  });
});

describe('the selection box', () => {
  function selecting(type: RangeViewType, ...records: Occurrence[]) {
    const { grid, hint, moves, tooltip } = gridOf(type, ...records);
    const { panel } = grid;
    const proxy = panel.own(new EventBoxProxy());
    proxy.on('showtooltip', (pointer, request) => tooltip.t_setContent(pointer, request));
    panel.on('beforeproxybox', () => false);
    panel.on('proxyboxstart', (start) => proxy.t_init({ ...start, t_panel: panel }));
    panel.on('proxyboxupdate', (update) => proxy.t_update(update));
    // A resize begins at a box and not at the panel, so it is bound for the class of the boxes and
    // led to the same proxy.
    panel.own(
      bind('t_caleventbox', 'resizestart', (start) => proxy.t_init({ ...(start as ResizeStart), t_panel: panel })),
    );
    const range = () => {
      // There is no meta while nothing is marked, and the range is then undefined.
      const meta = proxy.t_getMeta();
      return meta && `${short(meta.t_start)} to ${short(meta.t_end)}`;
    };
    return { grid, hint, moves, proxy, range };
  }

  test('marks rows of the pressed day, in either direction', () => {
    const { grid, hint, proxy, range } = selecting('weekView');
    // Press and pointer are in the same row, which is marked as a whole: 10:00 to 10:30, 24 pixels
    // high.
    mouse.pull(grid.point('1 10:00'), grid.point('1 10:10'));
    const [box] = grid.all('.calEventBoxProxy');
    expect([range(), box.offsetTop, box.offsetHeight, box.textContent.trim()]).toEqual([
      '1 10:00 to 1 10:30',
      479,
      24,
      'New Event',
    ]);
    // The pointer ends over day 4, but a range of hours stays on the day of the press. Upwards the
    // pressed row is still included: the rows of 08:30 and 10:00 give 08:30 to 10:30. Box and hint
    // must outlast both the release and the redraw.
    mouse.release(grid.point('4 08:30'));
    grid.redraw();
    expect([range(), grid.daysOf('.calEventBoxProxy')]).toEqual(['1 08:30 to 1 10:30', ['1-1']]);
    expect(hint()).toBe('8:30 AM - 10:30 AM');
    proxy.t_hide();
    expect([range(), grid.all('.calEventBoxProxy')]).toEqual([undefined, []]);
  });

  test('marks days over the weeks of the month, also while the weeks are turned', () => {
    const { grid, range } = selecting('monthView');
    mouse.pull(grid.point('10'), grid.point('15'));
    expect(grid.daysOf('.calEventBoxProxy')).toEqual(['10-13', '14-15']);
    mouse.send('pointermove', grid.point('8'));
    expect([range(), grid.daysOf('.calEventBoxProxy')]).toEqual(['8 00:00 to 10 00:00', ['8-10']]);
    // Day 14 now stands in the first cell, so the resting pointer in cell 8 is over day 22, and
    // the range runs from the fixed day 10 to there. daysOf counts cells: days 14 to 20 are 0-6,
    // days 21 and 22 are 7-8, and the days before 14 have no box.
    grid.showFrom('14');
    grid.panel.t_updateMouse();
    expect([range(), grid.daysOf('.calEventBoxProxy')]).toEqual(['10 00:00 to 22 00:00', ['0-6', '7-8']]);
    mouse.release(grid.point('8'));
  });

  // The row at the other end stays fixed and is always included. By the bottom handle that is the
  // row of 09:00, so going up to 08:00 gives 08:00 to 09:30. By the top handle it is the last row,
  // 10:30, so going down to 12:00 gives 10:30 to 12:30.
  test.each([
    ['bottom', '1 13:00', '1 09:00 to 1 13:30'],
    ['bottom', '1 08:00', '1 08:00 to 1 09:30'],
    ['top', '1 08:00', '1 08:00 to 1 11:00'],
    ['top', '1 12:00', '1 10:30 to 1 12:30'],
  ])('resizes by the %s handle to %s, and drags nothing', (handle, to, resized) => {
    const talk = event('Talk', '1 09:00', '1 11:00', { location: 'Attic', travelMinutes: 60 });
    const { grid, moves, range } = selecting('weekView', talk);
    grid.box('Talk').focus();
    const from = middleOf(grid.box('Talk', `.calEventResizer.${handle}`));
    mouse.drag(from, grid.point(to));
    expect([range(), moves]).toEqual([resized, []]);
    // The box shows the travel time, name and place of the resized event instead of the text for a
    // new one.
    expect(grid.all('.calEventBoxProxy')[0].textContent).toBe('1 hourTalk Attic');
  });
});

/*
 * Drives calendar boxes in a real browser page and checks what they draw, which events they raise
 * and how their elements are reused. Each test builds a TestGrid from records whose times are
 * given as day numbers, then acts through pointer, mouse, focus or a redraw. Reactions are read
 * from the DOM or from a log of the events raised under an alias. A log holds only what is raised
 * after it was opened, so where it is opened within a test matters.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { bind } from '../../../../ui/bindings.ts';
import { setEnvironment } from '../../../../ui/environment.ts';
import { at } from '../testDays.ts';
import { event, middleOf, mouse, TestGrid, useGrids } from '../testGrid.ts';

useGrids();

/** What a box shows, from left to right; arrows are "<" and ">". */
function contentOf(box: HTMLElement): string {
  // Looked up by the first class of an element; an element without a mark gives its text, and an
  // empty one drops out.
  const marks: Record<string, string> = { calContinueFrom: '<', calContinueTo: '>', eventLabel: '●' };
  // The wrapper around summary and location is left out, or its text would repeat that of its
  // children.
  return [...box.querySelectorAll('.calEventPropertiesWrapp :not(.calSummaryLocationWrap)')]
    .map((element) => marks[element.classList[0]] ?? element.textContent)
    .filter(Boolean)
    .join(' ');
}

test('boxes show their texts as text, and bars their times and where they go on', () => {
  // Trip begins before the days shown and Fair ends after the week, so each has one end out of
  // sight. The third has markup in its texts, which must come out literally.
  const records = [
    event('Trip', '-3 08:00', '1 17:00'),
    event('Fair', '5', '15', { label: 'Business' }),
    event('<img src=x>', '2 10:00', '2 11:00', { location: '<b>Attic</b>' }),
  ];
  // Trip shows only its end time, as its start lies before the week.
  expect(new TestGrid('weekView', records).all('.calEvent').map(contentOf)).toEqual([
    '< Trip 5:00 PM',
    'Fair ● >',
    '<img src=x> <b>Attic</b>',
  ]);
  // In the month Fair is cut into three parts: the first goes on, the middle one has both arrows,
  // the last only comes from before.
  expect(new TestGrid('monthView', records).all('.calEvent').map(contentOf)).toEqual([
    '< Trip 5:00 PM',
    '10:00 AM <img src=x> ▸ <b>Attic</b>',
    'Fair ● >',
    '< Fair ● >',
    '< Fair ●',
  ]);
});

test('a box follows its occurrence and the clock; an all-day event ends with its last day', () => {
  const talk = event('Talk', '2 14:00', '2 15:00', { location: 'Hall', travelMinutes: 45 });
  const holiday = event('Holiday', '2', '2');
  const grid = new TestGrid('weekView', [talk, holiday]);
  const box = grid.box('Talk');
  expect(grid.all('.ended')).toEqual([]);
  expect(grid.box('Talk', '.calTravelTime').textContent).toBe('45 minutes');
  expect(box.textContent).toBe('Talk Hall 45 minutes'); // as separate words, as in its accessible name
  // The travel time is a strip that ends exactly where the box begins.
  expect(grid.box('Talk', '.calTravelTime').getBoundingClientRect().bottom).toBe(box.getBoundingClientRect().top);
  // Both handles belong to Talk, top and bottom; the bar of the all-day event gets none.
  expect(grid.all('.calEventResizer')).toHaveLength(2);

  // The record is changed in place and shows only after the redraw. An invitee may not resize, so
  // the handles go, and zero minutes remove the travel strip.
  talk.set({ access: 'EAccessInvitee', freeBusy: 'Tentative', isCancelled: true, travelMinutes: 0 });
  vi.setSystemTime(at('2 23:59'));
  grid.redraw();
  // At 23:59 Talk is long over, but Holiday still has a minute to run and must not match.
  expect(grid.all('.ended.Tentative.calCancelled:not(.Busy)')).toEqual([box]);
  expect(grid.all('.calEventResizer, .calTravelTime')).toEqual([]);

  vi.setSystemTime(at('3 00:00'));
  grid.redraw();
  expect(grid.all('.ended')).toHaveLength(2);
});

test.each([
  ['older', true],
  ['newer', false],
] as const)('in the %s look, selection changes the colour: %s', (look, changes) => {
  setEnvironment({ look });
  const grid = new TestGrid('weekView', [event('Talk', '3 14:00', '3 15:00')]);
  // Read anew at each call, since the computed colour depends on the selection at that moment.
  const color = () => getComputedStyle(grid.box('Talk', '.calEventBackground')).backgroundColor;
  const before = color();
  grid.box('Talk').click();
  // The outline marks the selected box in both looks, even where the colour stays.
  expect([color() !== before, getComputedStyle(grid.box('Talk')).outlineStyle]).toEqual([changes, 'solid']);
});

test('the first click on a summary selects and only the second may rename; the focus of the keyboard selects', async () => {
  const grid = new TestGrid('weekView', [event('Talk', '2 13:00', '2 14:00'), event('Walk', '3 13:00', '3 14:00')]);
  const log = grid.log('t_caleventbox', 'select', 'summaryclick', 'summarydblclick', 'dblclick', 'contextmenu');
  // The box asks this before it selects itself, so the first click still finds nothing selected
  // and is refused.
  grid.panel.own(bind('t_caleventbox', 'beforesummaryclick', () => grid.all('.calSelectedEvent').length > 0));
  // Empties the log on each call, so every check sees only what came since the last one, without
  // the trailing number of each line.
  const heard = () => log.splice(0).map((line) => line.replace(/ \d+$/, ''));
  const summary = grid.box('Talk', '.calEventPropertiesSummary');

  // A real click also presses and focuses. If that focus selected the box, the question would be
  // answered with yes on the first click already.
  await userEvent.click(summary);
  expect(heard()).toEqual(['select Talk']);
  // The box is selected by now, so no second "select" is raised.
  await userEvent.click(summary);
  expect(heard()).toEqual(['summaryclick']);
  mouse.send('dblclick', middleOf(summary));
  expect(heard()).toEqual(['summarydblclick', 'dblclick Talk']);
  // No press comes before this focus, therefore it selects.
  await userEvent.tab();
  expect(heard()).toEqual(['select Walk']);
});

test('the focus that the search gives back goes on to the event that was found there', () => {
  // Gone is never given to the grid, so it can be selected without having a box.
  const [talk, walk, gone] = ['Talk', 'Walk', 'Gone'].map((name) => event(name, '2 13:00', '2 14:00'));
  const grid = new TestGrid('weekView', [talk, walk]);
  const log = grid.log('t_caleventbox', 'select');
  const search = document.createElement('input');
  // The box recognises the search by this role on an ancestor of the element that loses the focus.
  const box = Object.assign(document.createElement('div'), { role: 'search' });
  box.append(search);
  grid.panel.el.append(box);
  grid.box('Talk').focus();
  // A hit with a box gets the focus there; one without leaves it to the scroller, so that the keys
  // still reach the grid.
  for (const [found, place] of [
    [walk, grid.box('Walk')],
    [gone, grid.panel.view.scroller],
  ] as const) {
    search.focus();
    grid.panel.select(found);
    grid.box('Talk').focus();
    expect(document.activeElement).toBe(place);
  }
  // Talk is selected once, by the first focus; the focus coming from the search never selects it
  // again.
  expect(log.map((line) => line.replace(/ \d+$/, ''))).toEqual(['select Talk', 'select Walk']);
});

test('a box that is filled anew for other days brings nothing of its last event along', () => {
  // Three events for the first days and three for days 8 to 10, so that old boxes can be filled
  // with new events.
  const grid = new TestGrid('weekView', [
    event('Chosen', '1 10:00', '1 11:00'),
    event('Focused', '2 10:00', '2 11:00'),
    event('Hovered', '3 10:00', '3 12:00', { label: 'Business', location: 'Attic', travelMinutes: 30 }),
    ...['8', '9', '10'].map((day) => event(`Day ${day}`, `${day} 10:00`, `${day} 11:00`)),
  ]);
  const hovered = grid.box('Hovered');
  grid.box('Chosen').click();
  // The press keeps the following focus from selecting, so Chosen stays the selected one and each
  // box carries just one state.
  grid.box('Focused').dispatchEvent(new MouseEvent('mousedown'));
  grid.box('Focused').focus();
  hovered.dispatchEvent(new PointerEvent('pointerenter'));
  const log = grid.log('t_caleventbox', 'hidetooltip');
  grid.showFrom('7');
  // The element that showed Hovered now shows Day 8, without the dot, place or travel time of
  // before.
  expect([grid.box('Day 8'), grid.all('.calEvent').map(contentOf)]).toEqual([hovered, ['Day 8', 'Day 9', 'Day 10']]);
  expect([grid.all('.calSelectedEvent, .calEvent:focus, .calTravelTime'), log]).toEqual([[], ['hidetooltip']]);
});

test('the menu and the double click of a box are not those of the free space', () => {
  const grid = new TestGrid('monthView', [event('Talk', '2 13:00', '2 14:00')]);
  const ofGrid = grid.log('t_calviewpanel', 'contextmenuopened', 'newevent');
  const ofBox = grid.log('t_caleventbox', 'select', 'contextmenu', 'dblclick');
  // Both events would bubble to the grid if the box didn't stop them.
  for (const name of ['contextmenu', 'dblclick']) mouse.send(name, middleOf(grid.box('Talk')));
  expect([ofGrid, ofBox]).toEqual([[], ['select Talk', 'contextmenu Talk', 'dblclick Talk']]);
});

test('the tooltip is asked for while no button is held, and ends with its box', () => {
  const summary = 's'.repeat(501);
  const grid = new TestGrid('weekView', [event(summary, '2 13:00', '2 14:00')]);
  const log = grid.log('t_caleventbox', 'showtooltip', 'hidetooltip');
  // A held button means a drag or a selection may be under way, so entering asks for nothing.
  grid.box(summary).dispatchEvent(new PointerEvent('pointerenter', { buttons: 1 }));
  expect(log).toEqual([]);
  grid.box(summary).dispatchEvent(new PointerEvent('pointerenter'));
  grid.showFrom('7');
  // 501 characters are cut to 497 and three dots, 500 in all. A timed event has its tooltip on the
  // right; a bar would have it below.
  expect(log).toEqual([`showtooltip ${'s'.repeat(497)}... right`, 'hidetooltip']);
});

test('a box flashes until its next update, and dims a panel that covers it', () => {
  const talk = event('Talk', '2 13:00', '2 14:00');
  const grid = new TestGrid('weekView', [talk]);
  const box = grid.panel.t_getParts(talk)[0].t_eventBox ?? expect.unreachable();
  const cover = Object.assign(document.createElement('div'), { className: 'floatingPanel' });
  // Inline styles cover the whole window whatever the class sets, and without an animation the
  // opacity can be read at once.
  cover.style.cssText =
    'position:fixed;inset:0;z-index:9;width:auto;height:auto;pointer-events:auto;max-width:none;max-height:none;animation:none';
  document.body.append(cover);
  grid.panel.own(() => cover.remove());
  // The repeat count of each animation running in the box; an empty list means that it doesn't
  // flash.
  const beats = () =>
    box.t_eventEl.getAnimations({ subtree: true }).map(({ effect }) => effect?.getTiming().iterations);

  expect([box.highlightEvent(), beats(), getComputedStyle(cover).opacity]).toEqual([true, [3], '0.5']);
  box.t_select();
  box.highlightEvent();
  // A single entry shows that the second flash replaced the first; a selected box beats four times
  // instead of three.
  expect(beats()).toEqual([4]);
  grid.redraw();
  expect(beats()).toEqual([]);
  // Day 7 onwards has no event to show, so the box leaves the page and has nothing to flash.
  grid.showFrom('7');
  expect(box.highlightEvent()).toBe(false);
});

/*
 * Checks the tooltip blocks by rendering their markup into a detached element and reading it back
 * as short lines, links or raw HTML. The builders depend only on their arguments, so no grid or
 * clock is needed. The cases pair data with the viewer's role, because the creator and a guest get
 * different lines from the same attendees.
 */
import { expect, test } from 'vitest';
import { type Markup, render } from '../../../../ui/render.ts';
import { EventBoxTooltip, type TooltipData } from './EventBoxTooltip.ts';
import { TravelTimeFormatter } from './TravelTimeFormatter.ts';

/**
 * Taken from the data type, as the module doesn't export its own guest type.
 */
type Guest = NonNullable<TooltipData['attendees']>[number];

/** Each line with its icon in brackets; a gap is "-". */
function linesOf(markup: Markup): string[] {
  const page = document.createElement('div');
  render(markup, page);
  // The attendee block has a wrapper whose children are the lines; the other blocks put their
  // lines straight into the page.
  return [...(page.querySelector('.calPartStatusLine') ?? page).children].map((line) => {
    // The last class names the icon: "icon calPartStatusIcon PartAccepted" gives "PartAccepted".
    const icon = [...(line.firstElementChild?.classList ?? [])].at(-1);
    return line.localName === 'br' ? '-' : `${icon ? `[${icon}] ` : ''}${line.textContent}`;
  });
}

/**
 * All share one address, which shows up only where the display name is empty.
 */
const guest = (
  displayName: string,
  partStatus: Guest['partStatus'],
  role: Guest['role'] = 'RoleRequiredAttendee',
): Guest => ({
  displayName,
  emailAddress: 'someone@x.org',
  partStatus,
  role,
});
const boss = guest('<b>Boss</b>', 'PartAccepted', 'RoleOrganizer');
/**
 * One guest for each path: the organizer, a reply that has no group of its own (PartDelegated,
 * shown as not responded), a nameless guest, a room and two with the same reply, who share a line.
 */
const meeting = [
  boss,
  guest('Dan', 'PartDeclined'),
  guest('', 'PartDelegated'),
  guest('Ann', 'PartAccepted'),
  guest('Attic', 'PartTentative', 'RoleRoom'),
  guest('Al', 'PartAccepted'),
];
const crowd = (count: number) => Array.from({ length: count }, () => guest('A', 'PartAccepted'));

// Title, data, whether the viewer is the creator, and the expected lines. The gap before the
// replies needs a place and more than two attendees, so the second case has none.
test.each<[string, TooltipData, boolean, string[]]>([
  [
    'the creator sees the room and the replies',
    { location: 'Attic', attendees: meeting, travelMinutes: 90 },
    true,
    [
      '[PartTentative] Attic',
      '[travelTimeTip] Travel time: 1 hour 30 minutes',
      '-',
      '[PartAccepted] Ann • Al',
      '[PartDeclined] Dan',
      '[PartNotResponded] someone@x.org',
    ],
  ],
  [
    'a room that the location does not name exactly replies like a person',
    { location: 'attic', attendees: [boss, meeting[4]] },
    true,
    ['attic', '[PartTentative] Attic'],
  ],
  ['ten names are listed', { attendees: crowd(10) }, true, [`[PartAccepted] ${'A • '.repeat(9)}A`]],
  ['eleven are counted', { attendees: crowd(11) }, true, ['[PartAccepted] 11 attendees']],
  [
    'a guest sees the organizer',
    { location: 'Attic', attendees: meeting },
    false,
    ['Attic', '-', 'Organizer: <b>Boss</b>'],
  ],
  [
    'a private event of others names nobody',
    { attendees: meeting, isPrivate: true, access: 'EAccessReadOnly' },
    false,
    [],
  ],
  ['a long location is cut', { location: 'x'.repeat(60) }, true, [`${'x'.repeat(47)}...`]],
])('%s', (_, data, isCreator, lines) => {
  expect(linesOf(EventBoxTooltip.getAttendeeTooltipHtml(data, isCreator))).toEqual(lines);
});

// Travel time belongs to the day on which the event starts, so "child" and "parent" go without it.
test.each([
  ['firstChild', ['toNextDay', 'isRecurrent', 'travelTimeTip']],
  ['child', ['fromPrevDayToNextDay', 'isRecurrent']],
  ['parent', ['fromPrevDay', 'isRecurrent']],
  ['', ['isRecurrent', 'travelTimeTip']],
])('the icon lines of the day part "%s"', (isLinked, icons) => {
  const markup = EventBoxTooltip.getAttendeeTooltipHtml({ isLinked, isRecurrent: true, travelMinutes: 5 }, true, true);
  // Keeps the first word of "[icon] text", which is the icon.
  expect(linesOf(markup).map((line) => /\w+/.exec(line)?.[0])).toEqual(icons);
});

test('the web addresses of place and notes can be followed, and nothing else', () => {
  const linksOf = (markup: Markup) => {
    const page = document.createElement('div');
    render(markup, page);
    return [...page.querySelectorAll('a')].map((link) => link.getAttribute('href'));
  };
  // 74 characters, more than the 50 of an ordinary place, yet the link must stay whole.
  const place = `https://x.org/${'a'.repeat(60)}`;
  const notes = 'See https://x.org/1 or https://x.org/1 and www.y.org <b>';
  // An address is found both in a link and in bare text, while a link with another scheme is
  // dropped.
  const notesHtml = '<a href="https://x.org/2">Join</a> <a href="javascript:alert(1)">No</a> https://x.org/3';
  expect([
    linksOf(EventBoxTooltip.getAttendeeTooltipHtml({ location: place }, true)),
    linksOf(EventBoxTooltip.getNotesLinksHtml(notes, '')),
    linksOf(EventBoxTooltip.getNotesLinksHtml('', notesHtml)),
  ]).toEqual([[place], ['https://x.org/1', 'http://www.y.org'], ['https://x.org/2', 'https://x.org/3']]);
});

test('label and calendar show as text, and a colour that is none reaches no style', () => {
  // The first value tries to bring a second declaration into the style attribute.
  const colors = { color: 'red; position: fixed', borderColor: '#112233' };
  const markup = EventBoxTooltip.getLabelAndCalendarTooltipHtml('MustAttend', '<i>Site</i>', colors);
  expect(linesOf(markup)).toEqual(['[eventLabel] Must Attend', '[calendarColor] Calendar: <i>Site</i>']);
  const page = document.createElement('div');
  render(markup, page);
  expect(page.innerHTML).not.toContain('fixed');
  // "constructor" exists on every plain object, so a careless lookup would find an entry for it.
  for (const label of ['None', 'constructor'])
    expect(linesOf(EventBoxTooltip.getLabelAndCalendarTooltipHtml(label))).toEqual([]);
});

test('travel times are written in hours and minutes', () => {
  // 1441 minutes are 24 hours and 1 minute: hours don't turn into days.
  const texts = [0, 1, 45, 120, 1441].map((travelMinutes) =>
    TravelTimeFormatter.getTravelTimeString({ travelMinutes }),
  );
  expect(texts).toEqual(['', '1 minute', '45 minutes', '2 hours', '24 hours 1 minute']);
});

/*
 * Writes the events of Anna's calendars as functions of a planner, so that their days move along
 * with the server's start. Each function returns event contents and stores nothing. The main
 * calendar joins five groups: a crowded current week, events with files and reminders, reminders
 * already due, recurring series, and filler over a year. The planner numbers events as they are
 * made and puts the number in the uid, so an event inserted early in a calendar changes the uids
 * of those after it.
 */
import type { EventContent } from '../../calendar/event.ts';
import { withException, withoutInstance } from '../../calendar/series.ts';
import { DAY, MINUTE } from '../../calendar/times.ts';
import { Random } from '../../world/random.ts';
import { floorPlan, paper } from '../papers.ts';
import { fileOf } from '../pictures.ts';
import { isWorkday, type Planner, remind } from './planner.ts';
import { routineEvent } from './routine.ts';

/**
 * Days are numbered as by getUTCDay, from 0 for Sunday. The Wednesday series below accordingly has
 * 3.
 */
const WORKDAYS = [1, 2, 3, 4, 5];
const EVERY_DAY = [0, 1, 2, 3, 4, 5, 6];

/** Anna's calendars by their segment, without her meetings. */
export const ANNAS: Record<string, (plan: Planner) => EventContent[]> = {
  calendar: (plan) => [...thisWeek(plan), ...nextWeek(plan), ...dueReminders(plan), ...series(plan), ...year(plan)],

  // Offsets count from Monday as 0: day 4 is this Friday, day 10 the Thursday of next week, day 18
  // the Friday after that.
  white: (plan) => [
    plan.event(plan.at(plan.day(4), '15:00-16:30'), 'Friday pin-up', { location: 'Workshop' }),
    plan.event(plan.at(plan.day(10), '08:00-09:00'), 'Studio breakfast'),
    plan.event(plan.allDay(plan.day(18)), 'Studio trip', { label: 'TravelRequired' }),
  ],

  // The second argument of allDay is a number of days, the first included: the trusses take
  // Tuesday to Thursday. The scaffolding begins four days before the first of this month and lasts
  // nine, so it crosses the month's boundary with five days in this month.
  dark: (plan) => [
    plan.event(plan.at(plan.day(0), '07:00-08:00'), 'Crane arrives', { location: 'Quay 3' }),
    plan.event(plan.allDay(plan.day(1), 3), 'Roof trusses go up', { location: 'Harbour Library' }),
    plan.event(plan.at(plan.day(9), '07:30-11:00'), 'Pouring the terrace slab'),
    plan.event(plan.allDay(plan.month(0) - 4 * DAY, 9), 'Scaffolding on the north wall', { freeBusy: 'Free' }),
  ],

  // The weekend runs from Friday to Monday and so spills over into the next week.
  plain: (plan) => [
    plan.event(plan.allDay(plan.day(4), 4), 'Weekend on the island', { label: 'Vacation', freeBusy: 'OutOfOffice' }),
    plan.event(plan.at(plan.day(3), '20:30-22:00'), 'Choir', { label: 'Personal', isPrivate: true }),
    plan.event(
      plan.allDay(plan.day(9)),
      'Ida’s birthday',
      { label: 'BirthDay', freeBusy: 'Free' },
      { frequency: 'Yearly' },
    ),
    plan.event(plan.at(plan.day(12), '19:00-22:00'), 'Twelve years: dinner at the smokehouse', {
      label: 'Anniversary',
    }),
  ],

  published: (plan) => [
    plan.event(plan.at(plan.day(13), '11:00-15:00'), 'Open building site', { location: 'Harbour Library' }),
    plan.event(plan.at(plan.day(33), '11:00-14:00'), 'Walk through Riverside Park'),
  ],

  // The VAT return starts on the tenth, nine days after the first of the month, and comes every
  // second month. A month day of -1 counts from the end, which fits months of any length.
  unchecked: (plan) => [
    plan.event(plan.allDay(plan.day(3)), 'Tender documents due', { label: 'Important' }),
    plan.event(plan.allDay(plan.month(-6) + 9 * DAY), 'VAT return', {}, { frequency: 'Monthly', interval: 2 }),
    plan.event(plan.allDay(plan.month(-6)), 'Time sheets', {}, { frequency: 'Monthly', byMonthDay: [-1] }),
    plan.event(plan.allDay(plan.month(0)), 'Check the roof drains', {}, { frequency: 'Yearly', byMonth: [2, 10] }),
  ],

  // Twelve days from day 21 end on day 32, a Friday, so this holiday includes a weekend, unlike
  // the five days of the other.
  shared: (plan) => [
    plan.event(plan.allDay(plan.day(7), 5), 'Luca on holiday', { freeBusy: 'Free' }),
    plan.event(plan.allDay(plan.day(21), 12), 'Aisha on holiday', { freeBusy: 'Free' }),
  ],

  holidays: (plan) => [
    plan.event(plan.allDay(plan.day(0)), 'Harbour Day', { freeBusy: 'Free' }),
    plan.event(plan.allDay(plan.day(39)), 'Lighthouse Night', { freeBusy: 'Free' }),
  ],
};

/** Whatever is hard to lay out. */
function thisWeek(plan: Planner): EventContent[] {
  const on = (day: number, hours: string, summary: string, more = {}) =>
    plan.event(plan.at(plan.day(day), hours), summary, more);
  // Hours may pass 24: the model runs from Monday 10:00 to the end of Tuesday, the ferry until
  // 02:00 on Saturday. On Tuesday three appointments overlap from 11:30 to 11:45, besides the
  // model, while the walk starts just as the lecture ends. The permit deadline has no length at
  // all. The title with tags is meant as literal text; read as markup, it would change the page's
  // title to "ran".
  return [
    on(0, '10:00-48:00', 'Model of the reading room', { location: 'Workshop', freeBusy: 'Free' }),
    on(0, '14:00-14:10', 'Call the harbour office', { label: 'PhoneCall' }),
    on(0, '23:40-23:55', 'Send the competition entry', { label: 'Important', priority: 'High' }),
    on(1, '09:00-12:00', 'Facade workshop', { location: 'Greenhouse', label: 'Business' }),
    on(1, '09:00-11:00', 'Lighting samples', { freeBusy: 'Tentative' }),
    on(1, '09:00-10:00', 'Fire consultant'),
    on(1, '10:30-11:30', 'Stair details'),
    on(1, '11:00-11:45', 'Budget, second round', { label: 'NeedsPreparation' }),
    on(1, '11:30-12:30', 'Furniture maker'),
    on(1, '12:00-13:00', 'Lunch lecture', { freeBusy: 'Free' }),
    on(1, '13:00-14:00', 'Walk round the site', { location: 'Harbour Library' }),
    on(2, '06:00-06:45', 'Morning swim', { label: 'Personal' }),
    on(2, '12:00-12:00', 'Permit deadline', { label: 'MustAttend' }),
    on(2, '15:00-16:00', 'R&D <b>review</b> <img src=x onerror="document.title=\'ran\'">', {
      location: '<i>Room</i> "A" & B',
    }),
    on(2, '22:00-24:00', 'Night test of the facade lights'),
    on(3, '11:00-13:00', 'Sawmill visit', { location: 'Fjord Timber', travelMinutes: 90, label: 'TravelRequired' }),
    on(3, '15:30-16:30', 'Dentist', { freeBusy: 'OutOfOffice', travelMinutes: 15, isPrivate: true }),
    on(4, '10:00-12:00', 'Drawing, not to be disturbed', {
      freeBusy: 'NotAvailable',
      categories: ['Library', 'Focus'],
    }),
    on(4, '22:00-26:00', 'Night ferry'),
  ];
}

/** Descriptions, files and reminders of every kind. They lie far enough ahead for no reminder to be due. */
function nextWeek(plan: Planner): EventContent[] {
  // Here the number counts working days after today, not days from Monday. With a start on a
  // Thursday, 3 means the next Tuesday. The smallest number used is 3 and the longest reminder 20
  // hours, which keeps the reminders in the future.
  const on = (day: number, hours: string, summary: string, more = {}) =>
    plan.event(plan.at(plan.workday(day), hours), summary, more);
  const pictures = plan.world.outsideOrigin;
  // The contentId has to equal the cid that inline writes, or the description can't find its
  // picture. Part is fixed at 1, so this suits an event with a single file.
  const picture = (name: string) => ({
    part: 1,
    name: `${name}.png`,
    contentId: `${name}@${plan.world.domain}`,
    ...fileOf(name),
  });
  const inline = (name: string) => `<img src="cid:${name}@${plan.world.domain}" width="96" alt="">`;
  const file = (part: number, name: string, contentType: string, content: Uint8Array) => ({
    part,
    name,
    contentType,
    contentId: '',
    content,
  });
  const song = 'Hafenlied für Anna.txt';
  // If this script is run, it requests /ran/event from the outside origin, which tells it apart
  // from the mere loading of the harbour picture.
  const run = `new Image().src='${pictures}/ran/event'`;
  // A negative reminder comes after the start: -10 for coffee at 15:30 means 15:40. The timber
  // fair has 200 minutes of travel and a reminder at 215, a quarter of an hour before leaving. The
  // song's file name has a letter outside ASCII, so its urlName carries the name's UTF-8 bytes as
  // a base64 encoded word.
  return [
    on(3, '14:00-15:00', 'Signs for the library', {
      description: 'The book stands for the reading room:\n\nBring the other three.',
      descriptionHtml: `<p>The <b>book</b> stands for the reading room:</p><p>${inline('book')}</p><p>Bring the other three.</p>`,
      files: [picture('book')],
      ...remind(37),
    }),
    on(3, '15:30-16:00', 'Coffee', { descriptionHtml: inline('cup'), files: [picture('cup')], ...remind(-10) }),
    on(4, '13:00-15:00', 'Timber fair', { location: 'Exhibition halls', travelMinutes: 200, ...remind(215) }),
    on(5, '16:00-17:00', 'View from the lighthouse', {
      description: 'As it looked yesterday:',
      descriptionHtml: `<p>As it looked yesterday:</p><img src="${pictures}/pictures/harbour.svg" width="320" onload="${run}"><script>${run}</script>`,
      ...remind(20 * 60, 'ReminderAbsolute'),
    }),
    on(6, '13:00-14:30', 'Plan review with the librarians', {
      location: 'Town library, staff room',
      description: 'Ground floor first, then the questions.\nhttps://library.south.example/new-house',
      files: [
        file(1, 'ground-floor.pdf', 'application/pdf', floorPlan('Harbour Library, ground floor')),
        file(2, 'agenda.pdf', 'application/pdf', paper('Plan review', 'Agenda', ['Ground floor.', 'Questions.'])),
        {
          ...file(3, song, 'text/plain', Buffer.from('Ein Schiff, ein Buch, ein Licht am Kai.\n')),
          urlName: `=?UTF-8?B?${Buffer.from(song).toString('base64')}?=`,
        },
      ],
      ...remind(15),
    }),
  ];
}

/** Twelve reminders that are due when the server starts. */
function dueReminders(plan: Planner): EventContent[] {
  const ago = (days: number, hours: string) => plan.at(plan.today - days * DAY, hours);
  // Eleven events make twelve reminders, because the daily one occurs both two days ago and
  // yesterday. For those still to come, the reminder's minutes exceed the minutes until the start,
  // as with 15 against 9 for the bricks; keep it so when changing either number. The all-day event
  // counts 15 hours back from its midnight, to 09:00 on the day before.
  return [
    plan.event(plan.fromNow(-21, 45), 'Check the shop drawings', remind(15)),
    plan.event(plan.fromNow(40 / 60, 8), 'Call Mrs Haugen back', { label: 'PhoneCall', ...remind(5) }),
    plan.event(plan.fromNow(9, 30), 'Brick samples arrive', { location: 'Front door', ...remind(15) }),
    plan.event(plan.fromNow(49, 30), 'Tea with Freya', { location: 'Greenhouse', ...remind(60) }),
    plan.event(plan.fromNow(150, 30), 'Order <b>felt</b> & "slats"', remind(180)),
    plan.event(plan.fromNow(22 * 60, 30), 'Hand in the model photographs', remind(24 * 60)),
    plan.event(plan.allDay(plan.today), 'Library cards go to print', {
      freeBusy: 'Free',
      ...remind(15 * 60, 'ReminderAbsolute'),
    }),
    plan.event(ago(1, '17:00-17:30'), 'Return the laser level', remind(15)),
    plan.event(ago(2, '16:30-17:00'), 'Sign the fee agreement', remind(15)),
    plan.event(ago(9, '08:00-08:30'), 'Renew the parking permit', remind(10)),
    plan.event(ago(2, '18:00-18:15'), 'Water the test beds', remind(5), {
      frequency: 'Daily',
      lastDay: plan.today - DAY,
    }),
  ];
}

/** A rule of every form that the editor puts into words. Those for every day follow one another, week by week. */
function series(plan: Planner): EventContent[] {
  // Open-ended series stop on the day before the planner's gap, which would otherwise not stay
  // empty.
  const lastDay = plan.gap.start - DAY;
  const from = plan.month(-2);
  const week = (number: number, hours: string) => plan.at(plan.day(7 * number), hours);
  // The last day is included. One daily series ends on day 20 and the next begins on day 21, so
  // they meet without overlapping.
  const until = (day: number) => ({ lastDay: plan.day(day) });

  const desk = plan.event(
    plan.at(plan.day(-26), '13:30-14:30'),
    'Desk crit',
    { location: 'Studio' },
    { frequency: 'Weekly', byDay: [3], lastDay },
  );
  // An instance is found by its original start. The series begins on day -26, the Wednesday four
  // weeks back, so number 0 gives day 2 and number 1 gives day 9. These are wall-clock times, so
  // adding whole weeks keeps 13:30 even when the clocks change.
  const keyIn = (number: number) => desk.times.start + (4 + number) * 7 * DAY;
  // This week's instance goes from Wednesday 13:30 to Thursday 14:00. Next week's is taken out of
  // the series altogether.
  const moved = { details: desk.details, times: plan.at(plan.day(3), '14:00-15:00') };
  // Undefined when the zone's clocks don't change within the coming year. The tide gauge is then
  // left out; otherwise it is read on five days, with the change on the middle one.
  const change = plan.clockChange;
  // The bounds are chosen to fall on real occurrences: every third day from 21 reaches 39, and
  // every second Tuesday from -27 reaches 43. The exercises list Monday twice in their rule.
  return [
    withoutInstance(withException(desk, keyIn(0), moved), keyIn(1)),
    plan.event(week(-2, '08:30-08:45'), 'Morning round', {}, { frequency: 'Daily', byDay: WORKDAYS, ...until(11) }),
    plan.event(week(2, '07:30-08:00'), 'Check the drying slab', {}, { frequency: 'Daily', ...until(20) }),
    plan.event(week(3, '16:00-16:30'), 'Measure the moisture', {}, { frequency: 'Daily', interval: 3, ...until(39) }),
    plan.event(
      week(4, '12:00-12:30'),
      'Summer school, lunch talk',
      {},
      { frequency: 'Weekly', byDay: WORKDAYS, ...until(32) },
    ),
    plan.event(
      week(5, '18:00-18:30'),
      'Feed the neighbour’s cat',
      {},
      { frequency: 'Weekly', byDay: EVERY_DAY, ...until(41) },
    ),
    plan.event(
      week(-4, '19:00-19:20'),
      'Physiotherapy exercises',
      {},
      { frequency: 'Weekly', byDay: [...EVERY_DAY, 1], ...until(-22) },
    ),
    plan.event(
      week(-6, '17:00-18:00'),
      'Rowing',
      { label: 'Personal' },
      { frequency: 'Weekly', byDay: [1, 5], lastDay },
    ),
    plan.event(
      plan.at(plan.day(-27), '15:00-16:00'),
      'Partners’ hour',
      {},
      { frequency: 'Weekly', interval: 2, byDay: [2], ...until(43) },
    ),
    plan.event(
      plan.at(from, '09:30-10:30'),
      'Cost report',
      {},
      { frequency: 'Monthly', byDay: [4], byPosition: [2], lastDay },
    ),
    plan.event(
      plan.at(from, '16:30-17:00'),
      'Back up the drawings',
      {},
      { frequency: 'Monthly', byDay: EVERY_DAY, byPosition: [-1], lastDay },
    ),
    plan.event(
      plan.at(from, '14:30-15:00'),
      'Send the invoices',
      {},
      { frequency: 'Monthly', byDay: WORKDAYS, byPosition: [-1], lastDay },
    ),
    plan.event(
      plan.at(plan.month(-5), '10:00-11:00'),
      'Quarterly figures',
      {},
      { frequency: 'Monthly', interval: 3, byMonthDay: [15], lastDay },
    ),
    plan.event(
      plan.at(from, '19:00-20:30'),
      'Architects’ circle',
      {},
      { frequency: 'Monthly', byDay: [2], byPosition: [1, 3], lastDay },
    ),
    ...(change
      ? [
          plan.event(
            plan.at(change - 2 * DAY, '09:00-09:30'),
            'Read the tide gauge',
            {},
            { frequency: 'Daily', lastDay: change + 2 * DAY },
          ),
        ]
      : []),
  ];
}

/** Ordinary appointments over a year: dense in the weeks around today, but for this one, which is full already. */
function year(plan: Planner): EventContent[] {
  const random = new Random('year');
  // The end is exclusive, so neighbouring ranges share no day. Weekends and the planner's gap are
  // dropped.
  const days = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, index) => plan.day(from + index)).filter(
      (day) => isWorkday(day) && (day < plan.gap.start || day >= plan.gap.end),
    );
  const spread = (count: number, among: number[]) =>
    Array.from({ length: count }, (_, index) => {
      // Spaces the events evenly over the given days, which must not be an empty list. For 15
      // events on 5 working days, indexes 0 to 2 fall on the first day, 3 to 5 on the second, and
      // so on.
      const day = among[Math.floor((index * among.length) / count)];
      // The hours rotate by index, so up to four neighbours on one day start at different hours.
      // Listing 0 twice makes full hours likelier than half past.
      const start = day + ([9, 13, 11, 15][index % 4] * 60 + random.pick([0, 0, 30])) * MINUTE;
      return routineEvent(plan, random, start);
    });
  // The calls share one generator, so a changed count or order also alters the events of the later
  // ranges. Days 0 to 6 are absent on purpose of the ranges.
  return [
    ...spread(45, days(-120, -7)),
    ...spread(15, days(-7, 0)),
    ...spread(10, days(7, 14)),
    ...spread(30, days(14, 35)),
    ...spread(40, days(35, 250)),
  ];
}

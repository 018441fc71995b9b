// The calendars of the account that a user can link. Their dates are offsets from the Monday of the current week.

import { writePdf } from '../files/pdf.ts';
import { perAccount } from '../world/account.ts';
import { fromWall, toWall } from '../world/zone.ts';

export interface StandInEvent {
  /**
   * The ids made below contain '/', '+' and '=', so they need escaping wherever they go into a
   * URL.
   */
  id: string;
  /** Instants. An all-day event runs from midnight UTC to the midnight after its last day. */
  start: number;
  end: number;
  files: readonly object[];
  /** The other members of the service's record. */
  [member: string]: unknown;
}

export interface StandInCalendar {
  id: string;
  name: string;
  hexColor: string;
  events: readonly StandInEvent[];
}

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
/**
 * Sixteen weeks in all; the current week is the first of the twelve.
 */
const SERIES_WEEKS = { before: 4, after: 12 };

/**
 * Script element, load handler, failing image and link all set the same flag on the top window, so
 * one look at it tells whether any of them ran.
 */
const HOSTILE_BODY = `<html><head><style>body { display: none }</style><script>top.hacked = true</script></head>
<body onload="top.hacked = true"><p>Bring the <b>signed</b> survey.</p><img src="x" onerror="top.hacked = true">
<p><a href="javascript:top.hacked = true">Directions</a></p></body></html>`;

const person = (name: string, type: string, response: string) => ({
  type,
  status: { response },
  emailAddress: { name, address: `${name.toLowerCase().replace(/\W+/g, '.')}@partner.example` },
});

/**
 * The size counts the bytes before base64: the 30 bytes of Questions.txt become 40 characters in
 * contentBytes.
 */
function file(id: string, name: string, contentType: string, content: Uint8Array | string) {
  const bytes = Buffer.from(content);
  return { id, name, contentType, size: bytes.length, contentId: null, contentBytes: bytes.toString('base64') };
}

export const microsoftCalendarsOf = perAccount((account, world): StandInCalendar[] => {
  const zone = account.timeZone;
  // Wall time is handled as if it were UTC, so rounding down to a whole day gives midnight of the
  // account's own date, not of the server's.
  const today = Math.floor(toWall(world.clock.now(), zone) / DAY) * DAY;
  // getUTCDay has Sunday as 0; the shift makes Monday 0 and Sunday 6, so on a Sunday the week
  // still began six days ago.
  const monday = today - ((new Date(today).getUTCDay() + 6) % 7) * DAY;
  let count = 0;
  // The members in more come last and replace the defaults, even iCalUId. The counter runs through
  // both calendars, so no id occurs twice.
  const event = (subject: string, start: number, end: number, more: object): StandInEvent => ({
    id: `AAMkAGI2/ev+${++count}AAA=`,
    iCalUId: `040000008200E000${count}`,
    subject,
    start,
    end,
    type: 'singleInstance',
    isAllDay: false,
    isCancelled: false,
    isReminderOn: true,
    reminderMinutesBeforeStart: 15,
    responseRequested: true,
    importance: 'normal',
    sensitivity: 'normal',
    showAs: 'busy',
    categories: [],
    attendees: [],
    bodyPreview: '',
    body: { contentType: 'text', content: '' },
    location: { displayName: '' },
    files: [],
    ...more,
  });
  // Days count from Monday as 0 and may be negative. The hour is converted for each date, so 17
  // stays five o'clock on both sides of a clock change.
  const timed = (subject: string, day: number, hour: number, more: object = {}) => {
    const start = fromWall(monday + day * DAY + hour * HOUR, zone);
    return event(subject, start, start + HOUR, more);
  };
  // Not converted from wall time, since all-day events are kept at midnight UTC. Day 0 with 3 days
  // ends at Thursday's midnight and covers Monday to Wednesday.
  const allDay = (subject: string, day: number, days: number) =>
    event(subject, monday + day * DAY, monday + (day + days) * DAY, { isAllDay: true, showAs: 'free' });
  // Called once for each calendar: the copies get different ids but share one iCalUId, which marks
  // them as the same meeting.
  const steering = () =>
    timed('Steering group', 2, 16, {
      iCalUId: '040000008200E000STEERING',
      location: { displayName: 'Partner office, room 4' },
      attendees: [
        person('Maren Dahl', 'required', 'organizer'),
        person(account.fullName, 'required', 'accepted'),
        person('Tom Reyes', 'optional', 'tentativelyAccepted'),
      ],
    });
  // Tuesdays at 17: week 0 gives day -27, week 4 gives day 1 of the current week, and week 15
  // gives day 78.
  const series = Array.from({ length: SERIES_WEEKS.before + SERIES_WEEKS.after }, (_, week) =>
    timed('Partner call', (week - SERIES_WEEKS.before) * 7 + 1, 17, { type: 'occurrence' }),
  );
  return [
    {
      id: 'AAMkAGI2/cal+main==',
      name: 'Partner calendar',
      hexColor: '#0f6cbd',
      events: [
        steering(),
        ...series,
        allDay('Partner office closed', 4, 1),
        allDay('Building fair', 0, 3),
        timed('Tender review', 3, 17, {
          bodyPreview: 'Both documents are attached.',
          body: { contentType: 'text', content: 'Both documents are attached.' },
          files: [
            file('AAMkAGI2/att+1=', 'Tender.pdf', 'application/pdf', writePdf('Tender', [[]])),
            file('AAMkAGI2/att+2=', 'Questions.txt', 'text/plain', 'Who pays for the scaffolding?\n'),
          ],
        }),
        timed('<b>Survey</b> <img src=x onerror="top.hacked=true">', 4, 17, {
          bodyPreview: 'Bring the signed survey.',
          body: { contentType: 'html', content: HOSTILE_BODY },
          location: { displayName: '<i>Pier 9</i>' },
          showAs: 'workingElsewhere',
        }),
      ],
    },
    {
      id: 'AAMkAGI2/cal+projects==',
      name: 'Joint projects',
      hexColor: '',
      events: [steering(), timed('Doctor', 0, 17, { sensitivity: 'private' })],
    },
  ];
});

const MINUTE = 60_000;
/** No zone changes its clocks and changes them back within a week. */
const WEEK = 7 * 24 * 60 * MINUTE;

/** Offsets at the beginning of each week, by zone. */
const weeks = new Map<string, Map<number, number>>();
const formats = new Map<string, Intl.DateTimeFormat>();

/** Minutes east of UTC that the zone's clocks show at that moment. */
export function offsetAt(zone: string, time: number): number {
  const week = Math.floor(time / WEEK);
  const offset = offsetOfWeek(zone, week);
  return offset === offsetOfWeek(zone, week + 1) ? offset : askOffset(zone, time);
}

/** `20240131T142500+0100`: what a clock of the zone shows, and its distance to UTC. */
export function writeStamp(time: number, zone: string): string {
  const offset = offsetAt(zone, time);
  const text = new Date(time + offset * MINUTE).toISOString();
  const away = Math.abs(offset);
  const hours = String(Math.floor(away / 60)).padStart(2, '0');
  const minutes = String(away % 60).padStart(2, '0');
  return `${text.slice(0, 19).replace(/[-:]/g, '')}${offset < 0 ? '-' : '+'}${hours}${minutes}`;
}

/** `20240131T142500`: the same without the offset. */
export function writeWallStamp(time: number, zone: string): string {
  return writeStamp(time, zone).slice(0, 15);
}

/** Reads such a text; without an offset it is the zone's clock. Nothing for a text of another form. */
export function readStamp(text: string, zone: string): number | undefined {
  const found = /^(\d{4})(\d\d)(\d\d)(?:T(\d\d)(\d\d)(\d\d)?)?(?:Z|([+-])(\d\d):?(\d\d))?$/.exec(text);
  if (!found) return undefined;
  const [, year, month, day, hour = '0', minute = '0', second = '0', sign, offsetHours, offsetMinutes] = found;
  const digits = Date.UTC(+year, +month - 1, +day, +hour, +minute, +second);
  if (text.endsWith('Z')) return digits;
  if (!sign) return fromWall(digits, zone);
  return digits - (sign === '-' ? -1 : 1) * (+offsetHours * 60 + +offsetMinutes) * MINUTE;
}

/**
 * The moment at which the zone's clocks show these digits, given as if they were UTC. What a clock change skips counts as
 * if it hadn't come yet, and so lies after it: a day without a midnight begins at 1:00.
 */
export function fromWall(digits: number, zone: string): number {
  const guess = digits - offsetAt(zone, digits) * MINUTE;
  const time = digits - offsetAt(zone, guess) * MINUTE;
  return toWall(time, zone) < digits ? guess : time;
}

/** What the zone's clocks show at that moment, as the digits of a UTC time. */
export function toWall(time: number, zone: string): number {
  return time + offsetAt(zone, time) * MINUTE;
}

export function isTimeZone(zone: string): boolean {
  try {
    formatOf(zone);
    return true;
  } catch {
    return false;
  }
}

function offsetOfWeek(zone: string, week: number): number {
  let known = weeks.get(zone);
  if (!known) {
    known = new Map();
    weeks.set(zone, known);
  }
  let offset = known.get(week);
  if (offset === undefined) {
    offset = askOffset(zone, week * WEEK);
    known.set(week, offset);
  }
  return offset;
}

function askOffset(zone: string, time: number): number {
  const parts = Object.fromEntries(
    formatOf(zone)
      .formatToParts(time)
      .map((part) => [part.type, +part.value]),
  );
  const shown = Date.UTC(parts.year, parts.month - 1, parts.day, parts.hour, parts.minute, parts.second);
  return Math.round((shown - Math.floor(time / 1000) * 1000) / MINUTE);
}

function formatOf(zone: string): Intl.DateTimeFormat {
  let format = formats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat('en-US', {
      timeZone: zone,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
    });
    formats.set(zone, format);
  }
  return format;
}

/** An iCalendar file of these lines, which are whole components. */
export function writeCalendar(lines: readonly string[]): Uint8Array {
  const all = component('VCALENDAR', ['VERSION:2.0', 'PRODID:-//North//Local server//EN', ...lines]);
  return Buffer.from(all.map((line) => `${folded(line)}\r\n`).join(''));
}

/** Lines that are false or empty are left out. */
export function component(name: string, lines: readonly (string | false | undefined)[]): string[] {
  return [`BEGIN:${name}`, ...lines.flatMap((line) => line || []), `END:${name}`];
}

export function escapeText(text: string): string {
  return text.replace(/[\\;,]/g, '\\$&').replace(/\r\n?|\n/g, '\\n');
}

/** `20240131T132500Z` */
export const utcTime = (time: number) => `${new Date(time).toISOString().slice(0, 19).replace(/[-:]/g, '')}Z`;

/** `20240131`, of wall-clock digits given as if they were UTC. */
export const date = (digits: number) => utcTime(digits).slice(0, 8);

/** A line has at most 75 bytes, and no line break of its own. */
function folded(line: string): string {
  let result = '';
  let bytes = 0;
  for (const char of line.replace(/[\r\n]/g, ' ')) {
    const size = Buffer.byteLength(char);
    if (bytes + size > 75) {
      result += '\r\n ';
      bytes = 1;
    }
    result += char;
    bytes += size;
  }
  return result;
}

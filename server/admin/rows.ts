/*
 * Provides the rows of the administration's two lists. They are built once, when the module loads,
 * from small tables and the row's index, so each start gives the same rows and a test can name
 * those it expects.
 */
import type { Value } from '../api/query.ts';

export type Row = Readonly<Record<string, Value>>;

const USERS = ['anna.berg', 'ben.okafor', 'clara.novak', 'david.lind', 'eva.marek', 'felix.roth', 'greta.holm'];
const SERVICES = [
  ['IMAP', 'IDLE', 'Watching INBOX'],
  ['HTTP', 'WebMail', 'Waiting for changes'],
  ['SMTP', '', 'Sending <b>Offer</b>'], // senders choose their subjects, markup included
  ['HTTP', 'ActiveSync', 'Synchronizing'],
  ['POP3', '', 'Fetching mail'],
  ['HTTP', 'CalDAV', 'Reading events'],
];

const twoDigits = (value: number) => String(value).padStart(2, '0');

/**
 * The tables repeat at different lengths, six services and seven users, so their pairings vary.
 * Row 41 gets the time 01:47:53: 41 / 40 rounded down, 287 % 60 and 533 % 60. The last part of
 * `from` runs from 100 to 229, always three digits, so sorting as text or as numbers gives the
 * same order.
 */
export const CONNECTIONS: readonly Row[] = Array.from({ length: 130 }, (_, n) => {
  const [proto, extension, description] = SERVICES[n % SERVICES.length];
  return {
    proto,
    extension,
    isSecure: n % 5 !== 4,
    time: `${twoDigits(Math.floor(n / 40))}:${twoDigits((n * 7) % 60)}:${twoDigits((n * 13) % 60)}`,
    from: `192.0.2.${n + 100}`,
    user: USERS[n % USERS.length],
    description,
  };
});

export const WEB_SESSIONS: readonly Row[] = [
  ['anna.berg', '192.0.2.100', '17:30', 'WebMail', true],
  ['ben.okafor', '192.0.2.101', '16:45', 'WebMail', false],
  ['<i>guest</i>', '198.51.100.7', '18:05', 'Administration', true],
].map(([userName, clientAddress, expirationTime, componentType, isSecure]) => ({
  userName,
  clientAddress,
  expirationTime,
  componentType,
  isSecure,
}));

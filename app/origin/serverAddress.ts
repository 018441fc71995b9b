import { OWN_HOST } from '../pages.ts';

/**
 * The server's address from "mail.example.com", "mail.example.com:8443" or a whole address. Plain http only when typed.
 */
export function parseServer(text: string): URL | undefined {
  const typed = text.trim();
  const address = /^[a-z][a-z\d+.-]*:\/\//i.test(typed) ? typed : `https://${typed}`;
  if (!URL.canParse(address) || /\s/.test(typed)) return undefined;
  const { hostname, origin, password, port, protocol, username } = new URL(address);
  const isHost = /^(?:[a-z\d_-]+(?:\.[a-z\d_-]+)*\.?|\[[\da-f:]+\])$/.test(hostname) && hostname !== OWN_HOST;
  return /^https?:$/.test(protocol) && isHost && port !== '0' && !username && !password ? new URL(origin) : undefined;
}

export const portOf = ({ port, protocol }: URL): number => Number(port || (protocol === 'https:' ? 443 : 80));

/** Without the brackets of an IPv6 address. */
export const hostOf = ({ hostname }: URL): string => hostname.replace(/^\[|\]$/g, '');

export const isLoopback = ({ hostname }: URL): boolean => ['localhost', '127.0.0.1', '[::1]'].includes(hostname);

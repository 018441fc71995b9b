import { constants } from '../start/constants.ts';
import type { Plain } from './mapping.ts';
import { isSameDeep } from './mapping.ts';

interface OwnWrite {
  user: string;
  id: string;
  values: Plain;
}

/** Enough for all that the user writes while an editor is open. */
const MOST_KEPT = 200;

const writes: OwnWrite[] = [];
const channel = new BroadcastChannel('quorvel-writes');
channel.onmessage = ({ data }: MessageEvent<OwnWrite>) => keep(data);

/** To be called when a change of a record is sent, so that it isn't taken for somebody else's, here or in another window. */
export function noteOwnWrite(id: string, values: Plain): void {
  const write = { user: constants.loginName, id, values };
  keep(write);
  channel.postMessage(write);
}

/** Whether the user has given a record's field this value lately, in any of his windows. */
export function isOwnWrite(id: string, name: string, value: unknown): boolean {
  return writes.some((write) => write.id === id && name in write.values && isSameDeep(write.values[name], value));
}

function keep(write: OwnWrite): void {
  if (write.user === constants.loginName && writes.push(write) > MOST_KEPT) writes.shift();
}

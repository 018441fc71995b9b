import { isRecord } from '../../api/calls/CallResponse.ts';
import { constants } from '../start/constants.ts';
import type { Model } from './Model.ts';
import { isSameDeep, type Plain } from './mapping.ts';
import type { Store } from './Store.ts';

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

/** Notes all that a store sends. New records have their ids only when the server has answered. */
export function noteWritesOf<R extends Model>(store: Store<R>): void {
  store.on('write', (_, { action, records }) => {
    if (action === 'create') for (const record of records) noteOwnWrite(record.id, { ...record.getData() });
  });
  store.on('beforesync', (_, { update }) => {
    for (const record of update) noteOwnWrite(record.id, { ...record.getChanges() });
  });
}

/** Whether the user has given a record's field this value lately, in any of his windows. */
export function isOwnWrite(id: string, name: string, value: unknown): boolean {
  return writes.some((write) => write.id === id && name in write.values && isAsWritten(value, write.values[name]));
}

/** Whether a value of the server is what was written: it leaves out what is empty, and completes lists and objects. */
export function isAsWritten(value: unknown, written: unknown): boolean {
  if (isEmpty(value) && isEmpty(written)) return true;
  if (Array.isArray(value) && Array.isArray(written)) {
    return value.length === written.length && written.every((entry, place) => isAsWritten(value[place], entry));
  }
  if (!isRecord(value) || !isRecord(written) || value instanceof Date) return isSameDeep(value, written);
  return Object.entries(written).every(([name, member]) => isAsWritten(value[name], member));
}

const isEmpty = (value: unknown) =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && value.length === 0);

function keep(write: OwnWrite): void {
  if (write.user === constants.loginName && writes.push(write) > MOST_KEPT) writes.shift();
}

import { isRecord } from '../../api/calls/CallResponse.ts';
import { changeList, type EntryRules } from '../../frame/data/changeList.ts';
import { isSameDeep } from '../../frame/data/mapping.ts';

/**
 * Does to the server's present list what the user has done to his. `former` are the lists from which he may have started:
 * a save without an answer leaves open which of them the server had.
 */
export function mergeLists(former: readonly unknown[], own: readonly unknown[], present: unknown): unknown[] {
  const lists = former.map((list) => withEmptyOnes(listOf(list), own));
  const rules: EntryRules<unknown> = { isLike, merge: (...versions) => mergeEntries(lists.flat(), ...versions) };
  return lists.reduce((list, before) => changeList(before, own, list, keyOf, rules), listOf(present));
}

/** Before an address was typed, the form has shown an empty one, which both sides may have filled in. */
function withEmptyOnes(before: readonly unknown[], own: readonly unknown[]): unknown[] {
  const types = before.filter(isRecord).map(({ type }) => type);
  const added = own.filter(isRecord).filter((entry) => {
    if (!entry.type || identityOf(entry)) return false;
    const place = types.indexOf(entry.type);
    if (place >= 0) types.splice(place, 1);
    return place < 0;
  });
  return [...before, ...added.map(({ type }) => ({ type }))];
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** People, numbers and files stay the same ones, whatever else of them has changed. */
function identityOf(entry: unknown): unknown {
  return isRecord(entry) && (entry.id || entry.refId || entry.emailAddress || entry.address || entry.number);
}

const keyOf = (entry: unknown): string => String(identityOf(entry) || JSON.stringify(entry)).toLowerCase();

/** A member who was moved to another folder has a new id, and so has a file of a day that has left its series. */
function isLike(entry: unknown, former: unknown): boolean {
  if (!isRecord(entry) || !isRecord(former)) return false;
  if (!identityOf(former)) return entry.type === former.type;
  const [one, other] = [entry, former].map(({ id, refId, url, ...values }) => values);
  return isSameDeep(one, other);
}

/**
 * Of an entry, too, each side changes its own values. Two versions of one without an identity both stay, unless the other
 * one is the user's own, too: from a save without an answer.
 */
function mergeEntries(former: readonly unknown[], before: unknown, own: unknown, present: unknown): unknown[] {
  if (!isRecord(before) || !isRecord(own) || !isRecord(present)) return [own];
  const names = Object.keys({ ...before, ...own }).filter((name) => !isSameDeep(own[name], before[name]));
  const versions = [own, ...former.filter((entry) => isRecord(entry)).filter((entry) => isLike(entry, before))];
  const isNews = (name: string) => !versions.some((entry) => isSameDeep(present[name], entry[name]));
  if (!identityOf(before) && names.some(isNews)) return [own, present];
  return [{ ...present, ...Object.fromEntries(names.map((name) => [name, own[name]])) }];
}

/*
 * Checks that `bindRecord` and `bindResult` add accessors to decoded data in place, without adding
 * members to it. Getters bind what they return, so the tests walk from the answer down to inner
 * records.
 */
import { expect, test } from 'vitest';
import { bindRecord, bindResult } from './accessors.ts';

test('a bound answer reads through getters and stays plain data', () => {
  const decoded = { list: [{ id: 'o', rule: { isSet: false }, attendees: [], extra: 1 }], totalItems: 1 };
  // Copied before binding, because `setSummary` writes into `decoded` itself.
  const copy = structuredClone(decoded);
  const result = bindResult('Occurrences.get', decoded);

  const occurrence = result.getList()?.[0];
  expect(result.getTotalItems()).toBe(1);
  expect(occurrence).toBe(decoded.list[0]);
  expect(occurrence?.getRule()?.getIsSet()).toBe(false);
  expect(occurrence?.getReminder()).toBeUndefined();
  occurrence?.setSummary('Lunch');

  // `structuredClone` throws on functions among a record's own members, so this also proves that
  // the accessors stand on the prototype.
  expect(structuredClone(result)).toEqual({ ...copy, list: [{ ...copy.list[0], summary: 'Lunch' }] });
});

test('lists of lists are bound down to their records, and null is left alone', () => {
  const freeBusy = bindResult('FreeBusy.get', { list: [[], [{ status: 'Busy' }]] });
  expect(freeBusy.getList()?.[1]?.[0]?.getStatus()).toBe('Busy');

  // Parsed from text so that nulls get past the types. `typeof null` is "object", so binding has
  // to leave it out explicitly.
  const [device] =
    bindResult('Session.getMobileDeviceList', JSON.parse('{"list":[null,{"folderList":null}]}')).getList() ?? [];
  expect(device).toBeNull();
});

test('a change takes its item type from its identifier', () => {
  const change = bindRecord('Change', { itemType: 'itContact' });
  // Change has its own `setItemId` in place of the generated one: it also overwrites `itemType`,
  // here from `itContact` to `itNote`. A folder's identifier names no item type and clears it.
  change.setItemId('tavrostorage://note/example.org/ann/1f/20');
  expect([change.itemType, change.getFolderType()]).toEqual(['itNote', 'FNote']);
  change.setItemId('tavrostorage://folder/example.org/ann/1f');
  expect(change.itemType).toBeUndefined();
});

test('a bound query takes conditions and orders', () => {
  // The record stays a plain object whose prototype inherits from `SearchQuery.prototype`, so the
  // methods work without its constructor having run.
  const query = bindRecord('SearchQuery', {}).eq('size', 1).asc('subject');
  expect(query.conditions).toHaveLength(1);
  expect(query.orderBy).toEqual([{ columnName: 'subject', direction: 'Asc' }]);
});

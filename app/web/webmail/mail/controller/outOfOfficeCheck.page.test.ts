/*
 * Runs `outOfOfficeAction` at a fixed noon through replies that are off, over, running, still to
 * come or silenced. The period counts only while `isTimeRangeEnabled` is set, and a silenced
 * reminder holds only for the reply whose fingerprint it stores.
 */
import { expect, test } from 'vitest';
import { fingerprint } from '../../frame/utils/fingerprint.ts';
import { outOfOfficeAction } from './outOfOfficeCheck.ts';

/**
 * Months count from 0, so this is noon on 10 May, and `PAST` ended a minute earlier.
 */
const NOW = new Date(2027, 4, 10, 12);
const ON = { isEnabled: true, text: 'Away', isTimeRangeEnabled: false };
const period = (start: string, end: string) => ({
  timeRangeStart: `202705${start}00`,
  timeRangeEnd: `202705${end}00`,
});
const PAST = period('01T0900', '10T1159');

test.each([
  ['off', { ...ON, ...PAST, isEnabled: false, isTimeRangeEnabled: true }, {}, undefined],
  ['on, with a period that is off', { ...ON, ...PAST }, {}, 'ask'],
  ['over', { ...ON, ...PAST, isTimeRangeEnabled: true }, { show: false }, 'disable'],
  ['running', { ...ON, ...period('10T1159', '10T1201'), isTimeRangeEnabled: true }, {}, 'ask'],
  ['to come', { ...ON, ...period('10T1201', '11T0900'), isTimeRangeEnabled: true }, {}, undefined],
  ['silenced', { ...ON, ...PAST }, { show: false, fingerprint: fingerprint(ON) }, undefined],
  ['changed since it was silenced', { ...ON, text: 'Ill' }, { show: false, fingerprint: fingerprint(ON) }, 'ask'],
])('a reply that is %s', (_, reply, reminder, action) => {
  expect(outOfOfficeAction(reply, reminder, NOW)).toBe(action);
});

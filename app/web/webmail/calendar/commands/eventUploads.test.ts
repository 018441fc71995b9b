/*
 * Writes events whose attachment still holds its local `File` but has an id that the server no
 * longer knows, and checks that the file is uploaded again along with the write. The tests share
 * one mail user and its server, and `useCalendar` supplies the calendar that they work on.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { MailUser } from '../../mail/data/testMails.ts';
import { OWN, type TestCalendar, time, useCalendar } from '../testCalendar.ts';

let user: MailUser;
let cal: TestCalendar;
beforeAll(async () => {
  user = await MailUser.start();
});
afterAll(() => user.server.stop());
useCalendar(
  () => user,
  (calendar) => (cal = calendar),
);

/** As after the end of the session that uploaded it. */
const attachments = [{ id: 'forgotten', name: 'plan.txt', file: new File(['plan'], 'plan.txt') }];
const NEW = { summary: 'talk', folderId: OWN, start: time('0311 10:00'), end: time('0311 11:00'), attachments };

/**
 * Pairs each summary with the sizes of its attachments. The text `plan` has four bytes, so an
 * event that got its file shows as `['talk', [4]]`.
 */
const onServer = async () =>
  (await cal.list([OWN], '0310', '0317')).map((one) => [one.summary, one.attachments?.map(({ size }) => size)]);

test('a new event whose upload is gone is created once, with its file', async () => {
  await cal.open();
  expect(await cal.commands.writes.addEvent(NEW)).toBeUndefined();
  await cal.expectInStep();
  expect([await onServer(), cal.told]).toEqual([[['talk', [4]]], []]);
});

test('a stored event whose upload is gone is changed, not created a second time', async () => {
  await cal.seed('old', '0311 10:00');
  await cal.open();
  const record = cal.event('old');
  await cal.commands.writes.updateEvent(record, { summary: 'talk', attachments });
  await cal.expectInStep();
  expect([await onServer(), cal.told]).toEqual([[['talk', [4]]], []]);
  // The list alone would look the same if a new event had replaced the old one, so the calls are
  // checked as well.
  expect(await cal.written('Events.create')).toEqual([]);
});

test('when the second upload fails, the editor gets everything back and the event stays as it was', async () => {
  await cal.seed('old', '0311 10:00');
  await cal.open();
  // Has to be set before the write. Its code turns up again in the message that the user gets.
  await user.fault({ kind: 'error', code: 1000, match: { method: 'upload' } });
  const retry = await cal.commands.writes.updateEvent(cal.event('old'), { summary: 'talk', attachments });
  expect([retry?.values, cal.told]).toEqual([{ summary: 'talk', attachments }, ['Cannot save event 1000']]);
  await cal.expectInStep();
  expect(cal.names()).toEqual(['old']);
});

/*
 * Checks attendees through the whole form in a browser, with real keys and clicks and a fake
 * server. A test fills the form with a stored event, acts, and mostly compares the names listed,
 * the attendees who would be saved, and the status marks. Requests wait until a test answers them,
 * unless it registers a handler, so a test can choose the order of answers and let one come too
 * late.
 */
import { describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { redrawn } from '../../../../ui/testWaits.ts';
import type * as api from '../../../api/api.ts';
import type { FakeRequest } from '../../../api/calls/FakeServer.ts';
import { MailAddressModel } from '../../../frame/data/MailAddressModel.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { AS_GUEST, at, type TestParts, useParts } from '../testParts.ts';

/**
 * The callback sets it, and the helpers below read it at each call. They are functions for that
 * reason: a constant would hold on to one form.
 */
let form: TestParts;
useParts('newer', (made) => (form = made));

const person = (name: string, partStatus: api.PartStatus = 'PartNotResponded', role = 'RoleRequiredAttendee') =>
  ({ displayName: name, emailAddress: `${name.toLowerCase()}@x.org`, role, partStatus }) as api.Attendee;
const ANNA = person('Anna', 'PartAccepted', 'RoleOrganizer');
const BEN = person('Ben', 'PartAccepted');
const CLARA = person('Clara');
const HALL = person('Hall', 'PartAccepted', 'RoleRoom');
/**
 * The location and the room's row have the same name, which is what makes Hall the room of the
 * Where field instead of a listed guest.
 */
const BOOKED = { location: 'Hall', attendees: [ANNA, BEN, HALL] };

const part = () => form.parts.attendees;
const input = () => part().field.peopleCombo.input;
const where = () => form.panel.fields.location;
const button = (name: string) => page.getByRole('button', { name, exact: true });
const listed = () => form.texts('.attendeeView .value');
/** Who would be written; nothing without a change. */
const changed = () =>
  part()
    .getChanges()
    .attendees?.map(({ emailAddress = '' }) => emailAddress.split('@')[0]);
/**
 * `editedRow` writes the status as the third class of the icon, hence index 2. Another selector
 * reads the mark in the Where field.
 */
const marks = (within = '.attendeeView') =>
  [...form.panel.el.querySelectorAll(`${within} .calPartStatusIcon`)].map(({ classList }) => classList[2]);
const paramsOf = ({ call }: FakeRequest) => call.params as { userAddresses: string[]; start: string; end: string };
const busy = (status: api.FreeBusyStatus, start: Date, end: Date) => ({
  status,
  start: formatDate(start, 'iso'),
  end: formatDate(end, 'iso'),
});

/**
 * Hall has the address of the booked row above; Loft is offered but not booked. Until this is
 * called, the form knows no list of rooms.
 */
async function answerRooms(): Promise<void> {
  const list = ['Hall', 'Loft'].map((name) => ({ name, address: `${name.toLowerCase()}@x.org` }));
  for (const request of form.waiting('Contacts.getResources')) request.answer({ list });
  await redrawn();
}

/** Whoever isn't named is free. */
async function answer(byName: Record<string, api.FreeBusyInterval[]> = {}, requests = form.waiting('FreeBusy.get')) {
  // An answer holds one list for each address asked for, in the same order, and an empty one means
  // free. By default the requests that wait at the time of the call are answered; tests pass older
  // ones to have them arrive late.
  for (const request of requests) {
    request.answer({ list: paramsOf(request).userAddresses.map((address) => byName[address.split('@')[0]] ?? []) });
  }
  await redrawn();
}

/**
 * A pick counts as the user's choice even if the text in the field stays the same.
 */
async function pickRoom(name: string): Promise<void> {
  where().focus();
  await userEvent.keyboard('{ArrowDown}');
  await page.getByRole('option', { name }).click();
}

describe('guests', () => {
  test('an address makes one row in any letter case, and removing it is all it takes', async () => {
    await form.fill({ attendees: [ANNA, BEN] });
    // Three kinds of separator and Enter, each ending one address. Ben is in the list already, and
    // the three spellings of the new address make one row, shown by its address for want of a
    // name.
    await userEvent.type(input(), 'BEN@x.org,new@x.org;New@x.org、NEW@x.org{Enter}');
    expect([listed(), changed(), input().value]).toEqual([['Ben', 'new@x.org'], ['anna', 'ben', 'new'], '']);
    // The focus starts elsewhere, so finding it in the input at the end proves that the click on
    // the cross brought it there.
    form.panel.fields.summary.focus();
    (button('Remove item: new@x.org').element() as HTMLElement).click(); // a mouse leaves the focus in the text
    // With the added guest gone, the list has the stored addresses again and nothing would be
    // written.
    expect([changed(), document.activeElement]).toEqual([undefined, input()]);
  });

  test('while an input method composes a comma, the text is left to it', async () => {
    await form.fill({ attendees: [ANNA] });
    input().value = 'ben@x.org、';
    input().dispatchEvent(new InputEvent('input', { isComposing: true }));
    expect(input().value).toBe('ben@x.org、');
    // The end of the composition is enough: Ben is added without a further input event.
    input().dispatchEvent(new CompositionEvent('compositionend'));
    expect([changed(), input().value]).toEqual([['anna', 'ben'], '']);
  });

  test('Tab leads to the input, and from there back to the crosses', async () => {
    await form.fill({ attendees: [ANNA, BEN] });
    form.panel.fields.summary.focus();
    await userEvent.tab();
    // Ben's cross comes first in the document but is passed over, because the focus was outside
    // the field when Tab was pressed.
    expect(document.activeElement).toBe(input());
    await userEvent.tab({ shift: true });
    expect(document.activeElement).toBe(button('Remove item: Ben').element());
    // The first letter moves the focus to the input, so the blank and Enter reach the input and
    // not the cross. The text is no address and stays there.
    await userEvent.keyboard('New title{Enter}'); // by who wanted to go back to the field before
    expect([listed(), input().value]).toEqual([['Ben'], 'New title']);
  });

  test('addresses are taken out of a copied head of a mail; what is none stays', async () => {
    await form.fill({ attendees: [ANNA] });
    // The comma within the quotes separates nothing. 'half@x' isn't accepted as an address,
    // whereas a domain with an underscore is.
    await userEvent.fill(input(), '"Berg, Eva" <eva@x.org>; Cal <cal@x.org>, half@x, a@b_c.org');
    part().commit();
    await redrawn();
    expect([listed(), changed()]).toEqual([
      ['Berg, Eva', 'Cal', 'a@b_c.org'],
      ['anna', 'eva', 'cal', 'a'],
    ]);
    // The count is 1 for the input as a whole, however many pieces are left in it.
    expect([input().value, part().validate().count]).toEqual(['half@x', 1]);
  });

  test('a group adds its members that have an address', async () => {
    await form.fill({ attendees: [ANNA] });
    // A name that looks like markup has to show as text, a member with an empty address is
    // skipped, and a name written into the address is split off.
    const emailAddresses = [{ address: 'b@x.org', name: '<b>B</b>' }, { address: '' }, { address: 'C <c@x.org>' }];
    const { peopleCombo } = part().field;
    peopleCombo.fire('select', peopleCombo, [new MailAddressModel({ type: 'ctDistributionList', emailAddresses })]);
    await redrawn();
    expect([listed(), changed()]).toEqual([
      ['<b>B</b>', 'C'],
      ['anna', 'b', 'c'],
    ]);
  });

  test('Save takes a typed address in, and refuses half of one', async () => {
    await form.fill({ attendees: [ANNA] });
    await userEvent.type(input(), 'ben@x');
    part().commit();
    // Half an address changes no attendee, yet the text left in the input makes the part changed,
    // and validation stops it.
    expect([part().isChanged(), part().validate().count, changed()]).toEqual([true, 1, undefined]);
    await userEvent.keyboard('.org');
    part().commit();
    expect([part().validate().count, changed()]).toEqual([0, ['anna', 'ben']]);
  });

  test('a click that leaves the input adds its guest, and hits what it was aimed at', async () => {
    await form.fill({ attendees: [ANNA] });
    await userEvent.type(input(), 'ben@x.org');
    // The press takes the focus from the input, which adds Ben. The 400 ms leave time to draw his
    // row before the release, and the checkbox must still get the click.
    await userEvent.click(form.panel.fields.isAllDay.input, { delay: 400 }); // a slow press
    await expect.poll(listed).toEqual(['ben@x.org']);
    expect(form.panel.fields.isAllDay.checked).toBe(true);
  });

  test("the user's changes of the list are merged with those of another window", async () => {
    await form.fill({ attendees: [ANNA, BEN, CLARA] });
    await button('Remove item: Ben').click();
    // The click on the cross has left the focus in the input, so the keys go there.
    await userEvent.keyboard('mine@x.org{Enter}');
    await form.follow({ attendees: [ANNA, BEN, person('Theirs')] });
    // Ben was removed here and stays out although the server still has him. Clara is gone from the
    // server's list, Theirs is new in it, and the user's own addition follows last.
    expect(changed()).toEqual(['anna', 'theirs', 'mine']);
  });

  test("another calendar's owner takes the organizer's place, and is a guest again after that", async () => {
    await form.fill({ attendees: [ANNA, BEN, CLARA] }, { isNew: true });
    // Ben's address in other letters still finds his guest row, which leaves the list. The row
    // passed in is used as it is, so its spelling shows in the result.
    part().exchangeOrganizer({ emailAddress: 'BEN@x.org', role: 'RoleOrganizer' });
    await redrawn();
    expect([changed(), listed()]).toEqual([['BEN', 'clara'], ['Clara']]);
    // These are the same row objects that the list holds. Ben's guest row is remembered by the
    // organizer's object, so a copy would lose it.
    const refused = part().getValues();
    await form.fill({ attendees: [ANNA, BEN, CLARA] }, { isNew: true });
    part().restore(refused);
    // Anna returns with her stored row and Ben with his guest row, so even after a refused save
    // the list equals the stored one.
    part().exchangeOrganizer(ANNA);
    await redrawn();
    expect([changed(), listed()]).toEqual([undefined, ['Ben', 'Clara']]);
  });

  test('a guest sees names only, folded from seven shown rows on, and asks the server nothing', async () => {
    // Seven attendees, but Hall is the room of the location in any letter case, so six rows are
    // shown and none is folded. Ben makes it seven, of which five are drawn.
    const people = [ANNA, HALL, ...['A', 'B', 'C', 'D', 'E'].map((name) => person(name))];
    await form.fill({ location: 'hall', attendees: people }, AS_GUEST);
    expect([listed().length, marks(), form.texts('.attendeeView .row')[0]]).toEqual([6, [], 'Anna (organizer)']);
    await form.fill({ location: 'hall', attendees: [...people, BEN] }, AS_GUEST);
    expect(listed()).toHaveLength(5);
    await button('Show 2 more').click();
    // Neither rooms nor availability are requested for somebody who can't invite.
    expect([listed().length, form.server.methods]).toEqual([7, []]);
  });
});

describe('rooms', () => {
  test('picking the booked room keeps it; another one starts without an answer', async () => {
    await form.fill(BOOKED);
    await answerRooms();
    // The same room again leaves its row alone, and with it the answer.
    await pickRoom('Hall');
    expect([changed(), listed(), marks('.editorLocation')]).toEqual([undefined, ['Ben'], ['PartAccepted']]);
    await pickRoom('Loft');
    await answer({ loft: [busy('Busy', at(14, 9), at(14, 12))] });
    expect([changed(), listed(), marks('.editorLocation')]).toEqual([['anna', 'ben', 'loft'], ['Ben'], ['Busy']]);
    // Typed text is matched after a short delay. The commit below does it at once, and since no
    // room has this name, Loft goes without a successor.
    await userEvent.fill(where().input, 'Outside');
    part().commit();
    expect(changed()).toEqual(['anna', 'ben']);
  });

  test('a late list of rooms matches what Where holds by then, and hides no change', async () => {
    await form.fill(BOOKED);
    await userEvent.fill(where().input, 'Loft');
    await userEvent.type(input(), 'new@x.org{Enter}');
    // The rooms arrive after the new guest, so Loft's row comes last. The user typed the name, so
    // the row counts as a change.
    await answerRooms();
    expect(changed()).toEqual(['anna', 'ben', 'new', 'loft']);
  });

  test('a location that names a room which is not booked is no change, until the user picks the room', async () => {
    await form.fill({ location: 'Loft', attendees: [ANNA] });
    await answerRooms();
    // The values are the stored attendees, without the row that the name Loft has added to the
    // list.
    expect([changed(), part().getValues().attendees]).toEqual([undefined, [ANNA]]);
    await pickRoom('Loft');
    // The text hasn't changed, but the pick turns the implied row into a chosen one.
    expect(changed()).toEqual(['anna', 'loft']);
  });

  test("the former event's location hides no room of the next", async () => {
    await form.fill(BOOKED);
    // The same attendees without a location: nothing ties Hall to the Where field now, so it is
    // listed like a guest.
    await form.fill({ attendees: BOOKED.attendees });
    expect(listed()).toEqual(['Ben', 'Hall']);
  });
});

describe('availability', () => {
  const BUSY_AT_TEN = [busy('Busy', at(14, 10), at(14, 11))];

  test('replies show for the stored time only, and a late answer never tells of another time', async () => {
    await form.fill({ attendees: [ANNA, BEN, CLARA] });
    await answer({ clara: BUSY_AT_TEN });
    // Ben's reply outranks his availability. Clara hasn't replied, so hers is shown.
    expect(marks()).toEqual(['PartAccepted', 'Busy']);

    form.parts.times.setStartEndFields(at(15, 10), at(15, 11));
    // Taken before the time moves again, so this request asks about the 15th.
    const overtaken = form.waiting('FreeBusy.get');
    form.parts.times.setStartEndFields(at(16, 10), at(16, 11));
    await answer({ ben: [busy('Busy', at(15), at(17))] }, overtaken);
    // Ben's late intervals reach into the 16th as well, but they answer an older question and are
    // ignored. His reply was for the stored time and no longer shows either.
    expect(marks()).toEqual(['NotLoadedYet', 'NotLoadedYet']);
    await answer({ clara: [busy('Tentative', at(16), at(17))] });
    expect([marks(), changed()]).toEqual([['Free', 'Tentative'], undefined]);
  });

  test('the all-day switch renews the statuses, up to the end of the last day', async () => {
    await form.fill({ attendees: [ANNA, CLARA], end: at(15, 11) });
    await answer();
    await userEvent.click(form.panel.fields.isAllDay.input);
    expect(form.waiting('FreeBusy.get').map(paramsOf)).toMatchObject([
      { start: formatDate(at(14), 'iso'), end: formatDate(at(16), 'iso') },
    ]);
    // Later than the former end at 11 on the 15th, so it matters only if the whole last day is
    // covered.
    await answer({ clara: [busy('OutOfOffice', at(15, 20), at(15, 21))] });
    expect(marks()).toEqual(['OutOfOffice']);
  });

  test('a list that the server leaves out is never taken from the next address', async () => {
    // Two lists come back for three addresses, and no list says whose it is. Taken by position,
    // Clara's would fall to Far.
    form.server.on('FreeBusy.get', ({ userAddresses }) => ({
      list: userAddresses.filter((address) => address !== 'far@x.org').map(() => BUSY_AT_TEN),
    }));
    await form.fill({ attendees: [ANNA, person('Far'), CLARA] });
    await expect.poll(marks).toEqual(['NotAvailable', 'Busy']);
  });

  test('the grid draws the shown day, and paging it is no change of the time', async () => {
    const places = (selector: string) =>
      [...form.panel.el.querySelectorAll<HTMLElement>(`${selector}:not([hidden])`)].map(
        ({ style }) => `${style.left} ${style.width}`,
      );
    await form.fill({ attendees: [BEN, ANNA], start: at(14, 12), end: at(14, 15) });
    await button('Find meeting time…').click();
    // Both intervals cross midnight and are cut to the 14th. The first becomes 0 to 6 o'clock, 0%
    // and 6/24 = 25%; the second 3 to 24 o'clock, 3/24 = 12.5% and 21/24 = 87.5%.
    await answer({ ben: [busy('Busy', at(13, 20), at(14, 6)), busy('OutOfOffice', at(14, 3), at(15, 2))] });
    expect([form.texts('.calFreeBusyAttendeeName'), listed()]).toEqual([['Anna (organizer)', 'Ben'], []]);
    expect(places('.calFreeBusyTimeSection')).toEqual(['0% 25%', '12.5% 87.5%']);
    // From 12 to 15 o'clock: 12/24 = 50% from the left, 3/24 = 12.5% wide.
    expect(places('.calFreeBusyMeeting')).toEqual(['50% 12.5%']);

    await button('Next').click();
    const overtaken = form.waiting('FreeBusy.get');
    await button('Next').click();
    // The answer for the 15th arrives while the 16th is shown. Its interval would cover that day
    // too, so a box would give the mistake away.
    await answer({ ben: [busy('Busy', at(15), at(17))] }, overtaken);
    expect([places('.calFreeBusyTimeSection'), places('.calFreeBusyMeeting')]).toEqual([[], []]);
    await button('Hide meeting times').click();
    // Ben's reply shows again, which it does for the stored time only: paging has left the time
    // alone.
    expect(marks()).toEqual(['PartAccepted']);
  });

  test('rows far down get their boxes when they are scrolled to', async () => {
    await form.fill({ attendees: [ANNA, ...Array.from({ length: 60 }, (_, n) => person(`G${n}`))] });
    await button('Find meeting time…').click();
    await answer({ g59: BUSY_AT_TEN });
    // G59 is the last of sixty guests, far below the visible rows, and his box is drawn only after
    // scrolling.
    form.panel.el.querySelector('.calFreeBusyLine:nth-last-child(2)')?.scrollIntoView();
    await expect.poll(() => form.texts('.calFreeBusyLine:has(.Busy)')).toEqual(['G59']);
  });
});

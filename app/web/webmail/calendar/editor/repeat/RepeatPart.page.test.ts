/*
 * Drives the Repeat field and its custom-repeat form with real clicks and keys and checks which
 * rule the part would save. Most checks go through `changedRule`, which is undefined as long as
 * the part reports no change of the filled rule. Each test fills the form first, then opens the
 * details or moves the start, and reads the result. The first group runs in both looks, because
 * confirming, Esc and the way of handing over differ there; the second covers the field itself in
 * the newer look. Where a test fills no start of its own, the event begins on a Tuesday.
 */
import { describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type * as api from '../../../api/api.ts';
import { at, type TestParts, useParts } from '../testParts.ts';

/**
 * Assigned by the callback given to `useParts`. The helpers below read it at each call, so they
 * reach the form made last.
 */
let form: TestParts;
const repeat = () => form.parts.repeat;
const changedRule = () => repeat().getChanges().rule;
const dialog = () => page.getByRole('dialog');
const radio = (name: string) => page.getByRole('radio', { name, exact: true });
const openDetails = () => page.getByRole('button', { name: 'Edit repeat settings' }).click();
/**
 * Without `date` the `endBy` is undefined, which means a series without an end.
 */
const rule = (frequency: api.FrequencyType, preciseBy: api.PreciseBy = {}, date?: Date) => ({
  rule: { isSet: true, frequency, preciseBy, endBy: date && { type: 'ByRecurrenceDate' as const, date } },
});

/**
 * Takes a pattern because the looks word the choices differently: `/yearly/i` finds both "Yearly"
 * and "Repeat yearly".
 */
async function choose(text: RegExp): Promise<void> {
  await userEvent.click(repeat().ruleFrequency.input);
  await page.getByRole('option', { name: text }).click();
}

describe.each(['newer', 'older'] as const)('in the %s look', (look) => {
  useParts(look, (made) => (form = made));

  // Each rule could come back from the form in another shape: the days in another order, or an end
  // at 9:00, although a typed end date gets 23:59. None of that may count as a change.
  test.each([
    ['the last day of the month', rule('Monthly', { byMonthDay: [-1] })],
    ['the last workday', rule('Monthly', { byDay: [1, 2, 3, 4, 5], byPosition: [-1], byInterval: 3 })],
    ['workdays', rule('Daily', { byDay: [1, 2, 3, 4, 5] })],
    ['a series that ends in the morning', rule('Weekly', { byDay: [2, 0] }, at(28, 9))],
  ])('confirming the form is no change of %s', async (_, values) => {
    await form.fill(values);
    await openDetails();
    await userEvent.keyboard('{Enter}');
    await expect.element(dialog()).not.toBeInTheDocument();
    expect(changedRule()).toBeUndefined();
  });

  // The stored rule has no `byDay`, yet the form ticks Tuesday (2), so ticking Monday gives [1,
  // 2]. Moving the start from Tuesday to Thursday the 16th then shifts both days by two, to [3,
  // 4].
  test("a further day of a plain weekly event leaves the event's own day, which is ticked", async () => {
    await form.fill(rule('Weekly'));
    await openDetails();
    await userEvent.keyboard('{Enter}');
    expect(changedRule()).toBeUndefined();
    await openDetails();
    await page.getByRole('checkbox', { name: 'Monday' }).click();
    await userEvent.keyboard('{Enter}');
    expect(changedRule()?.preciseBy?.byDay?.toSorted()).toEqual([1, 2]);
    form.parts.times.setStartEndFields(at(16, 10), at(16, 11));
    expect(changedRule()?.preciseBy?.byDay?.toSorted()).toEqual([3, 4]);
  });

  // The stored day is Wednesday (3) in the series' own time zone, while the start falls on Tuesday
  // on the user's clock. Only the sentence follows the user; the rule is left as it is.
  test('a weekly series from another time zone is named by the day on which the user sees it', async () => {
    await form.fill(rule('Weekly', { byDay: [3] }));
    expect([form.texts('.ruleHumanString'), changedRule()]).toEqual([['on Tuesday'], undefined]);
  });

  test('"last day" changed to the day of the start is a change, and the 31st proposes "Last"', async () => {
    await form.fill({ ...rule('Monthly', { byMonthDay: [-1] }), start: at(31, 10), end: at(31, 11) });
    await openDetails();
    await radio('Day 31 of each month').click();
    await userEvent.keyboard('{Enter}');
    // All three lists are empty because "day 31" needs no detail: the date of the start says it.
    expect(changedRule()?.preciseBy).toMatchObject({ byMonthDay: [], byDay: [], byPosition: [] });

    await openDetails();
    await radio('Week of the month').click();
    await userEvent.keyboard('{Enter}');
    // Friday the 31st is the fifth Friday of its month, and the ordinals end at "4th", so the
    // proposal is -1, the last one.
    expect(changedRule()?.preciseBy).toMatchObject({ byDay: [5], byPosition: [-1] });
    expect(form.texts('.ruleHumanString')).toEqual(['on last Friday']);
  });

  test('an invalid form stays open and blocks saving; after Esc nothing of it is left', async () => {
    await form.fill(rule('Weekly'));
    await openDetails();
    // Backspace empties the interval, so Enter must neither close the form nor hand anything over.
    await userEvent.keyboard('{Backspace}{Enter}');
    await expect.element(page.getByRole('textbox', { name: /every/i })).toHaveAttribute('aria-invalid', 'true');
    expect(repeat().validate().texts).toEqual([expect.stringContaining('A number between 1 and 99')]);

    await userEvent.keyboard('{Escape}');
    await expect.element(dialog()).not.toBeInTheDocument();
    // Focus has to return to the button that opened the form, or keyboard users would lose their
    // place.
    expect(document.activeElement?.closest('.btnRuleSetting')).not.toBeNull();
    expect([repeat().validate().count, changedRule()]).toEqual([0, undefined]);
    // Opening the form again under another choice must load that choice's rule without the earlier
    // error.
    await choose(/yearly/i);
    await openDetails();
    expect(repeat().validate().count).toBe(0);
  });

  test.each([
    ['at once', ''],
    ['after a Tab', '{Tab}'],
  ])('the last day is typed %s over the proposed one, and Tab then leads to Save', async (_, first) => {
    await form.fill(rule('Weekly'));
    await openDetails();
    // The last radio button is the end by date. Its proposed date must be replaced by typing,
    // whether or not a Tab comes first.
    await page.getByRole('radio').last().click();
    await userEvent.keyboard(`${first}2/23/2031{Tab}`);
    // The popover of the older look has no Save button, so only the window is checked for it.
    if (look === 'newer') expect(document.activeElement?.textContent?.trim()).toBe('Save');
    await userEvent.keyboard('{Enter}');
    // Months count from 0, so 1 is February. The end is the last minute of the typed day, which
    // keeps an occurrence on that day in the series.
    expect(changedRule()?.endBy?.date).toEqual(new Date(2031, 1, 23, 23, 59));
  });

  // The popover has handed over the 3 as it was typed, before Esc. The window hands over on Save
  // only, so there Esc leaves no change.
  test(`Esc ${look === 'older' ? 'keeps' : 'discards'} a valid change`, async () => {
    await form.fill(rule('Weekly'));
    await openDetails();
    await userEvent.keyboard('3{Escape}');
    expect(changedRule()?.preciseBy?.byInterval).toBe(look === 'older' ? 3 : undefined);
  });
});

describe('the Repeat field', () => {
  useParts('newer', (made) => (form = made));

  test('is followed by its details for the Tab key only while it has some', async () => {
    // Tells whether one Tab from the field lands on the button. A disabled button is no tab stop.
    const isNext = async () => {
      repeat().ruleFrequency.focus();
      await userEvent.tab();
      return document.activeElement?.closest('.btnRuleSetting') !== null;
    };
    await form.fill({});
    expect(await isNext()).toBe(false);
    await form.fill({ ...rule('Weekly'), location: 'Attic' });
    expect(await isNext()).toBe(true);
    await userEvent.keyboard('Town hall'); // by who means the field behind them
    // The first letter has moved the focus to the location and selected "Attic", so the typing
    // replaces it. The null shows that the blank in "Town hall" didn't press the button and open
    // the form.
    expect([form.panel.fields.location.getRawValue(), dialog().query()]).toEqual(['Town hall', null]);
  });

  test('offers "Other" only for the event whose rule needs it, and gives that rule back', async () => {
    const { btnRuleSetting, ruleFrequency } = repeat();
    // The form can't express "every 2 days", hence the choice "Other" and the disabled button.
    await form.fill(rule('Daily', { byInterval: 2 }));
    expect([ruleFrequency.getRawValue(), btnRuleSetting.disabled]).toEqual(['Other', true]);
    await choose(/weekly/);
    expect([changedRule()?.frequency, btnRuleSetting.disabled]).toEqual(['Weekly', false]);
    await choose(/Other/);
    // The stored rule was kept while "Weekly" was chosen, so going back to it is no change.
    expect([changedRule(), ...form.texts('.ruleHumanString')]).toEqual([undefined, 'every 2 days']);
    // Filling anew drops the held rules, and with them the reason to offer "Other".
    await form.fill();
    expect(ruleFrequency.choices.map(({ value }) => value)).not.toContain('Other');
  });

  test("follows the server's rule until the user has chosen one", async () => {
    await form.fill(rule('Daily'));
    await form.follow(rule('Yearly'));
    expect([repeat().ruleFrequency.getValue(), changedRule()]).toEqual(['Yearly', undefined]);
    await choose(/weekly/);
    // By now the user has chosen "Weekly", so the server's new rule may only replace the one to
    // compare with.
    await form.follow(rule('Daily'));
    expect(changedRule()?.frequency).toBe('Weekly');
  });

  test('says on which days the series will be when its start has moved', async () => {
    await form.fill(rule('Weekly', { byDay: [2] }));
    // The start goes from Tuesday to Wednesday the 15th, and the sentence moves along. No change
    // is reported, as the rule has only moved with its start.
    form.parts.times.setStartEndFields(at(15, 10), at(15, 11));
    await expect.poll(() => form.texts('.ruleHumanString')).toEqual(['on Wednesday']);
    expect(changedRule()).toBeUndefined();
  });

  test('refuses a changed rule that ends before the start, but lets one occurrence move past the end', async () => {
    await form.fill(rule('Weekly', {}, at(21, 23, 59)));
    form.parts.times.setStartEndFields(at(22, 10), at(22, 11));
    // The start on the 22nd lies past the end on the 21st, but the rule is still the stored one,
    // so nothing is refused.
    expect(repeat().validate().count).toBe(0);
    // The interval of 2 makes it a changed rule, and now the same dates are refused.
    repeat().restore(rule('Weekly', { byInterval: 2 }, at(21, 23, 59)));
    expect(repeat().validate().texts).toEqual([expect.stringContaining('not a valid recurrence end date')]);
    form.parts.times.setStartEndFields(at(21, 10), at(21, 11));
    // A start at 10:00 on the last day itself is accepted, because the check compares days and not
    // times.
    expect(repeat().validate().count).toBe(0);
  });
});

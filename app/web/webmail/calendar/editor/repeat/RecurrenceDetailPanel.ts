/*
 * Turns a repeat rule into form fields and reads the fields back into a rule. The frequency is not
 * edited here: it comes with the rule given to setValue, decides which fields are visible and is
 * copied into the result of getValue. updateOptions builds on the rule stored by setValue, so it
 * has to run after it, and again when the event's times change. Filling by code and typing by the
 * user both pass through the form's change event, and a flag keeps the former from being reported
 * as rulechange.
 */
import { Component, type ComponentEvents } from '../../../../ui/Component.ts';
import { DateField } from '../../../../ui/dates/DateField.ts';
import { startOfDay } from '../../../../ui/dates/days.ts';
import { environment } from '../../../../ui/environment.ts';
import { CheckboxGroup } from '../../../../ui/fields/CheckboxGroup.ts';
import { ComboBox } from '../../../../ui/fields/ComboBox.ts';
import { Form } from '../../../../ui/fields/Form.ts';
import { NumberField } from '../../../../ui/fields/NumberField.ts';
import { RadioGroup } from '../../../../ui/fields/RadioGroup.ts';
import { child, html, type Markup } from '../../../../ui/render.ts';
import type * as api from '../../../api/api.ts';
import { dayInitials, dayNames } from '../../../locale/dateNames.ts';
import { region } from '../../../locale/region.ts';
import { tr } from '../../../locale/translate.ts';
import { ALL_DAYS, hasSameNumbers, isWorkdays, WORKDAYS } from '../../data/ruleDetail.ts';
import { lastMinuteOf, RecurrenceRule } from './RecurrenceRule.ts';
import { ordinals } from './ruleSentence.ts';

export interface RecurrenceDetailPanelEvents extends ComponentEvents {
  /** The user has changed a field, and the form is valid. */
  rulechange: [rule: RecurrenceRule];
}

type MonthlyType = 'monthlyByMonthDay' | 'monthlyByPosition';

/** The entries of the weekday list that mean several days. */
const ANY_DAY = -98;
const ANY_WORKDAY = -99;

/**
 * This and the labels below are functions, so look and language are read when a panel is built,
 * not when the module loads.
 */
const isOlder = () => environment.look === 'older';
const repeatOn = () => tr('Repeat on', 'calendar', { t_comment: 'label before days of the week or of the month' });
const onLabel = () =>
  isOlder() ? tr('On', 'calendar', { t_comment: 'label before days of the week or of the month' }) : repeatOn();
const intervalLabel = () =>
  isOlder()
    ? tr('Every', 'calendar', { t_comment: 'label before a number and "week(s)" or "month(s)"' })
    : tr('Repeat every', 'calendar', { t_comment: 'label before a number and "week(s)" or "month(s)"' });
const datePattern = () => region().locales.getHumanReadablePattern(region().patterns.date);

export const invalidEndText = (text: string): string =>
  tr(
    "'%1' is not a valid recurrence end date. Please specify a date following the event start date in format '%2'.",
    'calendar',
    { t_args: [text, datePattern()] },
  );

/** Refines a repeat rule within its frequency: the interval, the days, and the end of the series. */
export class RecurrenceDetailPanel extends Component {
  static override readonly alias: string = 'recurrenceDetailPanel';
  static override readonly cls: string = 'recurrenceDetailPanel layout-fields';
  declare readonly events: RecurrenceDetailPanelEvents;

  /**
   * Has to stand before the fields member, whose initializer reads it.
   */
  readonly #form = this.own(new Form(createFields()));
  readonly fields = this.#form.fields;
  /**
   * The rule last given to setValue. It supplies the frequency, which no field holds, and getValue
   * compares against it.
   */
  #initial = new RecurrenceRule();
  /** The weekday of the event, where the rule names none: it is ticked, and moves with the start while it is alone. */
  #unnamedDays: readonly number[] = [];
  /**
   * True while #fill loads values. The change handler then still enables and disables fields but
   * fires no rulechange.
   */
  #isFilling = false;

  constructor() {
    super();
    const { endBy, endByDate, monthlyByPosition, monthlyByWeekDay, monthlyType, weeklyByWeekDay } = this.fields;
    if (!onLabel().trim()) {
      // the label is blank in Italian, which leaves the groups without a name for screen readers
      for (const { el } of [monthlyType, weeklyByWeekDay]) Object.assign(el, { role: 'group', ariaLabel: repeatOn() });
    }
    const dateLabel = isOlder()
      ? tr('On', 'recurrenceRuleDatePrep', { t_comment: 'a date follows: the repetition ends on this day' })
      : tr('Repeat on', 'recurrenceRuleDatePrep', { t_comment: 'a date follows: the repetition ends on this day' });
    // The options are set here and not in createFields because the date field has to exist before
    // it can stand beside its choice.
    endBy.setOptions([
      { value: 'ByRecurrenceNever', text: tr('Never', 'calendar', { t_comment: 'the repetition never ends' }) },
      { value: 'ByRecurrenceDate', text: dateLabel, beside: [endByDate] },
    ]);
    endByDate.input.setAttribute(
      'aria-label',
      tr('Ends', 'calendar', { t_comment: 'label: when the repetition ends' }),
    );
    monthlyByPosition.input.setAttribute('aria-label', tr('Week of the month', 'calendar'));
    monthlyByWeekDay.input.setAttribute('aria-label', tr('Day', 'calendar'));
    // Tab in the open calendar closes it and leaves the focus where it is. Shift+Tab, and Tab with
    // the calendar closed, keep their usual effect.
    endByDate.on('keydown', (_, event) => {
      if (event.key !== 'Tab' || event.shiftKey || !endByDate.isExpanded) return;
      event.preventDefault(); // it is meant to lead here, where the choice has led already
      endByDate.collapse();
    });
    // The day of the month is unknown until updateOptions gets a start, so its choice begins
    // without text. The call is needed all the same, as it gives monthlyType its two choices.
    this.#labelMonthDay('');
    // Enabling comes first because isValid skips disabled fields: once the user picks "Never", a
    // wrong end date must no longer hold back rulechange. It also has to precede expand, so that
    // the date field is enabled when "On" is picked.
    this.#form.on('change', (_, field) => {
      this.#enableFields();
      if (this.#isFilling) return;
      if (field === endBy) endByDate.expand();
      if (this.isValid()) this.fire('rulechange', this.getValue());
    });
  }

  /** Every field is filled anew, so that nothing stays of a form that was cancelled. */
  setValue(rule: RecurrenceRule): void {
    // Stored before anything is filled, since updateOptions, getValue and #readDetail all refer to
    // it.
    this.#initial = rule;
    const { frequency } = rule;
    const { byDay, byInterval, byPosition } = rule.shownDetail;
    // Folds a list of days into the one entry that the weekday list can show; daysOf does the
    // reverse. A monthly rule with byMonthDay [-1] arrives from shownDetail as all seven days at
    // position -1, and so appears as "Last" and "Day".
    const weekday = byDay.length === ALL_DAYS.length ? ANY_DAY : isWorkdays(byDay) ? ANY_WORKDAY : byDay[0];
    this.#fill({
      interval: byInterval,
      everyRule: rule.isOnWorkdays() ? 'workdays' : 'everyDay',
      weeklyByWeekDay: byDay,
      monthlyType: byPosition.length > 0 ? 'monthlyByPosition' : 'monthlyByMonthDay',
      monthlyByPosition: byPosition[0],
      monthlyByWeekDay: weekday,
      endBy: rule.endBy.type,
      endByDate: rule.endBy.date,
    });
    // Daily shows the choice between workdays and every day, Weekly the interval and the weekdays,
    // Monthly the interval and the monthly choices. A yearly rule is left with the end of the
    // series, which stays visible for every frequency.
    const { everyRule, interval, monthlyType, weeklyByWeekDay } = this.fields;
    interval.setVisible(frequency === 'Weekly' || frequency === 'Monthly');
    interval.unit =
      frequency === 'Monthly'
        ? tr('month(s)', 'calendar', { t_comment: 'unit after a number: "Every" 2 "month(s)"' })
        : tr('week(s)', 'calendar', { t_comment: 'unit after a number: "Every" 2 "week(s)"' });
    // The unit is a plain property, so assigning it does not redraw the field.
    interval.requestUpdate();
    everyRule.setVisible(frequency === 'Daily');
    weeklyByWeekDay.setVisible(frequency === 'Weekly');
    monthlyType.setVisible(frequency === 'Monthly');
  }

  /** Ticks the event's own weekday, proposes the monthly choices by the event's start, and lets the series end no earlier than the event. */
  updateOptions(start: Date | undefined, end: Date | undefined): void {
    const { endByDate } = this.fields;
    const { byDay, byPosition } = this.#initial.shownDetail;
    // Remembered so that #readDetail can tell this proposed tick from a day that the user has
    // chosen. It is empty when the rule names its own days.
    this.#unnamedDays = start && byDay.length === 0 ? [start.getDay()] : [];
    if (byDay.length === 0) this.#fill({ weeklyByWeekDay: this.#unnamedDays });
    if (start && byPosition.length === 0) {
      // Days 1 to 7 are the first of their weekday in the month, 8 to 14 the second: the 13th
      // gives ceil(13 / 7) = 2. Days 29 to 31 give 5, and a fifth occurrence is necessarily the
      // last one, hence -1.
      const week = Math.ceil(start.getDate() / 7);
      this.#fill({ monthlyByPosition: week === 5 ? -1 : week, monthlyByWeekDay: start.getDay() });
    }
    if (start) this.#labelMonthDay(tr('Day %1 of each month', 'calendar', { t_args: [start.getDate()] }));
    // Cut to the start of the day, so that the series may end on the very day on which the event
    // ends.
    endByDate.setMinDate(end && startOfDay(end));
    const lastDay = endByDate.getValue();
    // A later end date is kept. A missing or earlier one becomes the event's end even while
    // "Never" is chosen, so a date is ready when the user switches.
    if (end && (!lastDay || lastDay < startOfDay(end))) this.#fill({ endByDate: end });
  }

  /** The stored rule itself while its fields are unchanged, because it may hold more than they can show. */
  getValue(): RecurrenceRule {
    // Without a chosen or filled-in date, endBy stays undefined, which RecurrenceRule turns into a
    // series that never ends.
    const { endBy, endByDate } = this.#form.allValues;
    const lastDay = endBy === 'ByRecurrenceDate' ? endByDate : null;
    const rule = new RecurrenceRule({
      isSet: true,
      frequency: this.#initial.frequency,
      preciseBy: this.#readDetail(),
      endBy: lastDay ? { type: 'ByRecurrenceDate', date: lastMinuteOf(lastDay) } : undefined,
    });
    // The end is compared by day only, because the new rule ends at 23:59 while the stored one may
    // carry another time. For a stored monthly rule with byMonthDay [15] the fields yield just an
    // interval. equals ignores days of the month, so the stored object is returned and the 15
    // survives.
    return rule.equals(this.#initial, true) ? this.#initial : rule;
  }

  /** Checks the visible and enabled fields only. */
  isValid(): boolean {
    return !this.#form.hasInvalidField();
  }

  /** Marks what is wrong, and puts the caret there. */
  validate(): boolean {
    // filter, unlike find, runs validate on all the fields, so each wrong one is marked and not
    // just the first.
    const [first] = this.#form.getFields().filter((field) => !field.validate());
    first?.focus();
    return first === undefined;
  }

  /**
   * Gives no text, one or two, quoting what was typed and not the parsed value.
   */
  getValidationErrors(): string[] {
    const { endByDate, interval } = this.fields;
    const intervalText = tr(
      "'%1' is not a valid value for the '%2' field. A number between 1 and 99 is expected.",
      'calendar',
      {
        t_args: [interval.getRawValue(), intervalLabel()],
        t_comment: '%1 is what was typed, %2 a label such as "Every"',
      },
    );
    return [
      ...(interval.isValid() ? [] : [intervalText]),
      ...(endByDate.isValid() ? [] : [invalidEndText(endByDate.getRawValue())]),
    ];
  }

  /**
   * Lands on the interval for weekly and monthly rules, on the workday choice for daily ones and
   * on the end of the series for yearly ones.
   */
  override focus(): void {
    const { endBy, everyRule, interval } = this.fields;
    [interval, everyRule, endBy].find((field) => !field.hidden)?.focus();
  }

  /**
   * The two monthly lists and the end date are absent here because they are placed beside their
   * radio choices.
   */
  protected override template() {
    const { endBy, everyRule, interval, monthlyType, weeklyByWeekDay } = this.fields;
    return html`${child(interval)}${child(everyRule)}${child(weeklyByWeekDay)}${child(monthlyType)}${child(endBy)}`;
  }

  /**
   * Takes any subset of the fields. The flag covers only change events raised before load returns.
   * Old error marks are cleared afterwards, and the fields are enabled to match the new choices.
   */
  #fill(values: Parameters<Form<ReturnType<typeof createFields>>['load']>[0]): void {
    this.#isFilling = true;
    this.#form.load(values);
    this.#isFilling = false;
    this.#form.clearInvalid();
    this.#enableFields();
  }

  /**
   * A field beside a radio choice is usable only while that choice is selected. This also keeps it
   * out of isValid otherwise.
   */
  #enableFields(): void {
    const { endBy, endByDate, monthlyByPosition, monthlyByWeekDay, monthlyType } = this.fields;
    endByDate.setDisabled(endBy.getValue() !== 'ByRecurrenceDate');
    for (const list of [monthlyByPosition, monthlyByWeekDay]) {
      list.setDisabled(monthlyType.getValue() !== 'monthlyByPosition');
    }
  }

  /**
   * setOptions takes the whole list, so the second choice is passed again, with the same two lists
   * beside it, although only the first text changes.
   */
  #labelMonthDay(text: string): void {
    const { monthlyByPosition, monthlyByWeekDay, monthlyType } = this.fields;
    monthlyType.setOptions([
      { value: 'monthlyByMonthDay', text },
      {
        value: 'monthlyByPosition',
        text: html`<span role="img" aria-label=${tr('Week of the month', 'calendar')}></span>`,
        beside: [monthlyByPosition, monthlyByWeekDay],
      },
    ]);
  }

  /**
   * Members left out get their defaults in RecurrenceRule, such as an interval of 1 for daily and
   * yearly rules, whose interval field is hidden.
   */
  #readDetail(): api.PreciseBy {
    const { everyRule, interval, monthlyByPosition, monthlyByWeekDay, monthlyType, weeklyByWeekDay } =
      this.#form.allValues;
    const byInterval = interval ?? 1;
    switch (this.#initial.frequency) {
      case 'Daily':
        return everyRule === 'workdays' ? { byDay: [...WORKDAYS] } : {};
      case 'Weekly':
        // If only the proposed day is ticked, the list stays empty and the rule goes on following
        // the start. For a Wednesday event whose rule names no day, ticks of [3] give [], while
        // [3, 5] is saved as it is.
        return { byInterval, byDay: hasSameNumbers(weeklyByWeekDay, this.#unnamedDays) ? [] : [...weeklyByWeekDay] };
      case 'Monthly':
        // No byMonthDay is written, because the day follows from the event's start.
        if (monthlyType === 'monthlyByMonthDay') return { byInterval };
        return { byInterval, byPosition: [monthlyByPosition], byDay: [...daysOf(monthlyByWeekDay)] };
      default:
        return {};
    }
  }
}

/** A number with its unit behind it. */
class IntervalField extends NumberField {
  unit = '';

  protected override body(): Markup {
    return html`${super.body()}<span>${this.unit}</span>`;
  }
}

/**
 * Unfolds an entry of the weekday list. The two special codes are negative, so they can't clash
 * with the weekday numbers 0 to 6.
 */
const daysOf = (code: number) => (code === ANY_DAY ? ALL_DAYS : code === ANY_WORKDAY ? WORKDAYS : [code]);

/**
 * Each call makes new fields, so panels share none. endBy and monthlyType start without choices;
 * the constructor adds them, since they refer to other fields made here.
 */
function createFields() {
  const names = dayNames();
  const initials = dayInitials();
  // Weekdays are numbered as by Date.getDay, with 0 for Sunday, which therefore moves to the end
  // of a week that starts on Monday.
  const fromMonday = [...WORKDAYS, 6, 0];
  const interval = new IntervalField({
    cls: 'interval',
    label: intervalLabel(),
    value: 1,
    minValue: 1,
    maxValue: 99,
    allowBlank: false,
    selectOnFocus: true,
  });
  // Goes with the maximum of 99: a third digit can't be typed.
  interval.input.maxLength = 2;
  return {
    interval,
    everyRule: new RadioGroup<'workdays' | 'everyDay'>({
      label: tr('Repeat', 'calendar', { t_comment: 'a noun: label before how an event repeats' }),
      value: 'everyDay',
      isColumn: true,
      options: [
        { value: 'workdays', text: tr('On weekdays only', 'calendar') },
        { value: 'everyDay', text: tr('Every day', 'calendar') },
      ],
    }),
    weeklyByWeekDay: new CheckboxGroup<number>({
      label: onLabel(),
      ...(isOlder()
        ? { rows: WORKDAYS.length, options: fromMonday.map((value) => ({ value, text: names[value] })) }
        : {
            asButtons: true,
            options: ALL_DAYS.map((value) => ({ value, text: initials[value], name: names[value] })),
          }),
    }),
    monthlyType: new RadioGroup<MonthlyType>({
      label: onLabel(),
      value: 'monthlyByMonthDay',
      isColumn: true,
      options: [],
    }),
    monthlyByPosition: new ComboBox<number>({
      cls: 'monthlyByPosition',
      value: 1,
      choices: [
        ...ordinals().map((text, n) => ({ value: n + 1, text })),
        {
          value: -1,
          text: tr('Last', 'calendar', {
            t_comment: 'before a day\'s name from a list, "Day" or "Weekday": on the last … of the month',
          }),
        },
      ],
    }),
    monthlyByWeekDay: new ComboBox<number>({
      cls: 'monthlyByWeekDay',
      value: 0,
      choices: [
        ...(environment.firstWeekday === 1 ? fromMonday : ALL_DAYS).map((value) => ({ value, text: names[value] })),
        { value: ANY_DAY, text: tr('Day', 'calendar'), startsGroup: true },
        {
          value: ANY_WORKDAY,
          text: tr('Weekday', 'calendar', { t_comment: 'any day from Monday to Friday; follows "1st" or "Last"' }),
        },
      ],
    }),
    endBy: new RadioGroup<api.EndByType>({
      label: tr('Ends', 'calendar'),
      value: 'ByRecurrenceNever',
      isColumn: true,
      options: [],
    }),
    endByDate: new DateField({ cls: 'endByDate', emptyText: datePattern(), selectOnFocus: true }),
  };
}

/**
 * Types only, with no effect at run time. The key has to match the static alias of the class.
 */
declare global {
  interface ComponentAliases {
    recurrenceDetailPanel: RecurrenceDetailPanel;
  }
}

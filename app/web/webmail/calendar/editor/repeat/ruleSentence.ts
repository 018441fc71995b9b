/*
 * Puts a repeat rule into words in the user's language, such as "every 2 weeks on Monday and
 * Friday until …". `ruleSentence` builds the parts for frequency, days, months and end in this
 * order, and each part is empty when the rule has nothing to say there. `join` drops empty parts
 * and puts the language's own joints between the rest. The texts are looked up when a sentence is
 * made, so they follow the current language.
 */
import type * as api from '../../../api/api.ts';
import { namesWithin } from '../../../locale/dateNames.ts';
import { type DateFormat, formatDateWithin } from '../../../locale/formatDate.ts';
import { currentLanguage } from '../../../locale/namespace.ts';
import { tr, trLater } from '../../../locale/translate.ts';
import { isWorkdays, type RuleDetail } from '../../data/ruleDetail.ts';

/** The texts between the parts of the sentence, between listed names and between all other words. */
interface Joints {
  part: string;
  name: string;
  word: string;
}

/**
 * The joints for all languages that have no entry below.
 */
const BLANKS: Joints = { part: ' ', name: ', ', word: ' ' };
/** Languages without blanks. Japanese puts a label before each part, which needs a mark in front. */
const OTHER_JOINTS: Record<string, Joints> = {
  ja: { part: '、', name: '、', word: '' },
  zh: { part: '', name: '、', word: '' },
};
const joints = () => OTHER_JOINTS[currentLanguage()] ?? BLANKS;

/** One letter for each day, from Sunday on. */
const ORDINAL_ENDINGS: Record<string, string> = { it: 'ª°°°°°°', pt: 'ºªªªªªº', ru: 'еййяйяя' };

/**
 * `lastDay` is undefined for a series without an end, and the sentence then has no "until".
 */
interface WordedRule {
  frequency: api.FrequencyType;
  preciseBy: RuleDetail;
  isCompatible: boolean;
  lastDay: Date | undefined;
}

/**
 * Three wordings for each frequency: `word` stands alone or begins a sentence, `each` is joined to
 * one, and `everyFew` takes an interval of 2 or more.
 */
const FREQUENCIES = {
  Daily: {
    word: trLater('Daily', 'calendar', { t_comment: 'how an event repeats; also begins the sentence "Daily until …"' }),
    each: trLater('every day', 'calendar', { t_comment: 'of an event; also "Weekly every day"' }),
    everyFew: trLater('every %1 [day|days]', 'calendar', {
      t_comment: 'joined to a sentence: "every 2 days until May 5"; %1 is 2 or more',
    }),
  },
  Weekly: {
    word: trLater('Weekly', 'calendar', {
      t_comment: 'how an event repeats; also begins the sentence "Weekly on Monday"',
    }),
    each: trLater('every week', 'calendar', { t_comment: 'joined to a sentence: "every week in May"' }),
    everyFew: trLater('every %1 [week|weeks]', 'calendar', { t_comment: '%1 is 2 or more' }),
  },
  Monthly: {
    word: trLater('Monthly', 'calendar', {
      t_comment: 'how an event repeats; also begins the sentence "Monthly on the 1st …"',
    }),
    each: trLater('every month', 'calendar', { t_comment: 'joined to a sentence: "every month on 1st or 3rd Friday"' }),
    everyFew: trLater('every %1 [month|months]', 'calendar', { t_comment: '%1 is 2 or more' }),
  },
  Yearly: {
    word: trLater('Yearly', 'calendar', {
      t_comment: 'how an event repeats; also begins the sentence "Yearly in May"',
    }),
    each: trLater('every year', 'calendar', { t_comment: 'joined to a sentence: "every year in May or June"' }),
    everyFew: trLater('every %1 [year|years]', 'calendar', { t_comment: '%1 is 2 or more' }),
  },
};

/**
 * Used in place of the wording for days when a daily rule is limited to Monday to Friday.
 */
const everyFewWeekdays = trLater('every %1 [weekday|weekdays]', 'calendar', {
  t_comment: 'Monday to Friday; %1 is 2 or more',
});
const or = () => tr('or', 'calendar', { t_comment: 'joined to a sentence: "on 1st or 3rd Monday", "in May or June"' });
const and = () => tr('and', 'calendar', { t_comment: 'joined to a sentence: "on Monday and Friday"' });

export const frequencyWord = (frequency: api.FrequencyType): string => FREQUENCIES[frequency].word();

/** "1st" to "4th". */
export const ordinals = (): string[] => [
  tr('1st', 'calendar', { t_comment: 'joined to a sentence: "on 1st Monday"; also a choice before a day\'s name' }),
  tr('2nd', 'calendar'),
  tr('3rd', 'calendar'),
  tr('4th', 'calendar'),
];

/** A rule in words. Days of the month aren't named, because the event's date shows them. */
export function ruleSentence(rule: WordedRule, includeFreq: boolean, dateFormat: DateFormat): string {
  const { frequency, preciseBy, lastDay } = rule;
  const hasTooManyDays = frequency !== 'Daily' && preciseBy.byDay.length > 7;
  // A frequency without an entry in the table has to stop here, because `frequencyPart` takes its
  // texts from that entry and would throw.
  if (hasTooManyDays || !Object.hasOwn(FREQUENCIES, frequency)) return tr('Incompatible repeat rule', 'calendar');
  // Months count from 1, so 5 and 6 give "May or June" for a yearly rule and "May and June" for
  // the others.
  const months = nameList(preciseBy.byMonth, namesWithin('month', 'long'), 1, frequency === 'Yearly' ? or() : and());
  return join(joints().part, [
    frequencyPart(rule, includeFreq),
    dayPart(rule),
    months && words(tr('in', 'calendar', { t_comment: 'joined to a sentence: "Yearly in May"' }), months),
    lastDay &&
      words(
        tr('until', 'calendar', { t_comment: 'joined to a sentence: "Daily until May 5"' }),
        formatDateWithin(lastDay, dateFormat),
      ),
  ]);
}

function frequencyPart({ frequency, preciseBy, isCompatible }: WordedRule, includeFreq: boolean): string {
  const count = preciseBy.byInterval;
  const { word, each, everyFew } = FREQUENCIES[frequency];
  const isOnWorkdays = frequency === 'Daily' && isWorkdays(preciseBy.byDay);
  // An interval is named even without `includeFreq`, since the frequency alone doesn't tell it.
  // Intervals of 0 and 1 go on to the plain wordings.
  if (count > 1) {
    // The plural form goes by the bare number, as the text put in may carry an ending, such as
    // "2:a".
    return (isOnWorkdays ? everyFewWeekdays : everyFew)({ t_args: [intervalText(count)], t_pluralityBy: count });
  }
  if (isOnWorkdays) return tr('every weekday', 'calendar', { t_comment: 'an event from Monday to Friday' });
  if (includeFreq) return word();
  // Without `includeFreq`, a rule that the form can express adds nothing here. One that it can't
  // gets "every month" or the like, except for a daily rule.
  return isCompatible || frequency === 'Daily' ? '' : each();
}

function dayPart({ frequency, preciseBy: { byDay, byPosition } }: WordedRule): string {
  // A daily rule never names its days here; Monday to Friday is covered by `frequencyPart`.
  if (byDay.length === 0 || frequency === 'Daily') return '';
  const on = tr('on', 'calendar', {
    t_comment: 'joined to a sentence: "Weekly on Monday", "Monthly on last Friday"',
  });
  // The order matters to `nameList`: positions 1 to 4 find their ordinals, -1 takes the final
  // entry "last", and 5 falls on that entry too.
  const positions = [
    ...ordinalsFor(byDay),
    tr('last', 'calendar', { t_comment: 'joined to a sentence: "on last Friday"' }),
  ];
  // Without positions the list is empty, and only "on" is left.
  const onWhich = words(on, nameList(byPosition, positions, 1, or()));
  const hasPosition = byPosition.length > 0;
  if (isWorkdays(byDay))
    return hasPosition
      ? words(
          onWhich,
          tr('weekday', 'calendar', { t_comment: 'joined to a sentence: "on 1st weekday", "on last weekday"' }),
        )
      : tr('on weekdays', 'calendar', {
          t_comment: 'joined to a sentence: "every 2 weeks on weekdays", from Monday to Friday',
        });
  // All seven days mean any day: "every day" without a position, "on last day" for -1 alone.
  // Positions 1 and -1 together give "on 1st or last day".
  if (byDay.length === 7) {
    if (!hasPosition) return FREQUENCIES.Daily.each();
    return byPosition.join() === '-1'
      ? words(on, tr('last day', 'calendar', { t_comment: 'joined to a sentence: "Monthly on last day"' }))
      : words(onWhich, tr('day', 'calendar', { t_comment: 'joined to a sentence: "on 1st day"' }));
  }
  // Days count from 0 for Sunday. A weekly series takes place on all of its days, hence "and";
  // elsewhere it is one of them, as in "on 1st Monday or Tuesday".
  return words(onWhich, nameList(byDay, namesWithin('weekday', 'long'), 0, frequency === 'Weekly' ? and() : or()));
}

/** In some languages an ordinal takes the gender of the day's name: "2ª segunda-feira", but "2º domingo". */
function ordinalsFor(byDay: readonly number[]): string[] {
  // The first day decides the ending. With workdays or all seven days no day's name follows, so
  // the ordinals stay as translated. In Portuguese, `byDay` [1] finds "ª", which replaces the last
  // character of each ordinal.
  const ending = isWorkdays(byDay) || byDay.length === 7 ? undefined : ORDINAL_ENDINGS[currentLanguage()]?.[byDay[0]];
  return ordinals().map((text) => (ending ? text.slice(0, -1) + ending : text));
}

/** Swedish takes an ordinal there: "var 2:a vecka". */
function intervalText(count: number): string {
  if (currentLanguage() !== 'sv') return String(count);
  // The ordinal category "one" covers 2 and 22 but not 12, so they become "2:a", "22:a" and
  // "12:e".
  return `${count}:${new Intl.PluralRules('sv', { type: 'ordinal' }).select(count) === 'one' ? 'a' : 'e'}`;
}

/** "Monday, Tuesday and Friday". `first` is the number of the first name; -1 is the last; others are left out. */
function nameList(numbers: readonly number[], names: readonly string[], first: number, conjunction: string): string {
  // Numbers without a name give undefined and are filtered out before the conjunction is placed,
  // so no joint is left hanging.
  const named = numbers.map((number) => (number === -1 ? names.at(-1) : names[number - first])).filter(Boolean);
  // For [1, 2, 5] with `first` 0, Friday is taken off for the end, and the rest is joined to
  // "Monday, Tuesday" before the conjunction. An empty list gives an empty text.
  const last = named.pop() ?? '';
  return named.length > 0 ? words(named.join(joints().name), conjunction, last) : last;
}

/**
 * Dropping empty texts here lets callers pass parts that may be missing without getting doubled
 * joints.
 */
const join = (joint: string, texts: (string | undefined)[]) => texts.filter(Boolean).join(joint);
const words = (...texts: string[]) => join(joints().word, texts);

/*
 * Builds the rows of hints for a mail search: states, a plain search for the text, people, and
 * sizes, time spans or fields for what was typed. A row joins a heading and a label with the
 * condition in `search`, and where there are alternatives the condition carries the list of them
 * too. The functions keep no state and translate their labels at each call. Which of them are
 * called, and in what order the groups appear, is up to the caller.
 */
import { plainSigns } from '../../../ui/inputMethods.ts';
import { html } from '../../../ui/render.ts';
import type { MailAddressModel } from '../../frame/data/MailAddressModel.ts';
import type { HintRecord, SearchChoice, SearchRecord } from '../../frame/search/searchTypes.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import { writeTightly } from '../../locale/writeNumber.ts';

/**
 * Not applied by `personRow`, which makes one row for the one person it gets: whoever collects the
 * people has to cut the list.
 */
export const MAX_PEOPLE = 5;

/**
 * The order within a pair doesn't matter, but the words must be spelled as in `flagValues`, or
 * `flagRows` would go on offering the opposite. "is:important" is in no pair.
 */
const OPPOSITES = [
  ['is:read', 'is:unread'],
  ['is:flagged', 'is:notflagged'],
  ['is:answered', 'is:notanswered'],
  ['has:attachment', 'has:noattachment'],
];

/**
 * The order here is the order of the offered rows. It is a function so that `tr` runs when rows
 * are made, not when the module is loaded.
 */
const flagValues = (): SearchChoice[] => [
  { name: tr('Flagged', 'search', { t_comment: 'mails with a flag' }), value: 'is:flagged' },
  { name: tr('Not flagged', 'search'), value: 'is:notflagged' },
  { name: tr('Read', 'search', { t_comment: 'a participle: mails that have been read' }), value: 'is:read' },
  { name: tr('Unread', 'search'), value: 'is:unread' },
  { name: tr('Important', 'search'), value: 'is:important' },
  { name: tr('Answered', 'search', { t_comment: 'mails that have been answered' }), value: 'is:answered' },
  { name: tr('Not answered', 'search'), value: 'is:notanswered' },
  { name: tr('Attachment', 'search', { t_comment: 'mails with a file' }), value: 'has:attachment' },
  { name: tr('No attachment', 'search'), value: 'has:noattachment' },
];

/**
 * `targetRows` picks from this list by position, so an entry that is added or moved here changes
 * the fields it offers.
 */
const targetValues = (): SearchChoice[] => [
  {
    name: tr('Entire Message', 'search'),
    value: 'all',
    display: tr('Any', 'search', { t_comment: 'look for the words anywhere in the mail' }),
  },
  { name: tr('Subject', 'search'), value: 'subject' },
  { name: tr('Sender', 'search'), value: 'sender' },
  { name: tr('Recipients', 'search'), value: 'recipients' },
];

/** The states that aren't asked for yet, neither themselves nor by their opposite. */
export function flagRows(usedWords: readonly string[]): HintRecord[] {
  // A word from a pair is replaced by both of its words, any other stays as it is: "is:unread"
  // becomes "is:read" and "is:unread", so that neither is offered.
  const used = usedWords.flatMap((word) => OPPOSITES.find((pair) => pair.includes(word)) ?? word);
  // Each row gets the whole list as its alternatives, including the states that are filtered out
  // as rows.
  const valueSelect = flagValues();
  return valueSelect
    .filter(({ value }) => !used.includes(value))
    .map(({ name, value }) => ({
      category: tr('Other', 'search', { t_comment: 'heading above further conditions' }),
      display: name,
      search: { value, valueSelect },
    }));
}

/**
 * With `search: true` the row holds no condition of its own; the text appears in the label alone.
 */
export function searchRow(text: string): HintRecord {
  return { category: '', display: tr('Search for "%1"', 'common', { t_args: [text] }), search: true };
}

/**
 * A group has no address, and is searched by its name. With a `target` the row is one of the search box's own hints.
 */
export function personRow(person: MailAddressModel, target?: string): HintRecord {
  // A missing name becomes an empty string, so that the fallbacks below work for null and blank
  // names alike.
  const name = person.get('displayName')?.trim() ?? '';
  const address = person.get('mailAddress');
  const shown = person.isDistributionList() ? person.get('displayAddress') : `<${address}>`;
  // Label and value fall back in opposite directions: the label prefers the name and takes the
  // address if there is none, the value prefers the address and takes the name for a group.
  return {
    id: person.id,
    category: target ? tr('People', 'search') : '',
    display: html`<bdi class="name">${shownText(name)}</bdi> <bdi class="address">${shown}</bdi>`,
    search: { display: shownText(name) || address, value: address || name, target, targetSelect: targetValues() },
  };
}

/** Sizes and time spans for a number; for any other text the fields in which it may occur. */
export function targetRows(text: string): HintRecord[] {
  const category = tr('Search in', 'search', { t_comment: 'heading: sender, recipients or subject' });
  const row = (display: string, search: SearchRecord): HintRecord => ({ category, display, search });
  // This form serves the test for a number and the sizes; the field rows search for the text as it
  // was passed in.
  const number = plainSigns(text);
  // One to eight digits, perhaps a fraction, perhaps a unit letter in either case. "2.5k" passes,
  // whereas "123456789" has nine digits and is looked for in the fields.
  if (!/^\d{1,8}(\.\d{1,8})?[kmg]?$/i.test(number)) {
    const targetSelect = targetValues();
    // The first choice, the entire message, is skipped: these rows are for single fields.
    const [, subject, sender, recipients] = targetSelect;
    return [sender, recipients, subject].map(({ name, value: target }) =>
      row(name, { display: text, value: text, target, targetSelect }),
    );
  }
  // A bare number counts as megabytes, "1234" becoming "1234M". From here on the last character is
  // a unit letter, which the next lines rely on.
  const size = /\d$/.test(number) ? `${number}M` : number;
  const units: Record<string, string> = { k: tr('kB', 'common'), m: tr('MB', 'common'), g: tr('GB', 'common') };
  // "2.5k" is split into 2.5 and "k". The letter is lowered because the pattern also accepts "K".
  const shownSize = writeTightly(Number(size.slice(0, -1)), units[size.slice(-1).toLowerCase()] ?? '');
  // The label shows the number in the user's notation, but the value keeps the typed form: "size",
  // ">" and "2.5k".
  const sizeRow = (label: string, operation: string) =>
    row(`${label} ${shownSize}`, {
      display: `${tr('Size', 'mail')} ${operation} ${size}`,
      target: 'size',
      operation,
      value: size,
    });
  const rows = [
    sizeRow(tr('Size greater than', 'search', { t_comment: 'a size such as "5MB" follows' }), '>'),
    sizeRow(tr('Size less than', 'search'), '<'),
  ];
  // Time spans need a whole number of at most three digits; "1234", "2.5" and "5k" get the two
  // size rows alone.
  if (!/^\d{1,3}$/.test(number)) return rows;
  // Leading zeros vanish here: "007" gives "last:7:days", while its size stays "007M".
  const count = Number(number);
  // The keys become part of the search value, as in "last:3:days", so they must not be translated
  // or renamed. Their order is that of the rows.
  const spans = {
    days: tr('Last %1 [day|days]', 'search', { t_args: [count], t_pluralityBy: count }),
    weeks: tr('Last %1 [week|weeks]', 'search', { t_args: [count], t_pluralityBy: count }),
    months: tr('Last %1 [month|months]', 'search', { t_args: [count], t_pluralityBy: count }),
    years: tr('Last %1 [year|years]', 'search', { t_args: [count], t_pluralityBy: count }),
  };
  const spanRows = Object.entries(spans).map(([unit, label]) =>
    row(label, { target: 'date', value: `last:${count}:${unit}` }),
  );
  return [...rows, ...spanRows];
}

/*
 * Makes the 400 mails of the demo mailbox by repeating a short table of letters. The table mixes
 * long names, other scripts, an empty text and several marks, so that the rows show how they cope
 * with each.
 */
import type { ListRecord } from '../../ui/lists/ListData.ts';

export interface DemoMail extends ListRecord {
  from: string;
  address: string;
  subject: string;
  /**
   * May be empty, as for 'Lunch?'; the preview then puts in a sentence of its own.
   */
  start: string;
  /**
   * Finished text such as '09:41' or 'Mon', not a date that could be sorted.
   */
  when: string;
  isUnread: boolean;
  /**
   * Names of icon classes. 'unread' is not among them, as it becomes `isUnread`.
   */
  marks: readonly string[];
}

const LETTERS: readonly [
  from: string,
  address: string,
  subject: string,
  start: string,
  when: string,
  marks?: string,
][] = [
  [
    'Nadia Ferrand',
    'nadia',
    'Offer for the new hall',
    'Good morning, the figures you asked for are attached',
    '09:41',
    'unread mailHasAttachment',
  ],
  [
    'Tomasz Wilk',
    'tomasz',
    'Re: Timetable for Thursday',
    'That works for me. Shall we meet at the north entrance?',
    '09:12',
  ],
  [
    'Travel desk',
    'travel',
    'Your booking is confirmed',
    'Train 512 leaves at 07:04 from platform 3',
    '08:30',
    'mailHasFlag',
  ],
  [
    'Ines Oyelaran-Castellanos von der Weidenstrasse',
    'ines',
    'Minutes of the meeting with the board and everybody else who came',
    'Please find below',
    'Yesterday',
    'unread',
  ],
  [
    '佐藤 美咲',
    'misaki',
    '見積書の件',
    'お世話になっております。添付の見積書をご確認ください',
    'Yesterday',
    'mailHasAttachment',
  ],
  ['Build server', 'build', 'All 1,204 checks passed', 'Finished after 94 seconds', 'Yesterday'],
  ['Per Lindqvist', 'per', 'Lunch?', '', 'Mon'],
  ['مريم الحسن', 'maryam', 'الفواتير', 'مرحبا، أرسلت لك الفواتير', 'Mon'],
  [
    'Office of the southern region',
    'office',
    'Keys for the new building',
    'From Monday on the east door opens with the card',
    'Mon',
  ],
  ['Karel Dvořák', 'karel', 'Re: Re: Floor plan', 'I have marked the two walls that can go', '14 Mar', 'isAnswered'],
  ['Amara Diallo', 'amara', 'Photos of the site', 'Taken this morning, before the rain', '14 Mar', 'mailHasAttachment'],
  ['Print shop', 'print', 'Your order is ready', '250 cards, two sides, matt', '13 Mar'],
  ['Lena Brandt', 'lena', 'Holiday list', 'Could everybody add their weeks until Friday?', '12 Mar'],
];

/**
 * The table has 13 letters, so mail 13 is the first letter again. The id comes from `n` and stays
 * unique.
 */
export const MAILS: DemoMail[] = Array.from({ length: 400 }, (_, n) => {
  const [from, address, subject, start, when, marks = ''] = LETTERS[n % LETTERS.length];
  // Splitting an empty string gives `['']`, and the filter drops that nameless mark. 'unread
  // mailHasAttachment' ends as `isUnread: true` with the marks `['mailHasAttachment']`.
  const names = marks.split(' ').filter(Boolean);
  return {
    id: String(n),
    from,
    address: `${address}@example.org`,
    subject,
    start,
    when,
    isUnread: names.includes('unread'),
    marks: names.filter((name) => name !== 'unread'),
  };
});

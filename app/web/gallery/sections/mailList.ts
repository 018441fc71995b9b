/*
 * Builds real mail models from short records and shows them in two real list views side by side,
 * one with the first words of each mail and one without. Every record is laid over common
 * defaults, gets a time from a second table, and goes through a list in memory into the view. The
 * choice between the two looks is made through the shared settings, not through an argument of the
 * view.
 */
import { MemoryList } from '../../ui/lists/ListData.ts';
import { child, html } from '../../ui/render.ts';
import { settings } from '../../webmail/frame/start/SettingsManager.ts';
import { MailModel } from '../../webmail/mail/data/MailModel.ts';
import { MailListView } from '../../webmail/mail/list/MailListView.ts';

export const title = 'Mail list';
export const order = 62;

const MAIL = {
  isSeen: true,
  isDraft: false,
  size: 24_000,
  preview: 'Good morning, the figures you asked for are ready',
};
const MAILS = [
  { name: 'Nadia Ferrand', subject: 'Offer for the new hall', isSeen: false, hasAttachment: true },
  { name: 'Tomasz Wilk', subject: 'Re: Timetable for Thursday', isAnswered: true },
  { name: 'Per', subject: 'Fwd: Lunch?', isForwarded: true, hasAttachment: true, size: 412_000_000 },
  {
    name: 'Travel desk',
    subject: 'Your train leaves earlier',
    priority: 'High',
    exclamationColor: 'Red',
    isSeen: false,
  },
  {
    name: 'Ines Oyelaran-Castellanos von der Weidenstrasse',
    subject: 'Minutes of the meeting with the board of the southern offices in November',
    isFlagged: true,
    flagColor: 'Red',
    isAnswered: true,
    hasAttachment: true,
    priority: 'High',
  },
  {
    name: '佐藤 美咲',
    subject: '見積書の件',
    isFlagged: true,
    flagColor: 'Yellow',
    preview: 'お世話になっております。',
  },
  { name: 'مريم الحسن', subject: 'عرض للقاعة الجديدة', isFlagged: true, preview: 'صباح الخير' },
  { name: '', address: 'build@example.org', subject: ' ', preview: '' },
];

/**
 * Age of each mail in hours, matched to MAILS by index, so both tables must stay equally long; a
 * mail without an entry would get an invalid date. The fourth, 26, becomes 26 × 3,600,000 ms, a
 * day and two hours ago.
 */
const HOURS = [1, 3, 7, 26, 27, 80, 900, 9000];

/**
 * The setting is written before the view is built. The flag is also part of each id, true0 against
 * false0, so that the two lists never share an id.
 */
function list(hasText: boolean): MailListView {
  settings.set('webmail.showMailListBody', hasText);
  const mails = MAILS.map(({ address = 'a@example.org', name, ...mail }, n) =>
    MailModel.from({
      ...MAIL,
      ...mail,
      id: `${hasText}${n}`,
      from: { name, address },
      sendDate: new Date(Date.now() - HOURS[n] * 3_600_000),
    }),
  );
  const view = new MailListView(new MemoryList(mails));
  view.el.style.cssText = 'width:400px;height:640px;border:1px solid var(--line)';
  view.selection.select([mails[1], mails[2]]);
  return view;
}

/** Every mark that a mail can have, with and without the first words; the second and third are selected. */
export const show = () =>
  html`<div style="display:flex;flex-wrap:wrap;gap:var(--space-6)">${[true, false].map((hasText) => child(list(hasText)))}</div>`;

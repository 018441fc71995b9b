/*
 * Draws a still picture of a mail window from fixed data: a bar with tabs, a rail of icons,
 * folders, a list of mails and one opened letter. Three constant tables feed the repeated parts
 * through map, while the letter is written out by hand in the template. No element has a handler,
 * so what looks pressed or selected is decided by the tables and by comparisons in the template.
 * Each call of show makes a new template, and no state is kept between calls.
 */
import { html } from '../../ui/render.ts';
import './mail.css';

export const title = 'A mailbox';
export const order = 10;

/**
 * Each name serves the tabs as their text, and the rail as accessible label and icon class, so a
 * new name also needs an icon class of the same spelling. Only mail is drawn pressed. The 12 on
 * its rail button is written in the template and has to be kept equal to the Inbox count by hand.
 */
const MODULES = ['mail', 'messages', 'calendar', 'contacts', 'tasks', 'notes'];
/**
 * Position matters here: the entry at index 0 is drawn as the selected folder. The count is tested
 * for truth, so a folder without one and a folder with 0 both show no number.
 */
const FOLDERS: [icon: string, name: string, unread?: number][] = [
  ['FSubInbox', 'Inbox', 12],
  ['FSubDrafts', 'Drafts'],
  ['FSubSentItems', 'Sent Items'],
  ['FSubJunkEmail', 'Junk E-mail', 3],
  ['FSubDeletedItems', 'Deleted Items'],
  ['FFolder', 'Projects'],
  ['FFolder', 'Invoices and reminders of the southern offices'],
];
/**
 * The last entry holds words separated by spaces and goes unchanged into the class of the row. It
 * is also searched for clip and flag: 'unread clip' gives two classes and the attachment icon,
 * 'selected' gives a class alone. The search looks for parts of words, so a new mark that contains
 * clip or flag would draw that icon too. The selected mail is the one written out in the reading
 * pane, so both have to change together.
 */
const MAILS: [from: string, subject: string, start: string, when: string, marks?: string][] = [
  ['Nadia Ferrand', 'Offer for the new hall', 'Good morning, the figures you asked for are', '09:41', 'unread clip'],
  ['Tomasz Wilk', 'Re: Timetable for Thursday', 'That works for me. Shall we meet at the', '09:12', 'selected'],
  ['Travel desk', 'Your booking is confirmed', 'Train 512 leaves at 07:04 from platform 3', '08:30', 'flag'],
  ['Ines Oyelaran-Castellanos', 'Minutes of the meeting with the board', 'Please find below', 'Yesterday', 'unread'],
  ['佐藤 美咲', '見積書の件', 'お世話になっております。添付の', 'Mon', 'clip'],
  ['Build server', 'All 1,204 checks passed', 'Finished after 94 seconds', 'Mon'],
  ['Per Lindqvist', 'Lunch?', '', '14 Mar'],
];

/** A picture of the frame in plain HTML: it proves the tokens against each other before the real screens do. */
export const show = () => html`
  <div class="sample">
    <header class="sample-bar">
      <img src=${new URL('../../webmail/styles/brand/qvi.svg', import.meta.url).href} width="28" height="28" alt="" />
      <strong>Halvern Quorvel®</strong>
      <label class="sample-search"><span class="icon search"></span><input placeholder="Search" /></label>
      <nav class="sample-tabs">
        ${MODULES.map((name) => html`<button class=${name === 'mail' ? 'pressed' : ''}>${name}</button>`)}
      </nav>
      <span class="sample-gap"></span>
      <button class="sample-tool" aria-label="Settings"><span class="icon settings"></span></button>
      <span class="sample-face">MO</span>
    </header>
    <nav class="sample-rail">
      ${MODULES.map(
        (name) => html`
          <button class=${name === 'mail' ? 'pressed' : ''} aria-label=${name}>
            <span class="icon ${name}"></span>${name === 'mail' ? html`<b>12</b>` : ''}
          </button>`,
      )}
    </nav>
    <aside class="sample-folders">
      <button class="button default"><span class="icon compose"></span>New Email</button>
      ${FOLDERS.map(
        ([icon, name, unread], at) => html`
          <div class="sample-folder ${at === 0 ? 'selected' : ''}">
            <span class="icon ${icon}"></span><span class="ellipsis">${name}</span>${unread ? html`<b>${unread}</b>` : ''}
          </div>`,
      )}
    </aside>
    <div class="sample-list">
      ${MAILS.map(
        ([from, subject, start, when, marks = '']) => html`
          <div class="sample-mail ${marks}">
            <span class="sample-from ellipsis">${from}</span>
            <span>
              ${marks.includes('clip') ? html`<span class="icon mailHasAttachment"></span>` : ''}
              ${marks.includes('flag') ? html`<span class="icon mailHasFlag"></span>` : ''}
            </span>
            <time>${when}</time>
            <span class="sample-subject ellipsis">${subject} <small>${start}</small></span>
          </div>`,
      )}
    </div>
    <article class="sample-read">
      <div class="sample-tools">
        <button class="button flat"><span class="icon reply"></span>Reply</button>
        <button class="button flat"><span class="icon replyAll"></span>Reply All</button>
        <button class="button flat"><span class="icon forward"></span>Forward</button>
        <button class="button flat iconOnly" aria-label="Delete"><span class="icon delete"></span></button>
        <button class="button flat iconOnly" aria-label="More"><span class="icon more"></span></button>
      </div>
      <div class="sample-letter selectable">
        <h3>Re: Timetable for Thursday</h3>
        <div class="sample-sender">
          <span class="sample-face">TW</span>
          <span><b>Tomasz Wilk</b><br /><small>to me, Nadia Ferrand</small></span>
          <time>Today, 09:12</time>
        </div>
        <p>Hello Mirela,</p>
        <p>That works for me. Shall we meet at the north entrance? I bring the plans and the two samples of the floor, so
          that we can decide on the spot.</p>
        <p>See you on Thursday<br />Tomasz</p>
        <a class="sample-file" href="index.html"><span class="icon mailIconPDF"></span>Plan-2.pdf <small>240 KB</small></a>
      </div>
    </article>
  </div>`;

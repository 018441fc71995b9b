/*
 * Builds the printed page of a single event and sends it to the printer. The occurrence's values
 * pass through formatters into a table of facts, followed by the attendees and the description;
 * writePrintWindow then renders the sheet into the target window before the print dialog opens.
 * Location and description go through a step that turns addresses into links. An HTML description
 * serves only when the plain one is blank, and is first reduced to plain text, so that none of its
 * own markup reaches the sheet.
 */
import { parsePassive } from '../../../ui/fields/richText/passiveMarkup.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { LinkCreator } from '../../common/html/LinkCreator.ts';
import { constants } from '../../frame/start/constants.ts';
import { tr } from '../../locale/translate.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { RecurrenceRule } from '../editor/repeat/RecurrenceRule.ts';
import { ruleOnUsersClock } from '../editor/repeat/ruleOnUsersClock.ts';
import { ReminderFormatter } from '../editor/times/ReminderFormatter.ts';
import { labelEntry } from '../views/box/boxColors.ts';
import { travelText } from '../views/box/boxMarkup.ts';
import { EventBoxTooltip, replyLines } from '../views/box/EventBoxTooltip.ts';
import { writePrintWindow } from './printWindow.ts';

/** Prints one event from a window of its own; false when the user has closed that. */
export async function printEvent(target: Window, record: Occurrence): Promise<boolean> {
  // Has to be awaited before print(): it ends when styles and fonts are there or the longest wait
  // is over. Printing earlier could catch an unstyled page.
  if (!(await writePrintWindow(target, record.shownSummary, eventSheet(record)))) return false;
  target.print();
  return true;
}

export function eventSheet(record: Occurrence): Markup {
  const reminder = record.get('reminder');
  const rule = new RecurrenceRule(ruleOnUsersClock(record)).humanize(true, false, 'dateFullMonthYear');
  // Empty texts are filtered out so that they leave no blank line. The result is an array, which
  // is truthy even without entries, so the "When" row is always printed.
  const when = [...record.getTimeInfoLines(), rule].filter(Boolean).map((line) => html`<div>${line}</div>`);
  // Finds the [name, text] pair of the state; an unknown state gives undefined, and its row is
  // left out.
  const showAs = Object.entries(constants.calendarFreeBusyStates).find(([name]) => name === record.get('freeBusy'));
  // A falsy value drops its row when the table is drawn. That is why an unset reminder may give
  // false and an empty location undefined, with no test of their own in the markup.
  const facts: [name: string, value: Markup | HTMLElement | false][] = [
    [tr('When', 'calendar'), when],
    [tr('Where', 'calendar'), linked(record.shownLocation)],
    [tr('Travel time', 'calendar'), travelText(record)],
    [
      tr('Reminder', 'calendar'),
      reminder.isSet && ReminderFormatter.getHumanString({ start: record.start, reminder }, true),
    ],
    [
      tr('Label', 'calendar', { t_comment: 'a noun: the coloured category of an event' }),
      labelEntry(record.get('label'))?.displayText,
    ],
    [
      tr('Show As', 'calendar', { t_comment: 'label before a choice: others see this time as free, busy …' }),
      showAs?.[1],
    ],
    [tr('Calendar', 'calendar'), record.t_getFolderRecord()?.calendarName],
  ];
  const cancelled = html`&emsp;<span class="cancelled">${`(${tr('Cancelled by organizer', 'calendar')})`}</span>`;
  return html`<main class="sheet eventSheet">
    <h1 dir="auto">${record.shownSummary}${record.t_isCancelled() ? cancelled : nothing}</h1>
    <div class="summary">
      <table>
        ${facts.map(([name, value]) => (value ? html`<tr><th scope="row">${name}</th><td class="value">${value}</td></tr>` : nothing))}
      </table>
    </div>
    ${attendeesOf(record)}
    <div class="description">${linked(record.get('description').trim() || textOfHtml(record.get('descriptionHtml')))}</div>
  </main>`;
}

/** Without the organizer and the room that is the location. Only the creator knows the replies. */
function attendeesOf(record: Occurrence): Markup {
  // Used twice: the grouping needs it, and below it chooses between lines sorted by reply and one
  // plain list.
  const isCreator = record.t_isCreator();
  const groups = EventBoxTooltip.prepareAttendeesByStatus(record.get('attendees'), isCreator, record.get('location'));
  const { accepted, tentative, declined, notResponded, simpleList } = groups;
  // The five lists are joined before counting, so the heading and the closing rule disappear only
  // when no list holds an entry.
  if ([accepted, tentative, declined, notResponded, simpleList].flat().length === 0) return nothing;
  return html`<div class="calPartStatusLine">
    <h2>${tr('Attendees', 'calendar')}</h2>
    ${isCreator ? replyLines(groups) : simpleList.join(' • ')}
    <hr />
  </div>`;
}

/** A text with links for its web and mail addresses. */
function linked(text: string): HTMLElement | undefined {
  if (!text) return undefined;
  // Set as textContent, so characters such as < stay visible text. LinkCreator then changes the
  // element in place, and `bdi` keeps the text's direction from affecting its surroundings.
  const element = Object.assign(document.createElement('bdi'), { textContent: text });
  new LinkCreator().replace(element);
  return element;
}

/**
 * Turns markup into text with line breaks. '<p>a b</p><p>c</p>' gets a break after each paragraph,
 * giving 'a b\nc\n', and the final trim leaves 'a b\nc'.
 */
function textOfHtml(markup: string): string {
  // Line breaks in the source mean no more than a space. They must be collapsed before the block
  // breaks are inserted, or the two could not be told apart.
  const body = parsePassive(markup.replace(/\s+/g, ' '));
  // The text of a style or title element would otherwise show up in textContent.
  for (const hidden of body.querySelectorAll('style, title, template')) hidden.remove();
  // Without the space, the texts of neighbouring cells would run together into one word.
  for (const cell of body.querySelectorAll('td, th')) cell.after(' ');
  for (const block of body.querySelectorAll('br, p, div, li, tr, blockquote, pre, h1, h2, h3, h4, h5, h6'))
    block.after('\n');
  // Spaces around breaks go first, because '\n \n \n' is no run of breaks until then. Nested
  // blocks that end together add one break each; three or more shrink to two, which leaves at most
  // one blank line.
  return (body.textContent ?? '')
    .replace(/ *\n */g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

/*
 * Turns the shown view into a `Sheet`, writes it with a toolbar and the legend into the given
 * window, and opens the print dialog. Day, week and month are taken from what their panel holds at
 * that moment, while the agenda loads its days first. The order at the end matters: the page has
 * to be written before `PaperFit` can measure it, and fitted before it is printed.
 */
import { addDays } from '../../../ui/dates/days.ts';
import { html, type Markup } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import { agendaRow, groupTitle } from '../agenda/agendaRow.ts';
import type { CalendarController } from '../CalendarController.ts';
import { weekNumberOf } from '../days.ts';
import { RangeViewPanel } from '../views/RangeViewPanel.ts';
import { monthSheet, timeGridSheet, usedHours } from './gridSheets.ts';
import { dayRangeText, legend, weekRangeText } from './legend.ts';
import { PaperFit } from './PaperFit.ts';
import { writePrintWindow } from './printWindow.ts';

interface Sheet {
  dayRange: string;
  weekRange: string;
  content: Markup;
  /** Only the day and the week are fitted to their paper. */
  paper?: PaperFit;
}

const AGENDA_DAYS = 5;

/** Prints the view that is shown from a window of its own; false when there is nothing to fill that with. */
export async function printView(target: Window, controller: CalendarController): Promise<boolean> {
  const { view } = controller.navigation;
  // Any view that is no `RangeViewPanel` is treated as the agenda, which checks the view type
  // itself.
  const sheet = view instanceof RangeViewPanel ? gridSheet(target, view, controller) : await agendaSheet(controller);
  if (!sheet) return false;
  const { dayRange, weekRange, content, paper } = sheet;
  const name = tr('Print calendar', 'calendar');
  const page = html`<div id="paper" role="toolbar" aria-label=${name}>
      ${paper?.controls}
      <button type="button" id="printBtn" class="button small" title=${name} @click=${() => target.print()}>
        <span class="icon print"></span>${name}
      </button>
    </div>
    <main class="sheet">${legend(controller.calendars, dayRange, weekRange)}${content}</main>`;
  // Nothing is fitted or printed when the window couldn't be filled.
  if (!(await writePrintWindow(target, dayRange, page))) return false;
  paper?.fit();
  target.print();
  return true;
}

function gridSheet(target: Window, panel: RangeViewPanel, { viewport }: CalendarController): Sheet {
  const days = panel.t_getDays();
  const [first, last] = [days[0].t_date, days[days.length - 1].t_date];
  // An event can have several parts, and each part becomes a box of its own that still knows its
  // event.
  const boxes = panel.occurrences
    .t_getEvents(first, addDays(last, 1))
    .flatMap((record) => panel.t_getParts(record).map((part) => ({ record, part })));
  const dayRange = viewport.toolbar.captionText;
  // The month returns without a `PaperFit`, so its toolbar has only the print button.
  if (panel.t_id === 'monthView') {
    return { dayRange, weekRange: weekRangeText(first, last), content: monthSheet(days, boxes) };
  }
  // A day stands upright, a week lies across. The hours used by the boxes are what the reduced
  // print shows.
  const paper = new PaperFit(target.document, panel.t_id === 'dayView' ? 'portrait' : 'landscape', usedHours(boxes));
  return { dayRange, weekRange: `${weekNumberOf(first)}`, content: timeGridSheet(days, boxes), paper };
}

async function agendaSheet({ agenda, navigation, calendars }: CalendarController): Promise<Sheet | undefined> {
  // The view is checked after the wait, because the user may have changed it during the loading,
  // and `navigation.days` would then belong to another view.
  if (!(await agenda.loadDays(AGENDA_DAYS)) || navigation.viewType !== 'agendaView') return undefined;
  const first = navigation.days[0].t_date;
  const days = agenda.rows.firstDays(first, AGENDA_DAYS);
  // The range ends with the last day that is listed, not at a fixed distance from the first.
  // Without any events it is the first day alone.
  const last = days.at(-1)?.[0].groupStart ?? first;
  // The records of a group share their day, so the first one supplies the title.
  const sections = days.map((records) => [
    groupTitle(records[0].groupStart, false),
    records.map((record) => agendaRow(record, calendars.colors.get(record.folderId)?.color)),
  ]);
  const emptyText = html`<div class="emptyText">${tr('No events', 'calendar')}</div>`;
  return {
    dayRange: dayRangeText(first, last),
    weekRange: weekRangeText(first, last),
    content: html`<div class="agendaSheet">${days.length > 0 ? sections : emptyText}</div>`,
  };
}

import type { MsgImpl } from '../frame/application/Msg.ts';
import type { OccurrenceStore } from './data/OccurrenceStore.ts';
import type { Calendars } from './folders/Calendars.ts';
import type { BaseViewPanel } from './screen/BaseViewPanel.ts';
import type { CalendarNavigation, NavigatedView } from './screen/CalendarNavigation.ts';

export type Messages = Pick<MsgImpl, 'askUser' | 'show' | 'showError' | 'serverErrors'>;

/** What loading and the commands work with. None of it needs a page, so they are tested in Node. */
export interface CalendarContext {
  readonly store: OccurrenceStore;
  readonly calendars: Calendars;
  readonly navigation: CalendarNavigation<NavigatedView & Pick<BaseViewPanel, 't_doScrollToTime'>>;
  /** Whether the calendar is the module that is shown. */
  isActive(): boolean;
  messages(): Messages;
}

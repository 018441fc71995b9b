import { Controller } from '../../../ui/Controller.ts';
import { locations, places } from '../../frame/application/Locations.ts';
import type { NavigationButton } from '../../frame/shell/NavigationButton.ts';
import type { InvitationAnswers } from '../commands/InvitationAnswers.ts';
import { calendarHooks } from '../data/hooks.ts';
import { getCalendarInbox } from './CalendarInbox.ts';
import { InboxAnswers } from './InboxAnswers.ts';
import { InboxPanel } from './InboxPanel.ts';

/** The list of invitations inside the calendar: the Meetings button, its popover, and answers given elsewhere. */
export class InboxController extends Controller {
  readonly #list = getCalendarInbox();
  readonly #button: NavigationButton;
  #panel: InboxPanel | undefined;

  constructor(button: NavigationButton, calendar: InvitationAnswers) {
    super();
    this.#button = button;
    const list = this.#list;
    const answers = new InboxAnswers(list, calendar);
    this.control({
      calendarinboxitem: {
        answer: (entry, status) => answers.answer(entry, status),
        ok: (entry) => answers.acknowledge(entry),
        delete: (entry) => answers.deleteEvent(entry),
        open: ({ event }) => locations.goToEvent(event?.id ?? '', places.SELECT_AND_FOCUS_EVENT_ACTION),
      },
      calEditorWindow: { partstatusset: (record) => answers.noteAnswered(record) },
    });
    calendarHooks.removeNotification = (record, scope) => void answers.removeNotification(record, scope);
    this.listen(list, 'datachanged', () => button.setCount(list.waiting.length));
    button.setCount(list.waiting.length);
  }

  toggle(): void {
    this.#panel ??= this.#button.own(new InboxPanel(this.#list));
    this.#panel.toggleBy(this.#button);
  }
}

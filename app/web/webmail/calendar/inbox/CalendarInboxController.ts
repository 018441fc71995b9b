import { Controller } from '../../../ui/Controller.ts';
import type { SourceEvents } from '../../../ui/Source.ts';
import { type ChangeType, changeDistributor, type ItemType } from '../../api/api.ts';
import { locations } from '../../frame/application/Locations.ts';
import type { ApplicationServices, LaunchedController } from '../../frame/application/ModuleDefinition.ts';
import { notificationsProvider } from '../../frame/notices/desktop/NotificationsProvider.ts';
import { constants } from '../../frame/start/constants.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { getCalendarInbox } from './CalendarInbox.ts';
import type { InboxEntry } from './InboxEntry.ts';
import { notificationTitle, summaryText } from './inboxTexts.ts';

export interface CalendarInboxControllerEvents extends SourceEvents {
  /** For the host, which takes its own notice of the event away. */
  eventInvitationRemoved: [entry: InboxEntry];
}

/** The first screen has the server to itself. Milliseconds. */
const LOAD_DEFER = 2500;

/**
 * Keeps the list of invitations up to date, shows its number on the calendar's button, and raises desktop
 * notifications.
 */
export class CalendarInboxController extends Controller implements LaunchedController {
  declare readonly events: CalendarInboxControllerEvents;

  readonly #list;
  /** By occurrence id: the revision for which a notification was shown. */
  readonly #notified = new Map<string, { seqNumber?: number; nid?: string }>();

  constructor(list = getCalendarInbox()) {
    super();
    this.#list = list;
  }

  onLaunch(application: Pick<ApplicationServices, 'updateCount'>): void {
    const list = this.#list;
    const reload = () => void list.loadEventUpdateList();
    this.listen(list, 'datachanged', () => application.updateCount(constants.CALENDAR, list.waiting.length));
    this.listen(list, 'paired', () => this.#notify());
    this.listen(list, 'remove', (entry) => entry.event && this.fire('eventInvitationRemoved', entry));
    this.control({ t_calendarfolderlist: { folderdeleted: reload } });

    const follow = (
      id: string,
      itemType: ItemType,
      type: ChangeType,
      run: (ids: string[], isLocal: boolean) => unknown,
    ) =>
      this.own(
        changeDistributor.setListener({
          id,
          isFolder: false,
          itemTypes: [itemType],
          changeTypes: [type],
          onChanges: (changes, isLocal) => {
            const ids = changes.flatMap(({ itemId }) => itemId ?? []);
            if (ids.length > 0) run(ids, isLocal);
          },
        }),
      );
    follow('calendarinboxlistener1', 'itCalendarInbox', 'chtCreated', (ids) => list.loadEventUpdatesById(ids));
    follow('calendarinboxlistener2', 'itCalendarInbox', 'chtDeleted', (ids) => list.removeById(ids));
    follow('calendarinboxlistener3', 'itCalendar', 'chtDeleted', (_, isLocal) => isLocal || reload());
    this.own(
      changeDistributor.setStateListener({ id: 'calendarinbox', changeTypes: ['changesMissed'], onChange: reload }),
    );
    this.after(LOAD_DEFER, reload);
  }

  #notify(): void {
    for (const entry of this.#list.entries) {
      const { occurrenceId: id = '', seqNumber } = entry.update;
      const before = this.#notified.get(id);
      if (entry.isReply() || (before && before.seqNumber === seqNumber)) continue;
      notificationsProvider.closeNotification(before?.nid, true);
      const nid = notificationsProvider.showNotification({
        category: 'mails',
        id,
        title: shownText(notificationTitle(entry)),
        body: shownText(summaryText(entry)),
        onClick: () => {
          locations.goToEvent(id);
          window.focus();
        },
      });
      this.#notified.set(id, { seqNumber, nid });
    }
  }
}

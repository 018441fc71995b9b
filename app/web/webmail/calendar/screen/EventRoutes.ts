import { type Off, Source } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import { MailAddressParser } from '../../common/addresses/MailAddressParser.ts';
import { places } from '../../frame/application/Locations.ts';
import { locator } from '../../frame/navigation/navigation.ts';
import type { CalendarController } from '../CalendarController.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { RangeViewPanel } from '../views/RangeViewPanel.ts';

type Host = Pick<CalendarController, 'store' | 'calendars' | 'navigation' | 'commands' | 'switchToView' | 'isActive'>;

/** Milliseconds for which an occurrence may take to be drawn: its calendar may still be missing from the tree. */
const DRAWING_LIMIT = 5000;

/** Follows the addresses that lead to an event, or to a new one. */
export class EventRoutes extends Source {
  readonly #host: Host;
  /** Owns the waits of the route that is under way; the next route and the user's next step end it. */
  #route: Source | undefined;

  constructor(host: Host) {
    super();
    this.#host = host;
    this.own(
      locator.addListener(places.EVENT_ACTIONS, ([param = ''], _, { action = '' }) => {
        this.#route?.destroy();
        if (action === places.NEW_EVENT_ACTION) host.commands.editing.newItem({}, parseAttendees(param));
        else if (param) void this.#goToEvent(param, action);
      }),
    );
  }

  async #goToEvent(id: string, action: string): Promise<void> {
    const { store, calendars, navigation } = this.#host;
    const route = this.own(new Source());
    this.#route = route;
    const endAtNextStep = (): Off => route.listen(navigation, 'datechange', () => route.destroy());

    const stopWatching = endAtNextStep();
    const record = store.getById(id) ?? (await store.t_loadById([id]))?.[0];
    stopWatching();
    if (!record || route.destroyed || !this.#host.isActive) return route.destroy();

    if (!navigation.isDayDisplayed(record.start)) navigation.changeDate(record.start);
    endAtNextStep();
    route.after(DRAWING_LIMIT, () => route.destroy());
    if (!calendars.get(record.folderId)) {
      await new Promise<void>((found) =>
        route.listen(calendars, 'change', () => calendars.get(record.folderId) && found()),
      );
    }
    calendars.checkFolder(record.folderId);
    this.#selectDelayed(route, record, action);
  }

  #selectDelayed(route: Source, record: Occurrence, action: string): void {
    const { navigation, store } = this.#host;
    const { view } = navigation;
    if (route.destroyed) return;
    if (view instanceof RangeViewPanel && store.has(record) && view.t_getParts(record).length === 0) {
      route.listen(view, 'eventsdrawn', () => this.#selectDelayed(route, record, action), { once: true });
      return;
    }
    route.destroy();
    if (store.has(record)) this.#show(record, action);
  }

  #show(record: Occurrence, action: string): void {
    const { commands, navigation } = this.#host;
    const isEdit = action === places.EDIT_EVENT_ACTION && commands.editing.isAvailable;
    // the month has no room for all events of a day
    if (!isEdit && navigation.viewType === 'monthView' && !this.#firstBox(record)) {
      this.#host.switchToView('weekView', record.start);
    }
    const box = this.#firstBox(record);
    if (!record.isAllDay && !record.t_isMultiday()) navigation.view?.t_doScrollToTime(record.start);
    commands.selection.select(record);
    if (isEdit) commands.editing.editEvent(record);
    else box?.highlightEvent();
    if (action === places.SELECT_AND_FOCUS_EVENT_ACTION) navigation.view?.focus();
  }

  #firstBox(record: Occurrence) {
    const { view } = this.#host.navigation;
    return view instanceof RangeViewPanel ? view.t_getParts(record)[0]?.t_eventBox : undefined;
  }
}

/** What is no address is left out. */
function parseAttendees(text: string): api.Attendee[] {
  return MailAddressParser.parseAddresses(text)
    .filter(({ valid }) => valid)
    .map(({ name, mailbox, domain }) => ({
      emailAddress: `${mailbox}@${domain}`,
      displayName: name ?? '',
      role: 'RoleRequiredAttendee',
      partStatus: 'PartNotResponded',
    }));
}

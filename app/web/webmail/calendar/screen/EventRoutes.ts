import { type Off, Source } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import { MailAddressParser } from '../../common/addresses/MailAddressParser.ts';
import { places } from '../../frame/application/Locations.ts';
import type { Guard } from '../../frame/navigation/Locator.ts';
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
    const { editing } = host.commands;
    // the browser's Back leaves the editor, and not the module behind it
    const guard: Guard = (_parts, isFromAddress) => {
      if (!isFromAddress || !editing.isOpen) return true;
      editing.leave();
      return false;
    };
    this.own(locator.addListener('/calendar', () => guard));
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
    await until(
      route,
      () => calendars.get(record.folderId) !== undefined,
      (check) => route.listen(calendars, 'change', check),
    );
    calendars.checkFolder(record.folderId);
    const { view } = navigation;
    if (view instanceof RangeViewPanel) {
      await until(
        route,
        () => view.t_getParts(record).length > 0,
        (check) => route.listen(view, 'eventsdrawn', check),
      );
    }
    if (store.has(record) && this.#host.isActive) await this.#show(route, record, action);
    route.destroy();
  }

  async #show(route: Source, record: Occurrence, action: string): Promise<void> {
    const { commands, navigation, store } = this.#host;
    if (!record.isAllDay && !record.t_isMultiday()) navigation.view?.t_doScrollToTime(record.start);
    commands.selection.select(record);
    if (action === places.EDIT_EVENT_ACTION) return commands.editing.editEvent(record);
    if (action === places.SELECT_AND_FOCUS_EVENT_ACTION) navigation.view?.focus();

    // The other events of the day may still push it out of the month, and every redraw ends the flash.
    // The loader sends its next read just after an answer.
    await until(
      route,
      () => !store.isLoading(),
      (check) => route.listen(store, 'afterload', check, { buffer: 0 }),
    );
    if (commands.selection.record !== record || this.#firstBox(record)?.highlightEvent()) return;
    if (navigation.viewType !== 'monthView' || !this.#host.isActive) return;
    this.#host.switchToView('weekView', record.start);
    void this.#goToEvent(record.id, action);
  }

  #firstBox(record: Occurrence) {
    const { view } = this.#host.navigation;
    return view instanceof RangeViewPanel ? view.t_getParts(record)[0]?.t_eventBox : undefined;
  }
}

/**
 * Resolves when the condition holds, which is tested at once and whenever `watch` calls back; never once the route has
 * ended.
 */
function until(route: Source, holds: () => boolean, watch: (check: () => void) => Off): Promise<void> {
  return new Promise((done) => {
    const check = () => !route.destroyed && holds() && done();
    watch(check);
    // what has just been asked for, a check or other days, sends its reads first
    route.after(0, check);
  });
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

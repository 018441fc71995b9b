/*
 * Builds the loader, commands, gestures and agenda around one shared context, then passes events
 * between them and the screen. Navigation holds the shown days and view type: its events update
 * the toolbar, the mini calendars and the load sign, while store events go to the current view.
 * The constructor makes what needs no screen, whereas `init` and `onLaunch` connect parts of the
 * viewport. What the user does arrives through the control map, item clicks and list keys, and
 * ends in navigation or in a command. `onActivate` brings back the stored view type.
 */
import { LazyPart } from '../../ui/LazyPart.ts';
import { changeDistributor } from '../api/api.ts';
import { locations } from '../frame/application/Locations.ts';
import { type ListKeyActions, onListKeyDown, onListKeyUp } from '../frame/application/listKeys.ts';
import type { ApplicationServices } from '../frame/application/ModuleDefinition.ts';
import { ModuleFrameController } from '../frame/application/ModuleFrameController.ts';
import { msg } from '../frame/application/Msg.ts';
import type { SearchHints } from '../frame/search/searchTypes.ts';
import { narrow } from '../frame/shell/narrow/narrow.ts';
import { getCurrentDate } from '../frame/start/clock.ts';
import { afterPaint } from '../frame/utils/afterPaint.ts';
import { getSourceUrl } from '../frame/utils/ownerAddresses.ts';
import { formatDate } from '../locale/formatDate.ts';
import { tr } from '../locale/translate.ts';
import { Agenda } from './agenda/Agenda.ts';
import type { Calendar } from './Calendar.ts';
import { EventCommands } from './commands/EventCommands.ts';
import type { EditorFeature } from './commands/editorSeam.ts';
import { guardUnsavedEvent } from './commands/guardUnsavedEvent.ts';
import type { Occurrence } from './data/Occurrence.ts';
import { getOccurrences } from './data/OccurrenceStore.ts';
import { type DayEntry, VIEW_TYPES, type ViewType } from './days.ts';
import type { Calendars } from './folders/Calendars.ts';
import { MiniCal } from './folders/MiniCal.ts';
import { EventGestures } from './gestures/EventGestures.ts';
import { InboxController } from './inbox/InboxController.ts';
import { CalendarChanges } from './loading/CalendarChanges.ts';
import { RangeLoader } from './loading/RangeLoader.ts';
import { printCalendar } from './print/printCommands.ts';
import { CalendarNavigation } from './screen/CalendarNavigation.ts';
import { EventRoutes } from './screen/EventRoutes.ts';
import { getStoredViewType, storeViewType, storeWeekCount } from './screen/viewSettings.ts';
import { CalendarSearchStore } from './search/CalendarSearchStore.ts';

/**
 * Joins the parts of the calendar. Each of them has its own state; this class holds the control map, which leads each
 * event to its handler.
 */
export class CalendarController extends ModuleFrameController {
  declare viewport: Calendar;

  readonly calendars: Calendars;
  readonly store = getOccurrences();
  /**
   * The callback reads `viewport`, so navigation may ask for a panel only once the screen is
   * there.
   */
  readonly navigation = this.own(new CalendarNavigation((type) => this.#showPanel(type)));
  readonly loader: RangeLoader;
  readonly commands: EventCommands;
  readonly gestures: EventGestures;
  readonly agenda: Agenda;
  /** There from the launch on. */
  inbox: InboxController | undefined;
  readonly #searchStore: CalendarSearchStore;
  readonly #searchHints: SearchHints = this.own(new LazyPart(() => this.#createHints()));
  /** Opens from the bar of a narrow window, which has no left column. */
  #narrowMiniCal: MiniCal | undefined;

  constructor(calendars: Calendars, editor: EditorFeature) {
    super();
    this.calendars = this.own(calendars);
    const { store, navigation } = this;
    // One object for all parts, so that they work on the same store, calendars and navigation.
    // `isActive` is a function because its answer changes while the parts live on.
    const context = { store, calendars, navigation, isActive: () => this.isActive, messages: msg };
    this.loader = this.own(new RangeLoader(context));
    this.own(new CalendarChanges(context, this.loader));
    // The order of these steps matters: the commands take the loader, the gestures take the
    // commands, and the agenda takes all three, with the tooltip of the gestures.
    this.commands = this.own(new EventCommands(context, this.loader, editor));
    // The last argument is a function, so the folder list is looked up at the time of the gesture
    // and not while the controller is being built.
    this.gestures = this.own(new EventGestures(context, this.commands, () => this.viewport.folderPanel.list.isEditing));
    const { loader, commands, gestures } = this;
    this.agenda = this.own(new Agenda(context, { loader, commands, tooltip: gestures.tooltip }));
    this.#searchStore = this.own(new CalendarSearchStore(calendars));
  }

  init(): void {
    const { calendars, navigation } = this;
    // `#showCaption` and `switchToView` are handed over as plain methods, and both need this
    // controller as `this`.
    this.control({
      t_minical: { select: (_, date) => navigation.changeDate(date, { changesBaseDay: true }) },
      calbaseviewpanel: { dayschanged: this.#showCaption },
      agendaViewPanel: { changedDayRange: ({ firstDay }) => this.#showInMiniCal(firstDay) },
      calloadsign: { retry: () => void this.loader.retry() },
      t_calviewpanel: {
        switchview: this.switchToView,
        gonextweek: () => navigation.scrollByWeek(1),
        goprevweek: () => navigation.scrollByWeek(-1),
        // The count is stored as well as applied, so it outlasts this screen.
        countofvisibleweeks: (count) => {
          storeWeekCount(count);
          navigation.setWeekCount(count);
        },
      },
    });

    navigation.on('viewchange', (type) => this.viewport.toolbar.setViewType(type));
    navigation.on('datechange', (date) => this.#showInMiniCal(date));
    // A new day changes what counts as today without changing the chosen date, so the mini
    // calendars are asked to draw again but keep their value.
    navigation.on('todaychange', () => {
      this.viewport.toolbar.showToday();
      for (const miniCal of this.#miniCals) miniCal.requestUpdate();
    });
    calendars.on('change', () => this.#showCalendars());
    // One handler for three events: the state is read anew from the loader at each of them,
    // because a change of date or calendars can matter to the sign without any progress in
    // loading.
    const showLoadState = () => this.viewport.loadSign.showState(this.loader.state);
    this.loader.on('progress', showLoadState);
    navigation.on('datechange', showLoadState);
    calendars.on('change', showLoadState);
    this.commands.menus.on('printcalendar', () => printCalendar(this));
    // `view` may still be undefined when the store reports something; the event then passes
    // without effect.
    this.listen(this.store, 'datachanged', () => navigation.view?.t_handleEvents());
    this.listen(this.store, 'update', () => navigation.view?.t_handleEvents());
    this.listen(this.store, 'afterload', (start, end) => navigation.view?.t_handleEvents(start, end));
    // so that the first key after "New Event" already reaches the editor
    this.listen(this.store, 'afterload', () => afterPaint(() => this.commands.editing.prefetch()), { once: true });
  }

  override onLaunch(application: ApplicationServices): void {
    super.onLaunch(application);
    this.own(new EventRoutes(this));
    // The inbox needs the toolbar of the viewport, so it is made here and not in the constructor.
    // Until then a click on its button does nothing.
    this.inbox = this.own(new InboxController(this.viewport.toolbar.meetings, this.commands.invitations));
    this.#bindKeys();
    this.own(guardUnsavedEvent(this.commands.editing));
    this.own(
      changeDistributor.setStateListener({
        id: 'reloginAppCalendar',
        changeTypes: ['reloginStateChanged'],
        // Navigation goes first, then the mini calendar is set to the current date.
        onChange: () => {
          this.navigation.updateAfterRelogin();
          this.viewport.folderPanel.miniCal.setValue(getCurrentDate());
        },
      }),
    );
  }

  /** Before the search box turns to this module: naming its target empties it. */
  activate(): void {
    this.application.setSearchTarget(tr('Calendar', 'mail'));
  }

  /** Runs when the screen is in sight, so that the views can measure. */
  onActivate(): void {
    const { navigation } = this;
    const stored = getStoredViewType();
    // A stored type that is missing or no longer in `VIEW_TYPES` falls back to the week.
    const type = VIEW_TYPES.find((one) => one === stored) ?? 'weekView';
    const shown = navigation.viewType;
    // This goes to navigation directly and not through `switchToView`, so coming back to the
    // module writes no setting. The last argument is true only if a day or week view was shown
    // before; at the first activation `shown` is undefined and it is false.
    navigation.switchToView(type, undefined, shown === 'dayView' || shown === 'weekView');
    if (shown) navigation.view?.t_doScroll();
    // a switch has asked for its days; a view that stayed may have missed changes
    if (type === shown && type !== 'dayView' && type !== 'weekView') void this.loader.prefetchData();
  }

  getSearchStore(): CalendarSearchStore {
    return this.#searchStore;
  }

  getSearchHints(): SearchHints {
    return this.#searchHints;
  }

  override onItemClick(command: string | undefined): void {
    // "btnweekView" leads to "weekView". A command that matches no view type is compared with the
    // fixed names below, and an unknown one is ignored.
    const type = VIEW_TYPES.find((one) => command === `btn${one}`);
    if (type) this.switchToView(type);
    else if (command === 'btnGoPrev') this.navigation.go(-1);
    else if (command === 'btnGoNext') this.navigation.go(1);
    else if (command === 'btnGoToday') this.navigation.goToday();
    else if (command === 'btnNewItem') this.commands.editing.newItem();
    else if (command === 'calInboxBtn') this.inbox?.toggle();
    else if (command === 'btnPrint') printCalendar(this);
  }

  /** A switch that the user has asked for, which is remembered for the next start. */
  switchToView(type: ViewType, day?: Date): void {
    // Written at the user's own switches only; `onActivate` reads it back.
    storeViewType(type);
    this.navigation.switchToView(type, day);
    // what had the focus may be hidden when the click or key that led here is over
    this.after(1, () => document.activeElement === document.body && this.navigation.view?.focus());
  }

  #bindKeys(): void {
    const { editing, removal, selection } = this.commands;
    // Both are functions, so a key acts on the selection and the view of that moment, not on those
    // at launch.
    const list = { getSelection: () => selection.records, selectAll: () => this.navigation.view?.selectAll() };
    const actions: ListKeyActions<Occurrence> = {
      open: (record) => editing.editEvent(record),
      remove: () => void removal.removeEvent(),
      // For a record of Microsoft the left side is true, and no source window is opened.
      showSource: (record) => record.isOfMicrosoft() || locations.openInNewWindow(getSourceUrl(record)),
      search: () => this.application.searchFocus(),
      resetSearch: () => this.application.resetSearch(),
    };
    const { listPanel } = this.viewport;
    this.listen(listPanel, 'keydown', (event, code) => onListKeyDown(event, code, list, actions));
    this.listen(listPanel, 'keyup', (event, code) => onListKeyUp(event, code, list, actions));
  }

  /**
   * The import inside the method keeps the code of the hints out of the first load. The three
   * functions below connect the hints to the agenda: they count as shown only in that view, and a
   * new text goes to the loader, which can then ask for matching events.
   */
  async #createHints() {
    const { CalendarHints } = await import('./search/CalendarHints.ts');
    return new CalendarHints(this.#searchStore, {
      isShown: () => this.navigation.viewType === 'agendaView',
      getText: () => this.store.getQuickSearchText(),
      setText: (text) => void this.loader.setQuickSearch(text),
    });
  }

  /**
   * Colors and names are set at every showing, because `#showCalendars` reaches only the current
   * view: a panel that was out of sight during a change would still have the old ones.
   */
  #showPanel(type: ViewType) {
    const panel = this.viewport.listPanel.showPanel(type);
    panel.setFolderColors(this.calendars.colors);
    panel.setFolderNames(this.calendars.names);
    return panel;
  }

  #showCalendars(): void {
    const { view } = this.navigation;
    // Colors and names go in first, so that the handling of events after them can already use
    // them.
    view?.setFolderColors(this.calendars.colors);
    view?.setFolderNames(this.calendars.names);
    view?.t_handleEvents();
  }

  /**
   * The agenda has no fixed last day and so passes its base day twice. Other views pass their
   * first and last day: with seven days these are `days[0]` and `days[6]`, so the list must not be
   * empty there.
   */
  #showCaption(days: readonly DayEntry[]): void {
    const { baseDay, viewType } = this.navigation;
    const { toolbar } = this.viewport;
    if (viewType === 'agendaView') toolbar.setCaption(viewType, baseDay, baseDay);
    else if (viewType) toolbar.setCaption(viewType, days[0].t_date, days[days.length - 1].t_date);
  }

  /**
   * Called for a new date and when the agenda scrolls to other days. It brings the mini calendars
   * and the month in the narrow bar to the same state.
   */
  #showInMiniCal(date: Date): void {
    const { firstDay, dayCount } = this.navigation.getHighlightDays();
    for (const miniCal of this.#miniCals) {
      // In the agenda the first highlighted day counts, which can differ from the date passed in;
      // in the other views the date itself is selected.
      miniCal.setValue(this.navigation.viewType === 'agendaView' ? firstDay : date);
      miniCal.t_setHighlight(firstDay, dayCount);
    }
    const createPanel = async () => {
      // The field is set before the nested call, since `#miniCals` finds the new panel through it.
      // That call gives the panel its value and highlight before it is returned; it doesn't run
      // `createPanel` itself.
      this.#narrowMiniCal = new MiniCal();
      this.#showInMiniCal(date);
      return this.#narrowMiniCal;
    };
    narrow.show(this.moduleId, { kind: 'list', month: { text: formatDate(date, 'F'), createPanel } });
  }

  get #miniCals(): MiniCal[] {
    // Until the panel of the narrow bar has been opened, this is just the mini calendar of the
    // left column.
    return [this.viewport.folderPanel.miniCal, this.#narrowMiniCal].filter((one) => one !== undefined);
  }
}

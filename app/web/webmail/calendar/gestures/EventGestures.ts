/*
 * Turns pointer events of the grids and event boxes into calls on the commands, and runs the two
 * drags that use the selection box: marking a new range and resizing an event. A drag lives in one
 * field from its start until it is finished or cancelled, and other handlers read that field to
 * hold back clicks, removals and further drags. A resize ends in a write, while a new range is
 * passed on to be named in the same box. Colouring, selection marks and naming are left to two
 * owned controllers, which ask for the current panel through a shared getter.
 */
import { Controller } from '../../../ui/Controller.ts';
import { areSameDays } from '../../../ui/dates/days.ts';
import { Tooltip, type TooltipRequest } from '../../../ui/floating/Tooltip.ts';
import { locator } from '../../frame/navigation/navigation.ts';
import { tr } from '../../locale/translate.ts';
import type { EventCommands } from '../commands/EventCommands.ts';
import { showReadOnlyAlert } from '../commands/questions.ts';
import type { CalendarContext } from '../context.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { EventBox } from '../views/box/EventBox.ts';
import { EventBoxProxy, type ResizeStart } from '../views/drag/EventBoxProxy.ts';
import { atTime } from '../views/gridTime.ts';
import type { RangeStart } from '../views/panelEvents.ts';
import { RangeViewPanel } from '../views/RangeViewPanel.ts';
import { EventMarks } from './EventMarks.ts';
import { EventNaming } from './EventNaming.ts';

/** The selection box follows the pointer. */
interface Gesture {
  /**
   * Kept from the start of the drag, since another view may be shown by the time it ends, and the
   * cleanup has to reach the panel where it began.
   */
  panel: RangeViewPanel;
  /** Missing while a new range is marked. */
  resized?: Occurrence;
}

/** Answers what the user does in the day, week and month grids, and hands it to the commands. */
export class EventGestures extends Controller {
  /** The one tooltip of all views. */
  readonly tooltip = this.own(new Tooltip());

  readonly #context: CalendarContext;
  readonly #commands: EventCommands;
  readonly #proxyBox = this.own(new EventBoxProxy());
  readonly #naming: EventNaming;
  #gesture: Gesture | undefined;

  /** `isFolderEditing`: a calendar's name is being typed, and no drag may begin. */
  constructor(context: CalendarContext, commands: EventCommands, isFolderEditing: () => boolean) {
    super();
    this.#context = context;
    this.#commands = commands;
    // Looked up at each call, so the two controllers follow a change of view.
    const getPanel = () => this.#panel;
    this.#naming = this.own(new EventNaming({ context, commands, proxyBox: this.#proxyBox, getPanel }));
    this.own(new EventMarks({ calendars: context.calendars, commands, getPanel }));

    const { editing, menus, removal, selection, writes } = commands;
    const tooltipRules = {
      showtooltip: (event: MouseEvent | undefined, request: TooltipRequest) =>
        this.tooltip.t_setContent(event, request),
      hidetooltip: () => this.tooltip.hide(),
    };
    this.control({
      t_calviewpanel: {
        ...tooltipRules,
        beforeclick: () => !this.#gesture,
        // Answers the other way round from `beforeclick`: true while a drag runs or a calendar's
        // name is being typed.
        beforeproxybox: () => this.#gesture !== undefined || isFolderEditing(),
        proxyboxstart: this.#startRange,
        // An update that comes after the drag has ended is dropped.
        proxyboxupdate: (update) => this.#gesture && this.#proxyBox.t_update(update),
        proxyboxend: this.#finish,
        proxyboxcancel: this.#cancel,
        deactivate: this.#cancel,
        dayschanged: () => this.#panel?.t_updateMouse(), // the wheel turns the weeks of the month
        eventsdrawn: this.#checkResized,
        xtimechanged: (start, end) => selection.record && editing.showTimes(selection.record, start, end),
        beforeddeventupdate: hasOtherTimes,
        // Reached by dragging a whole event. Unlike the resize in `#finish`, it asks for the
        // updated event to be selected.
        updateevent: (record, times) => writes.updateEvent(record, times, { selectUpdated: true }),
        newevent: (times) => editing.newItem(times),
        contextmenuopened: (day, time, isAllDay, event) =>
          menus.t_showNew(pointOf(event), { start: atTime(day, time), isAllDay }),
        scrolltopset: () => menus.t_hideMenu(),
        datenotfound: this.#offerReload,
      },
      t_caleventbox: {
        ...tooltipRules,
        dblclick: (_, record) => editing.editEvent(record),
        contextmenu: (event, record) => menus.t_showEvent(pointOf(event), record),
        draggingenabled: () => !isFolderEditing(),
        resizestart: this.#startResize,
        eventaccessreadonly: (box) => {
          box.t_select();
          showReadOnlyAlert(context.messages());
        },
        eventaccessinvitee: this.#showInviteeAlert,
      },
      caleventboxproxy: tooltipRules,
    });
    // An event can't be removed while it is being resized or dragged. Without a range view there
    // is nothing to wait for, and the removal goes on.
    this.listen(removal, 'beforeremove', () => !this.#gesture && !this.#panel?.t_isEventDragging);
  }

  /**
   * Undefined while a view without a range grid is shown, so callers have to allow for that.
   */
  get #panel(): RangeViewPanel | undefined {
    const { view } = this.#context.navigation;
    return view instanceof RangeViewPanel ? view : undefined;
  }

  #startRange(start: RangeStart): void {
    const panel = this.#panel;
    if (!panel) return;
    this.#gesture = { panel };
    // The new range belongs to no event yet, so none stays selected, and the box takes the colour
    // of the default calendar, if there is one.
    this.#commands.selection.clear();
    this.#proxyBox.t_init({ ...start, t_panel: panel, boxColor: this.#context.calendars.getDefault()?.boxColor });
  }

  #startResize(start: ResizeStart, { t_panel: panel, t_record: resized, destroyed }: EventBox): void {
    if (destroyed) return;
    this.#gesture = { panel, resized };
    // The selection box stands in for the event's own box, which `#endGesture` shows again.
    panel.t_setDisplayed(resized, false);
    panel.el.classList.add('calResizerDown');
    this.#proxyBox.t_init({ ...start, t_panel: panel });
  }

  /**
   * Does nothing more when the drag was cancelled before. A resize hides the selection box at
   * once, but a new range leaves it in place, because the naming opens its editor over it and
   * hides it afterwards.
   */
  #finish(): void {
    const range = this.#proxyBox.t_getMeta();
    const gesture = this.#endGesture();
    if (!gesture || !range) return;
    const { panel, resized } = gesture;
    const { t_start: start, t_end: end } = range;
    if (resized) {
      this.#proxyBox.t_hide();
      // An event from 9:00 to 10:00 that is pulled to 10:30 is written; let go at 10:00 again, it
      // causes no request.
      if (hasOtherTimes(resized, start, end)) void this.#commands.writes.updateEvent(resized, { start, end });
      return;
    }
    // Comes before the naming, because scrolling the grid completes an open edit.
    if (!range.t_isAllDay) panel.view.reveal(start);
    this.#naming.nameRange();
  }

  /**
   * Also called when a view is deactivated with no drag under way. It then leaves the selection
   * box alone, which may still be in use for naming a range.
   */
  #cancel(): void {
    const gesture = this.#endGesture();
    if (!gesture) return;
    this.#proxyBox.t_hide();
    const { resized } = gesture;
    // Nothing has been written yet, so the event's own times are shown again in place of those
    // under the pointer.
    if (resized) this.#commands.editing.showTimes(resized, resized.start, resized.end);
  }

  #endGesture(): Gesture | undefined {
    const gesture = this.#gesture;
    if (!gesture) return undefined;
    // Cleared before the rest, so whoever ends the drag first gets it, and a second call finds
    // nothing to undo.
    this.#gesture = undefined;
    this.tooltip.hide();
    gesture.panel.el.classList.remove('calResizerDown');
    if (gesture.resized) gesture.panel.t_setDisplayed(gesture.resized, true);
    return gesture;
  }

  /** Others may have deleted the event, or moved it out of the day in which it is being resized. */
  #checkResized(): void {
    const { panel, resized } = this.#gesture ?? {};
    const range = this.#proxyBox.t_getMeta();
    if (!panel || !resized || !range) return;
    // A resize needs an event that is still drawn and lies within the hours of a single day. A new
    // range has no event and never gets this far.
    const isInHours = panel.t_getParts(resized).length > 0 && !resized.isAllDay && !resized.t_isMultiday();
    // If a colleague moves the event from Tuesday to Wednesday, the resize is cancelled; a move
    // from 9:00 to 11:00 on Tuesday lets it go on.
    if (!isInHours || !areSameDays(resized.start, range.t_start)) this.#cancel();
  }

  #showInviteeAlert(box: EventBox): void {
    box.t_select();
    this.#context.messages().show({
      title: tr('You were invited to this event', 'calendar'),
      msg: tr('Only the event organizer can change the time of this event.', 'calendar'),
      buttons: 'OK',
    });
  }

  /** The browser still asks before it leaves unsaved work. */
  #offerReload(): void {
    this.#context.messages().show({
      title: '',
      msg: tr('Something went wrong. Reload your Halvern Quorvel® Client.', 'calendar'),
      buttons: 'OK',
      buttonText: { ok: tr('Reload', 'common') },
      fn: () => locator.reloadPage(),
    });
  }
}

/**
 * Compares timestamps, as two `Date` objects for the same moment are not equal by `===`. It also
 * decides whether a dropped event is updated.
 */
function hasOtherTimes(record: Occurrence, start: Date, end: Date): boolean {
  return start.getTime() !== record.start.getTime() || end.getTime() !== record.end.getTime();
}

const pointOf = ({ clientX, clientY }: MouseEvent) => [clientX, clientY] as const;

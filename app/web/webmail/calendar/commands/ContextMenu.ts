/*
 * Builds the calendar's context menus and turns each choice into an event, leaving the work itself
 * to the listeners. The two show methods list their entries with conditions in place, so that an
 * entry that doesn't apply becomes false or undefined. A common last step drops those, replaces
 * the former menu and shows the new one at the given point. The records are worked out while the
 * menu is being built, so a listener gets these and not whatever is selected at the time of the
 * choice.
 */
import { styleMap } from 'lit-html/directives/style-map.js';
import { Menu, type MenuEntry } from '../../../ui/floating/Menu.ts';
import { html } from '../../../ui/render.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import { tr } from '../../locale/translate.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { Calendars } from '../folders/Calendars.ts';
import { attendeeAddresses } from './attendeeAddresses.ts';
import './ContextMenu.css';
import { ownersOf } from './EventSelection.ts';

/** Where the menu of free space was opened. */
export interface MenuPlace {
  /** The day, with the time of the row. */
  start: Date;
  /**
   * When true, the time in `start` doesn't count: a new event gets the working hours of that day
   * instead.
   */
  isAllDay: boolean;
}

export interface ContextMenuEvents extends SourceEvents {
  newpartdayevent: [place: MenuPlace];
  newalldayevent: [place: MenuPlace];
  printcalendar: [];
  editevent: [record: Occurrence];
  movetocalendar: [folderId: string, records: readonly Occurrence[]];
  sendmailtoattendees: [addresses: readonly string[], subject: string];
  /**
   * The scope is undefined when none of the records follows a series, as there is nothing to
   * choose then.
   */
  removeevent: [records: readonly Occurrence[], scope: api.ModificationType | undefined];
  sendsourceasattachment: [records: readonly Occurrence[]];
  printevent: [record: Occurrence];
}

type Point = readonly [x: number, y: number];
/**
 * The false and undefined members let conditions stand inside the lists; `#show` filters them out.
 */
type Entries = (MenuEntry | false | undefined)[];

/**
 * The menus of free space, of an event and of several. They raise an event with the choice and the occurrences for
 * which they were opened.
 */
export class ContextMenu extends Source {
  declare readonly events: ContextMenuEvents;

  readonly #calendars: Pick<Calendars, 'writable'>;
  #menu: Menu | undefined;

  constructor(calendars: Pick<Calendars, 'writable'>) {
    super();
    this.#calendars = calendars;
  }

  t_showNew(point: Point, place: MenuPlace): void {
    this.#show(
      point,
      [
        { text: tr('New Event', 'calendar'), run: () => this.fire('newpartdayevent', place) },
        { text: tr('New All Day Event', 'calendar'), run: () => this.fire('newalldayevent', place) },
      ],
      { text: tr('Print', 'calendar', { t_comment: 'a verb' }), run: () => this.fire('printcalendar') },
    );
  }

  /** `selected`: the selected rows of a list, including the clicked one. Another user's private event has no menu. */
  t_showEvent(point: Point, clicked: Occurrence, selected: readonly Occurrence[] = [clicked]): void {
    const record = clicked.parentRecord ?? clicked;
    const records = ownersOf(selected);
    const isWriteable = records.some((one) => one.isWriteable());
    // One writable record in the selection is enough for a menu, even when the clicked event is
    // private.
    if (!isWriteable && !record.isPublic()) return;
    const isOne = records.length === 1;
    // Stays empty for several records, which also drops the entry for sending mail.
    const addresses = isOne ? attendeeAddresses(record) : [];
    // Forwarding skips the records for which `isOfMicrosoft()` holds: of three selected with one
    // such, two are sent, and with none left the entry is missing.
    const onServer = records.filter((one) => !one.isOfMicrosoft());
    const entries: Entries = [
      isOne && {
        text: tr('Open', 'calendar', { t_comment: 'a verb: open the event' }),
        run: () => this.fire('editevent', record),
      },
      record.t_isCreator() && record.isWriteable() && this.#calendarEntry(records),
      addresses.length > 0 && {
        itemId: 'sendMailToAttendees',
        text: tr('Send Email to Attendees', 'calendar'),
        run: () => this.fire('sendmailtoattendees', addresses, record.get('summary')),
      },
      isWriteable && this.#deleteEntry(records),
      onServer.length > 0 && {
        itemId: 'btnSendSourceAsAttachment',
        text: tr('Forward as Attachment', 'common'),
        run: () => this.fire('sendsourceasattachment', onServer),
      },
    ];
    const text = record.followsSeries() ? tr('Print event', 'calendar') : tr('Print Event', 'calendar');
    const print = { text, iconCls: 'print', run: () => this.fire('printevent', record) };
    // With several records `print` is false, and the menu ends without a separator.
    this.#show(point, entries, isOne && print);
  }

  t_hideMenu(): void {
    this.#menu?.hide();
  }

  t_isHidden(): boolean {
    // Also true before the first menu has been shown, when there is none to ask.
    return !this.#menu?.isOpen;
  }

  #show(point: Point, entries: Entries, print: Entries[number]): void {
    const items = entries.filter((entry) => entry !== false && entry !== undefined);
    // The separator is added only when entries precede it, so a menu with nothing but printing
    // doesn't begin with a line.
    if (print) items.push(...(items.length > 0 ? (['-', print] as const) : [print]));
    // The former menu has to go first, since its only reference here is overwritten next.
    this.#menu?.destroy();
    this.#menu = this.own(new Menu({ cls: 'calContextMenu', items }));
    this.#menu.showAt(point);
  }

  #calendarEntry(records: readonly Occurrence[]): MenuEntry | undefined {
    const { writable } = this.#calendars;
    if (writable.length === 0) return undefined;
    // A calendar is checked only if all records lie in it, so a selection from two calendars shows
    // no check mark.
    const items = writable.map(({ id, nameFormated, color }) => ({
      text: html`<span class="swatch" style=${styleMap({ '--calendar': color })}></span>${nameFormated}`,
      checked: records.every(({ folderId }) => folderId === id),
      run: () => this.fire('movetocalendar', id, records),
    }));
    const menu = new Menu({ cls: 'moveToCalendar', items });
    return {
      itemId: 'moveToCalendar',
      text: tr('Calendar', 'calendar', { t_comment: "in which the event lies; a field's label" }),
      staysOpen: true,
      menu,
    };
  }

  #deleteEntry(records: readonly Occurrence[]): MenuEntry {
    const entry = (text: string, scope?: api.ModificationType) => ({
      text,
      run: () => this.fire('removeevent', records, scope),
    });
    const text = tr('Delete', 'common');
    // A single record of a series among several is enough for the submenu; otherwise the entry
    // deletes directly, without a scope.
    if (!records.some((record) => record.followsSeries())) return { ...entry(text), iconCls: 'delete' };
    // Used only for a single record, hence the look at the first one. The creator can end the
    // series from this event on, while others are offered the whole series.
    const rest = records[0].t_isCreator()
      ? entry(
          tr('Also future events', 'calendar', {
            t_comment: 'in a menu: applies to this and the later events of a series',
          }),
          'modifyAllFollowing',
        )
      : entry(tr('All Events', 'calendar'), 'modifyAll');
    const menu =
      records.length === 1
        ? [entry(tr('This Event only', 'calendar'), 'modifyThis'), rest]
        : [
            entry(tr('Selected Events only', 'calendar'), 'modifyThis'),
            entry(tr('All occurrences of selected events', 'calendar'), 'modifyAll'),
          ];
    return { text, staysOpen: true, menu };
  }
}

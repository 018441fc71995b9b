/*
 * Turns the data of an occurrence into the markup blocks of its tooltip: place and people, icon
 * lines, links from the notes, and label with calendar. Attendees are first sorted into groups of
 * plain names, and the blocks are then built from these groups depending on whether the viewer is
 * the creator. Small line helpers give the blocks one shape and return an empty value when there
 * is nothing to show, so callers can list them without checks. No state is kept between calls.
 */
import { parsePassive } from '../../../../ui/fields/richText/passiveMarkup.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import type { Attendee } from '../../../api/catalogue/types.ts';
import { LinkCreator } from '../../../common/html/LinkCreator.ts';
import { linkedText, mayHoldAddress } from '../../../common/html/linkedText.ts';
import { shortened, shownText } from '../../../frame/utils/texts.ts';
import { t_htmlEncode, tr, trLater } from '../../../locale/translate.ts';
import { checkedColor, labelEntry } from './boxColors.ts';
import { TravelTimeFormatter } from './TravelTimeFormatter.ts';
import './EventBoxTooltip.css';

type Guest = Partial<Pick<Attendee, 'displayName' | 'emailAddress' | 'role' | 'partStatus'>>;

/** What the tooltip reads of an occurrence. */
export interface TooltipData {
  location?: string;
  attendees?: readonly Guest[];
  /**
   * Read together with `isPrivate`: only a private event with "EAccessReadOnly" hides its
   * organizer.
   */
  access?: string;
  isPrivate?: boolean;
  travelMinutes?: number;
  isRecurrent?: boolean;
  /** Marks the day parts of an occurrence of several days. */
  isLinked?: string;
}

/** All texts are plain. The creator sees the names by reply, all others see `simpleList`. */
export interface AttendeeGroups {
  /** "Organizer: …", or empty. */
  organizer: string;
  /** The room that the location names. */
  roomAttendee: Guest | undefined;
  accepted: string[];
  tentative: string[];
  declined: string[];
  /**
   * Also takes guests whose status is absent or not listed in REPLIES.
   */
  notResponded: string[];
  simpleList: string[];
}

export interface ColorPair {
  color: string;
  borderColor: string;
}

/**
 * Ten names are still listed; from eleven on the line gives only their number.
 */
const MOST_NAMES = 10;
const MOST_LINKS = 3;
const LONGEST_PLACE = 50;
/** A place with an address, which couldn't be followed if it were cut. */
const LONGEST_LINKED_PLACE = 1000;

/**
 * Pairs a status, which is also the icon's class, with its group. The order here is the order of
 * the lines in the tooltip.
 */
const REPLIES = [
  ['PartAccepted', 'accepted'],
  ['PartTentative', 'tentative'],
  ['PartDeclined', 'declined'],
  ['PartNotResponded', 'notResponded'],
] as const;

/**
 * Keyed by `isLinked`. The texts are functions, called when a line is built and not when the
 * module loads.
 */
const DAY_PARTS = new Map([
  ['firstChild', { icon: 'toNextDay', text: trLater('The event continues the next day', 'calendar') }],
  [
    'child',
    {
      icon: 'fromPrevDayToNextDay',
      text: trLater('The event has started before this day and continues the next day', 'calendar'),
    },
  ],
  ['parent', { icon: 'fromPrevDay', text: trLater('The event has started before this day', 'calendar') }],
]);

/** The blocks of an occurrence's tooltip, for the grids and the agenda. */
export const EventBoxTooltip = {
  prepareAttendeesByStatus(attendees: readonly Guest[], isCreator: boolean, location: string): AttendeeGroups {
    const groups: AttendeeGroups = {
      organizer: '',
      roomAttendee: undefined,
      accepted: [],
      tentative: [],
      declined: [],
      notResponded: [],
      simpleList: [],
    };
    // The first matching branch takes the attendee, so nobody lands in two places. The organizer
    // is never among the replies, and a second room with the same name replies like a person.
    for (const attendee of attendees) {
      const { displayName, emailAddress, partStatus, role } = attendee;
      // Without the check for an empty location, a room with an empty display name would pass for
      // the place. The comparison is exact: "attic" doesn't match "Attic".
      const isThePlace = location !== '' && (displayName === location || emailAddress === location);
      if (role === 'RoleOrganizer') groups.organizer = tr('Organizer: %1', 'calendar', { t_args: [nameOf(attendee)] });
      else if (role === 'RoleRoom' && isThePlace && !groups.roomAttendee) groups.roomAttendee = attendee;
      else if (!isCreator) groups.simpleList.push(nameOf(attendee));
      else groups[REPLIES.find(([status]) => status === partStatus)?.[1] ?? 'notResponded'].push(nameOf(attendee));
    }
    return groups;
  },

  /** The place, the travel time or all icon lines, and the replies (for the creator) or the organizer. */
  getAttendeeTooltipHtml(data: TooltipData, isCreator: boolean, withIconLines = false): Markup {
    const { attendees = [], location = '' } = data;
    const groups = EventBoxTooltip.prepareAttendeesByStatus(attendees, isCreator, location);
    const place = placeLine(groups.roomAttendee, location, isCreator);
    // The gap separates the place from what follows; with no place, or with icon lines in between,
    // there is none.
    const spacer = place && !withIconLines ? html`<br />` : nothing;
    const isSecret = data.isPrivate && data.access === 'EAccessReadOnly';
    // With two attendees, say the organizer and one guest, the single reply follows the place
    // without a gap. Both this and the next are functions, so only the one for this viewer is
    // built.
    const replies = () => [attendees.length > 2 ? spacer : nothing, replyLines(groups)];
    const organizer = () => (isSecret || !groups.organizer ? nothing : [spacer, html`<div>${groups.organizer}</div>`]);
    // The icon lines already include the travel time, so only one of the two is used or it would
    // appear twice.
    const icons = withIconLines ? EventBoxTooltip.getIconsTooltipHtml(data) : travelLine(data);
    return html`<div class="calPartStatusLine">${[place, icons, isCreator ? replies() : organizer()]}</div>`;
  },

  getIconsTooltipHtml(data: TooltipData): Markup {
    const dayPart = DAY_PARTS.get(data.isLinked ?? '');
    // "child" and "parent" are days after the start, when the journey is over; "firstChild" still
    // shows it.
    const isContinuation = dayPart && data.isLinked !== 'firstChild';
    return [
      dayPart ? iconLine(dayPart.icon, dayPart.text()) : nothing,
      data.isRecurrent ? iconLine('isRecurrent', tr('Repeating event', 'calendar')) : nothing,
      isContinuation ? nothing : travelLine(data),
    ];
  },

  /** The first web addresses in an event's notes. */
  getNotesLinksHtml(notes: string, notesHtml: string): Markup {
    // The limit applies after repeated addresses are removed, so duplicates don't use up the three
    // places. Only the visible text is shortened; the link and its title keep the full address.
    return addressesIn(notes, notesHtml)
      .slice(0, MOST_LINKS)
      .map((address) =>
        line(
          html`<span class="icon eventNotes"></span>`,
          html`<a href=${address} title=${address} target="_blank">${shortened(address, LONGEST_PLACE, '...')}</a>`,
        ),
      );
  },

  getLabelAndCalendarTooltipHtml(label: string | undefined, calendarName?: string, colors?: ColorPair): Markup {
    // No entry is found for a label such as "None", and the line is then left out.
    const entry = labelEntry(label);
    const labelIcon = entry && html`<span class="eventLabel" style="background-color: ${entry.color}"></span>`;
    return [entry ? line(labelIcon, entry.displayText) : nothing, calendarLine(calendarName, colors)];
  },
};

/** A line for each kind of reply that exists. */
export function replyLines(groups: AttendeeGroups): Markup {
  return REPLIES.map(([status, group]) => replyLine(groups[group], status));
}

/**
 * An empty display name falls back to the address too, which `??` would not do.
 */
const nameOf = ({ displayName, emailAddress }: Guest): string => shownText(displayName || emailAddress);

function line(mark: Markup, text: Markup): Markup {
  return html`<div class="calTipLine">${mark}<span class="calIconLine">${text}</span></div>`;
}

function iconLine(icon: string, text: string): Markup {
  return line(html`<span class="icon ${icon}"></span>`, text);
}

function travelLine(data: TooltipData): Markup {
  // The text is empty when there is no travel time, and the line goes with it.
  const text = TravelTimeFormatter.getTravelTimeTooltip(data);
  return text ? iconLine('travelTimeTip', text) : nothing;
}

function replyLine(names: readonly string[], status: string): Markup {
  if (names.length === 0) return nothing;
  const text =
    names.length > MOST_NAMES ? tr('%1 attendees', 'calendar', { t_args: [names.length] }) : names.join(' • ');
  return iconLine(`calPartStatusIcon ${status}`, text);
}

/**
 * The creator sees the room with its reply. Others see only its name, or the location as written
 * if no room matches.
 */
function placeLine(room: Guest | undefined, location: string, isCreator: boolean): Markup {
  if (room && isCreator) return replyLine([nameOf(room)], room.partStatus ?? 'PartNotResponded');
  // An ordinary place of 60 characters becomes 47 and three dots. One that may hold an address is
  // kept up to the longer limit.
  const longest = mayHoldAddress(location) ? LONGEST_LINKED_PLACE : LONGEST_PLACE;
  const place = room ? nameOf(room) : shortened(shownText(location), longest, '...');
  // An empty place has to be falsy, because the caller tests it to decide on the gap.
  return place ? html`<div dir="auto">${linkedText(place)}</div>` : undefined;
}

function calendarLine(calendarName: string | undefined, colors: ColorPair | undefined): Markup {
  if (!calendarName) return nothing;
  const text = tr('Calendar: %1', 'calendar', { t_args: [calendarName] });
  if (!colors) return html`<br />${text}`;
  // Both colours are checked before they enter the style, so text after a semicolon can't add a
  // declaration of its own.
  const style = `background-color: ${checkedColor(colors.color)}; border-color: ${checkedColor(colors.borderColor)}`;
  return line(html`<span class="calendarColor" style=${style}></span>`, text);
}

function addressesIn(notes: string, notesHtml: string): string[] {
  // Spares parsing for notes that can't contain an address.
  if (!mayHoldAddress(notes + notesHtml)) return [];
  // The HTML notes win when both exist. Plain notes are encoded first, so that a "<b>" typed there
  // stays text.
  const body = parsePassive(notesHtml || t_htmlEncode(notes));
  // Turns bare addresses into links within the body itself, so it must run before the links are
  // collected.
  new LinkCreator().replace(body);
  const addresses = [...body.querySelectorAll('a')].map((link) => link.getAttribute('href') ?? '');
  // Keeps web addresses only, which drops "javascript:" and relative links. The set removes
  // repeats and keeps the order of first appearance.
  return [...new Set(addresses.filter((address) => /^https?:\/\//i.test(address)))];
}

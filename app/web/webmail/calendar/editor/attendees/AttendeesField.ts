/*
 * Draws an event's guests with an input for more, and turns what the user types, picks or clicks
 * into `addrow` and `removerow`. Neither event touches the rows drawn here: the list changes when
 * the owner calls `setRows` again. Typed text goes through `addTyped` and a picked suggestion
 * through `#add`; both end in attendees made by `guestOf`. The setters store their state and
 * request a redraw, for which `template` reads it.
 */
import { Component, type ComponentEvents } from '../../../../ui/Component.ts';
import { environment } from '../../../../ui/environment.ts';
import { child, html, type Markup, nothing } from '../../../../ui/render.ts';
import { keepKeyboardAway } from '../../../../ui/touch/keepKeyboardAway.ts';
import { type NamedAddress, plainAddresses, withoutName } from '../../../common/addresses/typedAddresses.ts';
import { PeopleCombobox } from '../../../common/people/pickers/PeopleCombobox.ts';
import type { PersonRecord } from '../../../common/people/pickers/suggestions.ts';
import { tr, trLater } from '../../../locale/translate.ts';
import type { EventAttendee } from '../../data/occurrenceFields.ts';
import { label } from '../form/label.ts';
import { isOrganizer, nameOf } from './AttendeeList.ts';
import './AttendeesField.css';
import type { AttendeeStatus } from './status.ts';

/**
 * The status picks the icon's class and tip. Read-only rows don't show it.
 */
export interface AttendeeRow {
  attendee: EventAttendee;
  status: AttendeeStatus;
}

export interface AttendeesFieldEvents extends ComponentEvents {
  /**
   * May name guests who are in the list already, or group members without an address. The listener
   * has to sort them out.
   */
  addrow: [people: readonly EventAttendee[]];
  removerow: [attendee: EventAttendee];
}

/** For guests, a list of seven or more is folded to its first five rows. */
const FOLDS_FROM = 7;
/**
 * With these two numbers the link stands for at least two rows: 7 - 5 = 2.
 */
const FOLDED_ROWS = 5;

/**
 * The texts are functions, so they are looked up when a row is drawn. A status without an entry
 * gets the text in `tipOf`.
 */
const TIPS: Partial<Record<AttendeeStatus, () => string>> = {
  PartAccepted: trLater('Accepted', 'calendarAttendeeView'),
  PartTentative: trLater('Tentatively accepted', 'calendarAttendeeView'),
  PartDeclined: trLater('Declined', 'calendarAttendeeView'),
  Free: trLater('Free', 'calendarAttendeeView', { t_comment: 'the attendee has time' }),
  Busy: trLater('Busy', 'calendarAttendeeView', { t_comment: 'the attendee has no time' }),
  Tentative: trLater('Tentative', 'calendarAttendeeView', { t_comment: 'the attendee may have no time' }),
  OutOfOffice: trLater('Out of office', 'calendarAttendeeView', { t_comment: 'the attendee is away' }),
};

const tipOf = (status: AttendeeStatus) => TIPS[status]?.() ?? tr('Availability unknown', 'calendarAttendeeView');

/** The guests of an event above an input for more. It only raises events when the user adds and removes some. */
export class AttendeesField extends Component {
  static override readonly alias: string = 'attendees';
  static override readonly cls: string = 'field attendees';
  declare readonly events: AttendeesFieldEvents;

  readonly peopleCombo = this.own(new PeopleCombobox({ itemId: 'peoplecombo', cls: 'attendeesAutocomplete' }));
  #rows: readonly AttendeeRow[] = [];
  #isReadOnly = false;
  /**
   * The rows are kept meanwhile, so the list can come back without new data.
   */
  #isListHidden = false;
  #isUnfolded = false;

  constructor() {
    super({ itemId: 'attendees' });
    const { peopleCombo } = this;
    // `#list` asks whether the focus is within, to decide if the first cross is a Tab stop.
    // Nothing else would redraw it when the focus moves.
    for (const name of ['focusin', 'focusout']) this.listen(this.el, name, () => this.requestUpdate());
    peopleCombo.on('select', (_, [{ data }]) => this.#add(peopleOf(data)));
    // Leaving the input adds what was typed, so an address doesn't need Enter.
    peopleCombo.on('blur', () => this.addTyped());
    peopleCombo.on('keydown', (_, event) => {
      if (event.key !== 'Enter' || event.isComposing) return;
      event.preventDefault(); // it doesn't save
      peopleCombo.collapse();
      this.addTyped();
    });
    // an on-screen keyboard doesn't name the key of a separator
    this.listen(peopleCombo.input, 'input', (event) => {
      if (!(event as InputEvent).isComposing) this.#addSeparated();
    });
    // The input events of a composition were skipped above, so a separator that it brought is
    // looked for once it has ended.
    this.listen(peopleCombo.input, 'compositionend', () => this.#addSeparated());
  }

  /** For another event. Read-only, it shows plain names and no input. */
  reset(isReadOnly: boolean): void {
    // Typed text is dropped along with the unfolding, or it could be added to the next event.
    this.#isUnfolded = false;
    this.#clearInput();
    this.setReadOnly(isReadOnly);
  }

  setReadOnly(isReadOnly: boolean): void {
    this.#isReadOnly = isReadOnly;
    this.el.classList.toggle('readOnly', isReadOnly);
    this.peopleCombo.setVisible(!isReadOnly);
    this.requestUpdate();
  }

  /** `isListHidden`: the availability grid lists them meanwhile. */
  setRows(rows: readonly AttendeeRow[], isListHidden: boolean): void {
    this.#rows = rows;
    this.#isListHidden = isListHidden;
    // The older look gives a hint only while there are no rows; the other one keeps its text.
    const older = rows.length === 0 ? tr('Enter name or email', 'calendar') : '';
    this.peopleCombo.setEmptyText(environment.look === 'older' ? older : tr('Invite People', 'calendar'));
    this.requestUpdate();
  }

  /** What isn't an address stays, and is marked. */
  addTyped(): void {
    // Without an address no event is raised, so leaving an empty input changes nothing.
    const people = this.peopleCombo.takeAddresses();
    if (people.length > 0) this.fire('addrow', people.map(guestOf));
  }

  /**
   * `setRows` has only requested a redraw. Drawing at once puts the new rows into the list before
   * its height is read.
   */
  scrollToEnd(): void {
    this.update();
    const list = this.el.querySelector('.attendeeView');
    list?.scrollTo({ top: list.scrollHeight });
  }

  override focus(): void {
    this.peopleCombo.focus();
  }

  protected override template() {
    const showsList = this.#rows.length > 0 && !this.#isListHidden;
    const text = tr('Attendees', 'calendar');
    return html`<label class="fieldLabel" for=${this.peopleCombo.input.id}>${label(text, 'groupPhoto')}</label>
      <div class="fieldBody">${showsList ? this.#list(text) : nothing}${child(this.peopleCombo)}</div>`;
  }

  #list(name: string): Markup {
    // Seven read-only rows are drawn as five and a link for 2 more; six are drawn in full. A list
    // that can be edited is never folded, so the index on a cross is the index in `#rows`.
    const isFolded = this.#isReadOnly && !this.#isUnfolded && this.#rows.length >= FOLDS_FROM;
    const rows = isFolded ? this.#rows.slice(0, FOLDED_ROWS) : this.#rows;
    const more = this.#rows.length - FOLDED_ROWS;
    // Tab leads from the field before to the input, and Enter there removes nobody
    const isStop = this.el.matches(':focus-within');
    return html`<ul class="attendeeView" tabindex="-1" aria-label=${name} @click=${this.#onClick} @keydown=${this.#onKey}>
        ${rows.map((row, index) => (this.#isReadOnly ? html`<li class="row">${nameCell(row)}</li>` : editedRow(row, index, isStop && index === 0)))}
      </ul>
      ${
        isFolded
          ? html`<button type="button" class="showMoreAttendeesLink" @click=${this.#unfold}>
              ${tr('Show %1 [more|more]', 'calendar', { t_args: [more], t_pluralityBy: more, t_comment: '%1 is the number of hidden attendees' })}
            </button>`
          : nothing
      }`;
  }

  /**
   * One handler serves the whole list. A click beside the crosses finds no index:
   * `Number(undefined)` is NaN, no row has it, and the click merely leads to the input.
   */
  readonly #onClick = ({ target }: MouseEvent): void => {
    if (this.#isReadOnly || !(target instanceof Element)) return;
    const row = this.#rows[Number(target.closest<HTMLElement>('.cross')?.dataset.index)];
    if (row) keepKeyboardAway(this.peopleCombo.input); // it would cover the guests, of whom more may have to go
    this.focus();
    if (row) this.fire('removerow', row.attendee);
  };

  /** Letters on a cross are meant for a text, in which Enter and blanks remove nobody. */
  readonly #onKey = (event: KeyboardEvent): void => {
    // A key that types a character has a name of length one, unlike 'Enter' or 'ArrowDown'. The
    // blank is left out because it presses the cross, and Ctrl or Meta make a shortcut. The focus
    // moves during keydown, so the character itself still lands in the input.
    const isLetter = event.key.length === 1 && event.key !== ' ' && !event.ctrlKey && !event.metaKey;
    if (isLetter && !this.#isReadOnly) this.focus();
    else moveFocus(event);
  };

  /**
   * Lasts until `reset`; further calls of `setRows` don't fold the list again.
   */
  readonly #unfold = (): void => {
    this.#isUnfolded = true;
    this.el.querySelector<HTMLElement>('.attendeeView')?.focus({ preventScroll: true }); // the link is about to go
    this.requestUpdate();
  };

  #addSeparated(): void {
    const { peopleCombo } = this;
    const [, typed] = /^(.*)[,;]\s*$/s.exec(plainAddresses(peopleCombo.input.value)) ?? [];
    if (typed === undefined) return;
    peopleCombo.setValue(typed);
    peopleCombo.collapse();
    this.addTyped();
  }

  /**
   * The text that was typed to find the person goes first, or leaving the input would treat it as
   * a typed address.
   */
  #add(people: readonly EventAttendee[]): void {
    this.#clearInput();
    this.fire('addrow', people);
  }

  #clearInput(): void {
    this.peopleCombo.collapse();
    this.peopleCombo.setValue('');
    this.peopleCombo.clearInvalid();
  }
}

/** For a contact group, its members. */
function peopleOf({ type, emailAddresses = [], mailAddress, displayName }: PersonRecord['data']): EventAttendee[] {
  const people = type === 'ctDistributionList' ? emailAddresses : [{ address: mailAddress, name: displayName }];
  return people.map(guestOf);
}

function guestOf(person: NamedAddress): EventAttendee {
  const { address, name } = withoutName(person);
  return { emailAddress: address, displayName: name };
}

/**
 * `<bdi>` keeps a right-to-left name from reordering the organizer's mark beside it.
 */
function nameCell({ attendee }: AttendeeRow): Markup {
  const name = nameOf(attendee);
  return html`<bdi class="value" title="${name} <${attendee.emailAddress}>">${name}</bdi>${
    isOrganizer(attendee) ? html` <span class="role">${tr('(organizer)', 'calendarAttendeeView')}</span>` : nothing
  }`;
}

/** The crosses are one Tab stop together. */
function editedRow(row: AttendeeRow, index: number, isStop: boolean): Markup {
  // The icon can't take the focus, so the cross repeats the tip as its description.
  const tip = tipOf(row.status);
  const remove = tr('Remove item', 'mail');
  return html`<li class="row">
    <span class="icon calPartStatusIcon ${row.status}" role="img" aria-label=${tip} title=${tip}></span>
    ${nameCell(row)}
    <button type="button" class="cross" data-index=${index} tabindex=${isStop ? 0 : -1} title=${remove}
      aria-label="${remove}: ${nameOf(row.attendee)}" aria-description=${tip}><span class="icon close" aria-hidden="true"></span></button>
  </li>`;
}

/**
 * At either end there is no sibling and the focus stays, but the key is still kept from scrolling.
 * Rows without a button, as in a read-only list, take no focus.
 */
function moveFocus(event: KeyboardEvent): void {
  const row = event.target instanceof Element ? event.target.closest('.row') : null;
  if (!row || (event.key !== 'ArrowDown' && event.key !== 'ArrowUp')) return;
  event.preventDefault();
  (event.key === 'ArrowDown' ? row.nextElementSibling : row.previousElementSibling)?.querySelector('button')?.focus();
}

declare global {
  interface ComponentAliases {
    attendees: AttendeesField;
  }
}

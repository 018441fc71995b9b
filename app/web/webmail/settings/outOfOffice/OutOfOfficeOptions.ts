/*
 * Builds the form of the automatic reply and converts between it and the stored record. Filling
 * the form makes its content the unchanged state; reading returns all the values, dimmed or not.
 * Two rules keep the fields consistent: switching the reply off also switches its period off, and
 * each change of start or end runs a check that moves the end where needed. A click on a dimmed
 * group switches on what the group depends on.
 */
import { DateTime } from '../../../ui/dates/DateTime.ts';
import { combineDateAndTime } from '../../../ui/dates/days.ts';
import { environment } from '../../../ui/environment.ts';
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { DimmedGroup } from '../../../ui/fields/DimmedGroup.ts';
import { Form } from '../../../ui/fields/Form.ts';
import { TextArea } from '../../../ui/fields/TextArea.ts';
import type * as api from '../../api/catalogue/types.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { dependent, Note, Section } from '../sections.ts';
import { boundsOf, EARLIEST, fitEnd, LATEST } from './period.ts';
import './OutOfOfficeOptions.css';

/** The page of the automatic reply. Text and period are kept while they are off, for the next time. */
export class OutOfOfficeOptions extends SettingsPanel {
  static override readonly alias: string = 'settings_outofofficeoptions';
  static override readonly cls: string = 'outOfOfficeOptions';

  override readonly form = this.own(
    new Form({
      send: new Checkbox({
        itemId: 'outOfOfficeSendCheckbox',
        boxLabel:
          environment.look === 'newer'
            ? tr('Enable Out of Office responder', 'settings')
            : tr('Send "Out of Office" messages', 'settings'),
      }),
      period: new Checkbox({
        itemId: 'outOfOfficePeriodCheckbox',
        boxLabel:
          environment.look === 'newer'
            ? tr('Send only during this timeframe', 'settings')
            : tr('Only in this period', 'settings'),
      }),
      startperiod: boundField(
        'outOfOfficePeriodStart',
        tr('Start', 'calendar', { t_comment: 'a noun: when something begins' }),
      ),
      endperiod: boundField(
        'outOfOfficePeriodEnd',
        tr('End', 'calendar', { t_comment: 'a noun: when something ends' }),
      ),
      message: new TextArea({
        itemId: 'outOfOfficeMessageTextarea',
        label: environment.look === 'newer' ? tr('Automatic Reply', 'Filters') : undefined,
        labelAbove: true,
        minHeight: 178,
      }),
    }),
  );

  /**
   * Lies inside the period group, because the dates depend on the period box and this in turn on
   * the reply.
   */
  readonly #datesGroup = new DimmedGroup({ itemId: 'outOfOfficeDatesContainer', cls: 'replyDates' });
  readonly #periodGroup = new DimmedGroup({ itemId: 'outOfOfficePeriodContainer' });
  readonly #messageGroup = new DimmedGroup({ itemId: 'outOfOfficeMessageContainer', cls: 'replyText' });
  /**
   * The start at the last completed check. It shows how far the user has moved the start, which
   * decides how the end follows.
   */
  #previousStart: Date | undefined;

  constructor() {
    super({
      title: environment.look === 'newer' ? tr('Out of Office Settings', 'settings') : tr('Out of Office', 'settings'),
    });
    const { endperiod, message, period, send, startperiod } = this.form.fields;
    message.input.ariaLabel = tr('Automatic Reply', 'Filters');
    // Answers true or the error text. An empty message is fine while the reply is off. One of
    // spaces only passes here, and the controller refuses it.
    message.validator = (text) => !send.checked || text !== '' || tr('Please enter the message.', 'settings');
    for (const field of [startperiod, endperiod]) this.#datesGroup.add(field);
    for (const item of [period, this.#datesGroup]) this.#periodGroup.add(item);
    this.#messageGroup.add(message);
    this.#messageGroup.add(new Note(tr('Will be sent only once to each sender.', 'settings')));

    send.on('change', () => {
      this.#applyReplyRule();
      // The text is the same, but whether it may be empty depends on the box that has just
      // changed.
      message.validate();
    });
    period.on('change', () => this.#applyReplyRule());
    // Only a change of the start passes the previous one. Moved from 10 May 9:00 to 15 May 9:00,
    // it turns an end of 12 May into 16 May 9:00. An end set too early by hand becomes just half
    // an hour after the start.
    startperiod.on('change', () => this.#checkPeriod(this.#previousStart));
    endperiod.on('change', () => this.#checkPeriod());
    for (const group of [this.#periodGroup, this.#datesGroup]) {
      // The reply comes before the period, since #applyReplyRule unticks the period while the
      // reply is off.
      group.on('dimmedclick', () => this.form.setValues({ send: true, period: true }));
    }
    this.#messageGroup.on('dimmedclick', () => {
      send.setValue(true);
      // Switching on has just validated the message, and an empty one would be marked as wrong
      // before the user could type.
      message.clearInvalid();
      message.focus();
    });
    this.#applyReplyRule();

    const introduction = tr(
      "Setting of automated responses to incoming messages. These messages can inform senders that you currently don't have access to your mailbox.",
      'settings',
    );
    this.setItems([
      new Section('', [new Note(introduction), send, dependent([this.#periodGroup, this.#messageGroup])]),
    ]);
  }

  /** Shows the stored reply, as the unchanged state. */
  setReply(reply: api.OutOfOfficeSettings): void {
    const { end, start } = boundsOf(reply, getCurrentDate());
    const send = reply.isEnabled === true;
    // A period without a reply can't be shown, so a record with isEnabled false and
    // isTimeRangeEnabled true leaves both boxes empty.
    const period = send && reply.isTimeRangeEnabled === true;
    // The minimum still belongs to the reply shown before, and could rule out an earlier end.
    this.form.fields.endperiod.resetMin();
    this.form.load({ message: reply.text, send, period, endperiod: end, startperiod: start });
    // Runs before the values become the original ones. A stored end of 8:00 with a start of 9:00
    // the same day becomes 9:30, and this correction mustn't count as a change by the user.
    this.#checkPeriod();
    this.form.resetOriginalValue();
    this.form.clearInvalid();
  }

  getReply(): api.OutOfOfficeSettings {
    const { endperiod, message, period, send, startperiod } = this.form.allValues;
    return {
      isEnabled: send,
      isTimeRangeEnabled: period,
      text: message,
      timeRangeStart: formatDate(startperiod, 'iso'),
      timeRangeEnd: formatDate(endperiod, 'iso'),
    };
  }

  reset(): void {
    this.form.reset();
    // The limits of the end still fit the start that was just discarded, so they are worked out
    // again.
    this.#checkPeriod();
  }

  #applyReplyRule(): void {
    const { period, send } = this.form.fields;
    // Done before the dimming, so that the dates dim in the same pass. Switching the reply on
    // again doesn't bring the period back.
    if (!send.checked) period.setValue(false);
    this.#periodGroup.setDimmed(!send.checked);
    this.#datesGroup.setDimmed(!period.checked);
    this.#messageGroup.setDimmed(!send.checked);
  }

  #checkPeriod(previousStart?: Date): void {
    const { endperiod, startperiod } = this.form.fields;
    const start = startperiod.getValue();
    // by halves: the limits that were set for the day before may make the field as a whole invalid
    const [day, time] = [endperiod.dateField.getValue(), endperiod.timeField.getValue()];
    // With a part missing there is nothing to compare; limits and remembered start stay as they
    // are.
    if (!start || !day || !time) return;
    const { earliest, end, limitsTime } = fitEnd(start, combineDateAndTime(day, time), previousStart);
    endperiod.setMinDate(earliest);
    // For a start of 15:00, an end on the same day gets 15:30 as its earliest time; an end on a
    // later day gets none.
    endperiod.setMinTime(limitsTime ? earliest : null);
    // Set after the limits, since the old ones may not admit the new end.
    endperiod.setValue(end);
    endperiod.validate();
    this.#previousStart = start;
  }
}

function boundField(itemId: string, label: string): DateTime {
  // The dates can only be picked. boundsOf accepts stored dates within the same two limits.
  return new DateTime({ itemId, label, editable: false, minDate: EARLIEST, maxDate: LATEST });
}

declare global {
  interface ComponentAliases {
    settings_outofofficeoptions: OutOfOfficeOptions;
  }
}

/*
 * Lets the user choose how an event repeats and works out which rule is to be saved. Filling
 * stores the event's rule and holds it under the choice that fits it; the field's value then
 * selects the held rule in use. That rule stays as it was chosen, and `rule` derives from it the
 * one that fits the current start, whenever it is read. The details dialog is loaded with this
 * derived rule and puts its result back among the held ones. Changes are found by comparing the
 * held rule, not the moved one, with the stored rule, so `fill` has to come before anything else.
 */
import { Button } from '../../../../ui/buttons/Button.ts';
import { Container } from '../../../../ui/Container.ts';
import { areSameDays, startOfDay } from '../../../../ui/dates/days.ts';
import { environment } from '../../../../ui/environment.ts';
import { type Choice, ComboBox } from '../../../../ui/fields/ComboBox.ts';
import { DisplayField } from '../../../../ui/fields/DisplayField.ts';
import type { Floating } from '../../../../ui/floating/Floating.ts';
import { tabStops } from '../../../../ui/panel/focus.ts';
import { focusedText } from '../../../../ui/typing.ts';
import type * as api from '../../../api/api.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { tr } from '../../../locale/translate.ts';
import { movedRule } from '../../data/movedRule.ts';
import type { OccurrenceValues } from '../../data/occurrenceFields.ts';
import { lastDayOf } from '../../data/times.ts';
import { type EditedEvent, EditorPart, fillField, type Invalid } from '../EditorPart.ts';
import type { EditorPanel } from '../form/EditorPanel.ts';
import type { StartEndFields } from '../times/StartEndFields.ts';
import { invalidEndText } from './RecurrenceDetailPanel.ts';
import { RecurrenceRule } from './RecurrenceRule.ts';
import './repeat.css';
import { RecurrenceDetailPopover, RecurrenceDetailWindow } from './ruleDialogs.ts';
import { ruleOnUsersClock } from './ruleOnUsersClock.ts';
import { frequencyWord } from './ruleSentence.ts';

/** `Other`: a stored rule that the custom-repeat form can't express. */
type RepeatChoice = api.FrequencyType | 'None' | 'Other';

/**
 * The rule stays unmoved here. Each reading moves it from `start` to the current start, so several
 * moves in a row don't add up.
 */
interface HeldRule {
  rule: RecurrenceRule;
  /** The event's start for which it was chosen. Missing where the rule doesn't move with the start. */
  start?: Date;
}

const isOlder = () => environment.look === 'older';

/** The Repeat field with the rule's sentence, and the custom-repeat form behind its button. */
export class RepeatPart extends EditorPart {
  readonly ruleFrequency = new ComboBox<RepeatChoice>({
    itemId: 'ruleFrequency',
    cls: 'ruleFrequency',
    label: isOlder() ? tr('Repeat', 'calendar') : undefined,
    value: 'None',
    matchLongestValueWidth: true,
  });
  readonly btnRuleSetting = new Button({
    itemId: 'btnRuleSetting',
    cls: 'btnRuleSetting',
    iconCls: 'btnRuleSettingIcon',
    tooltip: tr('Edit repeat settings', 'calendar'),
    isFlat: true,
    run: () => this.#toggleDetails(),
  });
  readonly ruleHumanString = new DisplayField({ itemId: 'ruleHumanString', cls: 'ruleHumanString', hidden: true });

  readonly #times: StartEndFields;
  /** Each choice keeps its own details while the event is edited. */
  readonly #held = new Map<RepeatChoice, HeldRule>();
  /**
   * Also compared by identity in `rule` and `#show`, so `#choose` must be given this very object
   * and not an equal copy.
   */
  #stored = new RecurrenceRule();
  #event: EditedEvent | undefined;
  /**
   * Made when the details are first opened, then used again.
   */
  #dialog: RecurrenceDetailPopover | RecurrenceDetailWindow | undefined;

  constructor(panel: EditorPanel, times: StartEndFields) {
    super();
    this.#times = times;
    const { ruleFrequency, btnRuleSetting, ruleHumanString } = this;
    // The newer look shows no label, so the field needs a name for screen readers.
    if (!isOlder()) ruleFrequency.input.setAttribute('aria-label', tr('Repeat', 'calendar'));
    panel.ruleContainer.add(new Container({ cls: 'ruleRow', items: [ruleFrequency, btnRuleSetting] }));
    panel.ruleContainer.add(ruleHumanString);
    this.listen(ruleFrequency, 'change', () => this.#changed());
    this.listen(btnRuleSetting.el, 'keydown', (event) => this.#passLetter(event, panel));
    // The complaint about the end depends on the start, so it is out of date once the times
    // change. The sentence may name other days now.
    this.listen(times, 'timechange', () => {
      ruleFrequency.clearInvalid();
      this.#show();
    });
  }

  /** As it is saved: the days of a series move with its start. */
  get rule(): RecurrenceRule {
    const { rule, start } = this.#chosen;
    const newStart = this.#times.getTimes()?.start;
    // Returning the held object itself, not a copy, lets `#show` recognise the stored rule.
    if (!start || !newStart || areSameDays(start, newStart)) return rule;
    // A weekly rule on days 1 and 2, chosen for a Tuesday, becomes one on days 3 and 4 when the
    // start moves to Thursday. For the stored rule the end is taken from the moved rule too.
    const moved = movedRule(rule.asJson(), start, newStart);
    // an end that was chosen here stays, also when the start passes it
    return new RecurrenceRule(rule === this.#stored ? moved : { ...moved, endBy: rule.endBy });
  }

  /**
   * Details held for the event before must not turn up under this one's choices. `#take` comes
   * first, because `#choose` reads the event and the stored rule that it sets.
   */
  fill(event: EditedEvent): void {
    this.#held.clear();
    this.#take(event);
    this.#choose(this.#stored);
  }

  follow(event: EditedEvent): void {
    // Asked before `#take`, which replaces the stored rule that `getChanges` compares with. An
    // open form counts as the user's too, since its input isn't held yet.
    const isUsers = this.isChanged() || this.#dialog?.isOpen;
    this.#take(event);
    if (isUsers) this.#show();
    else this.#choose(this.#stored);
  }

  /**
   * Without a rule nothing is touched. Without a start the rule counts as chosen for the event's
   * own start, by the default of `#choose`.
   */
  restore({ rule, start }: OccurrenceValues): void {
    if (rule) this.#choose(new RecurrenceRule(rule), start);
  }

  getValues(): OccurrenceValues {
    return { rule: this.rule.asJson() };
  }

  /** A rule that has only moved with the start is no change: the calendar moves it, where more than one event is meant. */
  getChanges(): OccurrenceValues {
    // The comparison uses the unmoved rule, but the result carries the moved one.
    return this.#chosen.rule.equals(this.#stored) ? {} : { rule: this.rule.asJson() };
  }

  /**
   * The errors of an open form come first, and the dates aren't looked at until it is valid.
   */
  override validate(): Invalid {
    const form = this.#dialog?.isOpen ? this.#dialog.detailPanel : undefined;
    if (form && !form.validate()) {
      const texts = form.getValidationErrors();
      return { count: texts.length, texts };
    }
    // One occurrence of a stored series may well be moved past the series' end.
    const { lastDay } = this.rule;
    const start = this.#times.getTimes()?.start;
    const isWritten = this.#event?.rights.isNew || this.isChanged();
    // With a series that ends on the 21st, a start at 10:00 on the 21st passes, because it is
    // compared by the beginning of its day; a start on the 22nd is refused.
    if (!isWritten || !lastDay || !start || lastDay >= startOfDay(start)) return { count: 0 };
    const text = invalidEndText(formatDate(lastDay, 'date'));
    this.ruleFrequency.markInvalid(text);
    return { count: 1, texts: [text] };
  }

  override close(): void {
    // `hide` is what Esc uses as well; `close` is the popover's way of validating and handing over
    // its rule.
    this.#dialog?.hide();
  }

  /**
   * A frequency chosen for the first time has no details and therefore no start to move with.
   * "None" gives a rule that isn't set.
   */
  get #chosen(): HeldRule {
    const choice = this.ruleFrequency.getValue();
    const isPlain = choice !== 'None' && choice !== 'Other';
    return (
      this.#held.get(choice) ?? { rule: new RecurrenceRule(isPlain ? { isSet: true, frequency: choice } : undefined) }
    );
  }

  /**
   * Has to run before `#show`, which reads the field's disabled state and passes it on to the
   * button.
   */
  #take(event: EditedEvent): void {
    this.#event = event;
    this.#stored = new RecurrenceRule(event.record.get('rule'));
    this.ruleFrequency.setDisabled(event.rights.isException);
  }

  #choose(rule: RecurrenceRule, start = this.#event?.record.start): void {
    // "Every 2 days" is set but not compatible, so it becomes "Other"; an unset rule becomes
    // "None".
    const choice = !rule.isSet() ? 'None' : rule.isCompatible ? rule.frequency : 'Other';
    // An exception's rule is held without a start, so moving that one occurrence leaves the rule
    // alone.
    this.#held.set(choice, { rule, start: this.#event?.rights.isException ? undefined : start });
    const other: Choice<RepeatChoice> = {
      value: 'Other',
      text: tr('Other', 'calendar', { t_comment: "a repetition that the form doesn't know" }),
    };
    // The rule must be held already, as that decides whether "Other" is offered, and the choices
    // are set before the field gets its value.
    this.ruleFrequency.setChoices(this.#held.has('Other') ? [...fixedChoices(), other] : fixedChoices());
    fillField(this.ruleFrequency, choice);
    this.#show();
  }

  /**
   * The way for changes by the user, which are announced. `fill` and `follow` go to `#show`
   * without this notice.
   */
  #changed(): void {
    this.ruleFrequency.clearInvalid();
    this.#show();
    this.notifyChange();
  }

  #show(): void {
    const { rule } = this;
    // Only the stored rule in its unmoved state is worded on the user's clock. A moved rule is a
    // new object and is worded as it stands.
    const record = rule === this.#stored ? this.#event?.record : undefined;
    const sentence = (record ? new RecurrenceRule(ruleOnUsersClock(record)) : rule).humanize() ?? '';
    this.ruleHumanString.setValue(sentence);
    this.ruleHumanString.setVisible(sentence !== '');
    this.ruleFrequency.input.setAttribute('aria-description', sentence);
    this.btnRuleSetting.setDisabled(this.ruleFrequency.disabled || !rule.isSet() || !rule.isCompatible);
  }

  /** The choice has made the button a stop, and letters on it are meant for the text behind it. */
  #passLetter({ altKey, ctrlKey, key, metaKey }: KeyboardEvent, panel: EditorPanel): void {
    // Names of other keys, such as "Enter" or "Tab", are longer than one character. The blank is
    // left to the button, which it presses.
    if (key.length !== 1 || key === ' ' || altKey || ctrlKey || metaKey) return;
    if (focusedText()) return; // after a press of the mouse, `returnFocus` has given the letter to another text
    const { el } = this.btnRuleSetting;
    // The strict comparison leaves out elements inside the button, whose position has a further
    // bit set.
    const next = tabStops(panel.el).find(
      (stop) => el.compareDocumentPosition(stop) === Node.DOCUMENT_POSITION_FOLLOWING,
    );
    if (!(next instanceof HTMLInputElement) || !next.matches(':read-write')) return;
    // The focus moves during `keydown`, so the browser types the letter into this input. The
    // selection makes it replace the old text, as it would after a Tab.
    next.focus();
    next.select();
  }

  #toggleDetails(): void {
    const dialog = (this.#dialog ??= this.#createDialog());
    if (dialog.isOpen) {
      dialog.close();
      return;
    }
    const times = this.#times.getTimes();
    // Loading the rule at each opening also clears away what an earlier Esc has left in the form.
    dialog.detailPanel.setValue(this.rule);
    dialog.detailPanel.updateOptions(times?.start, times && lastDayOf(times));
    dialog.openBy(this.btnRuleSetting);
    // The choice must not change under the open form. The `hide` handler in `#createDialog` lifts
    // this again.
    this.ruleFrequency.setReadOnly(true);
  }

  #createDialog(): RecurrenceDetailPopover | RecurrenceDetailWindow {
    const take = (rule: RecurrenceRule) => {
      // Confirming without a change must keep the held object. A Tuesday series moved to Wednesday
      // is shown with Wednesday; holding that as a new rule would turn a mere move into a change.
      // A new rule belongs to the current start, because the form was loaded for it.
      if (!rule.equals(this.rule)) this.#held.set(rule.frequency, { rule, start: this.#times.getTimes()?.start });
      this.#changed();
    };
    const dialog = isOlder() ? new RecurrenceDetailPopover(take) : new RecurrenceDetailWindow(take);
    // Listening to `hide` covers every way in which the dialog goes away, Esc and Cancel included.
    this.btnRuleSetting.own<Floating>(dialog).on('hide', () => this.ruleFrequency.setReadOnly(false));
    return dialog;
  }
}

/**
 * The choices that every event has. "Other" is added in `#choose` only while such a rule is held.
 */
function fixedChoices(): Choice<RepeatChoice>[] {
  if (isOlder()) {
    const frequencies = ['Daily', 'Weekly', 'Monthly', 'Yearly'] as const;
    return [
      { value: 'None', text: tr('None', 'recurrenceRuleDatePrep', { t_comment: 'the event has no repetition' }) },
      ...frequencies.map((value) => ({ value, text: frequencyWord(value) })),
    ];
  }
  return [
    { value: 'None', text: tr('Does not repeat', 'calendar') },
    { value: 'Daily', text: tr('Repeat daily', 'calendar') },
    { value: 'Weekly', text: tr('Repeat weekly', 'calendar') },
    { value: 'Monthly', text: tr('Repeat monthly', 'calendar') },
    { value: 'Yearly', text: tr('Repeat yearly', 'calendar') },
  ];
}

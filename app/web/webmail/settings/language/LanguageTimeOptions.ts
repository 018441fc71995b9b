/*
 * Shows the form for language, date and time formats, first day of the week and time zone, and
 * keeps the formats in step with the language. The lists of languages and zones come in through
 * `setValues`, together with the values to show. While the box for following the language is
 * ticked, a change of language replaces the three formats and they can't be edited. Filling the
 * form from code raises a flag, so that the same change events don't overwrite stored formats.
 */
import { environment } from '../../../ui/environment.ts';
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { type Choice, ComboBox } from '../../../ui/fields/ComboBox.ts';
import { Form } from '../../../ui/fields/Form.ts';
import type * as api from '../../api/catalogue/types.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { dayNames } from '../../locale/dateNames.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { dependent, Section } from '../sections.ts';
import { DATE_FORMATS, formatsOf, type RegionalChoice, TIME_FORMATS } from './regionalChoice.ts';
import './LanguageTimeOptions.css';

const LIST_WIDTH = 360;

/** The page of language, date and time formats, and time zone. */
export class LanguageTimeOptions extends SettingsPanel {
  /**
   * Has to match the key in `ComponentAliases` at the end, which ties this name to the class for
   * the type checker.
   */
  static override readonly alias: string = 'settings_langTime';
  static override readonly cls: string = 'languageTimeOptions';

  /**
   * The language and zone boxes start without choices, since those arrive with `setValues`. The
   * other lists are fixed and are built here.
   */
  override readonly form = this.own(
    new Form({
      langExtension: new ComboBox({ value: '', entryWidth: LIST_WIDTH }),
      accordingLanguage: new Checkbox({
        boxLabel: tr('Set your locales according to the language settings', 'settings'),
        value: true,
      }),
      dateFormat: new ComboBox({ label: tr('Date format', 'settings'), value: '', choices: samples(DATE_FORMATS) }),
      timeFormat: new ComboBox({ label: tr('Time format', 'settings'), value: '', choices: samples(TIME_FORMATS) }),
      firstWeekDay: new ComboBox({
        label: tr('First day of week', 'settings'),
        value: 1,
        choices: [1, 0].map((value) => ({ value, text: dayNames()[value] })),
      }),
      timeZone: new ComboBox({ value: '', entryWidth: LIST_WIDTH }),
    }),
  );

  /**
   * True while code fills the form, so that `#followLanguage` can tell this from a change by the
   * user.
   */
  #isFilling = false;

  constructor() {
    super({
      title: environment.look === 'newer' ? tr('Language & Timezone Settings', 'settings') : tr('Language', 'settings'),
    });
    const { accordingLanguage, dateFormat, firstWeekDay, langExtension, timeFormat, timeZone } = this.form.fields;
    // These two boxes have no label of their own, only the section's title, so they are named for
    // screen readers.
    langExtension.input.ariaLabel = tr('Language', 'settings');
    timeZone.input.ariaLabel = tr('Time Zone', 'settings');
    // Ticking the box has to fetch the formats of the language just as picking another language
    // does, so both lead to the same handler.
    for (const field of [langExtension, accordingLanguage]) this.listen(field, 'change', () => this.#followLanguage());
    this.setItems([
      new Section(environment.look === 'newer' ? tr('Language', 'settings') : '', [langExtension]),
      new Section(tr('Date and Time', 'settings'), [
        accordingLanguage,
        dependent([dateFormat, timeFormat, firstWeekDay], { cls: 'formatLists' }),
      ]),
      new Section(tr('Time Zone', 'settings'), [timeZone]),
    ]);
  }

  /** A language or zone of the user's that the server's list lacks is offered too. */
  setValues(choice: RegionalChoice, languages: readonly api.LangDescription[], zones: readonly string[]): void {
    const { langExtension, timeZone } = this.form.fields;
    // A language without a name is shown by its code.
    const named = languages.map(({ code = '', name = code }) => ({ value: code, text: name }));
    const byName = (one: Choice<string>, other: Choice<string>) => one.text.localeCompare(other.text);
    const zoneChoices = zones.map((zone) => ({ value: zone, text: zone }));
    // `sort` works in place, but on an array made here in either case, so the caller's list keeps
    // its order. Languages are sorted by their shown names; zones stay in the order given.
    langExtension.setChoices(including(choice.langExtension, named).sort(byName));
    timeZone.setChoices(including(choice.timeZone, zoneChoices));
    // The choices are set first, so that each loaded value already has its entry in the list.
    this.#fill(() => this.form.load(choice));
  }

  /**
   * Goes through `#fill` as well, or a restored language would replace the restored formats by its
   * own.
   */
  reset(): void {
    this.#fill(() => this.form.reset());
  }

  /**
   * `fill` has to do its work synchronously, as the flag is lowered as soon as it returns. The
   * lock is set afterwards because change events are ignored until then.
   */
  #fill(fill: () => void): void {
    this.#isFilling = true;
    fill();
    this.#isFilling = false;
    this.#lockFormats();
  }

  /**
   * With the box ticked, picking "en-gb" sets "d/m/Y", "g:i A" and Monday. Unticking it changes no
   * value: the formats stay as they are and only become editable.
   */
  #followLanguage(): void {
    if (this.#isFilling) return;
    const { accordingLanguage, langExtension } = this.form.allValues;
    if (accordingLanguage) this.form.setValues(formatsOf(langExtension));
    this.#lockFormats();
  }

  /** Read-only, since disabled fields would have no values. */
  #lockFormats(): void {
    const { accordingLanguage, dateFormat, firstWeekDay, timeFormat } = this.form.fields;
    for (const field of [dateFormat, timeFormat, firstWeekDay]) field.setReadOnly(accordingLanguage.checked);
    this.el.classList.toggle('dateTimeReadMode', accordingLanguage.checked);
  }
}

/** A day whose number can't be a month, at an hour that differs between the 12-hour and the 24-hour clock. */
function samples(formats: Readonly<Record<string, string>>): Choice<string>[] {
  // Months count from 0, so this is 14 June, 14:15. The single-digit month also tells "j.n.Y"
  // (14.6.) from "d.m.Y" (14.06.), and the hour shows as 2:15 PM or 14:15.
  const sample = new Date(getCurrentDate().getFullYear(), 5, 14, 14, 15);
  return Object.keys(formats).map((value) => ({ value, text: formatDate(sample, value) }));
}

/**
 * Returns the same array if the value is in it, else a longer copy with the value at the end,
 * shown as its own text.
 */
function including(value: string, choices: Choice<string>[]): Choice<string>[] {
  return choices.some((choice) => choice.value === value) ? choices : [...choices, { value, text: value }];
}

declare global {
  interface ComponentAliases {
    settings_langTime: LanguageTimeOptions;
  }
}

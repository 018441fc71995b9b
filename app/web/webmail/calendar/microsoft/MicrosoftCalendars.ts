/*
 * Keeps two lists side by side: the calendars that the service gave last, and an entry of id,
 * colour and check for each of them. A load reads the service and the user setting together and
 * merges the stored entries into the calendars; `folders` then lays the entries over them. A
 * change from the folder tree goes into the entries first and to the server after that. Events and
 * attachments are read through `hooks` on request and are not kept here.
 */
import * as api from '../../api/api.ts';
import { isRecord } from '../../api/calls/CallResponse.ts';
import { Api, textAt } from '../../api/msGraph/Api.ts';
import { BEFORE_FOLDERS } from '../../common/folders/data/folderTypes.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { saveSettings } from '../../frame/start/saveSettings.ts';
import { ColorProvider } from '../../frame/utils/ColorProvider.ts';
import { translateNormalizeServerErrors } from '../../frame/utils/errors.ts';
import { tr } from '../../locale/translate.ts';
import type { CalendarHooks, CalendarSettings, MicrosoftAnswer } from '../data/hooks.ts';
import type { EventAttachment } from '../data/occurrenceFields.ts';
import type { DateRange } from '../data/times.ts';
import {
  colorOf,
  convertCalendar,
  convertCalendarAttachment,
  convertCalendarEvents,
  convertDate,
  hasWords,
  type MicrosoftFolder,
} from './convert.ts';

interface Entry extends CalendarSettings {
  id: string;
}

const SETTING = 'webmail.microsoftCalendars';

/** The calendars of the linked Microsoft account. Their colours and checks are kept in a user setting. */
export class MicrosoftCalendars {
  readonly #graph = new Api(constants.MICROSOFT_GRAPH_URL);
  readonly #showError: (title: string, text: string) => void;
  /** As the service gave them last. */
  #calendars: readonly MicrosoftFolder[] = [];
  #entries: readonly Entry[] = [];
  /**
   * The two counters tell a load whether its answer for the setting may be older than `#entries`.
   * They differ while a save is under way.
   */
  #savesStarted = 0;
  #savesEnded = 0;

  constructor(showError: (title: string, text: string) => void) {
    this.#showError = showError;
  }

  get hooks(): CalendarHooks {
    return {
      readMicrosoftCalendar: (...args) => this.#readEvents(...args),
      readMicrosoftAttachments: (...args) => this.#readAttachments(...args),
      saveFolderSettings: (...args) => void this.#saveFolderSettings(...args),
    };
  }

  /** Those of the last load, with the colours and checks that they have now. */
  get folders(): MicrosoftFolder[] {
    // The entry is spread last, so its colour and check replace the defaults of `convertCalendar`.
    // A calendar without an entry keeps those.
    return this.#calendars.map((calendar) => ({ ...calendar, ...this.#entries.find(({ id }) => id === calendar.id) }));
  }

  /** After a failure, which is shown, the calendars of the last load stay and nothing is saved. */
  async loadCalendars(): Promise<MicrosoftFolder[]> {
    // Taken before the requests go out. With 3 saves started and 2 ended, the third is still under
    // way, and `3 > 2` holds after the read even if it has ended by then.
    const savesBefore = this.#savesEnded;
    const [calendars, stored] = await Promise.all([this.#graph.readCalendars(), loadEntries()]);
    if ('error' in calendars) this.#fail(calendars.error);
    else if ('error' in stored) this.#fail(stored.error);
    else {
      this.#calendars = calendars.value.map(convertCalendar).filter(({ id }) => id !== '');
      // a save that crossed the read is newer than the answer
      this.#merge(this.#savesStarted > savesBefore ? this.#entries : stored.value);
    }
    return this.folders;
  }

  #fail(error: string): void {
    // This case takes the calendars away without a message. The entries and the stored setting
    // stay as they are.
    if (error.includes('interaction_required')) this.#calendars = [];
    else {
      const text = tr('Failed to load calendar folders from Microsoft Account. ', 'folders');
      this.#showError(tr('Microsoft Account error', 'settings'), text + error);
    }
  }

  #merge(stored: readonly Entry[]): void {
    // The calendars decide which entries exist and in which order. A stored colour that
    // `entriesOf` emptied falls back to the one of the service, and a calendar without a stored
    // entry starts unchecked.
    const entries = this.#calendars.map(({ id, color }): Entry => {
      const entry = stored.find((one) => one.id === id);
      return { id, color: entry?.color || color, checked: entry?.checked ?? false };
    });
    const colorless = entries.filter(({ color }) => !color);
    const palette = new ColorProvider();
    for (const { color } of [...getFolders().all, ...entries]) palette.t_changeColor(undefined, color);
    // `colorless` holds the same objects as `entries`, so a colour given here is also in what is
    // saved below.
    for (const entry of colorless) entry.color = palette.t_getNotUsedColor();
    this.#entries = entries;
    // The server is written to only if an entry was dropped or a colour was chosen here. Otherwise
    // the merged entries go just into the local settings, even if a new calendar brought its own
    // colour.
    const hasGone = stored.some(({ id }) => !entries.some((entry) => entry.id === id));
    if (hasGone || colorless.length > 0) void this.#save();
    else settings.set(SETTING, entries);
  }

  async #saveFolderSettings(id: string, values: CalendarSettings): Promise<void> {
    // Replaced before the server answers, so `folders` has the new values during the save, and a
    // second change builds on the first.
    this.#entries = this.#entries.map((entry) => (entry.id === id ? { id, ...values } : entry));
    if (await this.#save()) return;
    // the tree shows the change already
    this.#entries = entriesOf(settings.get(SETTING));
    await getFolders().reload();
  }

  async #save(): Promise<boolean> {
    this.#savesStarted++;
    const isSaved = await saveSettings({ [SETTING]: this.#entries });
    this.#savesEnded++;
    return isSaved;
  }

  async #readEvents(id: string, { start, end }: DateRange, words: readonly string[]): Promise<MicrosoftAnswer> {
    const answer = await this.#graph.readCalendarEvents(id, convertDate(start), convertDate(end));
    // A failure goes on to the caller, unlike one in `#readAttachments`, which becomes an empty
    // list.
    if ('error' in answer) return answer;
    return { occurrences: convertCalendarEvents(id, answer.value).filter((event) => hasWords(event, words)) };
  }

  async #readAttachments(calendarId: string, eventId: string): Promise<EventAttachment[]> {
    const answer = await this.#graph.readCalendarEventAttachments(calendarId, eventId);
    return 'error' in answer ? [] : answer.value.map(convertCalendarAttachment);
  }
}

async function loadEntries(): Promise<{ value: Entry[] } | { error: string }> {
  const { ok, result, errors } = await api.attempt(
    api.Session.getSettings({ query: [SETTING.split('.')] }, { ...BEFORE_FOLDERS, quiet: true }),
  );
  if (!ok) return { error: translateNormalizeServerErrors(errors).join(' ') };
  // A setting that is missing or has another shape ends as an empty list and not as an error, so a
  // first load works without any stored entry.
  const webmail: unknown = isRecord(result.settings) && result.settings.webmail;
  return { value: entriesOf(isRecord(webmail) && webmail.microsoftCalendars) };
}

/** The server stores whatever any client has written. */
function entriesOf(stored: unknown): Entry[] {
  // What is no record is dropped, a colour that is no hex colour becomes empty for `#merge` to
  // fill, and only a literal `true` counts as checked.
  return (Array.isArray(stored) ? stored : []).filter(isRecord).map((entry) => ({
    id: textAt(entry, 'id'),
    color: colorOf(textAt(entry, 'color')),
    checked: entry.checked === true,
  }));
}

import {
  ErrorCodeAccessDenied,
  ErrorCodeNoSuchEntity,
  ErrorCodeNoSuchFolder,
  ErrorCodeNotPermitted,
} from '../../api/catalogue/consts.ts';
import { tr } from '../../locale/translate.ts';
import type { CalendarContext } from '../context.ts';
import { findAgain, findMoved } from '../data/findAgain.ts';
import { Occurrence } from '../data/Occurrence.ts';
import type { OccurrenceValues } from '../data/occurrenceFields.ts';
import type { Refusal } from '../data/storeTypes.ts';
import type { EventSelection } from './EventSelection.ts';
import { hasNewFiles, uploadAgain } from './eventUploads.ts';
import { completeChange, withoutIdentity } from './eventValues.ts';

/** A write has failed, and the error has been shown. This is what an editor needs for another try. */
export interface Retry {
  /** Absent when the event is yet to be created. */
  record?: Occurrence;
  /** The new event that wasn't created, or perhaps was: `addEvent` takes it again. */
  refused?: Occurrence;
  values: OccurrenceValues;
}

interface AddOptions {
  reveal?: boolean;
  isRepeated?: boolean;
  refused?: Occurrence;
}

export const isRightsError = ({ code }: Refusal['error']) =>
  code === ErrorCodeAccessDenied || code === ErrorCodeNoSuchFolder;

export const withdrawnRightsText = () =>
  tr(
    "You don't have appropriate rights. It is possible that the owner of the folder has withdrawn permissions given to you.",
    'calendar',
  );

const cannotSaveTitle = () => tr('Cannot save event', 'calendar');

/** Creates and changes events: the one way for the editor, the gestures and the menus. Each write shows at once. */
export class EventWrites {
  readonly #context: CalendarContext;
  readonly #selection: EventSelection;
  /** Changes that were sent in one request are refused together, but the error is shown once. */
  readonly #told = new WeakSet<Refusal>();

  constructor(context: CalendarContext, selection: EventSelection) {
    this.#context = context;
    this.#selection = selection;
  }

  /**
   * `reveal` brings the event into view. `refused` is that of a `Retry`. `isRepeated`: its new files have just been
   * uploaded a second time.
   */
  async addEvent(
    values: OccurrenceValues,
    { reveal = false, isRepeated = false, refused }: AddOptions = {},
  ): Promise<Retry | undefined> {
    const { store, calendars, navigation } = this.#context;
    const record = refused ?? new Occurrence({ ...values, access: 'EAccessCreator' });
    if (refused) refused.set(completeChange(refused, { ...values, modification: 'modifyAll' }).values);
    calendars.checkFolder(record.folderId);
    const created = store.create(record);
    if (reveal && !navigation.isDayDisplayed(record.start)) navigation.changeDate(record.start);
    if (reveal) this.#scrollTo(record);
    this.#selection.select(record);

    const refusal = await created;
    if (!refusal || refusal.aborted) return undefined;
    const { error } = refusal;
    const retry = withoutIdentity(refusal.values);
    if (error.code === ErrorCodeNoSuchEntity && !isRepeated && hasNewFiles(retry)) {
      return this.#repeat({ values: retry }, (again) => this.addEvent(again, { isRepeated: true }));
    }
    const messages = this.#context.messages();
    if (isRightsError(error)) {
      messages.showError(cannotSaveTitle(), withdrawnRightsText());
      retry.folderId = calendars.getFirstWritable()?.id;
    } else {
      messages.serverErrors(
        [error],
        undefined,
        undefined,
        error.code === ErrorCodeNotPermitted ? cannotSaveTitle() : undefined,
      );
    }
    return { values: retry, refused: record };
  }

  /** `given.modification` is the scope; without it only this occurrence changes. Unchanged values aren't sent. */
  async updateEvent(
    wanted: Occurrence,
    given: OccurrenceValues,
    { selectUpdated = false, reveal = given.start !== undefined, isRepeated = false } = {},
  ): Promise<Retry | undefined> {
    const { store, calendars } = this.#context;
    const record = findAgain(store, wanted) ?? wanted;
    const { values, scope } = completeChange(record, given);
    if (Object.keys(values).length === 0) return undefined;
    calendars.checkFolder(values.folderId ?? record.folderId);
    const written = store.update(record, values, scope);
    if (reveal) this.#scrollTo(record);
    if (selectUpdated) this.#selection.select(record);

    const refusal = await written;
    // `addEvent` reports the failure of a creation, with what was changed meanwhile
    if (!refusal || refusal.aborted || record.phantom) return undefined;
    const isNews = !this.#told.has(refusal);
    this.#told.add(refusal);
    const { code } = refusal.error;
    const { modification, ...typed } = given;
    if (code === ErrorCodeNoSuchEntity && !isRepeated && hasNewFiles(values)) {
      const options = { selectUpdated, isRepeated: true };
      return this.#repeat({ record, values: typed }, (again) =>
        this.updateEvent(record, { ...again, modification }, options),
      );
    }
    const moved = code === ErrorCodeNoSuchEntity ? await findMoved(store, record) : undefined;
    if (moved) return this.updateEvent(moved, given, { selectUpdated, isRepeated: true });
    if (isNews) this.#showError(refusal);
    if (code === ErrorCodeNoSuchEntity && !record.t_isCreator()) return undefined; // a guest can't make it anew
    if (code === ErrorCodeNoSuchFolder) typed.folderId = calendars.getFirstWritable()?.id;
    return { record, values: typed };
  }

  /** What the server didn't find may be an upload of a session that has ended, and not the event. */
  async #repeat(
    refused: Retry,
    write: (values: OccurrenceValues) => Promise<Retry | undefined>,
  ): Promise<Retry | undefined> {
    const outcome = await uploadAgain(refused.values.attachments ?? []);
    if (outcome.status === 'uploaded') return write({ ...refused.values, attachments: outcome.attachments });
    if (outcome.status === 'aborted') return undefined;
    this.#context.messages().serverErrors([...outcome.errors], undefined, undefined, cannotSaveTitle());
    if (refused.record) void this.#context.store.reload(); // the store has taken the occurrence for gone
    return refused;
  }

  #showError({ error }: Refusal): void {
    const messages = this.#context.messages();
    if (error.code !== ErrorCodeNoSuchFolder) messages.serverErrors([error], undefined, undefined, cannotSaveTitle());
    else {
      const text = tr("You don't have appropriate rights to edit this event.", 'calendar');
      messages.showError(tr('Access Denied', 'calendar'), text, () => void this.#context.calendars.tree.reloadData());
    }
  }

  #scrollTo(record: Occurrence): void {
    const { view, viewType } = this.#context.navigation;
    if (!record.isAllDay && !record.t_isMultiday() && viewType !== 'monthView') view?.t_doScrollToTime(record.start);
  }
}

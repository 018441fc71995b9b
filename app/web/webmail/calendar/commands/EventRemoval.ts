import { type Question, Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import { tr } from '../../locale/translate.ts';
import type { CalendarContext } from '../context.ts';
import { findAgain, findMoved } from '../data/findAgain.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { Refusal } from '../data/storeTypes.ts';
import { type EventSelection, ownersOf } from './EventSelection.ts';
import { isRightsError, withdrawnRightsText } from './EventWrites.ts';
import { ask, askScope, showReadOnlyAlert } from './questions.ts';
import { deleteRepeatingQuestion, deleteRestQuestion, notifyQuestion } from './removalQuestions.ts';

export interface EventRemovalEvents extends SourceEvents {
  /** Refused while an event is being dragged. */
  beforeremove: Question<[]>;
  /** These are about to leave the store. */
  removing: [records: readonly Occurrence[], scope: api.ModificationType];
}

/**
 * Deletes occurrences, after the necessary questions. When a guest removes one, that is the decline: nothing else is
 * sent.
 */
export class EventRemoval extends Source {
  declare readonly events: EventRemovalEvents;

  readonly #context: CalendarContext;
  readonly #selection: EventSelection;
  #isAsking = false;

  constructor(context: CalendarContext, selection: EventSelection) {
    super();
    this.#context = context;
    this.#selection = selection;
  }

  /** Without records it takes the selection. A given scope spares the question about the series. */
  async removeEvent(
    given: readonly Occurrence[] = this.#selection.records,
    scope?: api.ModificationType,
  ): Promise<void> {
    // a key that repeats must not queue the same question again
    if (this.#isAsking || given.length === 0 || !this.ask('beforeremove')) return;
    const records = ownersOf(given);
    const writeable = records.filter((record) => record.isWriteable());
    if (writeable.length === 0) return showReadOnlyAlert(this.#context.messages(), records.length > 1);
    if (records.every((record) => record.t_isCancelled())) return this.removeEventFromStore(writeable, scope);

    this.#isAsking = true;
    const confirmed = await this.#confirm(writeable, writeable.length < records.length, scope);
    this.#isAsking = false;
    if (confirmed) await this.removeEventFromStore(writeable, confirmed);
  }

  /** Without any question. What the server refuses comes back. */
  async removeEventFromStore(
    records: readonly Occurrence[],
    scope: api.ModificationType = 'modifyThis',
  ): Promise<void> {
    const { store, calendars, messages } = this.#context;
    // while a question stood, a read may have brought it anew
    const stored = records.map((record) => findAgain(store, record) ?? record);
    this.#selection.clear();
    this.fire('removing', stored, scope);
    const outcomes = await store.removeFromServer(stored, scope);
    const refusals = outcomes.filter((refusal) => refusal !== undefined).filter(({ aborted }) => !aborted);
    if (refusals.length === 0) return;
    const isGone = (refusal?: Refusal) => refusal?.error.code === ErrorCodeNoSuchEntity;
    const missing = stored.filter((_, place) => isGone(outcomes[place]));
    const moved = (await Promise.all(missing.map((record) => findMoved(store, record)))).filter(
      (record) => record !== undefined,
    );
    if (moved.length > 0) await this.removeEventFromStore(moved, scope);
    // gone is what the user wanted, and the second occurrence of a series went with the first
    const errors = [...new Set(refusals.filter((refusal) => !isGone(refusal)).map(({ error }) => error))];
    if (errors.some(isRightsError)) messages().showError(tr('Cannot remove event', 'calendar'), withdrawnRightsText());
    else if (errors.length > 0) messages().serverErrors(errors);
    await calendars.tree.reloadData();
  }

  /** A new event that the user has given up may have been created without an answer. */
  async removeDiscarded(discarded: Occurrence): Promise<void> {
    const { created, isLate } = (await this.#context.store.discardNew(discarded)) ?? {};
    if (!created) return;
    // without guests it just stands in the calendar again
    const question = isLate ? notifyQuestion([created]) : undefined;
    if (isLate && !question) return;
    const msg = `${created.shownSummary}, ${created.humanizeEventTimeInfo(true)}\n${question?.msg}`;
    if (question && (await ask(this.#context.messages(), { ...question, msg })) !== 'yes') return;
    await this.removeEventFromStore([created], 'modifyAll');
  }

  /** Returns the scope, or undefined when the user cancels at any step. */
  async #confirm(records: readonly Occurrence[], isRest: boolean, given?: api.ModificationType) {
    const messages = this.#context.messages();
    if (isRest && (await ask(messages, deleteRestQuestion())) !== 'yes') return undefined;
    const repeats = records.some((record) => record.followsSeries());
    const scope = repeats ? (given ?? (await askScope(messages, deleteRepeatingQuestion(records)))) : 'modifyThis';
    const question = scope && notifyQuestion(records);
    return !question || (await ask(messages, question)) === 'yes' ? scope : undefined;
  }
}

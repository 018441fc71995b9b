import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import { attempt, Occurrences } from '../../api/api.ts';
import { msg } from '../../frame/application/Msg.ts';
import { askScope, changeRepeatingQuestion } from '../commands/questions.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { getEventById, getOccurrences } from '../data/OccurrenceStore.ts';
import { type EditedEvent, fillField, followField, isTouched } from './EditorPart.ts';
import type { EditorView } from './form/EditorView.ts';

export interface ReplyEvents extends SourceEvents {
  /** Another answer is chosen, or a request has begun or ended. */
  change: [];
  /** The server has taken the answer. These two are raised also when the editor was closed meanwhile. */
  declined: [record: Occurrence];
  /** The occurrence has been read again. `isStillOpen`: the form is the one from which the answer was sent. */
  accepted: [record: Occurrence, isStillOpen: boolean];
}

/** A guest's answer to an invitation: at first by three buttons, later by the Reply field and Save. */
export class Reply extends Source {
  declare readonly events: ReplyEvents;

  readonly #view: EditorView;
  #event: EditedEvent | undefined;
  /** Increases with each end of an edit, so that a late answer can tell whether its form is still there. */
  #edit = 0;
  /** The ids with an answer in flight; it outlasts closing and opening the editor. */
  readonly #pending = new Set<string>();
  /** By id, the comments of answers that failed after their form was closed. The next opening shows them again. */
  readonly #refusedComments = new Map<string, string>();

  constructor(view: EditorView) {
    super();
    this.#view = view;
    this.listen(view.btnAccept, 'click', () => this.#send('PartAccepted'));
    this.listen(view.btnMaybe, 'click', () => this.#send('PartTentative'));
    this.listen(view.btnDecline, 'click', () => this.#send('PartDeclined'));
    this.listen(view.panel.fields.myResponse, 'change', () => this.#refresh());
  }

  get isChanged(): boolean {
    return this.#event?.rights.mode === 'partial' && isTouched(this.#view.panel.fields.myResponse);
  }

  /** A comment for an open invitation. Save can't send it: it needs one of the three answers. */
  get hasCommentOnly(): boolean {
    const comment = this.#view.panel.fields.replyComment.getValue();
    return this.#event?.rights.isAwaitingAnswer === true && !this.isPending && comment.trim() !== '';
  }

  /** Closing the editor would lose an answer or a comment. */
  get isUnsent(): boolean {
    return this.hasCommentOnly || (this.isChanged && !this.isPending);
  }

  get isPending(): boolean {
    return this.#event !== undefined && this.#pending.has(answeredId(this.#event.record));
  }

  fill(event: EditedEvent): void {
    const { myResponse, replyComment } = this.#view.panel.fields;
    this.#event = event;
    fillField(myResponse, givenAnswer(event));
    const id = answeredId(event.record);
    fillField(replyComment, this.#refusedComments.get(id) ?? '');
    this.#refusedComments.delete(id);
    this.#refresh();
  }

  follow(event: EditedEvent): void {
    this.#event = event;
    followField(this.#view.panel.fields.myResponse, givenAnswer(event));
    this.#refresh();
  }

  close(): void {
    this.#event = undefined;
    this.#edit++;
  }

  /** Sends what the Reply field holds; for a series after a question. */
  async sendChosen(): Promise<void> {
    const status = this.#view.panel.fields.myResponse.getValue();
    const edit = this.#edit;
    if (this.#event?.record.followsSeries() && !(await askScope(msg(), changeRepeatingQuestion(false)))) return;
    if (status && edit === this.#edit) await this.#send(status);
  }

  async #send(status: api.PartStatus): Promise<void> {
    if (!this.#event || this.isPending) return;
    const { record } = this.#event;
    const [id, edit] = [answeredId(record), this.#edit];
    const message = this.#view.panel.fields.replyComment.getValue();
    this.#pending.add(id);
    this.#refresh();
    const { ok } = await attempt(Occurrences.setPartStatus({ id, response: { status, message } }));
    if (ok && status !== 'PartDeclined') await getEventById([record.id], getOccurrences().getById(record.id));
    this.#pending.delete(id);
    if (!ok && message && edit !== this.#edit) this.#giveBack(id, message);
    this.#refresh();
    if (!ok) return;
    if (status === 'PartDeclined') this.fire('declined', record);
    else this.fire('accepted', record, edit === this.#edit);
  }

  #giveBack(id: string, comment: string): void {
    const { replyComment } = this.#view.panel.fields;
    if (!this.#event || answeredId(this.#event.record) !== id) this.#refusedComments.set(id, comment);
    else if (replyComment.getValue() === '') replyComment.setValue(comment);
  }

  #refresh(): void {
    if (!this.#event) return;
    const { myResponse, replyComment } = this.#view.panel.fields;
    const { isAwaitingAnswer } = this.#event.rights;
    myResponse.setVisible(!isAwaitingAnswer);
    myResponse.el.classList.toggle('myReponseSpacer', !this.isChanged);
    replyComment.setVisible(isAwaitingAnswer || this.isChanged);
    for (const button of this.#view.respondButtons) button.setDisabled(this.isPending);
    this.fire('change');
  }
}

/** An exception is answered alone, any other occurrence for its whole series. */
function answeredId(record: Occurrence): string {
  return record.get('isException') ? record.id : (record.get('eventId') ?? record.id);
}

function givenAnswer({ record, rights }: EditedEvent): api.PartStatus | '' {
  const status = rights.mode === 'partial' && !rights.isAwaitingAnswer ? record.getMyPartStatus() : null;
  return typeof status === 'string' ? status : '';
}

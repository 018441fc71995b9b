import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type { EditorOptions } from '../commands/editorSeam.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import type { OccurrenceValues } from '../data/occurrenceFields.ts';
import { type EditedEvent, type Invalid, valuesOf } from './EditorPart.ts';
import type { EditorPanel } from './form/EditorPanel.ts';
import { rightsOf } from './form/Rights.ts';
import { showReadOnlyTexts } from './form/readOnlyTexts.ts';
import { createParts, type EditorParts } from './parts.ts';

export interface EventFormEvents extends SourceEvents {
  /** Of any part; not raised while the form is being filled. */
  change: [];
}

/** The parts of the editor as one form: it fills them all, and joins what they hold. */
export class EventForm extends Source {
  declare readonly events: EventFormEvents;

  readonly groups: EditorParts;
  readonly #panel: EditorPanel;
  #event: EditedEvent | undefined;
  #isFilling = false;
  #hasRefused = false;

  constructor(panel: EditorPanel) {
    super();
    this.#panel = panel;
    this.groups = createParts(panel);
    for (const part of this.groups.all) {
      this.own(part).on('change', () => this.#isFilling || !this.#event || this.fire('change'));
    }
  }

  /** Missing while the editor is closed. */
  get event(): EditedEvent | undefined {
    return this.#event;
  }

  /** The form was opened with values that the server has refused, or not answered. */
  get hasRefused(): boolean {
    return this.#hasRefused;
  }

  get isFilling(): boolean {
    return this.#isFilling;
  }

  /** `shown` sets the window up; it runs before the parts, which may hide more. */
  setData(record: Occurrence, options: EditorOptions, shown: (event: EditedEvent) => void): void {
    const { t_isNew, t_typed, previousRecord } = options;
    const { all, description } = this.groups;
    const rights = rightsOf(record, t_isNew, record.t_getFolderRecord()?.folder);
    const event = { record, rights, options, files: description.filesOf(record.getData(), rights) };
    this.#event = event;
    this.#isFilling = true;
    try {
      shown(event);
      if (!rights.isCreator) showReadOnlyTexts(this.#panel.fields, event);
      for (const part of all) {
        if (previousRecord) part.follow(event);
        else part.fill(event);
      }
      if (!previousRecord) this.#hasRefused = t_typed !== undefined;
      if (t_typed) this.restore(t_typed);
    } finally {
      this.#isFilling = false;
    }
    this.fire('change');
  }

  /** Shows values as unsaved changes. */
  restore(typed: OccurrenceValues): void {
    if (!this.#event) return;
    const { record, rights } = this.#event;
    const { descriptionHtml = record.get('descriptionHtml'), attachments } = typed;
    const files = attachments && {
      attachments: this.groups.description.filesOf({ descriptionHtml, attachments }, rights),
    };
    for (const part of this.groups.all) part.restore({ ...typed, ...files });
  }

  close(): void {
    if (!this.#event) return;
    this.#event = undefined;
    for (const part of this.groups.all) part.close();
  }

  isChanged(): boolean {
    if (!this.#event || this.#event.rights.mode === 'readonly') return false;
    // of a new event, all is the user's work
    return (this.#hasRefused && this.#event.rights.isNew) || this.groups.all.some((part) => part.isChanged());
  }

  getValues(): OccurrenceValues {
    const { attendees, rule } = this.#event?.record.getData() ?? {};
    return this.#withPictures({ attendees, rule, attachments: this.#event?.files, ...valuesOf(this.groups.all) });
  }

  getChanges(): OccurrenceValues {
    return this.#withPictures(Object.assign({}, ...this.groups.all.map((part) => part.getChanges())));
  }

  /** Completes typed input, and marks what can't be saved. */
  validate(): Required<Invalid> {
    for (const part of this.groups.all) part.commit();
    const verdicts = this.groups.all.map((part) => part.validate());
    return {
      count: verdicts.reduce((sum, { count }) => sum + count, 0),
      texts: verdicts.flatMap(({ texts = [] }) => texts),
    };
  }

  /** Missing when nothing runs. */
  getPendingWork(): Promise<boolean> | undefined {
    const work = this.groups.all.map((part) => part.getPendingWork()).filter((one) => one !== undefined);
    return work.length > 0 ? Promise.all(work).then((outcomes) => outcomes.every(Boolean)) : undefined;
  }

  /** A written list replaces the stored one, so it has to hold the description's pictures too. */
  #withPictures(values: OccurrenceValues): OccurrenceValues {
    if (!values.attachments) return values;
    return { ...values, attachments: [...values.attachments, ...this.groups.description.getPictures()] };
  }
}

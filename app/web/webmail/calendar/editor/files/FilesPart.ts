/*
 * Ties one list of attachments to its control in the form and to the error popup. Files that the
 * user picks are uploaded through the list, whose changes are passed on to the editor. Filling
 * shows the files that the event brings along and may then start a slower read from a Microsoft
 * account, whose answer replaces them. The event of that read is remembered, so that an answer
 * that comes too late can be told from a current one.
 */
import { PopupErrorController } from '../../../frame/notices/errors/PopupErrorController.ts';
import { calendarHooks } from '../../data/hooks.ts';
import type { OccurrenceValues } from '../../data/occurrenceFields.ts';
import { type EditedEvent, EditorPart } from '../EditorPart.ts';
import type { EditorPanel } from '../form/EditorPanel.ts';
import { EventFiles } from './EventFiles.ts';
import { FileAttachmentControl } from './FileAttachmentControl.ts';

/** The attachments of the event. Save waits for their uploads, and closing the editor cancels them. */
export class FilesPart extends EditorPart {
  readonly #files = this.own(new EventFiles());
  readonly control = new FileAttachmentControl(this.#files);
  /** The event whose files are, or were, read from its Microsoft account. */
  #foreign: EditedEvent | undefined;

  constructor(panel: EditorPanel) {
    super();
    panel.fileAttachContainer.add(this.control);
    this.#files.on('change', () => this.notifyChange());
    this.#files.on('error', (message) => PopupErrorController.open(message));
    this.listen(this.control.box, 'change', (_, files) => {
      PopupErrorController.close();
      this.#files.upload(files);
    });
  }

  fill(event: EditedEvent): void {
    this.#files.load(event.files);
    this.control.setReadOnly(!event.rights.isCreator);
    void this.#readForeign(event);
  }

  follow(event: EditedEvent): void {
    // After a read from the account has begun, the list in the event no longer counts: following
    // it would set it against the files from the account.
    if (!this.#foreign) this.#files.follow(event.files);
    this.control.setReadOnly(!event.rights.isCreator);
  }

  restore({ attachments }: OccurrenceValues): void {
    if (attachments) this.#files.restore(attachments);
  }

  getValues(): OccurrenceValues {
    return { attachments: this.#files.getValues() };
  }

  getChanges(): OccurrenceValues {
    return this.#files.isDirty() ? this.getValues() : {};
  }

  override getPendingWork(): Promise<boolean> | undefined {
    return this.#files.getPendingWork();
  }

  override close(): void {
    // A read that is still under way then finds another value here and drops its answer.
    this.#foreign = undefined;
    this.#files.load([]);
    this.control.setLoading(false);
    PopupErrorController.close();
  }

  async #readForeign(event: EditedEvent): Promise<void> {
    const eventId = event.record.get('eventId');
    // An event without an id, one with this prefix, or an app without the hook keeps just the
    // files that `fill` loaded.
    if (!eventId || eventId.startsWith('tavrostorage://') || !calendarHooks.readMicrosoftAttachments) return;
    this.#foreign = event;
    this.control.setLoading(true);
    const files = await calendarHooks.readMicrosoftAttachments(event.record.folderId, eventId);
    // The loading state isn't touched here: `close` has ended it already, or it belongs to the
    // read of a later event.
    if (this.#foreign !== event) return;
    this.control.setLoading(false);
    // An empty answer leaves the files from `fill` in place.
    if (files.length > 0) this.#files.load(files);
  }
}

import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import { translateNormalizeServerErrors } from '../../../frame/utils/errors.ts';
import { tr } from '../../../locale/translate.ts';
import { uploadEventFile } from '../../commands/eventUploads.ts';
import type { EventAttachment } from '../../data/occurrenceFields.ts';

export interface FileRow {
  /** Without an id until its upload has ended. */
  attachment: EventAttachment;
  /** `done`: uploaded since the editor was opened. */
  state: 'stored' | 'uploading' | 'done';
  /** From 0 to 1. */
  progress: number;
}

export interface EventFilesEvents extends SourceEvents {
  /** Rows came or went, or an upload has ended. */
  change: [];
  progress: [];
  /** A file was rejected, or its upload has failed. */
  error: [message: string];
}

export const MAXIMUM_FILE_SIZE_MB = 50;
const MAXIMUM_FILES = 5;
const MAXIMUM_NAME_LENGTH = 255;

/** The files of the edited event, and the queue that uploads new ones: one at a time, first file first. */
export class EventFiles extends Source {
  declare readonly events: EventFilesEvents;

  #rows: FileRow[] = [];
  #stored: readonly EventAttachment[] = [];
  #current: { row: FileRow; request: AbortController } | undefined;
  #waiting: ((areUploaded: boolean) => void)[] = [];
  #comparing: Promise<boolean> | undefined;

  get rows(): readonly Readonly<FileRow>[] {
    return this.#rows;
  }

  /** What can be saved now: without the files that are still uploading. */
  getValues(): EventAttachment[] {
    return this.#rows.filter(({ state }) => state !== 'uploading').map(({ attachment }) => attachment);
  }

  isDirty(): boolean {
    const stored = this.#stored;
    return this.#rows.length !== stored.length || this.#rows.some((row, n) => row.attachment.id !== stored[n].id);
  }

  /** Begins anew with what the server holds; uploads are cancelled. */
  load(stored: readonly EventAttachment[]): void {
    this.#stored = stored;
    this.#endWaiting(false);
    this.#setRows(stored.map(storedRow));
  }

  /** The server's list has changed: what the user has added or removed stays so. */
  follow(stored: readonly EventAttachment[]): void {
    const before = this.#stored;
    const removed = before.filter(({ id }) => !this.#rows.some((row) => row.attachment.id === id));
    const added = this.#rows.filter(({ attachment }) => !has(before, attachment) && !has(stored, attachment));
    // an event that gets another id gives its files other ids, too
    const isRemoved = (file: EventAttachment) =>
      has(removed, file) ||
      (!has(before, file) &&
        removed.some((one) => !has(stored, one) && one.name === file.name && one.size === file.size));
    this.#stored = stored;
    this.#setRows([...stored.filter((file) => !isRemoved(file)).map(storedRow), ...added]);
    const comparing = this.#dropStored().then(() => {
      if (this.#comparing === comparing) this.#comparing = undefined;
      return true;
    });
    this.#comparing = comparing;
  }

  /** Shows a list that the server has refused, as a change. */
  restore(files: readonly EventAttachment[]): void {
    this.#setRows(files.map(storedRow));
  }

  upload(files: readonly File[]): void {
    const rows = [...this.#rows];
    for (const file of files) {
      const objection = objectionTo(file, rows.length);
      if (objection) this.fire('error', objection);
      else rows.push({ attachment: { name: file.name, size: file.size, file }, state: 'uploading', progress: 0 });
    }
    this.#setRows(rows);
  }

  /** Also cancels the row's upload. */
  remove(row: FileRow): void {
    this.#setRows(this.#rows.filter((other) => other !== row));
  }

  /** True when the last upload has ended; false as soon as one fails, or another event is loaded. Missing when nothing runs. */
  getPendingWork(): Promise<boolean> | undefined {
    return this.#current ? new Promise((resolve) => this.#waiting.push(resolve)) : this.#comparing;
  }

  override destroy(): void {
    this.load([]);
    super.destroy();
  }

  #setRows(rows: FileRow[]): void {
    this.#rows = rows;
    const current = this.#current;
    if (current && !rows.includes(current.row)) {
      this.#current = undefined;
      current.request.abort();
    }
    const next = this.#current ? undefined : rows.find(({ state }) => state === 'uploading');
    if (next?.attachment.file) void this.#send(next, next.attachment.file);
    if (!this.#current) this.#endWaiting(true);
    this.fire('change');
  }

  /** A save whose answer was lost has stored its new files under other ids. Only the same content tells that for certain. */
  async #dropStored(): Promise<void> {
    for (const row of this.#rows) {
      const { file, name, size } = row.attachment;
      const twin = this.#rows.find(
        ({ attachment: other }) => file && !other.file && other.name === name && other.size === size,
      );
      if (file && twin && (await isStoredAt(twin.attachment.url, file)) && this.#rows.includes(twin)) this.remove(row);
    }
  }

  async #send(row: FileRow, file: File): Promise<void> {
    const request = new AbortController();
    this.#current = { row, request };
    const outcome = await uploadEventFile(file, {
      signal: request.signal,
      onProgress: ({ loaded, total }) => {
        if (total > 0) row.progress = loaded / total;
        this.fire('progress');
      },
    });
    if (request.signal.aborted) return;
    this.#current = undefined;
    if (outcome.status === 'uploaded') {
      row.attachment = outcome.attachment;
      row.state = 'done';
      this.#setRows(this.#rows);
      return;
    }
    this.#endWaiting(false);
    this.remove(row);
    if (outcome.status === 'failed') this.fire('error', translateNormalizeServerErrors([...outcome.errors]).join(' '));
  }

  #endWaiting(areUploaded: boolean): void {
    for (const resolve of this.#waiting.splice(0)) resolve(areUploaded);
  }
}

const storedRow = (attachment: EventAttachment): FileRow => ({ attachment, state: 'stored', progress: 0 });

const has = (files: readonly EventAttachment[], { id }: EventAttachment) => files.some((file) => file.id === id);

async function isStoredAt(url: string | undefined, file: File): Promise<boolean> {
  try {
    const response = await fetch(url ?? '');
    if (!response.ok) return false;
    const [stored, own] = await Promise.all([response.arrayBuffer(), file.arrayBuffer()]);
    const bytes = new Uint8Array(stored);
    return stored.byteLength === own.byteLength && new Uint8Array(own).every((byte, n) => byte === bytes[n]);
  } catch {
    return false;
  }
}

function objectionTo({ name, size, type }: File, count: number): string | undefined {
  if (count >= MAXIMUM_FILES) return tr('Maximum number of files (5) exceeded.', 'calendar');
  if (name.length > MAXIMUM_NAME_LENGTH) return tr('Attachment file name is too long.', 'calendar');
  if (size > MAXIMUM_FILE_SIZE_MB * 1_000_000) return tr('Maximum upload file size (50MB) exceeded.', 'calendar');
  if (type === 'application/x-msdownload') return tr('This type of attachment can not be uploaded', 'calendar');
  return undefined;
}

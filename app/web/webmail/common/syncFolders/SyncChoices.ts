import { type ListRecord, MemoryList } from '../../../ui/lists/ListData.ts';
import type { SyncFolder } from '../../api/catalogue/types.ts';
import { type SyncLine, type SyncProtocol, syncLines } from './syncRows.ts';

/** The methods of `Integration` for each protocol. */
export const SYNC_METHODS = {
  CalDAV: { read: 'getIPhoneSyncFolderList', write: 'setIPhoneSyncFolderList' },
  ActiveSync: { read: 'getASyncFolderList', write: 'setASyncFolderList' },
} as const;

/** How the list reaches the server. Both calls show their own errors. */
export interface SyncTransport {
  /** Undefined after a failure. */
  read(): Promise<readonly SyncFolder[] | undefined>;
  /** `refused` has the indexes of the folders that the server didn't confirm. */
  write(folders: SyncFolder[]): Promise<{ ok: boolean; refused: { has(index: number): boolean } }>;
}

export interface SyncRow extends SyncLine, ListRecord {
  isChecked: boolean;
  /** What the server holds; missing after a write of this row that it didn't confirm. */
  stored: boolean | undefined;
}

/** The folders of one protocol, with the user's choice and what the server holds of it. */
export class SyncChoices extends MemoryList<SyncRow> {
  readonly protocol: SyncProtocol;
  readonly #transport: SyncTransport;
  readonly #loginName: string | undefined;
  #read: object | undefined;
  /** Counted, so that a click during a save keeps the list changed. */
  #clicks = 0;
  #savedClicks = 0;

  constructor(protocol: SyncProtocol, transport: SyncTransport, loginName?: string) {
    super();
    this.protocol = protocol;
    this.#transport = transport;
    this.#loginName = loginName;
  }

  override isLoading(): boolean {
    return this.#read !== undefined;
  }

  /** Also after clicks that have changed nothing in the end. */
  isDirty(): boolean {
    return this.#clicks !== this.#savedClicks;
  }

  async reload(): Promise<void> {
    const read = {};
    this.clear();
    this.#read = read;
    this.ask('beforeload', this, undefined);
    const folders = await this.#transport.read();
    if (this.#read !== read) return;
    this.#read = undefined;
    if (folders) this.show(folders);
    else this.fire('load', this, [], false);
  }

  /** Takes what the server holds in place of the rows. */
  show(folders: readonly SyncFolder[]): void {
    const rows = syncLines(folders, this.protocol, this.#loginName).map((line, n) => {
      const isChecked = line.folder?.synchronize === true;
      return { ...line, id: String(n), isChecked, stored: isChecked };
    });
    this.loadRecords(rows);
  }

  /** Drops the rows with their changes, and ignores an answer that is still to come. */
  clear(): void {
    this.#read = undefined;
    this.#savedClicks = this.#clicks;
    this.remove(this.getRange());
  }

  check(row: SyncRow, isChecked: boolean): void {
    if (!isSelectable(row)) return;
    this.#clicks++;
    row.isChecked = isChecked;
    this.changed(row, 'isChecked');
  }

  checkAll(isChecked: boolean): void {
    if (this.getCount() === 0) return;
    this.#clicks++;
    for (const row of this.getRange()) if (isSelectable(row)) row.isChecked = isChecked;
    this.fire('refresh', this);
  }

  /** The server may hold something else by now: the next save sends every row that can be changed. */
  forgetStored(): void {
    for (const row of this.getRange()) if (isSelectable(row)) row.stored = undefined;
  }

  /** Sends the rows that differ from what the server holds. After a failure the list stays changed. */
  async save(): Promise<boolean> {
    const clicks = this.#clicks;
    const sent = this.getRange().flatMap((row) =>
      row.folder && row.isChecked !== row.stored
        ? [{ row, folder: { ...row.folder, synchronize: row.isChecked } }]
        : [],
    );
    const { ok, refused } = await this.#transport.write(sent.map(({ folder }) => folder));
    for (const [index, { folder, row }] of sent.entries())
      row.stored = refused.has(index) ? undefined : folder.synchronize;
    if (ok) this.#savedClicks = Math.max(clicks, this.#savedClicks);
    return ok;
  }
}

export function isSelectable({ folder }: SyncRow): boolean {
  return folder !== undefined && folder.isSelectable !== false;
}

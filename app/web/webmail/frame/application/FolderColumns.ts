import { environment } from '../../../ui/environment.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';

export interface FolderColumnsEvents extends SourceEvents {
  change: [columns: FolderColumns];
}

/** A smaller window of the older look starts without folders, so that there is room for the list. */
const ROOM_FOR_FOLDERS = 600;

/** Which modules show their folders. In the newer look one button serves all of them. */
export class FolderColumns extends Source {
  declare readonly events: FolderColumnsEvents;

  readonly #hadRoomAtFirst = !(globalThis.innerWidth < ROOM_FOR_FOLDERS);
  /** Those that are no longer as at first. */
  readonly #changed = new Set<string>();

  isVisible(moduleId: string): boolean {
    // the newer look has its narrow layout for that, and shows them again once the window is wide
    const isVisibleAtFirst = this.#hadRoomAtFirst || environment.look === 'newer';
    return isVisibleAtFirst !== this.#changed.has(this.#scopeOf(moduleId));
  }

  toggle(moduleId: string): void {
    const scope = this.#scopeOf(moduleId);
    if (!this.#changed.delete(scope)) this.#changed.add(scope);
    this.fire('change', this);
  }

  #scopeOf(moduleId: string): string {
    return environment.look === 'newer' ? 'all' : moduleId;
  }
}

export const folderColumns = new FolderColumns();

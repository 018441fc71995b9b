import { environment } from '../../../ui/environment.ts';
import { Source, type SourceEvents } from '../../../ui/Source.ts';

export interface FolderColumnsEvents extends SourceEvents {
  change: [columns: FolderColumns];
}

/** Which modules show their folders. In the newer look one button serves all of them. */
export class FolderColumns extends Source {
  declare readonly events: FolderColumnsEvents;

  readonly #hidden = new Set<string>();

  isVisible(moduleId: string): boolean {
    return !this.#hidden.has(this.#scopeOf(moduleId));
  }

  toggle(moduleId: string): void {
    const scope = this.#scopeOf(moduleId);
    if (!this.#hidden.delete(scope)) this.#hidden.add(scope);
    this.fire('change', this);
  }

  #scopeOf(moduleId: string): string {
    return environment.look === 'newer' ? 'all' : moduleId;
  }
}

export const folderColumns = new FolderColumns();

import { type Choice, ComboBox, type ComboBoxConfig } from '../../../../ui/fields/ComboBox.ts';
import type { Markup } from '../../../../ui/render.ts';
import { constants } from '../../../frame/start/constants.ts';
import type { GlobalFolderStore } from '../data/GlobalFolderStore.ts';
import { getFolders } from '../data/startFolders.ts';
import { accessibleMailFolders, type TargetFolder } from './accessibleMailFolders.ts';
import { folderPathToName } from './folderPathToName.ts';

export interface FilterFoldersConfig extends Omit<ComboBoxConfig<string>, 'value' | 'choices' | 'typing'> {
  /** Also offers the folders of other people and of resources. */
  allowShared?: boolean;
  /** Missing: the window's. */
  folders?: GlobalFolderStore;
  /** The rule path to begin with; missing: the Inbox. */
  path?: string;
}

/** The value while the path names no folder: that has gone, or the folders are still loading. */
const UNKNOWN = '1';
const LONGEST_SHOWN = 45;
const KEPT_AT_EACH_END = 20;

/** Picks a mail folder that the user may write to. The value is its id. */
export class FilterFoldersCombo extends ComboBox<string> {
  static override readonly alias: string = 'filterFolders';

  readonly #folders: GlobalFolderStore;
  readonly #allowShared: boolean;
  #targets: readonly TargetFolder[] = [];
  #path = '';
  #valueOfPath = UNKNOWN;

  constructor({ allowShared = false, folders = getFolders(), path, ...config }: FilterFoldersConfig = {}) {
    super({ ...config, value: UNKNOWN, isVirtual: true });
    this.#folders = folders;
    this.#allowShared = allowShared;
    this.setPath(path ?? constants.baseFolders.inbox);
    if (!folders.isLoaded()) void folders.load().then(() => this.destroyed || this.setPath(this.realPath));
  }

  /** Nothing while the path names no folder. */
  get target(): TargetFolder | undefined {
    const id = this.getValue();
    return this.#targets.find(({ folder }) => folder.id === id);
  }

  /** What a rule stores. The path that was set comes back letter by letter until the user picks another folder. */
  get realPath(): string {
    return this.getValue() === this.#valueOfPath ? this.#path : (this.target?.realPath ?? this.#path);
  }

  /** Shows the folder of a rule path, or else the path itself, as the unchanged value. */
  setPath(path: string): void {
    const targets = accessibleMailFolders(this.#folders, this.#allowShared);
    const found = targets.find((one) => one.fullRealPath === path) ?? targets.find((one) => one.realPath === path);
    const choices = targets.map((one) => ({ value: one.folder.id, text: one.path }));
    if (!found) choices.push({ value: UNKNOWN, text: this.#folders.isLoaded() ? path : folderPathToName(path) });
    this.#targets = targets;
    this.#path = path;
    this.#valueOfPath = found?.folder.id ?? UNKNOWN;
    this.setChoices(choices);
    this.setValue(this.#valueOfPath, { initial: true });
  }

  protected override row(choice: Choice<string>): Markup {
    return super.row({ ...choice, text: shortened(choice.text) });
  }
}

function shortened(path: string): string {
  const letters = [...path];
  if (letters.length <= LONGEST_SHOWN) return path;
  return [...letters.slice(0, KEPT_AT_EACH_END), '…', ...letters.slice(-KEPT_AT_EACH_END)].join('');
}

declare global {
  interface ComponentAliases {
    filterFolders: FilterFoldersCombo;
  }
}

import { Source, type SourceEvents } from '../../../ui/Source.ts';
import { changeDistributor } from '../../api/api.ts';
import { constants } from '../../frame/start/constants.ts';
import { getCalendarFolders } from '../data/calendarFolders.ts';
import { type CalendarSettings, calendarHooks } from '../data/hooks.ts';
import type { CalendarColors, CalendarFolders, CalendarNames, WriteableCalendar } from './CalendarFolders.ts';
import { CalendarNode } from './CalendarNode.ts';

export interface CalendarsEvents extends SourceEvents {
  /** Checks, colours, names or rights may have changed: by the user, by a refused save, or on the server. */
  change: [];
  /** Follows `change`, once for each calendar that is now shown or no longer shown. Not raised for the first rows. */
  checkchange: [id: string, isChecked: boolean];
  /** The tree has been loaded from the server. */
  load: [];
}

/**
 * Which calendars are shown, in which colours, and where new events go. Everything is derived from the tree, so a save
 * that the server refuses takes the views and the change subscriptions back with it.
 */
export class Calendars extends Source {
  declare readonly events: CalendarsEvents;

  /** The calendar that is selected in the list. */
  selectedId: string | undefined;

  #checked: readonly CalendarNode[] = [];
  #checkedIds: readonly string[] = [];
  #colors: ReadonlyMap<string, CalendarColors> = new Map();
  #names: ReadonlyMap<string, CalendarNames> = new Map();
  #writable: readonly WriteableCalendar[] = [];
  #isLoaded = false;
  /** The saves in flight, by calendar. */
  readonly #saves = new Map<string, Promise<unknown>>();

  constructor(readonly tree: CalendarFolders = getCalendarFolders()) {
    super();
    this.listen(tree, 'datachanged', () => this.#handleFolders());
    this.listen(tree, 'load', () => this.fire('load'));
    this.own(() => changeDistributor.unsubscribeFoldersFromGroup(constants.CALENDAR));
    this.own(
      changeDistributor.setListener({
        id: 'caledardelegation',
        isFolder: false,
        itemTypes: ['itDelegation'],
        changeTypes: ['chtCreated', 'chtDeleted'],
        onChanges: () => void tree.reloadData(),
      }),
    );
    this.#handleFolders();
  }

  /** False until the tree has its first rows. */
  get isLoaded(): boolean {
    return this.#isLoaded;
  }

  /** A load has brought its folders, and `load` is about to be raised. */
  get isLoadEnding(): boolean {
    const { folders } = this.tree;
    return folders.isLoading() && folders.isLoaded();
  }

  /** In the order of the tree. */
  get checkedIds(): readonly string[] {
    return this.#checkedIds;
  }

  get colors(): ReadonlyMap<string, CalendarColors> {
    return this.#colors;
  }

  get names(): ReadonlyMap<string, CalendarNames> {
    return this.#names;
  }

  get writable(): readonly WriteableCalendar[] {
    return this.#writable;
  }

  get(id: string | undefined): CalendarNode | undefined {
    const node = id ? this.tree.getNodeById(id) : undefined;
    return node instanceof CalendarNode && !node.folder.isFoldersRoot() ? node : undefined;
  }

  isChecked(id: string): boolean {
    return this.#checkedIds.includes(id);
  }

  isWritable(id: string | undefined): boolean {
    return this.#writable.some((calendar) => calendar.id === id);
  }

  /** Kept by a linked account: the server neither lists its events nor reports their changes. */
  isMicrosoft(id: string): boolean {
    return this.get(id)?.folder.placeType === 'FPlaceMicrosoft';
  }

  /** Prefers one that is shown and isn't a resource's. */
  getFirstWritable(): CalendarNode | undefined {
    const shown = this.#checked.find((node) => node.isWriteableFolder() && !node.folder.t_isPlaceResource());
    return shown ?? this.get(this.#writable[0]?.id);
  }

  /** Where a new event goes. */
  getDefault(): CalendarNode | undefined {
    return this.isWritable(this.selectedId) ? this.get(this.selectedId) : this.getFirstWritable();
  }

  /** Shows a calendar that isn't shown, as if the user had checked it. */
  checkFolder(id: string): void {
    const node = this.get(id);
    if (node && !node.folder.checked) void this.setChecked(node, true);
  }

  /** A calendar without a colour gets one with its first check. */
  setChecked(node: CalendarNode, checked: boolean): Promise<void> {
    return this.#save(node, { color: node.color ?? this.getLeastUsedColor(), checked });
  }

  setColor(node: CalendarNode, color: string): Promise<void> {
    return this.#save(node, { color, checked: node.checked === true });
  }

  getLeastUsedColor(): string {
    const palette = this.tree.t_getColorProvider();
    const color = palette.t_getNotUsedColor();
    palette.t_changeColor(color, ''); // the calendar adds its own use when it takes the colour
    return color;
  }

  async #save({ folder, id }: CalendarNode, settings: CalendarSettings): Promise<void> {
    if (folder.phantom) return;
    if (this.isMicrosoft(id)) calendarHooks.saveFolderSettings?.(id, settings);
    const earlier = this.#saves.get(id);
    const saving = Promise.all([earlier, this.tree.folders.write.setValues(folder, settings)]);
    this.#saves.set(id, saving);
    await saving;
    if (this.#saves.get(id) !== saving) return;
    this.#saves.delete(id);
    // saves that overlap may arrive in another order, and an undo goes back to values that were refused too
    if (earlier) await this.tree.reloadData();
  }

  #handleFolders(): void {
    const { tree } = this;
    if (!tree.t_isRebuilded()) return;
    const before = this.#checkedIds;
    const wasLoaded = this.#isLoaded;
    this.#isLoaded = true;
    // a calendar that is still being named has no id on the server
    this.#checked = tree.t_getCheckedCalendars().filter(({ folder }) => !folder.phantom);
    this.#checkedIds = this.#checked.map(({ id }) => id);
    this.#colors = tree.t_getFolderColors();
    this.#names = tree.t_getFolderIdsToCalendarNames();
    this.#writable = tree.t_getWriteableFolders().filter(({ id }) => !this.get(id)?.folder.phantom);

    const added = this.#checkedIds.filter((id) => !before.includes(id));
    const removed = before.filter((id) => !this.isChecked(id));
    for (const id of removed) changeDistributor.unsubscribeFolder(id, constants.CALENDAR);
    for (const id of added) if (!this.isMicrosoft(id)) changeDistributor.subscribeFolder(id, constants.CALENDAR);
    this.fire('change');
    if (!wasLoaded) return;
    for (const id of removed) this.fire('checkchange', id, false);
    for (const id of added) this.fire('checkchange', id, true);
  }
}

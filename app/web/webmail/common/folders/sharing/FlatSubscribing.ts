/*
 * Splits the folders of each person into rows that hold one folder each, sorted by the owner's
 * name. The other methods rely on that split: they read the first folder of a row and no other.
 */
import type { Markup } from '../../../../ui/render.ts';
import { compareNames } from '../data/folderOrder.ts';
import { Subscribing, type SubscribingRow } from './Subscribing.ts';

const ICONS: Readonly<Partial<Record<string, string>>> = {
  FPlaceLocations: 'location',
  FPlaceResources: 'resourcePhoto',
};

/** The same for calendars, contacts, tasks and notes: a row for each folder, with its switch. */
export class FlatSubscribing extends Subscribing {
  static override readonly alias: string = 'flatsubscribing';

  protected override rowsOf(people: SubscribingRow[]): SubscribingRow[] {
    // What the folder says about its owner comes first; `||` falls back to the person for an empty
    // string too.
    const rows = people.flatMap(({ displayName, folders, mailAddress }) =>
      folders.map((folder) => ({
        id: folder.id,
        displayName: folder.ownerName || displayName,
        mailAddress: folder.emailAddress || mailAddress,
        folders: [folder],
      })),
    );
    return rows.sort((one, other) => compareNames(one.displayName, other.displayName));
  }

  protected override iconOf({ folders: [{ placeType }] }: SubscribingRow): string | undefined {
    return ICONS[placeType ?? ''];
  }

  /** A room has one calendar, which needs no name. */
  protected override detailOf({ folders: [{ name, placeType }] }: SubscribingRow): string {
    return placeType === 'FPlacePeople' ? name : '';
  }

  protected override actionOf(row: SubscribingRow, name: string): Markup {
    // An empty detail is filtered out, so the label of a room doesn't end in a comma.
    return this.switchOf(row.folders[0], [name, this.detailOf(row)].filter(Boolean).join(', '));
  }

  protected override onRowClick(row: SubscribingRow): void {
    this.turn(row.folders[0]);
    this.rows.changed(row);
  }
}

/*
 * Sorts the calendars found in the tree's input into lists by place, publishing and delegation,
 * and wraps the lists in headings. The lists are filtered from the same array, so the conditions
 * have to exclude one another where a calendar could fit twice. The order of the returned array is
 * the order of the headings, and nothing is kept between calls.
 */
import { environment } from '../../../ui/environment.ts';
import type { Branch, HeaderValues, TreeInput } from '../../common/folders/data/branches.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { foldersOf, publicGroup } from '../../common/folders/data/flatTree.ts';
import { tr } from '../../locale/translate.ts';

/** Calendars grouped by owner. Published ones, own and public, form one group. */
export function calendarTree(input: TreeInput): Branch[] {
  const { root, headers, sharing } = input;
  const calendars = foldersOf(input, 'FCalendar');
  // The flag alone isn't enough: a published calendar of a colleague stays among the people's
  // calendars.
  const isPublished = (folder: Folder) => folder.published && (folder.isPlaceMailbox() || folder.t_isPlacePublic());
  // Other calendars of the same person, delegated or not, go under PEOPLE.
  const isDelegation = (folder: Folder) =>
    folder.t_isPlacePeople() && folder.isDelegated && folder.t_isSubtypeDefault();
  const branchesOf = (isWanted: (folder: Folder) => boolean): Branch[] =>
    calendars.filter((folder) => isWanted(folder)).map((folder) => ({ folder, below: [] }));

  // Gives one heading or an empty array, so that spreading an absent group below adds nothing to
  // the result.
  const group = (id: string, values: Omit<HeaderValues, 'type'>, below: Branch[], showsEmpty = false): Branch[] =>
    below.length > 0 || showsEmpty ? [headers.branch(id, { type: 'FCalendar', ...values }, below)] : [];

  const myCalendars = environment.look === 'newer' ? tr('My Calendars', 'calendar') : tr('MY CALENDARS', 'calendar');
  const own = branchesOf((folder) => folder.isPlaceMailbox() && !isPublished(folder));
  const resources = branchesOf((folder) => folder.t_isPlaceResource());
  const published = branchesOf(isPublished);
  const delegated = branchesOf(isDelegation);
  // The exact rest of `delegated`, so a person's calendar stands in one of the two lists and never
  // in both.
  const people = branchesOf((folder) => folder.t_isPlacePeople() && !isDelegation(folder));
  const common = branchesOf((folder) => folder.t_isPlacePublic() && !isPublished(folder));
  const microsoft = branchesOf((folder) => folder.placeType === 'FPlaceMicrosoft');
  // The user's own heading stays even without calendars. PEOPLE and RESOURCES stay empty only when
  // `sharing` says so, which is why the resources' place type needs a fallback for a missing first
  // folder.
  return [
    ...group('', { name: myCalendars, placeType: 'FPlaceMailbox', standsFor: root }, own, true),
    ...group(
      'iCal',
      {
        name: tr('iCal', 'folders', { t_comment: 'a format; heading above calendars of the internet' }),
        placeType: 'FakeIcal',
        access: 'FAccessReadWrite',
      },
      published,
    ),
    ...group(
      'PEOPLE',
      {
        name: tr('PEOPLE', 'folders', { t_comment: "heading above other people's calendars" }),
        placeType: 'FPlacePeople',
      },
      people,
      sharing.hasSharedFolders,
    ),
    ...group(
      'DELEGATION',
      { name: tr('DELEGATION', 'folders'), placeType: 'FakeDelegation', access: 'FAccessListingOnly' },
      delegated,
    ),
    ...group(
      'RESOURCES',
      { name: tr('RESOURCES', 'folders'), placeType: resources[0]?.folder.placeType ?? 'FPlaceResources' },
      resources,
      sharing.hasResources,
    ),
    ...publicGroup(input, tr('PUBLIC CALENDARS', 'folders'), common),
    ...group(
      'MSCALENDARS',
      { name: tr('MS OFFICE CALENDARS', 'calendar'), placeType: 'FPlaceMicrosoft', access: 'FAccessReadOnly' },
      microsoft,
    ),
  ];
}

/*
 * Turns the list of sync folders into the rows of two forms, blocks that can be folded for the
 * dialog and table rows for the phone. Both take order, depth and names from `syncLines`, encode
 * the names before they go into the markup, and draw their checkboxes with `box`. A line without a
 * folder becomes a heading.
 */
import type { SyncFolder } from '../../app/web/webmail/api/catalogue/types.ts';
import { type SyncLine, syncLines } from '../../app/web/webmail/common/syncFolders/syncRows.ts';
import { t_htmlEncode } from '../../app/web/webmail/locale/translate.ts';

// The rows of the two forms in which people choose the folders for ActiveSync.

export function dialogRows(folders: readonly SyncFolder[]): string {
  const row = ({ depth, folder, name }: SyncLine, n: number, lines: readonly SyncLine[]) => {
    const text = t_htmlEncode(name);
    if (!folder) return `<h2 class="root" data-depth="0">${text}</h2>`;
    // A folder has children if the next line is deeper, say depth 2 after depth 1. After the last
    // line the comparison is with undefined, which is false.
    const hasChildren = lines[n + 1]?.depth > depth;
    const mark = hasChildren
      ? `<button type="button" class="fold" aria-expanded="true" aria-label="${text}"></button>`
      : '';
    const label = `<label title="${text}">${box(folder)}<bdi class="ellipsis">${text}</bdi></label>`;
    return `<div class="folder" data-depth="${depth}" style="--depth: ${depth}">${mark}${label}</div>`;
  };
  return syncLines(folders, 'ActiveSync').map(row).join('\n');
}

export function phoneRows(folders: readonly SyncFolder[]): string {
  const row = ({ depth, folder, name }: SyncLine) => {
    const text = t_htmlEncode(name);
    if (!folder) return `<tr><th class="root" colspan="2" scope="rowgroup">${text}</th></tr>`;
    // The box and the name are in separate cells without a label element, so the box carries the
    // name itself.
    const cells = `<td>${box(folder, ` aria-label="${text}"`)}</td><td class="ellipsis"><bdi>${text}</bdi></td>`;
    return `<tr class="folder" style="--depth: ${depth}">${cells}</tr>`;
  };
  return syncLines(folders, 'ActiveSync').map(row).join('\n');
}

/** Without `autocomplete="off"` a browser brings back ticks that were never saved when the page is loaded again. */
function box({ id = '', isSelectable, synchronize }: SyncFolder, more = ''): string {
  // A box can be ticked and disabled at once: the user sees the state but can't change it, and
  // `savePhoneForm` keeps it.
  const states = `${synchronize ? ' checked' : ''}${isSelectable ? '' : ' disabled'}`;
  return `<input type="checkbox" name="folder" value="${t_htmlEncode(id)}" autocomplete="off"${states}${more}>`;
}

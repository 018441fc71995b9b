/*
 * Lets mails be dragged from a list, with a short text that names them. The drag group is the one
 * of the folder view, which ties the two together.
 */
import { ListDragZone } from '../../../ui/drag/rowDrags.ts';
import type { RowView } from '../../../ui/lists/RowView.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import { formatSubject } from '../data/mailTexts.ts';
import { FOLDER_VIEW_DRAG_GROUP } from '../folders/FolderViewDragDrop.ts';

const LONGEST = 200;

/** Drags the selected mails, to be dropped on a folder. */
export class MailListDrag extends ListDragZone<MailModel> {
  constructor(view: RowView<MailModel>) {
    super(view, { group: FOLDER_VIEW_DRAG_GROUP, getDragText: ({ records }) => dragText(records) });
  }
}

export function dragText(mails: readonly MailModel[]): string {
  // Zero mails are counted too, so mails[0] exists below.
  if (mails.length !== 1) return countText(mails.length);
  // Spreading splits by code points, so the cut at 200 can't halve an emoji's surrogate pair.
  return [...formatSubject(mails[0].get('subject'))].slice(0, LONGEST).join('');
}

export function countText(count: number): string {
  return tr(' %1 [message|messages]', 'mail', { t_args: [count], t_pluralityBy: count }).trim();
}

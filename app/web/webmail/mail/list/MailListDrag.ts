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
  const { length } = mails;
  if (length !== 1) return tr(' %1 [message|messages]', 'mail', { t_args: [length], t_pluralityBy: length }).trim();
  return [...formatSubject(mails[0].get('subject'))].slice(0, LONGEST).join('');
}

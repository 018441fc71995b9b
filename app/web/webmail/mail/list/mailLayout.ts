import type { PreviewPosition } from '../../frame/shell/columnSizes.ts';
import { narrow } from '../../frame/shell/narrow/narrow.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import type { MailListPanel } from './MailListPanel.ts';
import { SimpleMailList } from './SimpleMailList.ts';

/** Where the reading pane stands, and the list that goes with that. It holds for the life of the window. */
export interface MailLayout {
  position: PreviewPosition;
  createList(): MailListPanel;
}

export const COMPACT_LAYOUT: MailLayout = { position: 'right', createList: () => new SimpleMailList() };

/** The layout that the user has chosen. The code of the columns is fetched only for those who have them. */
export async function loadMailLayout(): Promise<MailLayout> {
  const place = settings.get('webmail.emailPreviewPlace');
  if (place === 'right' || narrow.isOn) return COMPACT_LAYOUT;
  const { MailList } = await import('./grid/MailList.ts');
  const position = place === 'bottom' || place === 'hidden' ? place : 'right';
  // not the id under which the list's height is kept: each of the two writes a whole value
  const stateId = `mailItemList-${position}-columns`;
  return { position, createList: () => new MailList({ itemsInline: position !== 'right', stateId }) };
}

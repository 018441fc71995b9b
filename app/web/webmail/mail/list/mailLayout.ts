import type { PreviewPosition } from '../../frame/shell/columnSizes.ts';
import { narrow } from '../../frame/shell/narrow/narrow.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import type { MailListPanel } from './MailListPanel.ts';
import { SimpleMailList } from './SimpleMailList.ts';

/** The place of the reading pane, and the list for it. It stays the same until the window closes. */
export interface MailLayout {
  position: PreviewPosition;
  createList(): MailListPanel;
}

export const COMPACT_LAYOUT: MailLayout = { position: 'right', createList: () => new SimpleMailList() };

/** The layout that the user has chosen. The code of the list in columns is loaded only for those who have it. */
export async function loadMailLayout(): Promise<MailLayout> {
  const place = settings.get('webmail.emailPreviewPlace');
  if (place === 'right' || narrow.isOn) return COMPACT_LAYOUT;
  const { MailList } = await import('./grid/MailList.ts');
  const position = place === 'bottom' || place === 'hidden' ? place : 'right';
  // not the id under which the list's height is kept: each of the two writes a whole value
  const stateId = `mailItemList-${position}-columns`;
  return { position, createList: () => new MailList({ itemsInline: position !== 'right', stateId }) };
}

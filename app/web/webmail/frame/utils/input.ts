import { environment } from '../../../ui/environment.ts';

/** Whether a key removes the selected items. Keyboards of a Mac have Backspace only. */
export function isRemoveBtn(keyCode: number): boolean {
  return keyCode === 46 || (environment.isMac && keyCode === 8);
}

/** Whether a press opens the context menu; on a Mac also one with Ctrl. */
export function isContextMenuButton(event: Pick<MouseEvent, 'button' | 'ctrlKey'>): boolean {
  return event.button !== 0 || (environment.isMac && event.ctrlKey);
}

export function isTextSelected(): boolean {
  const selection = getSelection();
  return selection !== null && !selection.isCollapsed && selection.rangeCount > 0;
}

import { environment } from '../../../ui/environment.ts';
import { postMessagePropagator } from '../../api/api.ts';
import { locations } from '../../frame/application/Locations.ts';
import { isOwnOpener, openMainWindow } from '../../frame/utils/windows.ts';

/** Opens the conversation with a user. A message window has no chat: it asks its main window, or opens a new one. */
export function openChat(address: string): void {
  if (!environment.isInWindow) locations.initiateInstantMessage(address);
  else if (isOwnOpener()) postMessagePropagator.fireWindowMessage('parent', 'SendMessageToParent', [address]);
  else openMainWindow('messages', 'im', address);
}

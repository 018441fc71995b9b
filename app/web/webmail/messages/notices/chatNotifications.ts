/*
 * Keeps at most one notification entry for each person. The map leads from a person's id to the id
 * of the notification, which is how showing a new one finds and closes the one before it. A click
 * opens the chat with that person.
 */
import { openChat } from '../../common/people/openChat.ts';
import type { StatusModel } from '../../common/people/roster/StatusModel.ts';
import { notificationsProvider } from '../../frame/notices/desktop/NotificationsProvider.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { tr } from '../../locale/translate.ts';

/** The notification last shown for each person. */
const shown = new Map<string, string | undefined>();

/** Takes the place of the person's earlier one. */
export function showChatNotification(person: StatusModel): void {
  const { id } = person;
  const count = person.get('unreadCount');
  const photoUrl = person.get('photoUrl');
  // Has to run before the new id is stored: it finds the earlier notification through the map
  // entry, which would then be overwritten.
  hideChatNotification(id);
  const nid = notificationsProvider.showNotification({
    category: 'im',
    id,
    title: count === 1 ? tr('New message', 'messages') : tr('%1 new messages', 'messages', { t_args: [count] }),
    body: person.get('displayName'),
    icon: photoUrl ? appInterface.getContactPhotoUrl(photoUrl) : undefined,
    onClick() {
      notificationsProvider.setClickedFlag(true);
      openChat(id);
    },
  });
  shown.set(id, nid);
}

export function hideChatNotification(personId: string): void {
  const nid = shown.get(personId);
  // The entry goes even if the notification is no longer open, so the map keeps no stale ids.
  shown.delete(personId);
  if (notificationsProvider.isNotificationOpen(nid)) notificationsProvider.closeNotification(nid);
}

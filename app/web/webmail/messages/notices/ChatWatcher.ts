import { query } from '../../../ui/query.ts';
import { Source } from '../../../ui/Source.ts';
import type { StatusModel } from '../../common/people/roster/StatusModel.ts';
import { StatusStore } from '../../common/people/roster/StatusStore.ts';
import type { ApplicationServices, LaunchedController } from '../../frame/application/ModuleDefinition.ts';
import { type NotifiedChat, notificationStore } from '../../frame/notices/desktop/NotificationStore.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { playSound, prepareSound, soundNamed } from '../../frame/utils/sound.ts';
import { hideChatNotification, showChatNotification } from './chatNotifications.ts';

/** What was unread before the start is no news. */
const QUIET_START = 5000;
/** Time for a message to be read, here or elsewhere. */
const EVALUATION_DELAY = 1000;
/** How long a window keeps others from telling the same news. */
const CLAIM_TIME = 5000;

/**
 * Keeps the counter of the chat's button, and announces new messages by notice and sound. It loads none of the views.
 */
export class ChatWatcher extends Source implements LaunchedController {
  readonly #roster = StatusStore.started();
  readonly #counts = new Map<StatusModel, number>();
  #mayNotify = false;

  onLaunch(application: Pick<ApplicationServices, 'updateCount'>): void {
    if (!settings.isIMEnabled()) return;
    prepareSound('chat');
    const roster = this.#roster;
    const allowSoon = () => this.after(QUIET_START, () => (this.#mayNotify = true));
    if (roster.isLoaded()) allowSoon();
    else this.listen(roster, 'load', allowSoon, { once: true });

    application.updateCount(constants.MESSAGES, roster.getTotalUnreadCount());
    this.listen(roster, 'totalUnreadCountChange', (total) => application.updateCount(constants.MESSAGES, total));
    for (const person of roster.allRecords) if (person.get('unreadCount')) this.#hasRisen(person);
    // reading in this window also changes the count, but raises no `messageReceived`
    this.listen(roster, 'update', (_, person, __, names) => {
      if (!names?.includes('unreadCount')) return;
      if (this.#hasRisen(person)) this.after(EVALUATION_DELAY, () => void this.#evaluate(person));
      else if (person.get('unreadCount') === 0) hideChatNotification(person.id);
    });
  }

  #hasRisen(person: StatusModel): boolean {
    const before = this.#counts.get(person) ?? 0;
    this.#counts.set(person, person.get('unreadCount'));
    return person.get('unreadCount') > before;
  }

  async #evaluate(person: StatusModel): Promise<void> {
    const myStatus = this.#roster.getMe()?.get('status');
    const conversation = person.getConversation();
    const unreadCount = person.get('unreadCount');
    if (myStatus === 'dnd' || !this.#mayNotify || !unreadCount || !conversation || person.get('muted')) return;
    const news = { id: person.id, unreadCount, receivedLastReadId: conversation.receivedLastReadId ?? 0 };
    if (myStatus === 'invisible') {
      if (await claim(news)) playChatSound();
      return;
    }
    if (isInView(person) || notificationStore().isNotificationShown(news)) return;
    if (!(await claim(news))) return;
    notificationStore().set(news);
    playChatSound();
    showChatNotification(person);
  }
}

function isInView(person: StatusModel): boolean {
  const module = query('messages');
  return module?.selectedThread === person && module.messageView.live && document.hasFocus();
}

/**
 * True in only one of the user's windows. They all get a message at the same moment, too close together for the shared
 * storage. Pages on plain http have no locks, and go by the storage alone.
 */
function claim({ id, receivedLastReadId, unreadCount }: NotifiedChat): Promise<boolean> {
  const locks = globalThis.navigator?.locks;
  if (!locks) return Promise.resolve(true);
  return new Promise((answer) => {
    const hold = async (lock: Lock | null) => {
      answer(lock !== null);
      if (lock) await new Promise((release) => setTimeout(release, CLAIM_TIME));
    };
    // refused where the browser blocks the site's storage
    locks
      .request(`chat ${id} ${receivedLastReadId} ${unreadCount}`, { ifAvailable: true }, hold)
      .catch(() => answer(true));
  });
}

function playChatSound(): void {
  if (settings.get('webmail.im.soundEnabled')) playSound(soundNamed('chat'));
}

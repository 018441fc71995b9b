/*
 * Listens to the chat's screen, its conversations and the address, and passes what happens in one
 * on to the others. An address leads through `deferSelect`, which waits for the roster and the
 * sign-on before the list opens the person; a choice in the list opens the conversation directly
 * and cancels such a wait. While the module is active in the newer look, it borrows the search box
 * of the bar and gives it back on leaving. It also holds up a logout or an unload while typed or
 * unsent text would be lost.
 */
import { Controller } from '../../ui/Controller.ts';
import { environment } from '../../ui/environment.ts';
import { query } from '../../ui/query.ts';
import type { Off } from '../../ui/Source.ts';
import { StatusStore } from '../common/people/roster/StatusStore.ts';
import { openContactCard } from '../contacts/public.ts';
import { locations } from '../frame/application/Locations.ts';
import type { ModulePart } from '../frame/application/ModuleDefinition.ts';
import { msg } from '../frame/application/Msg.ts';
import { appUnloadHandler, locator } from '../frame/navigation/navigation.ts';
import { notificationsProvider } from '../frame/notices/desktop/NotificationsProvider.ts';
import { FormMsg } from '../frame/notices/FormMsg.ts';
import type { SearchStore } from '../frame/search/searchTypes.ts';
import { constants } from '../frame/start/constants.ts';
import { tr } from '../locale/translate.ts';
import { Conversations, cannotCreateText } from './Conversations.ts';
import type { Messages } from './Messages.ts';
import { hideChatNotification } from './notices/chatNotifications.ts';

/** Joins the screen of the chat to its conversations, to the address, and to the search box of the bar. */
export class MessagesController extends Controller implements ModulePart {
  declare viewport: Messages;

  readonly #roster = StatusStore.started();
  readonly #conversations = this.own(new Conversations());
  /** The address that the user was last led to, while the roster is awaited. */
  #wanted: object | undefined;
  /**
   * Set once the user has agreed to lose the drafts, so that the next logout passes. Activity in
   * the editor takes it back.
   */
  #mayDropText = false;
  #releaseSearchBox: Off | undefined;

  init(): void {
    this.own(locator.addListener('/messages/im/', (_, __, { param }) => void (param && this.deferSelect(param))));
  }

  onLaunch(): void {
    const conversations = this.#conversations;
    const { editor, messageView, threadList } = this.viewport;
    conversations.on('error', (text) => msg().showServerError(text));
    conversations.on('creating', (person) => this.viewport.showCreating(person));
    conversations.on('open', (opening) => {
      editor.setDisabled(!this.#roster.getMe());
      this.viewport.showConversation(opening);
    });
    this.listen(threadList, 'openConversation', (person, options) => {
      // A person chosen by hand wins over an address still being awaited: `deferSelect` then finds
      // its token gone and stops.
      this.#setWanted(undefined);
      hideChatNotification(person.id);
      void conversations.open(person, options);
    });
    this.listen(editor, 'userActivity', (person) => {
      hideChatNotification(person.id);
      this.#mayDropText = false; // the logout didn't come about
      // While a first conversation is being created, the editor already belongs to the new person
      // but the previous conversation is still the open one. Typing must not acknowledge that one.
      if (person === conversations.selectedThread) conversations.opening?.acknowledge();
    });
    this.listen(editor, 'send', (text) => {
      void conversations.opening?.store.send(text);
      messageView.list.scrollDown();
    });
    this.listen(messageView.list, 'resend', (message) => {
      editor.focus();
      void conversations.opening?.resend(message);
      messageView.list.scrollDown();
    });
    this.listen(messageView, 'opencontactmenu', openContactCard);
    this.listen(messageView.muteButton, 'click', () => conversations.toggleMute());
    this.own(
      appUnloadHandler.addListener({ onBeforeUnload: () => !this.#hasUnsentText(), onLogout: () => this.#mayLogOut() }),
    );
  }

  /** The older look has a search field in the list. */
  getSearchStore(): SearchStore | undefined {
    return environment.look === 'newer' ? this.viewport.threadList.search : undefined;
  }

  onActivate(): void {
    // Taken only if not already held. A second taking would note "Search contact" as the box's own
    // hint and later restore that.
    if (environment.look === 'newer') this.#releaseSearchBox ??= this.#takeSearchBox();
    this.viewport.threadList.load();
    this.#conversations.opening?.placeUnreadMarker();
    this.viewport.focusChat();
    void this.viewport.infoDialog.maybeShow(this.viewport);
  }

  deactivate(): void {
    this.#releaseSearchBox?.();
    this.#releaseSearchBox = undefined;
    this.viewport.infoDialog.hide(); // Back and notices lead away from under it
  }

  /** Opens the conversation with an address, once the roster is there and the socket has signed on. */
  async deferSelect(contactId: string): Promise<void> {
    // An empty object serves as a token, since each one is equal only to itself: two calls for the
    // same contact still differ.
    const wanted = {};
    this.#setWanted(wanted);
    const fromNotification = notificationsProvider.getClickedFlag();
    // Read and cleared before the wait, so that a later address doesn't count as coming from the
    // notification too.
    notificationsProvider.setClickedFlag(false);
    void this.#roster.refreshMyStatus();
    const [isSignedOn] = await Promise.all([this.#roster.signOn(), this.#roster.onLoaded()]);
    // If address B arrives while A still waits, `#wanted` holds B's token: A stops here and leaves
    // the mask for B to lift.
    if (this.#wanted !== wanted) return;
    this.#setWanted(undefined);
    // A missing contact is reported only when the roster is loaded; otherwise the person might
    // merely not be known yet.
    if (!isSignedOn || !this.#roster.isLoaded()) msg().showServerError(cannotCreateText(contactId));
    else if (!this.viewport.threadList.openById(contactId, { fromNotification })) {
      msg().showError(
        tr('Cannot find contact', 'messages'),
        tr('Cannot find contact with ID %1', 'messages', { t_args: [contactId] }),
      );
    }
  }

  #setWanted(wanted: object | undefined): void {
    this.#wanted = wanted;
    this.viewport.setWaiting(wanted !== undefined);
  }

  #takeSearchBox(): Off | undefined {
    const box = query('navigationquicksearch');
    if (!box) return undefined;
    const { emptyText } = box;
    box.setEmptyText(tr('Search contact', 'messages'));
    const detach = this.viewport.threadList.search.attach({
      input: box.input,
      around: box.el,
      clear: () => box.clear(),
    });
    // Keeps the earlier hint in its closure, so leaving the module puts back exactly what was
    // there.
    return () => {
      detach();
      box.setEmptyText(emptyText);
    };
  }

  /**
   * Answers at once, but the question to the user takes time. With unsent text it therefore
   * refuses, asks afterwards, and on "yes" starts the logout again, which passes because
   * `#mayDropText` is now set.
   */
  #mayLogOut(): boolean {
    if (!this.#hasUnsentText()) return true;
    this.after(0, () => {
      if (!this.viewport.live) locator.go({ module: constants.MESSAGES });
      FormMsg.showChangesWillBeLostConfirm((answer) => {
        if (answer !== 'yes') return;
        this.#mayDropText = true;
        locations.logout();
      });
    });
    return false;
  }

  /**
   * The editor is asked separately because `setThread` empties the stored draft of the person it
   * shows. Text of nothing but spaces or line breaks doesn't count.
   */
  #hasUnsentText(): boolean {
    if (this.#mayDropText) return false;
    const drafts = [
      this.viewport.editor.getValue(),
      ...this.#roster.allRecords.map((one) => one.get('notSentMessage')),
    ];
    return this.#conversations.hasUnsentMessages || drafts.some((text) => text.trim() !== '');
  }
}

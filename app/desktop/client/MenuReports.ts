import { locator } from '../../web/webmail/frame/navigation/navigation.ts';
import type { HostAction } from '../../web/webmail/frame/start/AppActions.ts';
import { IpcEvents } from '../channel.ts';

const { sendFromRender: send } = IpcEvents;

/** Reports to the application menu what this window shows. */
export class MenuReports {
  isEditorOpen = false;

  readonly #isMainWindow: boolean;
  readonly #name = `MailPreview-${crypto.randomUUID().slice(0, 8)}`;
  #selectedIds: string[] = [];

  constructor(isMainWindow: boolean) {
    this.#isMainWindow = isMainWindow;
  }

  get module(): string {
    return locator.notification?.parts.module ?? 'mail';
  }

  get hasMails(): boolean {
    return this.module === 'mail' && this.#selection.length > 0;
  }

  follow(action: HostAction): void {
    if (action.type === 'mailListSelectionChange') this.#selectedIds = action.selectedIds;
    else if (action.type === 'editorStateChanged') this.isEditorOpen = action.opened;
    else if (action.type !== 'locationChange') return;
    // the menu follows the window that the user is in; this one reports when it gets the focus
    if (document.hasFocus()) queueMicrotask(() => this.report());
  }

  report(): void {
    if (this.#isMainWindow) send('setCurrentModule', this.module, undefined, false);
    else send('menu.setMenuByWindow', this.#name, false);
    send('menu.mailListSelectionChange', this.#selection);
  }

  /**
   * Only the number is used. While a mail is being written, it is empty, so that no shortcut deletes or answers another
   * mail behind the composer.
   */
  get #selection(): string[] {
    if (this.#isMainWindow && this.module === 'calendar') return ['calendar']; // so that it can be printed
    if (this.isEditorOpen || this.module !== 'mail') return [];
    return this.#isMainWindow ? this.#selectedIds : [this.#name];
  }
}

import { reportFault } from '../../ui/faults.ts';
import { LazyPart } from '../../ui/LazyPart.ts';
import type { MenuBellConfig } from '../frame/shell/FrameConfig.ts';
import { NavigationButton } from '../frame/shell/NavigationButton.ts';
import { narrow } from '../frame/shell/narrow/narrow.ts';
import { AppActions } from '../frame/start/AppActions.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { settings } from '../frame/start/SettingsManager.ts';
import { tr } from '../locale/translate.ts';
import type { ReminderPopup } from './ReminderPopup.ts';

export type ReminderBellConfig = Partial<MenuBellConfig>;

/** Shows the number of due reminders. Its pop-up opens with a click, and by itself once for each new reminder. */
export class ReminderBell extends NavigationButton {
  static override readonly alias: string = 'reminderinfo';
  static override readonly cls: string = 'navigationButton reminderInfo';

  readonly #config: ReminderBellConfig;
  readonly #popup = this.own(new LazyPart(() => this.#createPopup()));
  #openedForIds: ReadonlySet<string> = new Set();

  constructor(config: ReminderBellConfig = {}) {
    super({
      itemId: 'reminderInfo',
      iconCls: 'reminders',
      tooltip: tr('Reminders', 'calendar'),
      hasCounter: true,
      hidden: !settings.get('webmail.reminderEnabled'),
      run: () => (this.#popup.part?.isOpen ? this.#popup.part.hide() : this.showPopup(true)),
    });
    this.#config = config;
    this.on('hide', () => this.#popup.part?.hide());
    this.listen(narrow, 'change', () => this.#popup.part?.hide());
  }

  /** A reminder that has left the list is forgotten, so that it opens the pop-up again when it comes back. */
  setValue({ count, remindedEventsIds }: { count: number; remindedEventsIds: readonly string[] }): void {
    const hasNew = remindedEventsIds.some((id) => !this.#openedForIds.has(id));
    this.#openedForIds = new Set(remindedEventsIds);
    this.setCount(count);
    // in a narrow window the pop-up would cover everything, so it opens only by a click
    if (hasNew && !this.#config.containingComponent && !narrow.isOn) this.showPopup(false);
  }

  override setCount(count: number): this {
    appInterface.dispatch(AppActions.reminderCountChanged(count));
    return super.setCount(count);
  }

  /** Unless the user has asked for it, the pop-up leaves the focus alone: the next key would act on a reminder. */
  showPopup(isAsked: boolean): void {
    const show = (popup: ReminderPopup) => {
      if (popup.isOpen && popup.el.closest('[inert]')) popup.hide(); // a dialog has opened over it
      // the reminder may have gone while the pop-up's code was loading
      if (!this.live || popup.isOpen || (!isAsked && this.#openedForIds.size === 0)) return;
      const { containingComponent } = this.#config;
      popup.wantsFocus = isAsked;
      if (containingComponent) popup.showBy(containingComponent, 'b-b');
      else popup.showBy(this, undefined, [0, 6], this);
    };
    if (isAsked) this.#popup.use(show);
    else
      void this.#popup.load().then(show, (error) => {
        this.#openedForIds = new Set(); // so that the next check tries again
        reportFault(error);
      });
  }

  async #createPopup(): Promise<ReminderPopup> {
    const { containingComponent, onPopupShow, onPopupHide, onGotoPopupItem } = this.#config;
    const { ReminderPopup } = await import('./ReminderPopup.ts');
    const popup = this.own(new ReminderPopup(undefined, containingComponent !== undefined));
    popup.on('show', () => {
      this.toggle(true);
      onPopupShow?.();
    });
    popup.on('hide', () => {
      this.toggle(false);
      onPopupHide?.();
    });
    popup.on('gotoitem', () => onGotoPopupItem?.());
    return popup;
  }
}

declare global {
  interface ComponentAliases {
    reminderinfo: ReminderBell;
  }
}

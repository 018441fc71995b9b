/*
 * Builds the settings page for reminders and notifications, and shows what the browser currently
 * permits. A table maps each permission state to a status text, a problem mark, an offer and a
 * kind of heading; showState reads one row and sets the visibility of the parts from it. The page
 * neither saves nor asks for permission itself: its controller listens to the form and the
 * buttons, and passes the states in.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { environment } from '../../../ui/environment.ts';
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { Form } from '../../../ui/fields/Form.ts';
import { html } from '../../../ui/render.ts';
import { HELP_SITE } from '../../frame/application/userMenuCommands.ts';
import { canNotify } from '../../frame/notices/desktop/NotificationsProvider.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr, trLater } from '../../locale/translate.ts';
import { SettingsPanel, type SettingsPanelEvents } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import './Reminders.css';

/**
 * The page only declares this event; its controller fires it on the page when the box is applied
 * or put back.
 */
export interface RemindersEvents extends SettingsPanelEvents {
  /** Whether the navigation bar shows reminders. Raised again, with the old value, when the server refuses. */
  reminderstatechanged: [isEnabled: boolean];
}

/** The platform's permission, or without a notification service what is known of pop-up windows. */
export type NotificationState = NotificationPermission | 'asking' | 'probing' | 'popUpsBlocked' | 'popUpsAllowed';

/**
 * What the page shows in one state. A missing flag counts as false, and a missing offer hides both
 * the button and the help link.
 */
interface StateView {
  /** Missing: all is well, and the notifications can be switched and tested. */
  status?: () => string;
  isProblem?: boolean;
  offers?: 'allow' | 'help';
  /**
   * Affects only the heading of the section, which names pop-ups instead of desktop notifications.
   */
  usesPopUps?: boolean;
}

/**
 * The Record type makes the compiler demand a row for each state. The texts are functions, so they
 * are translated when shown and not when the module loads. For example, 'denied' gives a red
 * status with the help link, and hides the boxes and the test button.
 */
const STATES: Record<NotificationState, StateView> = {
  granted: {},
  default: {
    status: trLater('Desktop notifications have not been allowed yet.', 'settings'),
    isProblem: true,
    offers: 'allow',
  },
  asking: { status: trLater('You have to confirm the browser request now…', 'settings'), offers: 'allow' },
  denied: {
    status: trLater('Desktop notifications are disabled by your browser.', 'settings'),
    isProblem: true,
    offers: 'help',
  },
  probing: { status: trLater('Detecting Pop-Up blocker in your browser…', 'settings'), usesPopUps: true },
  popUpsBlocked: {
    status: trLater('Please allow pop-up windows for this site in your browser.', 'settings'),
    isProblem: true,
    offers: 'help',
    usesPopUps: true,
  },
  popUpsAllowed: { usesPopUps: true },
};

const box = (itemId: string, boxLabel: string) => new Checkbox({ itemId, boxLabel });

/** The page of reminders and notifications. It has no Save: each box takes effect at once. */
export class Reminders extends SettingsPanel {
  static override readonly alias: string = 'settings_reminders';
  static override readonly cls: string = 'notificationOptions';
  /**
   * A declaration for the types only: it creates no field that could overwrite one of the base
   * class.
   */
  declare readonly events: RemindersEvents;

  /**
   * The controller maps these field names to setting keys. A box added here is loaded and saved
   * only if it has an entry there, too.
   */
  override readonly form = this.own(
    new Form({
      reminderEnabled: box('reminderEnabled', tr('Show reminders in toolbar', 'settings')),
      reminderSoundEnabled: box(
        'reminderSoundEnabledBox',
        tr('Use sound when reminding about events and tasks', 'settings'),
      ),
      newMailNotification: box('newMailNotificationBox', tr('Notify me about new emails', 'settings')),
      eventNotification: box('eventNotificationBox', tr('Remind me about events and tasks', 'settings')),
      messageNotification: box(
        'messageNotificationBox',
        tr(
          'Notify me about new chat messages. (Chat notifications do not display if you set your status as "do not disturb")',
          'settings',
        ),
      ),
    }),
  );
  readonly allowButton = new Button({
    itemId: 'allowNotifications',
    text: tr('Allow Desktop Notifications', 'settings'),
  });
  readonly testButton = new Button({ itemId: 'testNotifications', text: tr('Test Notification', 'settings') });

  readonly #status = new Note('', { itemId: 'notificationStatusField' });
  readonly #helpLink = new Note(
    html`<a href="${HELP_SITE}notifications/" target="_blank" rel="noopener">${tr('Learn more', 'common')}</a>`,
    { itemId: 'notificationsHelpLink' },
  );
  readonly #section: Section;

  constructor() {
    const title = environment.look === 'newer' ? tr('Notifications Settings', 'settings') : tr('Reminders', 'settings');
    super({ title, footer: false });
    const { fields } = this.form;
    const explanation = tr(
      'Notifications will appear on your screen even if the browser with Halvern Quorvel® Client is in the background and you are working in another window.',
      'settings',
    );
    // Makes the note a live region, so that screen readers announce a new state without moving the
    // focus.
    this.#status.el.setAttribute('role', 'status');
    // The title stays empty until showState knows which kind of notification applies.
    this.#section = new Section(
      '',
      [
        new Note(explanation),
        fields.newMailNotification,
        fields.eventNotification,
        fields.messageNotification,
        this.#status,
        this.allowButton,
        this.#helpLink,
      ],
      { itemId: 'notificationsHeading' },
    );
    this.footer.add(this.testButton);
    this.setItems([new Section('', [fields.reminderEnabled, fields.reminderSoundEnabled]), this.#section]);
    // Without any way to notify, only the toolbar reminders remain. showState would make the test
    // button visible again, so it must be called only where canNotify() holds.
    for (const part of [this.#section, this.testButton]) part.setVisible(canNotify());
  }

  showState(state: NotificationState): void {
    const { isProblem = false, offers, status, usesPopUps } = STATES[state];
    const { eventNotification, messageNotification, newMailNotification } = this.form.fields;
    // Read before anything is hidden, because a focused button loses the focus when it disappears.
    const wasOnAllow = this.allowButton.el.contains(document.activeElement);
    this.#section.setTitle(
      usesPopUps ? tr('Pop-up Notifications', 'settings') : tr('Desktop Notifications', 'settings'),
    );
    this.#status.setText(status?.() ?? '');
    this.#status.setVisible(status !== undefined);
    this.#status.el.classList.toggle('notificationsRedStatus', isProblem);
    this.#status.el.classList.toggle('notificationsGrayStatus', state === 'asking');
    this.allowButton.setVisible(offers === 'allow');
    this.#helpLink.setVisible(offers === 'help');
    // Tests whether the row has a status function, not what its text is: 'granted' has none and
    // shows these parts, 'asking' has one and hides them.
    for (const part of [this.testButton, newMailNotification, eventNotification]) part.setVisible(!status);
    messageNotification.setVisible(!status && settings.isIMEnabled());
    // Keeps keyboard users in place when the button vanishes. During 'asking' the button stays and
    // holds the focus; then 'granted' moves it to the first box, and 'denied' to the help link.
    // After 'default' the button is still there, so nothing moves.
    if (wasOnAllow && !status) newMailNotification.focus();
    else if (wasOnAllow && offers === 'help') this.#helpLink.el.querySelector('a')?.focus();
  }
}

declare global {
  interface ComponentAliases {
    settings_reminders: Reminders;
  }
}

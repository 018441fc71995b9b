import type { Payload } from '../channels.ts';
import { EventBus, IpcEvents } from './channel.ts';

type Secret = Payload<'password-store-get'>[0]['account'];

const { ask, sendFromRender: send } = IpcEvents;

/** The shell's services as a page uses them; also known as `dedov.shell`. */
export const shell = {
  channel: IpcEvents,

  /** The lines go into a file that users pass on: no passwords, tokens or mail. */
  logger: {
    log: (text: string) => send('log', 'log', text),
    warn: (text: string) => send('log', 'warn', text),
    error: (text: string) => send('log', 'error', text),
  },

  /** Holds the passwords of the configured account. */
  passwordStore: {
    /** Empty when there is none. */
    get: async (account: Secret) => (await ask('password-store-get', { account })).password,
    set: async (account: Secret, password: string) => (await ask('password-store-set', { account, password })).success,
    delete: async (account: Secret) => (await ask('password-store-delete', { account })).success,
  },

  notifications: {
    showNotification({ title, text }: { title: string; text: string }): void {
      const notification = new Notification(title, { body: text, icon: '/favicon.ico' });
      notification.addEventListener('click', () => send('showMainWindow'));
    },

    /** The number of unread mails on the program's icon. */
    setBadge(count: number): void {
      EventBus.dispatch({ type: 'dockBadge/setOverlayIcon', count });
    },

    clearBadge(): void {
      shell.notifications.setBadge(0);
      send('tray.setToolTip', '');
    },
  },

  system: {
    isMac: navigator.platform.startsWith('Mac'),
    /** In the system's browser. An address of this origin opens at the same path on the server. */
    openExternal: (address: string) => send('openExternal', new URL(address, location.href).href),
  },
};

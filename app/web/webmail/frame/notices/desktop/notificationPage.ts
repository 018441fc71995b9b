// The script of `notification.html`. The window that opened the page fills it.
import '../../../styles/client.css';
import './notificationPage.css';
import type { PopUpWindow } from './PopUp.ts';

const page: PopUpWindow = window;
page.addEventListener('pagehide', () => page.closeHandler?.());
page.iAmReady = true;
page.notificationListener?.();

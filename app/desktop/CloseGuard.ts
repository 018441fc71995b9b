import { IpcEvents } from './channel.ts';

const { receiveInRender, sendFromRender: send } = IpcEvents;

/**
 * Asks before a window's page is left or closed. The main window's close button only hides it and asks nothing; all
 * other ways ask `mayGo`. A page that refuses asks the user itself, and then calls `window.close()` or `cancel`.
 */
export class CloseGuard {
  /** False while the user is being asked about unsaved work. */
  mayGo: () => boolean = () => true;
  /** The session has ended, and the page is leaving because of that. */
  isLeavingAnyway: () => boolean = () => false;

  /** What follows once the user has decided. */
  #goOn: (() => void) | undefined;
  /** Repeats the navigation that is under way. */
  #navigation: (() => void) | undefined;

  constructor(isMainWindow: boolean) {
    // the browser lets a page close only windows that a page has opened, and the shell has to know of it anyway
    window.close = () => {
      const goOn = this.#goOn;
      this.#goOn = undefined;
      if (goOn) goOn();
      else if (this.mayGo()) send('closeWindow');
    };
    receiveInRender('mayClose', () => {
      this.#goOn = undefined;
      return this.mayGo();
    });
    this.#watchNavigations();
    // before the client's own handler, which would put its question when the window is only to be hidden
    addEventListener('beforeunload', (event) => {
      const navigation = this.#navigation;
      this.#navigation = undefined;
      event.stopImmediatePropagation();
      if (this.isLeavingAnyway()) return;
      if (isMainWindow && !navigation) {
        event.preventDefault();
        send('closeRequested');
        return;
      }
      this.#goOn = isMainWindow ? navigation : undefined;
      if (!this.mayGo()) event.preventDefault();
    });
  }

  /** Runs something that ends the page, now or when the user has decided about unsaved work. */
  leave(goOn: () => void): void {
    this.#goOn = undefined;
    if (this.mayGo()) goOn();
    else this.#goOn = () => this.leave(goOn);
  }

  /** The user stays. */
  cancel(): void {
    this.#goOn = undefined;
    send('closeCanceled');
  }

  /**
   * `beforeunload` doesn't tell closing from leaving the page, but a page's own navigations can be seen just before.
   */
  #watchNavigations(): void {
    navigation.addEventListener('navigate', ({ destination, downloadRequest, navigationType }) => {
      if (destination.sameDocument || downloadRequest !== null) return;
      this.#navigation = () => (navigationType === 'reload' ? location.reload() : location.replace(destination.url));
    });
  }
}

import { setTimeout as pause } from 'node:timers/promises';
import type { AppWindow } from './AppWindow.ts';
import type { Services } from './Services.ts';
import type { ShutdownStep } from './windows/WindowManager.ts';

/** The pages' last writes go out meanwhile. Milliseconds. */
export const QUIT_DELAY = 500;
/** Chromium is ended all the same when its windows haven't closed after so long. */
const CLOSE_TIMEOUT = 5000;

const STEPS: Record<ShutdownStep, string> = {
  canceled: 'Quitting app canceled, user interaction',
  continue: 'Quitting app continue, one child window closed',
  finished: 'Quitting app continue, all child windows closed',
};

/** The one way out of the program: every window is asked, and any of them can keep it running. */
export class QuitSequence {
  readonly #services: Services;
  readonly #appWindow: AppWindow;
  readonly #cleanUp: () => void;
  #attempt = 0;
  #isEnding = false;

  /** `cleanUp` runs when nothing can stop the end any more. */
  constructor(services: Services, appWindow: AppWindow, cleanUp: () => void) {
    this.#services = services;
    this.#appWindow = appWindow;
    this.#cleanUp = cleanUp;
  }

  /** False when the program keeps running. A later call takes the place of one that still waits for the user. */
  async quit({ relaunch = false } = {}): Promise<boolean> {
    const { logger, platform, windows } = this.#services;
    const appWindow = this.#appWindow;
    if (appWindow.forceQuit) return true;
    const attempt = ++this.#attempt;
    logger.log('Quitting app dismissed, closing the rest of windows (no force flag)');
    do {
      const mayGoOn =
        (await windows.shutdown((step) => logger.log(STEPS[step]))) === 'finished' && (await this.#askMainWindow());
      if (!mayGoOn || attempt !== this.#attempt) return false;
    } while (windows.all.length > 0); // a mail link may have opened one meanwhile

    appWindow.setForceQuit(true);
    platform.refuseSecondInstances();
    logger.log('Quitting app continue, force flag set to true');
    void appWindow.hide(); // nothing more can be typed into it
    await new Promise((done) => setTimeout(done, QUIT_DELAY));
    logger.log('Quitting app ...');
    await this.quitAtOnce({ relaunch });
    return true;
  }

  /** Closes all windows without a question. */
  async quitAtOnce({ relaunch = false } = {}): Promise<void> {
    const { logger, platform, windows } = this.#services;
    if (this.#isEnding) return;
    this.#isEnding = true;
    platform.refuseSecondInstances();
    await Promise.race([
      Promise.allSettled([windows.destroyAll(), this.#appWindow.close()]),
      pause(CLOSE_TIMEOUT, 0, { ref: false }),
    ]);
    logger.log('Main: will quit');
    try {
      this.#cleanUp();
    } catch (error) {
      logger.error(`Main: cleaning up failed: ${error}`);
    }
    await platform.exit({ relaunch });
  }

  async #askMainWindow(): Promise<boolean> {
    const { logger, windows } = this.#services;
    const appWindow = this.#appWindow;
    if (!appWindow.window) return true;
    appWindow.isAskingToQuit = true;
    const mayClose = await windows.mayClose(appWindow.window);
    appWindow.isAskingToQuit = false;
    if (!mayClose) logger.log(STEPS.canceled);
    return mayClose;
  }
}

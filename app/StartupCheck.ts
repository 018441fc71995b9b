/*
 * Every load of the start page is probed for a global that the page's script defines. If it is
 * missing, the page is reloaded, which brings the next load event and so the next probe, until one
 * succeeds or the reloads are used up. The counter is the only state: it limits the attempts and
 * tells a start under repair from a normal one.
 */
import type { Logger } from './Logger.ts';
import type { ShellWindow } from './platform/Platform.ts';

const MAX_RELOADS = 2;

/** Loads the main window's start page again when its first script hasn't run. */
export class StartupCheck {
  readonly #window: ShellWindow;
  readonly #logger: Logger;
  #reloads = 0;

  static watch(window: ShellWindow, logger: Logger): void {
    const check = new StartupCheck(window, logger);
    window.on('load', (url) => StartupCheck.isIndexPage(url) && check.#probe());
    window.on('crash', (reason) => {
      // Counts only between a reload and the next successful probe, which sets the counter back to
      // 0; a crash at any other time isn't handled here.
      if (check.#reloads > 0 && reason !== 'clean-exit') void check.#loadAgain(`its renderer process ended: ${reason}`);
    });
  }

  static isIndexPage(url: string): boolean {
    return /\/index\.html(?:$|[?#])/.test(url);
  }

  constructor(window: ShellWindow, logger: Logger) {
    this.#window = window;
    this.#logger = logger;
  }

  async #probe(): Promise<void> {
    try {
      if (await this.#window.evaluate("typeof APP_ROOT !== 'undefined'")) {
        if (this.#reloads > 0)
          this.#logger.warn(`StartupCheck: the main window started after ${this.#reloads} reload(s)`);
        this.#reloads = 0;
        return;
      }
    } catch (error) {
      this.#logger.warn(`StartupCheck: cannot check whether the main window started: ${error}`);
      return;
    }
    // without the part after "#", which may hold a mail's text
    const diagnostic = await this.#window
      .evaluate(
        "JSON.stringify({ href: location.href.split('#')[0], module: document.querySelector('script[src]')?.src ?? null })",
      )
      .catch((error) => `unknown: ${error}`);
    await this.#loadAgain(`APP_ROOT is not defined; page ${diagnostic}`);
  }

  async #loadAgain(reason: string): Promise<void> {
    const failed = `StartupCheck: the main window did not start (${reason})`;
    // With a limit of 2 the page gets three loads in a row: the first, and reloads 1 and 2. The
    // third failure ends here.
    if (this.#reloads >= MAX_RELOADS) {
      this.#logger.error(`${failed} after ${this.#reloads} reload(s); quit and start the client again`);
      return;
    }
    this.#reloads++;
    this.#logger.warn(`${failed}, loading it again (${this.#reloads} of ${MAX_RELOADS})`);
    await this.#window
      .reload()
      .catch((error) => this.#logger.warn(`StartupCheck: cannot load the main window again: ${error}`));
  }
}

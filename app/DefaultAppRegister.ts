/*
 * Checks whether the program handles mail links, has the page offer to change that, and carries
 * out the answer. `checkDefaultApp` registers the listeners; a `webInitialized` from the app
 * window starts `#offer`, and the page's `registerAsDefault` leads to `#setAsDefault`. A flag in
 * the settings ends the offers and stays unset after a failure. macOS is asked through the
 * platform, Windows through a script that must be found before `#runScript` is called.
 */
import { accessSync } from 'node:fs';
import { join } from 'node:path';
import type { Services } from './Services.ts';

/**
 * True once the user has answered and the answer was carried out, or once the program was found to
 * be the default already.
 */
const SETTLED = 'shownSetAsDefault';
/** Milliseconds. */
const OFFER_DELAY = 100;
const ANSWER_DELAY = 1000;

/** Offers once to make the program the default e-mail client. On Windows all registering is done by the MAPI component's script. */
export class DefaultAppRegister {
  readonly #services: Services;
  /**
   * Keeps a second `checkDefaultApp` from adding the handlers again, which would double the offers
   * and registrations.
   */
  #isListening = false;
  #toasterId: string | undefined;
  /**
   * Filled by the first successful search. A failed search isn't remembered, so the next call
   * looks again.
   */
  #script: string | undefined;

  constructor(services: Services) {
    this.#services = services;
  }

  checkDefaultApp(): void {
    const { ipc, logger } = this.#services;
    logger.log('DefaultAppRegister.checkDefaultApp');
    if (this.#isListening) return;
    this.#isListening = true;
    ipc.receiveInMain('webInitialized', (sender) => ipc.isAppWindow(sender) && this.#offer());
    ipc.receiveInMain('setToasterId', (_sender, id) => this.setToasterId(id));
    ipc.receiveInMain('registerAsDefault', (_sender, isWanted) => {
      // The id is forgotten without sending `removeToast`, so a later `setToasterId` won't ask for
      // this toast to be removed.
      this.#toasterId = undefined;
      setTimeout(async () => {
        // after a failure the offer comes again
        if (!isWanted || (await this.#setAsDefault())) this.#setSettled(true);
      }, ANSWER_DELAY);
    });
  }

  /** Null when the check has failed. */
  async isSetAsDefault(): Promise<boolean | null> {
    const { logger, platform, utils } = this.#services;
    logger.log('DefaultAppRegister.isSetAsDefault');
    if (utils.isMac()) return platform.isDefaultProtocolClient('mailto');
    // Where there is no script, as on Linux, the answer is true, so `#offer` settles the matter
    // and shows nothing.
    if (!this.#findScript()) return true;
    // Four characters are enough to compare, and they cut off a line break: `TRUE` followed by one
    // still matches, while `FALSE` becomes `FALS` and gives false.
    const output = (await this.#runScript('isSetAsDefault', 'isregistered'))?.slice(0, 4);
    if (output === undefined) return null;
    logger.log(`DefaultAppRegister.isSetAsDefault: script output: ${output}`);
    return output === 'TRUE';
  }

  /** For the installer's hooks. Nothing when there is no script to run. */
  async prepareClientRegistration(action: 'install' | 'uninstall'): Promise<boolean | undefined> {
    const { logger, utils } = this.#services;
    // The flag is reset before the script is looked for, so a later installation offers again even
    // if the script is missing or fails.
    if (utils.isWindows() && action === 'uninstall') this.#setSettled(false);
    if (!this.#findScript()) return undefined;
    const output = await this.#runScript('callClientRegisterCmd', action);
    // False means that the script failed, which callers can tell from undefined, where there was
    // none.
    if (output === undefined) return false;
    logger.log('DefaultAppRegister.callClientRegisterCmd: script output:');
    logger.appendToLogFile(output);
    return true;
  }

  /** Whether the script was there and has succeeded. */
  async refreshClientRegistration(): Promise<boolean> {
    return (
      this.#findScript() !== undefined && (await this.#runScript('refreshClientRegistration', 'install')) !== undefined
    );
  }

  /** Takes the toast before away. */
  setToasterId(id: string | undefined): void {
    const { ipc, logger } = this.#services;
    logger.log(`DefaultAppRegister.setToasterId: original: ${this.#toasterId} new: ${id}`);
    // The old id must be sent before the next line overwrites it.
    if (this.#toasterId) ipc.sendFromMain('removeToast', this.#toasterId);
    this.#toasterId = id;
  }

  async #offer(): Promise<void> {
    const { config, ipc, logger } = this.#services;
    logger.log('DefaultAppRegister checks default app');
    // Runs before the flag is checked, so a toast left from an earlier page goes away even when no
    // new offer follows.
    this.setToasterId(undefined);
    const isSettled = config.get(SETTLED) === true;
    logger.log(`DefaultAppRegister.shownSetAsDefault: ${isSettled ? 'already shown' : 'not yet shown'}`);
    if (isSettled) return;
    const isDefault = await this.isSetAsDefault();
    if (isDefault) this.#setSettled(true);
    // Null, a failed check, stops here as true does, but it leaves the flag alone, so the next
    // `webInitialized` checks again.
    if (isDefault !== false) return;
    setTimeout(() => {
      logger.log('DefaultAppRegister: sending showDefaultAppNotification after delay');
      ipc.sendFromMain('showDefaultAppNotification');
    }, OFFER_DELAY);
  }

  async #setAsDefault(): Promise<boolean> {
    const { logger, platform, utils } = this.#services;
    if (utils.isMac()) {
      logger.log('DefaultAppRegister.setAsDefault: set as default client for mailto');
      return platform.setAsDefaultProtocolClient('mailto') !== false;
    }
    // A missing script is a failure on Windows, so the offer will return. Elsewhere there is
    // nothing to register, and the answer counts as carried out.
    if (!this.#findScript()) return !utils.isWindows();
    const output = await this.#runScript('setAsDefault', 'register');
    if (output !== undefined) logger.log(`DefaultAppRegister.setAsDefault: script output: ${output}`);
    return output !== undefined;
  }

  #setSettled(isSettled: boolean): void {
    this.#services.logger.log('DefaultAppRegister.setShownSetAsDefault');
    this.#services.config.set(SETTLED, isSettled);
  }

  /** Gives the output; nothing after a failure. */
  async #runScript(caller: string, action: string): Promise<string | undefined> {
    const { logger, platform } = this.#services;
    // The quotes keep paths with spaces whole. `isregistered` is passed alone; other actions also
    // get the executable, as in `"...registerClient.cmd" register "<executable>"`.
    const command = `"${this.#script}" ${action}${action === 'isregistered' ? '' : ` "${platform.executable}"`}`;
    try {
      // the interpreter looks for its tools in the current folder first, which may be that of a program sending a mail
      const output = await platform.programs.run(command, platform.programFolder);
      logger.log(`DefaultAppRegister.${caller}: script called: ${command}`);
      return output;
    } catch (error) {
      logger.error(`DefaultAppRegister.${caller}: script failed: ${command}: ${error}`);
      return undefined;
    }
  }

  #findScript(): string | undefined {
    const { logger, platform, utils } = this.#services;
    // Off Windows this gives undefined without touching the disk; on Windows a path already found
    // isn't checked again.
    if (this.#script || !utils.isWindows()) return this.#script;
    const path = join(platform.programFolder, 'resources', 'extensions', 'mapiDll', 'registerClient.cmd');
    try {
      accessSync(path);
      this.#script = path;
    } catch (error) {
      logger.log(
        `DefaultAppRegister._getRegisterScriptPath: client register script not found at "${path}" with error:${error}`,
      );
    }
    return this.#script;
  }
}

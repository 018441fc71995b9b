import { existsSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import type { DefaultAppRegister } from '../DefaultAppRegister.ts';
import type { Services } from '../Services.ts';

const HOOK_VERSION = 'installHookVersion';
const UNINSTALL_KEY = 'HKEY_CURRENT_USER\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\Quorvel';

/** The work for which the Windows installer starts the program. */
export class InstallerHooks {
  readonly #services: Services;
  readonly #register: DefaultAppRegister;

  constructor(services: Services, register: DefaultAppRegister) {
    this.#services = services;
    this.#register = register;
  }

  /** True when this run was the installer's; its work is done then, and the program should end. */
  async handle(): Promise<boolean> {
    const { config, logger, platform, utils } = this.#services;
    switch (utils.isWindows() && platform.argv[1]) {
      case '--squirrel-install':
      case '--squirrel-updated':
        logger.enableConsoleOutput(false);
        logger.log('AppUpdater: creating the shortcuts');
        await this.#placeIcon();
        await this.#createShortcuts((await this.#register.prepareClientRegistration('install')) === true);
        return true;
      case '--squirrel-uninstall':
        logger.enableConsoleOutput(false);
        logger.log('AppUpdater: removing the shortcuts');
        config.remove(HOOK_VERSION); // the file outlives the program, and a new installation must do its work again
        await this.#register.prepareClientRegistration('uninstall');
        await this.#runUpdater('--removeShortcut');
        return true;
      case '--squirrel-obsolete':
        return true;
      default:
        return false;
    }
  }

  /** The installer gives a hook 15 seconds, which a slow start can miss: the work is repeated until it has succeeded once. */
  async repeatIfDue(): Promise<void> {
    const { config, logger, utils } = this.#services;
    if (!utils.isWindows() || config.get(HOOK_VERSION) === utils.getAppVersion() || !existsSync(this.#updater)) return;
    logger.log('AppUpdater.repeatInstallHook');
    if (await this.#register.refreshClientRegistration()) await this.#createShortcuts(true);
  }

  get #root(): string {
    return dirname(this.#services.platform.programFolder);
  }

  get #updater(): string {
    return join(this.#root, 'Update.exe');
  }

  /** For the entry in the system's list of installed programs. */
  async #placeIcon(): Promise<void> {
    const { logger, platform } = this.#services;
    const { programFolder, programs } = platform;
    const [source, expected] = [join(programFolder, 'resources', 'app.ico'), join(this.#root, 'app.ico')];
    logger.log(`AppUpdater: the icon ${existsSync(expected) ? 'was found at' : 'is copied to'} ${expected}`);
    if (existsSync(expected)) return;
    await programs.run(`copy /Y /B "${source}" "${this.#root}"`, programFolder);
    await programs.run(`REG ADD ${UNINSTALL_KEY} /f /v DisplayIcon /d "${expected}"`, programFolder);
  }

  async #createShortcuts(isRegistered: boolean): Promise<void> {
    const { config, utils } = this.#services;
    if ((await this.#runUpdater('--createShortcut')) === 0 && isRegistered)
      config.set(HOOK_VERSION, utils.getAppVersion());
  }

  async #runUpdater(command: string): Promise<number> {
    const { logger, platform } = this.#services;
    const args = [command, basename(platform.executable)];
    logger.log(`AppUpdater: Update.exe ${JSON.stringify(args)}`);
    try {
      const code = await platform.programs.start(this.#updater, args);
      logger.log(`AppUpdater: Update.exe has ended with ${code}`);
      return code;
    } catch (error) {
      logger.log(`AppUpdater: Update.exe was not started: ${error}`);
      return -1;
    }
  }
}

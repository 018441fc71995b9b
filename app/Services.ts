/*
 * Names, as types only, the objects that are handed to a module in one parameter instead of one by
 * one. A module takes out what it needs when it needs it, as `QuitSequence.quit` does with logger,
 * platform and windows; `readonly` keeps it from replacing one for the others.
 */
import type { AccountStore } from './AccountStore.ts';
import type { Config } from './Config.ts';
import type { EventBus } from './EventBus.ts';
import type { IpcEvents } from './IpcEvents.ts';
import type { Logger } from './Logger.ts';
import type { Platform } from './platform/Platform.ts';
import type { Translation } from './translations/Translation.ts';
import type { Manifest } from './utils/Manifest.ts';
import type { Utils } from './utils/Utils.ts';
import type { WindowManager } from './windows/WindowManager.ts';

/** The objects that all modules of the shell share; `Main` makes them. */
export interface Services {
  readonly platform: Platform;
  readonly logger: Logger;
  readonly manifest: Manifest;
  readonly utils: Utils;
  readonly config: Config;
  readonly accounts: AccountStore;
  readonly translation: Translation;
  readonly ipc: IpcEvents;
  readonly eventBus: EventBus;
  readonly windows: WindowManager;
}

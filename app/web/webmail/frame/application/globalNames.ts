import { changeDistributor } from '../../api/api.ts';
import { sharedStores } from '../data/sharedStores.ts';
import { locator, titleManager } from '../navigation/navigation.ts';
import { toaster } from '../notices/toasts/Toaster.ts';
import { appInterface } from '../start/AppInterface.ts';
import { constants } from '../start/constants.ts';
import { settings } from '../start/SettingsManager.ts';
import { windowMode } from '../start/windowMode.ts';
import { locations } from './Locations.ts';

/** By these names other windows of the client, and a host such as the desktop shell, reach its services. */
const names = {
  AppInterface: appInterface,
  Locations: locations,
  Locator: locator,
  SettingsManager: settings,
  TitleManager: titleManager,
  utils: { ChangeDistributor: changeDistributor },
  store: sharedStores,
  lib: { toaster: { Toaster: toaster } },
};

type ClientNames = Partial<Omit<typeof names, 'utils'>> & {
  utils?: Partial<(typeof names)['utils']>;
  userId?: string;
  isDesktop?: boolean;
  isInWindow?: boolean;
  isTouchDevice?: boolean;
};

interface ClientWindow {
  opener?: ClientWindow | null;
  closed?: boolean;
  dedov?: { desktop?: unknown; wm?: ClientNames };
  /** Set by the window that opened this one; lost with the first page that the window shows. */
  ParentSettingsJson?: string;
  ParentChangeDistributor?: Pick<typeof changeDistributor, 'fireLocalChanges'>;
}

// scripts outside the modules reach these members by name, so no declaration can type them
const page = globalThis as unknown as ClientWindow;

/** A host puts its own functions under `dedov.wm.AppInterface` before the client starts. */
export function takeHostHooks(): void {
  const own = page.dedov?.wm?.AppInterface;
  if (own && own !== appInterface) Object.assign(appInterface, own);
}

export function isDesktop(): boolean {
  return page.dedov?.desktop !== undefined;
}

/** The settings of the client's window that opened this one, as JSON. */
export function parentSettings(): string | undefined {
  return page.ParentSettingsJson ?? ofOpener((opener) => JSON.stringify(opener.SettingsManager));
}

/** Publishes this window's global names; a message window also gets the `ChangeDistributor` of its opener. */
export function publishNames(): void {
  page.dedov ??= {};
  const known = page.dedov.wm;
  page.dedov.wm = {
    ...known,
    ...names,
    ...windowMode,
    userId: constants.userDetails?.id,
    utils: { ...known?.utils, ...names.utils },
  };
  if (windowMode.isInWindow) page.ParentChangeDistributor ??= ofOpener((opener) => opener.utils?.ChangeDistributor);
}

/** Adds names under `dedov.wm` and `dedov` that only the server's plug-ins use. They come with their code, which loads late. */
export function publishForPlugins(inClient: object, atTop: object = {}): void {
  page.dedov ??= {};
  page.dedov.wm ??= {};
  Object.assign(page.dedov.wm, inClient);
  Object.assign(page.dedov, atTop);
}

function ofOpener<T>(read: (names: ClientNames) => T): T | undefined {
  try {
    const opener = page.opener?.closed ? undefined : page.opener?.dedov?.wm;
    return opener && read(opener);
  } catch {
    return undefined; // a page of another origin, or a window that has closed
  }
}

import { collapsePickers } from '../../../ui/fields/openPickers.ts';
import { changeDistributor } from '../../api/api.ts';
import { appInterface } from '../start/AppInterface.ts';
import { settings } from '../start/SettingsManager.ts';
import { AppUnloadHandler } from './AppUnloadHandler.ts';
import { type Address, Locator, type LocatorServices } from './Locator.ts';
import { TitleManager } from './TitleManager.ts';

// The services of this window. They are made without a page too, so that logic which uses them runs anywhere.

export const titleManager = new TitleManager(globalThis.document ?? { title: '' });

/** Asks before the window is left; `start` makes it watch the window. */
export const appUnloadHandler = new AppUnloadHandler(appInterface);

const address: Address = {
  get hash() {
    return globalThis.location?.hash ?? '';
  },
  set hash(hash) {
    location.hash = hash;
  },
  replace: (hash) => history.replaceState(history.state, '', hash || location.pathname + location.search),
  reload: () => location.reload(),
  onChange: (run) => addEventListener('hashchange', run),
};

/** What the locator uses of the window; error reports enter themselves here. */
export const locatorServices: LocatorServices = {
  collapseFields: collapsePickers,
  isIMEnabled: () => settings.isIMEnabled(),
  pathChanged: (...change) => titleManager.pathChanged(...change),
  dispatch: (action) => appInterface.dispatch(action),
  killRunningRequest: (done) => changeDistributor.killRunningRequest(done),
};

/** The one place that knows and changes where the user is. */
export const locator = new Locator(address, locatorServices);

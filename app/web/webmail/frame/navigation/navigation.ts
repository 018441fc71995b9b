import { collapsePickers } from '../../../ui/fields/openPickers.ts';
import { Floating } from '../../../ui/floating/Floating.ts';
import { layer } from '../../../ui/floating/layer.ts';
import { changeDistributor } from '../../api/api.ts';
import { narrow } from '../shell/narrow/narrow.ts';
import { appInterface } from '../start/AppInterface.ts';
import { settings } from '../start/SettingsManager.ts';
import { AppUnloadHandler } from './AppUnloadHandler.ts';
import { toLocation } from './hashText.ts';
import { presentEntry } from './historyEntry.ts';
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
    // in a narrow window "Back" leads from module to module; within one it closes what is open (`WayBack`)
    if (narrow.isOn && moduleOf(hash) === moduleOf(location.hash)) address.replace(hash);
    else {
      location.hash = hash;
      history.replaceState(presentEntry(), '');
    }
  },
  replace: (hash) => history.replaceState(presentEntry(), '', hash || location.pathname + location.search),
  reload: () => location.reload(),
  onChange: (run) => addEventListener('hashchange', run),
};

/** What the locator uses of the window; error reports enter themselves here. */
export const locatorServices: LocatorServices = {
  collapseFields: collapsePickers,
  isIMEnabled: () => settings.isIMEnabled(),
  pathChanged: (...change) => titleManager.pathChanged(...change),
  dispatch: (action) => appInterface.dispatch(action),
  takesAddressChange() {
    const { front } = layer;
    const isNewAddress = history.state === null; // a link or a typed address leads on; the history has known places
    if (isNewAddress || !layer.isCovered || !(front instanceof Floating)) return false;
    front.goBack(); // else "Back" would change what lies behind the dialog
    return true;
  },
  killRunningRequest: (done) => changeDistributor.killRunningRequest(done),
};

const moduleOf = (hash: string) => toLocation(hash)[0];

/** The present place of the user; every navigation goes through it. */
export const locator = new Locator(address, locatorServices);

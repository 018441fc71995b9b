/*
 * Shows the folder lists for CalDAV and ActiveSync on one page and opens a window as another way
 * to choose for ActiveSync. Everything waits for the translated texts, because the lists are built
 * with them. The window calls back through a global function, which hands the chosen ids to the
 * ActiveSync list to be saved.
 */
import '../webmail/styles/client.css';
import './syncPages.css';
import { setEnvironment } from '../ui/environment.ts';
import type { SyncProtocol } from '../webmail/common/syncFolders/syncRows.ts';
import { tr } from '../webmail/locale/translate.ts';
import { uiTexts } from '../webmail/locale/uiTexts.ts';
import { type Languages, takeValues } from '../webmail/login/serverValues.ts';
import { loadMainTexts } from '../webmail/login/texts.ts';
import { FOLDER_IDS, onClick, type ParentPage, SET_FOLDERS, writeTexts } from './mobile/formPage.ts';
import { StandaloneApi } from './mobile/StandaloneApi.ts';
import { StandaloneTransport } from './mobile/StandaloneTransport.ts';
import { SyncFolders } from './mobile/SyncFolders.ts';

void loadMainTexts(takeValues<Languages>()).then(() => {
  // Has to come before showList, so that the lists find their texts when they are mounted.
  setEnvironment({ texts: uiTexts() });
  document.title = tr('Integration', 'common', { t_comment: 'name of the page with settings for other programs' });
  writeTexts({
    heading: tr('Folder Settings', 'settings'),
    calDavTitle: tr('iCal/CalDAV/CardDAV', 'settings'),
    activeSyncTitle: tr('Exchange ActiveSync', 'settings'),
    openDialog: tr('Choose in a window', 'settings', {
      t_comment: 'a link: choose the folders in a window of its own',
    }),
    phonePage: tr('Page for phones', 'settings'),
  });
  showList('CalDAV');
  const activeSync = showList('ActiveSync');

  const parent: ParentPage = {
    t_getDataFromServer(action, pairs) {
      const ids = pairs.find(({ name }) => name === FOLDER_IDS)?.value;
      // "3|8" becomes a set of "3" and "8". Only a missing value is refused: an empty one is what
      // the window sends when no folder is ticked.
      if (action === SET_FOLDERS && ids !== undefined) activeSync.saveOnly(new Set(ids.split('|')));
    },
  };
  // The window looks the function up as a property of its opener, so it must be global and keep
  // this name.
  Object.assign(globalThis, parent);
  onClick('openDialog', () => open('/integration/mobile/dialog', 'syncFolders', 'width=520,height=435'));
});

/**
 * Each list gets a transport and an API object of its own. Failures are shown with alert, and a
 * missing element makes the list go to the end of the body's role as its container.
 */
function showList(protocol: SyncProtocol): SyncFolders {
  const transport = new StandaloneTransport(protocol, new StandaloneApi(), (failure) => alert(failure));
  return new SyncFolders(protocol, transport).mount(document.getElementById(protocol) ?? document.body);
}

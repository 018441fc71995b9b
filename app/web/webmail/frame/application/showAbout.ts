/*
 * Shows product and version in a message box and changes the window's title until the box is
 * closed.
 */
import { tr } from '../../locale/translate.ts';
import { titleManager } from '../navigation/navigation.ts';
import { constants } from '../start/constants.ts';
import { msg } from './Msg.ts';

/** Says what client and server this is. */
export function showAbout(): void {
  // Before the version is known all three are undefined, and the text is empty.
  const { build, displayNumber, productName } = constants.productVersion ?? {};
  // Without a build number its label is dropped too.
  const server = [productName, displayNumber, build && `${tr('build', 'settingsAbout')} ${build}`];
  titleManager.showAbout();
  msg().alert(tr('Halvern Quorvel® Client', 'common'), server.filter(Boolean).join(' '), () =>
    titleManager.restoreTitle(),
  );
}

import type { Services } from '../Services.ts';
import type { Dialogs } from './Dialog.ts';

/** Shows the crash dialog and gives the user's answer: whether to start the program again. Fails when it can't be opened. */
export async function showUncaughtExceptionDialog(
  services: Services,
  dialogs: Dialogs,
  error: Error,
): Promise<boolean> {
  const { accounts, ipc, manifest, utils } = services;
  const { reportAddress } = manifest;
  const { window } = await dialogs.open({
    page: 'crash',
    message: error.message,
    stack: error.stack ?? '',
    platform: utils.getTargetPlatform(),
    // a path lies on the server, which may not be known yet
    reportAddress: URL.canParse(reportAddress) || accounts.getServerUrl() ? reportAddress : '',
  });
  return new Promise((done) => {
    ipc.receiveOnceInMain('quitProcess', (_sender, restart) => done(restart));
    window.once('closed', () => done(false));
  });
}

import type { PageSetup } from '../../channels.ts';
import { whenTypingPauses } from '../../web/ui/typing.ts';
import { clickLink } from '../../web/webmail/common/attachments/Download.ts';
import { msg } from '../../web/webmail/frame/application/Msg.ts';
import { appUnloadHandler } from '../../web/webmail/frame/navigation/navigation.ts';
import { statusNotifier } from '../../web/webmail/frame/notices/status/StatusNotifier.ts';
import { toaster } from '../../web/webmail/frame/notices/toasts/Toaster.ts';
import type { AppInterface } from '../../web/webmail/frame/start/AppInterface.ts';
import { tr } from '../../web/webmail/locale/translate.ts';
import { IpcEvents } from '../channel.ts';
import { downloadName } from './downloadName.ts';

/** Most files have arrived before a notice could be read. Milliseconds. */
const NOTICE_DELAY = 1000;

/**
 * The page fetches a file itself, and has Chromium save it only when it is whole. Of a download of its own Chromium would
 * show the progress and a failure only in a browser's toolbar, and it would ask "Exit Chromium?" when the main window is
 * closed meanwhile.
 */
export function downloadHooks({ isMainWindow }: PageSetup): Pick<AppInterface, 'download'> {
  /** What follows when Chromium has saved a file, or the user has cancelled that; by the file's address. */
  const saving = new Map<string, () => void>();
  IpcEvents.receiveInRender('downloadEnded', (address, name) => {
    saving.get(address)?.();
    statusNotifier.notify(
      name ? tr('%1 has been saved.', 'desktop', { t_args: [name] }) : tr('The file was not saved.', 'desktop'),
    );
  });

  const save = async (address: string): Promise<void> => {
    const name = downloadName(address);
    const hideProgress = showProgress(tr('Downloading %1…', 'desktop', { t_args: [name] }), isMainWindow);
    const stopAsking = appUnloadHandler.addListener({
      onBeforeUnload: () => tr('A file is still being downloaded.', 'desktop'),
    });
    const file = await load(address);
    if (file) await userIsReady();
    hideProgress();
    if (file) {
      const copy = URL.createObjectURL(file);
      const ended = new Promise<void>((done) => saving.set(copy, done));
      clickLink(copy, file.name);
      await ended;
      saving.delete(copy);
      URL.revokeObjectURL(copy);
    } else msg().showError(tr('Error', 'mail'), tr('%1 could not be downloaded.', 'desktop', { t_args: [name] }));
    stopAsking();
  };
  return { download: ({ args: [address] = [] }) => void (address && save(String(address))) };
}

/** Gives the function that takes the notice away. */
function showProgress(text: string, isMainWindow: boolean): () => void {
  const id = toaster.getToastId();
  const timer = setTimeout(() => {
    if (isMainWindow) toaster.notify({ msg: text, icon: false }, id);
    else statusNotifier.notify(text); // the other windows have no place for a lasting notice
  }, NOTICE_DELAY);
  return () => {
    clearTimeout(timer);
    toaster.removeById(id);
  };
}

/** Nothing when the server has refused, or only a part has come. */
async function load(address: string): Promise<File | undefined> {
  try {
    const answer = await fetch(address);
    const name = downloadName(address, answer.headers.get('Content-Disposition'));
    return answer.ok ? new File([await answer.blob()], name) : undefined;
  } catch {
    return undefined;
  }
}

/** The dialog for the file's place would swallow what is typed, here or in another window. */
async function userIsReady(): Promise<void> {
  if (!document.hasFocus()) await new Promise((focused) => addEventListener('focus', focused, { once: true }));
  await new Promise<void>((ready) => whenTypingPauses(ready));
}

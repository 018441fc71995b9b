import type { ComposeRecord } from '../../channels.ts';
import { locations } from '../../web/webmail/frame/application/Locations.ts';
import { msg } from '../../web/webmail/frame/application/Msg.ts';
import type { AppInterface } from '../../web/webmail/frame/start/AppInterface.ts';
import { tr } from '../../web/webmail/locale/translate.ts';
import { IpcEvents } from '../channel.ts';
import { COPIES_FIELD, mailLinkOf } from './mailLink.ts';

const { ask, receiveInRender, sendFromRender: send } = IpcEvents;

/** A new mail always gets a window of its own: the main window may be hidden, or hold a draft. */
export function composeInWindow(mail: ComposeRecord = {}): void {
  locations.openInNewWindow(
    locations.getMailEditorUrl('compose', mailLinkOf(mail)),
    'mail-compose',
    crypto.randomUUID(),
  );
}

/** "cmdLineCompose" needs no handler: the main window's start can't replace a composer in another window. */
export function receiveMails(): void {
  receiveInRender('composeMail', composeInWindow);
}

export const composerHooks = {
  getMailtoTemplate: <T>(fields: T[]) => [...fields, { name: COPIES_FIELD } as T], // a field is known by its name alone

  setCustomFieldsToEditor(composer, template) {
    const paths: unknown = Reflect.get(template, COPIES_FIELD);
    if (typeof paths === 'string') void attachCopies(composer as FileTaker, paths.split('\n')); // the client's composer
  },
} satisfies Partial<AppInterface>;

interface FileTaker {
  uploadFiles(files: Iterable<File>): void;
}

async function attachCopies(composer: FileTaker, paths: readonly string[]): Promise<void> {
  const files = await Promise.all(paths.map(takeCopy));
  composer.uploadFiles(files.filter((file) => file !== undefined));
  const missing = paths.filter((_, n) => !files[n]).map(nameOf);
  if (missing.length === 0) return;
  msg().showError(
    tr('Error', 'mail'),
    tr('These files could not be attached: %1', 'desktop', { t_args: [missing.join(', ')] }),
  );
}

/** The page holds the content afterwards, also for an upload that has to be repeated, so the copy can go. */
async function takeCopy(path: string): Promise<File | undefined> {
  const address = await ask('openAttachmentCopy', path);
  try {
    const response = address ? await fetch(address) : undefined;
    if (!response?.ok) return undefined;
    const file = new File([await response.blob()], nameOf(path));
    send('removeAttachmentCopy', path);
    return file;
  } catch {
    return undefined;
  }
}

const nameOf = (path: string) => path.replace(/^.*[\\/]/, '');

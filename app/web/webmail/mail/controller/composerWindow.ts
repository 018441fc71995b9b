import { locations } from '../../frame/application/Locations.ts';
import { msg } from '../../frame/application/Msg.ts';
import { encodeComponent } from '../../frame/navigation/hashText.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { tr } from '../../locale/translate.ts';
import type { Writing } from './ComposerController.ts';

/**
 * The name of a window for a new mail that was saved as a draft only to open there. Unlike variables, it outlasts a
 * reload.
 */
export const newMailWindowName = (draftId: string) => `mail-new-${encodeComponent(draftId)}`;

/** Continues the mail in a window of its own, which opens within the click; true when the composer here can close. */
export async function moveToWindow(writing: Writing): Promise<boolean> {
  const { composer, isEdit, place } = writing;
  if (composer.isSending) return false; // its outcome decides whether there is still a mail to continue
  const handOver = (opened: Window, draftId: string | undefined) => {
    if (draftId && !isEdit) opened.name = newMailWindowName(draftId);
    return true;
  };
  if (!needsSave(writing)) {
    const { action, param } = composer.draft ? { action: 'edit', param: composer.draft.id } : place;
    const opened = param
      ? locations.openInNewWindow(locations.getMailEditorUrl(action, param), `mail-${action}`, param)
      : locations.openInNewWindow('#window/mail/compose', 'mail-editor');
    return opened ? handOver(opened, composer.draft?.id) : refuse();
  }
  const opened = locations.openInNewWindow(appInterface.getBlankPath(), 'mail-edit');
  if (!opened) return refuse();
  composer.mask(tr('Opening editor in a new window…', 'mail'));
  composer.el.inert = true; // what was typed from now on would stay behind
  try {
    const draft = await composer.saveEmail(true);
    if (!draft) {
      opened.close();
      msg().showServerError(tr('Failed to save message to server', 'mail'));
    }
    if (!draft || opened.closed) return false;
    // a name that is given later misses the page that is then already on its way
    const isHandedOver = handOver(opened, draft.id);
    appInterface.changeLocation(
      opened,
      location.href.replace(/#.*/, '') + locations.getMailEditorUrl('edit', draft.id),
    );
    return isHandedOver;
  } finally {
    composer.el.inert = false;
    composer.unmask();
  }
}

/** Otherwise the new window can start from the same location, or from the draft as it is stored. */
function needsSave({ composer, isAutosaved, place: { action, param }, source }: Writing): boolean {
  if (composer.isInputDisabled()) return false;
  const isLeft = !composer.draft && isAutosaved !== undefined; // another client has put its own words into the draft
  if (composer.isChanged() || composer.isWriting || isLeft) return true;
  if (composer.draft || !param || action === 'reply' || action === 'replyall') return false;
  return action !== 'forward' || Boolean(source?.get('attachments').length);
}

function refuse(): false {
  msg().showError(tr('Error', 'mail'), tr('Cannot open a new window', 'mail'));
  return false;
}

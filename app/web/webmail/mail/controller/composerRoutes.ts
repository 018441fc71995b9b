import { attempt, Notes } from '../../api/api.ts';
import { itemTypeOf } from '../../api/catalogue/itemKind.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { locations } from '../../frame/application/Locations.ts';
import { unpackArray } from '../../frame/navigation/hashText.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import { getSourceUrl } from '../../frame/utils/ownerAddresses.ts';
import type { ComposeData } from '../data/composeData.ts';
import { MailModel } from '../data/MailModel.ts';
import { mailCache } from '../data/mailCache.ts';
import { startSanitizer } from '../data/sanitizer.ts';
import type { Composer } from './Composer.ts';
import type { ComposerAction, ComposerPlace } from './composerPlaces.ts';
import { composeTemplate, DIVIDER, textToHtml } from './composeTemplate.ts';
import { isLoaded } from './MailPreview.ts';

/** All that a location wants in the composer, loaded. */
export interface Filling {
  /** The mail that is continued, answered, forwarded or copied. */
  source?: MailModel;
  fill(composer: Composer): void;
}

/** Loads the mail of a composer address; undefined after a failure, which the user has been shown. */
export async function loadFilling({ action, param }: ComposerPlace): Promise<Filling | undefined> {
  if (action === 'compose') return newMail(composeTemplate(param));
  if (!param) return newMail({});
  if (action === 'noteSendAsMessage') return fromNotes(param);
  if (action === 'fwdasattach') {
    const attachments = attachedItems(param);
    const first = mailCache.get(attachments[0]?.id ?? '');
    return { fill: (composer) => composer.setForwardAsAttachmentData(attachments, first) };
  }
  startSanitizer();
  const mail = MailModel.byId(param);
  // since it was read, a draft's text can have changed, and an encrypted one can have been locked away
  if ((mail.isDraft() || mail.isEncrypted() || !isLoaded(mail)) && !(await mail.load()).successful) return undefined;
  // the sender's address depends on the folder; a shared one may not be loaded yet
  if (mail.folderId && !getFolders().getById(mail.folderId)) await getFolders().load();
  return fillingFrom(mail, action);
}

export function fillingFrom(source: MailModel, action: ComposerAction): Filling {
  const fill = (composer: Composer) => {
    const owner = getFolders().getById(source.folderId ?? '')?.emailAddress;
    composer.setFolderOwnerEmail(owner || getMyMail().address);
    if (action === 'edit') {
      composer.setDraftDataToForm(source);
      return;
    }
    source.markAsRead();
    if (action === 'reply' || action === 'replyall') composer.setReplyDataToForm(source, action);
    else if (action === 'forward') composer.setForwardDataToForm(source);
    else composer.setOpenAsNewData(source);
  };
  return { source, fill };
}

/** Any link can write the list, so the addresses are built from the ids, and what is no item is skipped. */
export function attachedItems(packed: string): MailAttachment[] {
  return unpackArray(packed).flatMap((entry): MailAttachment[] => {
    const [id, name, size] = typeof entry === 'string' ? [] : entry.map(String);
    const type = itemTypeOf(id);
    if (!type || /[?\\]|\/(?:\.|%2e){2}(?:\/|$)/i.test(id)) return [];
    const file = { id, name, size: Number(size) || undefined };
    return type === 'itMail'
      ? [{ ...file, contentType: 'message/rfc822', url: locations.getMailEditorUrl('view', id) }]
      : [{ ...file, contentType: 'source', url: getSourceUrl(id) }];
  });
}

function newMail(template: ComposeData): Filling {
  return { fill: (composer) => composer.setComposeDataToForm(template) };
}

async function fromNotes(ids: string): Promise<Filling | undefined> {
  const { ok, result } = await attempt(Notes.getById({ ids: [...new Set(ids.split(','))] }));
  if (!ok) return undefined;
  const texts = (result?.result ?? []).map(({ text = '' }) => textToHtml(text));
  return newMail({ body: texts.join(DIVIDER) });
}

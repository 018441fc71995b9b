import { attempt, Mails, Notes } from '../../api/api.ts';
import { itemTypeOf } from '../../api/catalogue/itemKind.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { fileNameOf, locations, type PlacedRecord } from '../../frame/application/Locations.ts';
import { unpackArray } from '../../frame/navigation/hashText.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import { getSourceUrl } from '../../frame/utils/ownerAddresses.ts';
import type { ComposeData } from '../data/composeData.ts';
import { MailModel } from '../data/MailModel.ts';
import { mailCache } from '../data/mailCache.ts';
import { refreshMails } from '../data/refresh.ts';
import { startSanitizer } from '../data/sanitizer.ts';
import type { Composer } from './Composer.ts';
import type { ComposerAction, ComposerPlace } from './composerPlaces.ts';
import { composeTemplate, DIVIDER, textToHtml } from './composeTemplate.ts';
import { isLoaded } from './MailPreview.ts';

/** All that a location wants in the composer, loaded. */
export interface Filling {
  /** Differs from the location's action where that doesn't fit the mail. */
  action?: ComposerAction;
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
    const attachments = await nameMails(attachedItems(param));
    if (!attachments) return undefined;
    const first = mailCache.get(attachments[0]?.id ?? '');
    return { fill: (composer) => composer.setForwardAsAttachmentData(attachments, first) };
  }
  startSanitizer();
  const mail = MailModel.byId(param);
  // since it was read, a draft's text can have changed, and an encrypted one can have been locked away
  if ((mail.isDraft() || mail.isEncrypted() || !isLoaded(mail)) && !(await mail.load()).successful) return undefined;
  // the sender's address depends on the folder; a shared one may not be loaded yet
  if (mail.folderId && !getFolders().getById(mail.folderId)) await getFolders().load();
  // an address can name any mail: only a draft can be written over
  return fillingFrom(mail, action === 'edit' && !mail.isDraft() ? 'asnew' : action);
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
  return { action, source, fill };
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

/** A mail is attached under its own name and size, whatever the link says; undefined when it can't be read. */
async function nameMails(items: readonly MailAttachment[]): Promise<MailAttachment[] | undefined> {
  const isMail = ({ contentType }: MailAttachment) => contentType === 'message/rfc822';
  const mails = new Map<string, PlacedRecord>();
  const ids: string[] = [];
  const listed: string[] = [];
  for (const { id = '' } of items.filter(isMail)) {
    const cached = mailCache.get(id);
    if (cached) mails.set(id, cached);
    else ids.push(id);
    if (cached && !isLoaded(cached)) listed.push(id);
  }
  // a list doesn't have the message ids, by which a mail is found that is moved before this one leaves
  void refreshMails(listed, true);
  if (ids.length > 0) {
    const { ok, result } = await attempt(Mails.getById({ ids }));
    if (!ok) return undefined;
    for (const mail of result.result) {
      const { id = '' } = mail;
      const values = new Map<string, unknown>(Object.entries(mail));
      mails.set(id, { id, value: (name) => values.get(name) });
    }
  }
  return items.flatMap((item) => {
    const mail = mails.get(item.id ?? '');
    if (!isMail(item)) return item;
    return mail ? { ...item, name: fileNameOf(mail), size: Number(mail.value('size')) || undefined, mail } : [];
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

/*
 * Turns each way of opening the composer into a plain `FormFilling`: the starting data, the mail
 * it comes from and the wanted sender. The `composeData` helpers derive the data from a mail; the
 * place of the signature and the choice of sender are decided here. Drafts and mails edited as new
 * get no signature added.
 */
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { type ComposeData, getDraftData, getForwardData, getReplyAllData, getReplyData } from '../data/composeData.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { WantedSender } from './FromsField.ts';

export type EditorAction = 'compose' | 'reply' | 'replyall' | 'forward' | 'fwdasattach' | 'asnew' | 'edit';

/** What an action puts into the form. */
export interface FormFilling {
  action: EditorAction;
  /** The mail whose text, style sheet, files and pictures are taken. */
  source?: MailModel;
  data: ComposeData;
  /** Missing: the default identity. */
  sender?: WantedSender;
}

export function newMail(template: ComposeData): FormFilling {
  return { action: 'compose', data: { ...template, body: (template.body ?? '') + signature() } };
}

export function reply(source: MailModel, action: 'reply' | 'replyall'): FormFilling {
  const data = action === 'replyall' ? getReplyAllData(source) : getReplyData(source);
  return { action, source, data: belowSignature(data), sender: senderFor(source) };
}

export function forward(source: MailModel): FormFilling {
  return { action: 'forward', source, data: belowSignature(getForwardData(source)), sender: senderFor(source) };
}

export function forwardAsAttachment(attachments: readonly MailAttachment[], first?: MailModel): FormFilling {
  // `first` serves only to choose the sender. Without it `sender` stays undefined, and the default
  // identity applies.
  return { action: 'fwdasattach', data: { attachments, body: signature() }, sender: first && senderFor(first) };
}

export function asNew(source: MailModel): FormFilling {
  return { action: 'asnew', source, data: getDraftData(source), sender: senderFor(source) };
}

export function draft(source: MailModel): FormFilling {
  // A draft goes by its own From address, unlike the other actions with a source, which go by the
  // folder.
  const { address } = source.get('from');
  return {
    action: 'edit',
    source,
    data: getDraftData(source),
    sender: address ? { address, otherwise: 'main' } : undefined,
  };
}

/** The pictures of the signature that a text shows. */
export function signaturePictures(body: string): MailAttachment[] {
  const images = settings.get('mailSignatureImages') ?? [];
  return images.filter((image) => isShownIn(body, image)).map(({ contentId, id, url }) => ({ id, contentId, url }));
}

export function isShownIn(body: string, { url = '' }: MailAttachment): boolean {
  // The body is HTML, where the same address may be escaped: `p?a=1&b=2` is also found as
  // `p?a=1&amp;b=2`. An empty url is ruled out first, because every string includes the empty one.
  return url !== '' && (body.includes(url) || body.includes(url.replaceAll('&', '&amp;')));
}

function signature(): string {
  const setting: unknown = settings.get('webmail.mailSignature');
  // A setting that is no string or only blanks gives an empty result, so no stray line breaks get
  // into the mail.
  const html = typeof setting === 'string' ? setting.trim() : '';
  return html && `<br><br>${html}`;
}

function belowSignature(data: ComposeData): ComposeData {
  return { ...data, body: signature() + (data.body ?? '') };
}

/** The folder decides, not the address to which the mail was sent. */
function senderFor(source: MailModel): WantedSender {
  // Only a delegated folder names an address; for any other, or an unknown one, `otherwise`
  // decides.
  const folder = getFolders().getById(source.folderId ?? '');
  return { address: folder?.isDelegated ? folder.emailAddress : undefined, otherwise: 'firstOwn' };
}

/*
 * Looks for the reply to a mail and opens it: a draft in the editor, linked to the mail first, and
 * other replies in the preview. The search takes time, so its result is dropped if the view has
 * meanwhile moved to another mail or gone.
 */
import { componentOf } from '../../../ui/Component.ts';
import { locations } from '../../frame/application/Locations.ts';
import type { MailModel } from '../data/MailModel.ts';
import { EmailPreview } from '../reading/EmailPreview.ts';
import { linkDraft } from './draftLink.ts';
import { findReply } from './findReply.ts';

const searching = new Set<MailModel>();

/** Opens the assistant's reply to the mail that the reading view around `by` shows. */
export async function openAiDraft(mail: MailModel, by: HTMLElement): Promise<void> {
  // A second click during the search does nothing; the entry goes when the search ends, even by
  // failing.
  if (searching.has(mail)) return;
  searching.add(mail);
  const reply = await findReply(mail).finally(() => searching.delete(mail));
  const view = componentOf(by);
  const isStillShown = view instanceof EmailPreview && view.live && view.getModel() === mail;
  if (!reply || !isStillShown) return;
  if (reply.isDraft) {
    linkDraft(reply.id, mail);
    locations.openMailEditor('edit', reply.id);
  } else locations.openPreview(reply.id);
}

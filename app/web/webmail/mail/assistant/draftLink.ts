import type { MailModel } from '../data/MailModel.ts';

let pending: { draftId: string; answered: MailModel } | undefined;

/** Tells the composer which mail the assistant's draft answers, since the location names only the draft. */
export function linkDraft(draftId: string, answered: MailModel): void {
  pending = { draftId, answered };
}

/** The mail that this draft answers. Any draft ends the link: the one that it was meant for may never have opened. */
export function takeDraftLink(draftId: string): MailModel | undefined {
  const link = pending;
  pending = undefined;
  return link?.draftId === draftId ? link.answered : undefined;
}

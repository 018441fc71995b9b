import type { MailModel } from '../data/MailModel.ts';

let pending: { draftId: string; answered: MailModel } | undefined;

/** Remembers which mail the assistant's draft answers, because the address of the composer names only the draft. */
export function linkDraft(draftId: string, answered: MailModel): void {
  pending = { draftId, answered };
}

/**
 * The mail that this draft answers. Opening any draft drops the link, because the intended one may never have opened.
 */
export function takeDraftLink(draftId: string): MailModel | undefined {
  const link = pending;
  pending = undefined;
  return link?.draftId === draftId ? link.answered : undefined;
}

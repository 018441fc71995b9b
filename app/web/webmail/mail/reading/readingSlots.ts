import type { Component } from '../../../ui/Component.ts';
import type { Off } from '../../../ui/Source.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { EmailPreview } from './EmailPreview.ts';

/** `instead` hides the text of the mail; of several parts that fit there, the first shows. */
export type SlotName = 'above' | 'instead' | 'below';

/** Gets the shown mail whenever the view draws it, also after a change of the same mail. */
export type SlotView = Component & { setMail(mail: MailModel): void };

/** What a feature shows in the reading view. */
export interface ReadingPart {
  slot: SlotName;
  fits(mail: MailModel, view: EmailPreview): boolean;
  /** Runs once for a reading view, at the first mail that fits. */
  make(view: EmailPreview): Promise<SlotView>;
}

const parts = new Set<ReadingPart>();

/** The parts that other features add to every reading view; `features.ts` registers them. */
export const readingSlots = {
  register(part: ReadingPart): Off {
    parts.add(part);
    return () => parts.delete(part);
  },

  partsOf(slot: SlotName): ReadingPart[] {
    return [...parts].filter((part) => part.slot === slot);
  },
};

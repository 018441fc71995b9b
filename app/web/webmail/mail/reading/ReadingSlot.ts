/*
 * Builds one hidden container for each part registered for a slot, and shows those whose `fits`
 * accepts the current mail. The constructor only prepares the places; making a part is left to its
 * `LazyPart`, which puts the result into that place. `setMail` goes through all entries, so that
 * parts left from the previous mail are hidden in the same pass.
 */
import { Container } from '../../../ui/Container.ts';
import { LazyPart } from '../../../ui/LazyPart.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { EmailPreview } from './EmailPreview.ts';
import { type ReadingPart, readingSlots, type SlotName, type SlotView } from './readingSlots.ts';

/** A place of the reading view for the parts of other features, in the order of their registration. */
export class ReadingSlot extends Container {
  static override readonly alias: string = 'readingslot';
  static override readonly cls: string = 'readingSlot';

  readonly #parts: { part: ReadingPart; place: Container; lazy: LazyPart<SlotView> }[];
  readonly #slot: SlotName;
  readonly #view: EmailPreview;

  constructor(slot: SlotName, view: EmailPreview) {
    super({ cls: slot, hidden: true });
    this.#slot = slot;
    this.#view = view;
    this.#parts = readingSlots.partsOf(slot).map((part) => {
      const place = this.add(new Container({ hidden: true }));
      return { part, place, lazy: this.own(new LazyPart(async () => place.add(await part.make(view)))) };
    });
  }

  /** Shows the parts that fit the mail; true when there is one. */
  setMail(mail: MailModel | undefined): boolean {
    // Without a mail nothing fits: the slot and its places are hidden, and the result is false.
    const fitting = this.#parts.filter(({ part }) => mail && part.fits(mail, this.#view));
    // In the slot `instead` the first fitting part wins: if the second and third of three fit,
    // only the second is shown.
    const shown = this.#slot === 'instead' ? fitting.slice(0, 1) : fitting;
    this.setVisible(shown.length > 0);
    for (const entry of this.#parts) {
      const fits = shown.includes(entry);
      entry.lazy.cancel();
      entry.place.setVisible(fits);
      if (fits && mail) entry.lazy.use((part) => part.setMail(mail));
    }
    return shown.length > 0;
  }
}

declare global {
  interface ComponentAliases {
    readingslot: ReadingSlot;
  }
}

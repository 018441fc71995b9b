// What other modules may use of contacts. Nothing here pulls a view in.

import type { Floating } from '../../ui/floating/Floating.ts';
import type * as api from '../api/api.ts';

/** The person whose name or photo was clicked. */
export interface CardAddress {
  address: string;
  displayName: string;
  /** A mail with a good signature: a contact that is saved from the card takes its certificate. */
  mailId?: string;
}

/** Runs after the first paint, so that the first card opens without a wait. */
export async function loadContactCards() {
  return (await import('./card/ContactCardController.ts')).ContactCardController.getInstance();
}

/** Opens the card of an address beside the element that shows it. */
export async function openContactCard(person: CardAddress, target: HTMLElement): Promise<void> {
  (await loadContactCards()).open(person, target);
}

/** What other features add to contacts, set in `features.ts`. A control shows only when its member is there. */
export const contactHooks: {
  /** Opens an empty popover for a certificate beside an element; nothing when that has closed the element's popover. */
  openCertificatePanel?(
    by: HTMLElement,
  ): Promise<(Floating & { setData(certificate: api.Certificate): void }) | undefined>;
  /** True when the server has put the address on the spam whitelist. */
  addSpamRules?(address: string): Promise<boolean>;
} = {};

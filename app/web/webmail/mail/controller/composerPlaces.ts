/*
 * Turns the parts of a location into the action and parameter the composer opens with. Locations
 * of modules other than `mail`, and actions not in `ACTIONS`, give undefined.
 */
import type { LocationParts } from '../../frame/navigation/Locator.ts';

const ACTIONS = [
  ...['compose', 'fwdasattach', 'noteSendAsMessage'],
  ...['edit', 'reply', 'replyall', 'forward', 'asnew'],
] as const;

export type ComposerAction = (typeof ACTIONS)[number];

/** A location that opens the composer. */
export interface ComposerPlace {
  action: ComposerAction;
  param?: string;
}

export function composerPlaceOf({ action, module, param }: LocationParts): ComposerPlace | undefined {
  const known = module === 'mail' ? ACTIONS.find((one) => one === action) : undefined;
  return known && { action: known, param };
}

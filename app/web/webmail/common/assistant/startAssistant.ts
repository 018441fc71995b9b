import { LazyPart } from '../../../ui/LazyPart.ts';
import type { Off } from '../../../ui/Source.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';

/** The assistant's client for code of the start: `part` is missing for users who don't have the assistant. */
export const lazyAssistant = new LazyPart(async () => (await import('./OstrelClient.ts')).assistant);

/** Loads the client, which fetches its first token, when the assistant turns out to be active. */
export function startAssistant(): Off {
  return ostrelApi.on('change', () => ostrelApi.isOstrelActiveForUser() && lazyAssistant.prefetch());
}

// The assistant, a service outside the system. `frame/application/OstrelApi.ts` knows only whether the user has it, and
// raises `change`, also at a logout. All else loads for those users alone: this folder (token, forwarded calls, cache;
// replies are checked in `replies.ts`), `mail/assistant/` (joined by `mailAssistant.ts`) and the module `assistant/`.
// Views draw from the cache and listen to the client's `mailschange` and `outdated`. Its failures are silent, and its
// open requests are limited, so that a silent service never takes the browser's connections from the mail.

import { LazyPart } from '../../../ui/LazyPart.ts';
import type { Off } from '../../../ui/Source.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';

/**
 * The assistant's client, for code that loads at the start: `part` is missing for users who don't have the assistant.
 */
export const lazyAssistant = new LazyPart(async () => (await import('./OstrelClient.ts')).assistant);

/** Loads the client, which fetches its first token, when the assistant turns out to be active. */
export function startAssistant(): Off {
  return ostrelApi.on('change', () => ostrelApi.isOstrelActiveForUser() && lazyAssistant.prefetch());
}

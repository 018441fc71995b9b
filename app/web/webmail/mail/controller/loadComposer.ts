import type { Composer } from './Composer.ts';

export async function loadComposer(): Promise<Composer> {
  throw new Error('The client has no composer yet');
}

/*
 * Fetches the mail editor's code on demand and makes a new editor, handed over only once its
 * features are added.
 */
import { composerFeatures } from '../composer/composerFeatures.ts';
import type { Composer } from './Composer.ts';

export async function loadComposer(): Promise<Composer> {
  const composer = new (await import('../composer/EmailEditor.ts')).EmailEditor();
  try {
    await composerFeatures.addTo(composer);
  } catch (error) {
    composer.destroy(); // the next try makes another
    throw error;
  }
  return composer;
}

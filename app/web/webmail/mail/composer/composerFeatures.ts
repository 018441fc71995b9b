import type { Off } from '../../../ui/Source.ts';
import type { EmailEditor } from './EmailEditor.ts';

/** Runs once for a window's composer, before its first mail: it listens to the composer's events and adds its parts. */
export type ComposerFeature = (composer: EmailEditor) => Promise<unknown>;

const features = new Set<ComposerFeature>();

/**
 * What other features add to the composer; `features.ts` registers them:
 *
 *     composerFeatures.register(async (composer) => (await import('./signing.ts')).addSigning(composer));
 */
export const composerFeatures = {
  register(feature: ComposerFeature): Off {
    features.add(feature);
    return () => features.delete(feature);
  },

  async addTo(composer: EmailEditor): Promise<void> {
    await Promise.all([...features].map((feature) => feature(composer)));
  },
};

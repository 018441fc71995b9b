import { media } from '../../../../ui/media.ts';
import { constants } from '../../start/constants.ts';
import { narrow } from './narrow.ts';

/** A wide window fetches none of the layout for small screens. */
export const loadNarrowLayout = () => import('./NarrowLayout.ts');

/**
 * Keeps `narrow` in step with the window's width, and ends when it is right for the first time. The state changes only
 * once its code and styles are there: until then the wide layout stays, with all its controls.
 */
export function watchWidth(): Promise<void> {
  // paper is narrow too
  const width = media(`screen and ${constants.MOBILE_MAX_WIDTH}`);
  const follow = async () => {
    if (width.matches) await loadNarrowLayout();
    narrow.set(width.matches);
  };
  width.addEventListener('change', follow);
  return follow();
}

import { environment } from '../../../ui/environment.ts';
import type { ResizableEdge } from '../../../ui/panel/resizableEdge.ts';

/** Where the preview is, seen from the list. */
export type PreviewPosition = 'right' | 'bottom' | 'hidden';

export interface ColumnSize extends Pick<ResizableEdge, 'edge' | 'min' | 'max'> {
  /** In pixels, until the user drags the edge. */
  size: number;
}

/** The column of folders; the chat, which has none, gives its conversations the same room. */
export function folderColumnSize(): ColumnSize {
  const size = environment.look === 'newer' ? 250 : 230;
  return { edge: 'east', size, min: size, max: 500 };
}

/** The list beside or above the preview; one without a preview fills its place. */
export function listSize(position: PreviewPosition): ColumnSize | undefined {
  if (position === 'hidden') return undefined;
  if (position === 'bottom') return { edge: 'south', size: 320, min: 200 };
  const size = environment.look === 'newer' ? 400 : 352;
  return { edge: 'east', size, min: size };
}

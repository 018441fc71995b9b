import { realpathSync, rmdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';

const HAND_OVER_FOLDER = 'QuorvelDesktopApp';

/**
 * Decides which files the shell may read and delete for another program. Their paths come from the command line, which a
 * crafted link can write.
 */
export const MapiTempFiles = {
  /** A file directly in the hand-over folder. */
  isMailFile: (path: string): boolean => isHandedOver(path, 1),

  /** A file in one of its sub-folders. */
  isAttachmentCopy: (path: string): boolean => isHandedOver(path, 2),
};

/** Removes an attachment copy, and its folder with the last one. */
export function removeAttachmentCopy(path: string): void {
  if (!MapiTempFiles.isAttachmentCopy(path)) return;
  try {
    rmSync(path);
    rmdirSync(dirname(path));
  } catch {
    // other copies lie there still, or the sending program holds the file open
  }
}

function isHandedOver(path: string, depth: number): boolean {
  return [process.env.TMP, process.env.TEMP, tmpdir()].some((root) => {
    if (!root) return false;
    const folder = join(resolve(root), HAND_OVER_FOLDER);
    // the texts first: resolving a path opens it, and it may lie on a stranger's network share
    if (!liesAt(depth, folder, resolve(path))) return false;
    try {
      return liesAt(depth, realpathSync(folder), realpathSync(path));
    } catch {
      return true; // the file is gone, which its reader will report
    }
  });
}

function liesAt(depth: number, folder: string, path: string): boolean {
  const below = relative(folder, path);
  const segments = below.split(sep);
  return below !== '' && !isAbsolute(below) && segments[0] !== '..' && segments.length === depth;
}

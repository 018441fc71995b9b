/*
 * Decodes a PNG and those of its small companions that exist into ARGB pixmaps, the companions
 * first; other existing files keep only their path.
 */
import { existsSync, readFileSync } from 'node:fs';
import { PNG } from 'pngjs';
import type { Image } from './Platform.ts';

/** Panels scale badly, so a picture has companions for these sizes: "name@16.png" beside "name.png". */
export const SMALL_SIZES = [16, 22];

export function loadImage(file: string): Image | undefined {
  if (!existsSync(file)) return undefined;
  if (!file.endsWith('.png')) return { file, pixmaps: [] };
  const files = [...SMALL_SIZES.map((size) => file.replace(/\.png$/, `@${size}.png`)), file];
  try {
    return { file, pixmaps: files.filter((one) => existsSync(one)).map(readPixmap) };
  } catch {
    // One file that can't be decoded, even a companion, leaves no image at all.
    return undefined;
  }
}

function readPixmap(file: string): Image['pixmaps'][number] {
  const { data, height, width } = PNG.sync.read(readFileSync(file));
  const argb = Buffer.alloc(data.length);
  for (let at = 0; at < data.length; at += 4) {
    // The decoder gives RGBA, so alpha moves to the front: 10 20 30 FF becomes FF 10 20 30.
    argb[at] = data[at + 3];
    data.copy(argb, at + 1, at, at + 3);
  }
  return [width, height, argb];
}

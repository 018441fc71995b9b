import { type Location, toLocation } from './hashText.ts';

/** One mask, or several of which the first match is used. */
export type Mask = string | readonly string[];

export interface MaskMatch {
  /** What the mask matched. */
  mask: Location;
  /** What follows it. */
  rest: Location;
}

export function matchMask(masks: Mask, hash: string): MaskMatch | undefined {
  for (const mask of typeof masks === 'string' ? [masks] : masks) {
    if (mask === '') {
      if (hash.length > 1) return { mask: toLocation(hash), rest: toLocation(hash) };
      continue;
    }
    const end = endOfMatch(mask, hash);
    if (end !== undefined) return { mask: toLocation(mask), rest: toLocation(hash.slice(end)) };
  }
  return undefined;
}

function endOfMatch(mask: string, hash: string): number | undefined {
  if (mask.startsWith('/')) return hash.startsWith(`#${mask.slice(1)}`) ? mask.length : undefined;
  // only where a part begins: a folder called "settings" inside a mail's id is no place in the client
  const start = Math.max(hash.lastIndexOf(`/${mask}`), hash.startsWith(`#${mask}`) ? 0 : -1);
  return start < 0 ? undefined : start + 1 + mask.length;
}

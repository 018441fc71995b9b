import { SELF_VISIBLE_ELEMENTS } from './HTMLConstants.ts';
import { behind, readTag } from './tags.ts';

/** Whether markup shows anything: a text that is more than white space, a picture or a line. */
export function isVisible(input: string): boolean {
  for (let at = 0; at < input.length; ) {
    const start = input.indexOf('<', at);
    if (input.slice(at, start < 0 ? undefined : start).trim() !== '') return true;
    if (start < 0) return false;
    if (input.startsWith('<!--', start)) at = behind('-->', input, start);
    else {
      const { end, name } = readTag(input, start);
      if (SELF_VISIBLE_ELEMENTS.has(name)) return true;
      at = end;
    }
  }
  return false;
}

import { environment } from '../../../../ui/environment.ts';

/**
 * A light ground in the older look, a light ring in the newer one; in long lists the full colours. The light ones are
 * `lightenColor` of the full ones by 0.5 and 0.3, written out because the start does without that code.
 */
const shades = {
  full: ['#E6BE03', '#F52C68', '#4BB72E', '#0BA1F2', '#BF63D9', '#999999', '#F2861B'],
  older: ['#fde576', '#fa96b3', '#a1e38f', '#84d0f9', '#dfb1ec', '#cccccc', '#f9c38d'],
  newer: ['#fddb40', '#f86b95', '#7bd762', '#53bef7', '#d292e4', '#b8b8b8', '#f6aa5f'],
};

/** The first letters of the first and the last name, or the first two letters of a single one. */
export function initialsOf(displayName: string): string {
  const name = displayName.normalize('NFC').trim();
  let parts = (filterWordCharacters(name).trim() || name).split(/\s+/);
  if (parts.length === 1) parts = parts[0].split('@', 1)[0].split('.');
  const letters =
    parts.length === 1
      ? lettersOf(parts[0]).slice(0, 2)
      : [lettersOf(parts[0])[0], lettersOf(parts[parts.length - 1])[0]];
  return letters.join('').toUpperCase();
}

/** The same for all spellings of a name that differ in case and blanks only. */
export function colorOf(displayName: string, shade: keyof typeof shades = environment.look): string {
  const name = displayName.replace(/\s+/g, '').toLowerCase();
  let sum = 5381;
  for (let at = 0; at < name.length; at++) sum += name.charCodeAt(at);
  return shades[shade][sum % shades.full.length];
}

/** No letter has more; a pile of them would reach far out of the circle. */
const MOST_MARKS = 4;

/** Whole characters, each with its combining marks. */
function lettersOf(text: string): string[] {
  const letters: string[] = text.match(/\P{M}\p{M}*|\p{M}+/gu) ?? [];
  return letters.map((letter) => [...letter].slice(0, 1 + MOST_MARKS).join(''));
}

/** The words of a name without punctuation. "." and "@" stay, because initials are cut at them. */
export function filterWordCharacters(text: string): string {
  return text.replace(/[^\p{L}\p{M}\p{Nd}\s.@]/gu, '');
}

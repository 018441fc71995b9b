/*
 * Measures in a browser page whether the colours of the style sheet are far enough apart to be
 * read. Each test sets look and mode on the root element; `luminance` then resolves a token
 * through the shared `probe` and a single canvas pixel. The two contrast tests collect the weak
 * pairs and compare the list with an empty one, so a failure names all of them. Root and probe are
 * shared state, so the tests have to run one after another.
 */
import './base.css';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { colorOf } from '../frame/shell/people/initials.ts';
import { THEME_COLORS } from './themes.ts';

/** What stands on what, and how far apart the two must be for everybody to read it. */
const PAIRS: [least: number, above: string, below: string][] = [
  [4.5, 'text muted', 'surface panel raised selected selected-hover accent-soft bar-field'],
  [4.5, 'accent link', 'surface panel raised selected accent-soft'],
  [4.5, 'on-fill', 'fill fill-hover fill-pressed danger-fill'],
  [4.5, 'on-bar', 'bar'],
  [4.5, 'on-rail', 'rail'],
  [4.5, 'on-badge', 'badge'],
  [4.5, 'danger', 'panel surface raised danger-soft'],
  [4.5, 'warning', 'panel surface raised warning-soft'],
  [4.5, 'success', 'panel surface raised success-soft'],
  [3, 'edge focus fill', 'panel surface'],
  [3, 'flag online away busy offline', 'panel selected'],
  [3, 'tone-red tone-orange tone-yellow tone-green tone-teal tone-blue tone-purple tone-pink tone-grey', 'panel'],
];

const probe = document.createElement('div');
/**
 * One context serves all measurements. Each reads a pixel back, and the option tells the browser
 * to expect that.
 */
const canvas = document.createElement('canvas').getContext('2d', { willReadFrequently: true });

// An element outside the document has no computed colours, so the probe has to be attached before
// the first measurement.
beforeAll(() => document.body.append(probe));
afterAll(() => {
  probe.remove();
  document.documentElement.removeAttribute('style');
});

const LOOKS = (['newer', 'older'] as const).flatMap((look) =>
  (['light', 'dark'] as const).map((mode) => [look, mode] as const),
);

test.each(LOOKS)('every theme can be read in the %s look, %s', (look, mode) => {
  Object.assign(document.documentElement.dataset, { look, mode });
  const weak: string[] = [];
  for (const color of ['', ...THEME_COLORS]) {
    // An empty value makes `setProperty` remove the property. The first round therefore measures
    // the style sheet's own accent, reported as "own".
    document.documentElement.style.setProperty('--accent-base', color && `#${color}`);
    // Tokens recur in many pairs, so each is measured once. The cache lasts for one colour only,
    // because the next accent can change them.
    const light = new Map<string, number>();
    const lightOf = (token: string) => light.get(token) ?? light.set(token, luminance(token)).get(token) ?? 0;
    for (const [least, above, below] of PAIRS) {
      for (const a of above.split(' ')) {
        for (const b of below.split(' ')) {
          // Sorted by number, so that the ratio is at least 1 whichever of the two is lighter.
          // White on black gives (1 + 0.05) / (0 + 0.05) = 21, equal colours give 1.
          const [dark, bright] = [lightOf(a), lightOf(b)].sort((x, y) => x - y);
          const contrast = (bright + 0.05) / (dark + 0.05);
          if (contrast < least) weak.push(`${color || 'own'}: ${a} on ${b} ${contrast.toFixed(2)}`);
        }
      }
    }
  }
  expect(weak).toEqual([]);
});

test.each(LOOKS)('initials can be read in the %s look, %s', (look, mode) => {
  Object.assign(document.documentElement.dataset, { look, mode });
  const initials = probe.appendChild(document.createElement('span'));
  initials.className = 'initials';
  const weak: string[] = [];
  // seven names in a row have the seven colours; the list of the newer look takes the full ones
  for (const name of 'abcdefg') {
    for (const shade of look === 'newer' ? (['newer', 'full'] as const) : [look]) {
      // `luminance` takes names of tokens, so both colours are put into custom properties. The
      // person's colour comes first, because the computed colour of the letters may depend on it.
      probe.style.setProperty('--person', colorOf(name, shade));
      probe.style.setProperty('--letters', getComputedStyle(initials).color);
      // In the older look the letters are measured against the person's colour, in the newer one
      // against the grounds of the page.
      for (const ground of look === 'older' ? ['person'] : ['panel', 'surface', 'raised', 'selected-hover']) {
        const [dark, bright] = [luminance('letters'), luminance(ground)].sort((x, y) => x - y);
        if ((bright + 0.05) / (dark + 0.05) < 4.5) weak.push(`${colorOf(name, shade)} on ${ground}`);
      }
    }
  }
  initials.remove();
  expect(weak).toEqual([]);
});

test('a part of the page keeps a mode of its own, in both looks', () => {
  const { dataset } = document.documentElement;
  dataset.mode = 'dark';
  probe.dataset.mode = 'light';
  const grounds = ['newer', 'older'].map((look) => {
    dataset.look = look;
    return [document.documentElement, probe].map((el) => getComputedStyle(el).getPropertyValue('--surface'));
  });
  // The probe has to follow the root's mode again, or later measurements would read the light
  // tokens.
  delete probe.dataset.mode;
  // Two looks with two elements give four grounds. Four different values mean that the light probe
  // differs from the dark root in both looks, and the looks from each other.
  expect(new Set(grounds.flat()).size).toBe(4);
});

/** Relative luminance of a token as the screen shows it, after the browser has brought it into the screen's colours. */
function luminance(token: string): number {
  if (!canvas) throw new Error('no canvas');
  probe.style.color = `var(--${token})`;
  canvas.fillStyle = getComputedStyle(probe).color;
  canvas.fillRect(0, 0, 1, 1);
  const [r = 0, g = 0, b = 0] = [...canvas.getImageData(0, 0, 1, 1).data].map((byte) => {
    // Undoes the screen's gamma: byte 128 is 0.502 as a fraction and about 0.216 as light. Alpha
    // is converted as well, but not taken out of the array.
    const part = byte / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  // The weights add up to 1, so black gives 0 and white 1.
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

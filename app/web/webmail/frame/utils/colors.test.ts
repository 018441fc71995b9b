/*
 * Checks the colour functions by exact results, then the calendar palette by the order in which it
 * hands out colours. The palette tests depend on `environment.look`, which a provider reads when
 * it is made without a palette.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { environment } from '../../../ui/environment.ts';
import { ColorProvider } from './ColorProvider.ts';
import {
  canUseWhiteFor,
  darkenColor,
  getRgba,
  hex2string,
  hslToRgb,
  lightenColor,
  rgb2string,
  rgbToHsl,
  setAlpha,
  setLightness,
} from './colors.ts';

describe('colour arithmetic', () => {
  // The results are computed while the table is built. "red" is read as black, and 0.6 of the way
  // to white is 153, or 99 in hexadecimal. #336699 has a lightness of 0.4, so direction -1 refuses
  // 0.3 and direction 1 takes it.
  test.each([
    [lightenColor('#E6BE03', 0.2), '#fcd624'],
    [darkenColor('#E6BE03', 0.3), '#a18502'],
    [lightenColor('#000000', 0.5), '#808080'],
    [darkenColor('#ffffff'), '#666666'],
    [lightenColor('red'), '#999999'],
    [lightenColor('#BF63D9', 0.5), '#dfb1ec'],
    [setLightness('#336699', 0.8, true), '#b3cce6'],
    [setLightness('#336699', 0.3, true, 1), '#264c73'],
    [setLightness('#336699', 0.4, true, 1), '#336699'],
    [setLightness('#336699', 0.3, true, -1), '#336699'],
    [setAlpha('#0BA1F2', 0.5, true), 'rgba(11,161,242,0.5)'],
    [setAlpha('rgba(1, 2, 3, 0.25)', 0.5, true, 1), 'rgba(1,2,3,0.25)'],
    [hex2string('#0BA1F2'), 'rgb(11, 161, 242)'],
    [rgb2string({ r: 1, g: 2, b: 255 }), '#0102ff'],
    [rgb2string({ r: 1, g: 2, b: 255, a: 0.5 }, true), 'rgba(1, 2, 255, 0.5)'],
  ])('%s', (result, expected) => expect(result).toBe(expected));

  test('a colour without alpha is opaque', () => {
    expect(getRgba('rgba(10, 20, 30, 0.5)')).toEqual({ r: 10, g: 20, b: 30, a: 0.5 });
    expect(getRgba('rgba(10, 20, 30, 0)').a).toBe(0);
    expect(getRgba('rgb(10, 20, 30)')).toEqual({ r: 10, g: 20, b: 30, a: 1 });
    // Unlike in a text, an alpha of 0 in an object counts as not given.
    expect(getRgba({ r: 10, g: 20, b: 30, a: 0 })).toEqual({ r: 10, g: 20, b: 30, a: 1 });
  });

  test('every hue survives the way to HSL and back', () => {
    // The list has colours led by red, by green and by blue. In #9b187e red leads and green is
    // below blue, so its hue would be negative without the added 6.
    for (const color of ['#d20909', '#f2861b', '#01a42e', '#6bc5bf', '#0169a4', '#9b187e', '#e6be03']) {
      expect(rgb2string(hslToRgb(...rgbToHsl(getRgba(color))))).toBe(color);
    }
  });

  test('white is read on dark colours only', () => {
    // The weighted brightness is about 77 for the first and 181 for the second; from 128 on, black
    // is chosen.
    expect([canUseWhiteFor('#354B99'), canUseWhiteFor('#E6BE03')]).toEqual([true, false]);
  });
});

describe('colours of calendars', () => {
  // The look is shared by the whole module graph, so each test's change has to be undone.
  const { look } = environment;
  afterEach(() => {
    environment.look = look;
  });
  // Each call counts a use, so taking colours changes what the next call returns.
  const take = (provider: ColorProvider, count: number) =>
    Array.from({ length: count }, () => provider.t_getNotUsedColor());

  test('are handed out in the order of the palette, the least used first', () => {
    environment.look = 'older';
    const palette = ['#E6BE03', '#F52C68', '#4BB72E', '#0BA1F2', '#BF63D9', '#999999', '#F2861B'];
    // After seven calls each colour has one use, and the eighth starts again at the front.
    expect(take(new ColorProvider(), 8)).toEqual([...palette, '#E6BE03']);

    const provider = new ColorProvider();
    provider.t_getColor('#0BA1F2', false, true);
    // The colour already in use is passed over as long as others have no use.
    expect(take(provider, 6)).toEqual(palette.filter((name) => name !== '#0BA1F2'));
  });

  test('change their users', () => {
    const provider = new ColorProvider({ '#111111': '111111', '#222222': '222222' });
    provider.t_getColor('#111111', false, true);
    // The one use moves over, which leaves #111111 with none.
    provider.t_changeColor('#111111', '#222222');
    expect(take(provider, 1)).toEqual(['#111111']);
  });

  test('of an earlier palette are shown in their successors, which count as no use of the palette', () => {
    environment.look = 'newer';
    const provider = new ColorProvider();
    // The successor #8BDCFB isn't in this palette, so there is no count to raise.
    expect(provider.t_getColor('#A2E3FC', false, true)).toBe('#8BDCFB');
    expect(provider.t_getColor(undefined, true, true)).toBe('#E6BE03');
    expect(provider.t_getColor(undefined)).toBeUndefined();
    // The default colour was counted for the default calendar above, so the second colour is now
    // the first without a use.
    expect(take(provider, 1)).toEqual(['#D20909']);
  });

  test('have codes for the picker, and light variants where the palette gives them', () => {
    const provider = new ColorProvider({ '#111111': { normal: '111111', light: 'EEEEEE' }, '#222222': '222222' });
    expect(provider.t_getColorCodes()).toEqual(['111111', '222222']);
    expect([provider.t_getColorName('222222'), provider.t_getColorCode('#111111')]).toEqual(['#222222', '111111']);
    // `normal` is the stored name with its "#", while `light` is the palette's code as given.
    expect(provider.t_getColor('#111111')).toEqual({ normal: '#111111', light: 'EEEEEE' });
  });
});

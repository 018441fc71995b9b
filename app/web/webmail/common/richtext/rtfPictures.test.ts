/*
 * Feeds short texts to `rtfPictures` and compares the type and bytes of each result, in order. In
 * the first case `0aF`, a line break and `f` make 0x0a and 0xff, thus 10 and 255.
 */
import { expect, test } from 'vitest';
import { rtfPictures } from './rtfPictures.ts';

/**
 * `ab` would pass for hexadecimal digits, but it lies in deeper groups than `\pict` and must not
 * become pixels.
 */
const sized = String.raw`{\*\picprop{\sp{\sn wzName}{\sv ab}}}\picw9\picwgoal2880`;

test.each([
  ['both formats', `{\\pict${sized}\\pngblip\r\n0aF\r\nf}{\\pict\\jpegblip 01}`, ['image/png 10,255', 'image/jpeg 1']],
  [
    'each once, though older programs get it again',
    String.raw`{\*\shppict{\pict\pngblip 01}}{\nonshppict{\pict\wmetafile8 02}}{\shp{\sp{\sn pib}{\sv{\pict\pngblip 03}}}{\shprslt{\pict\pngblip 04}}}`,
    ['image/png 1', 'image/png 3'],
  ],
  ['no bullets', String.raw`{\*\listpicture{\shppict{\pict\pngblip 01}}}\'7b{\pict\pngblip 02}\}`, ['image/png 2']],
  [
    'the place of one that no browser shows',
    String.raw`{\pict\emfblip 01}{\pict\pngblip 02}`,
    [undefined, 'image/png 2'],
  ],
  ['the end of a text that counts backwards', String.raw`{\bin-7 }{\pict\pngblip 01}`, ['image/png 1']],
  [
    'bytes, unless they were read as text',
    '{\\pict\\pngblip\\bin3 }{\xff}{\\pict\\pngblip\\bin1 \u2030}',
    ['image/png 125,123,255', undefined],
  ],
])('finds %s', async (_, rtf, found) => {
  const read = rtfPictures(String.raw`{\rtf1\ansi ${rtf}}`).map(
    async (picture) => picture && `${picture.type} ${new Uint8Array(await picture.arrayBuffer())}`,
  );
  // Undefined entries count too: they keep later pictures at their index.
  expect(await Promise.all(read)).toEqual(found);
});

import { deflateSync } from 'node:zlib';
import { crc32 } from '../../files/crc32.ts';

type Color = readonly [red: number, green: number, blue: number];

const SKY_SHADES = 200;
const [SUN, FAR_HILLS, NEAR_HILLS] = [SKY_SHADES, SKY_SHADES + 1, SKY_SHADES + 2];
const SOLID: readonly Color[] = [
  [255, 214, 130],
  [132, 160, 178],
  [74, 108, 128],
];

const drawn = new Map<string, Uint8Array>();

/** A PNG of any size: hills under a nearly white sky, with a round sun that shows any distortion. */
export function sunrise(width: number, height: number): Uint8Array {
  const key = `${width}x${height}`;
  const png = drawn.get(key) ?? draw(width, height);
  drawn.set(key, png);
  return png;
}

function draw(width: number, height: number): Uint8Array {
  const radius = Math.min(width, height) / 7;
  const ridge = (level: number, waves: number) =>
    Array.from({ length: width }, (_, x) => height * level + (radius / 3) * Math.sin((x / radius) * waves));
  const [far, near] = [ridge(0.68, 0.9), ridge(0.82, 0.5)];
  // each line begins with the number of its filter, 0 for none
  const pixels = Buffer.alloc((width + 1) * height);
  for (let y = 0; y < height; y++) {
    const sky = Math.floor((y / height) * SKY_SHADES);
    for (let x = 0; x < width; x++) {
      const isSun = (x - width / 2) ** 2 + (y - height * 0.45) ** 2 < radius ** 2;
      pixels[y * (width + 1) + x + 1] = y > near[x] ? NEAR_HILLS : y > far[x] ? FAR_HILLS : isSun ? SUN : sky;
    }
  }
  const shades = Array.from({ length: SKY_SHADES }, (_, shade): Color => [255, 255 - shade / 6, 255 - shade / 3]);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    // eight bits for each pixel, which name a colour of the palette
    chunk('IHDR', Buffer.concat([long(width), long(height), Buffer.from([8, 3, 0, 0, 0])])),
    chunk('PLTE', Buffer.from([...shades, ...SOLID].flat())),
    chunk('IDAT', deflateSync(pixels)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type), data]);
  return Buffer.concat([long(data.length), body, long(crc32(body))]);
}

function long(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value >>> 0);
  return bytes;
}

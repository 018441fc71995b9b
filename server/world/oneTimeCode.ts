import { createHmac, randomBytes } from 'node:crypto';

const STEP = 30_000; // ms that each code lasts
const DIGITS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';

/** 160 random bits in base32. */
export const newKey = (): string => Array.from(randomBytes(32), (byte) => DIGITS[byte % DIGITS.length]).join('');

/** The six digits that an authenticator app shows at a moment, for a key in base32. */
export function codeAt(key: string, time: number): string {
  const counter = Buffer.alloc(8);
  counter.writeBigUInt64BE(BigInt(Math.floor(time / STEP)));
  const hash = createHmac('sha1', bytesOf(key)).update(counter).digest();
  const number = hash.readUInt32BE(hash[hash.length - 1] & 15) & 0x7fffffff;
  return String(number % 1_000_000).padStart(6, '0');
}

/** Clocks differ a little, and typing takes time, so the codes before and after are valid too. */
export function isCode(key: string, time: number, code: string): boolean {
  return [-STEP, 0, STEP].some((shift) => codeAt(key, time + shift) === code);
}

function bytesOf(key: string): Buffer {
  const bits = [...key].map((digit) => DIGITS.indexOf(digit).toString(2).padStart(5, '0')).join('');
  return Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2)));
}

/**
 * Computes a CRC-32 byte by byte; the table holds the eight bit steps, worked out beforehand for
 * each byte value.
 */
const TABLE = Int32Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit++) value = value & 1 ? 0xedb88320 ^ (value >>> 1) : value >>> 1;
  return value;
});

/** The checksum that archives and pictures carry. */
export function crc32(bytes: Uint8Array): number {
  let value = -1;
  for (const byte of bytes) value = TABLE[(value ^ byte) & 0xff] ^ (value >>> 8);
  // `^` gives a signed number; the shift makes it unsigned.
  return (value ^ -1) >>> 0;
}

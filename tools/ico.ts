/** An icon file: a table of its pictures, then these. */
export function ico(pictures: readonly Buffer[], sizes: readonly number[]): Buffer {
  // Six bytes of header, then 16 for each picture; fields not written below stay 0.
  const head = Buffer.alloc(6 + 16 * pictures.length);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(pictures.length, 4);
  let offset = head.length;
  for (const [n, picture] of pictures.entries()) {
    const at = 6 + 16 * n;
    // A byte can't hold 256, so that size is written as 0, which the format reads as 256.
    head.writeUInt8(sizes[n] % 256, at);
    head.writeUInt8(sizes[n] % 256, at + 1);
    head.writeUInt16LE(1, at + 4);
    head.writeUInt16LE(32, at + 6);
    head.writeUInt32LE(picture.length, at + 8);
    head.writeUInt32LE(offset, at + 12);
    offset += picture.length;
  }
  return Buffer.concat([head, ...pictures]);
}

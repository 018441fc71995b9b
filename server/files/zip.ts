import { crc32 } from './crc32.ts';

const UTF8_NAMES = 0x0800;
const MIDNIGHT_1_JAN_1980 = [0, 0x21]; // the earliest date in such archives

/** An archive without compression: the files are mostly compressed already. Names that repeat get a number. */
export function writeZip(files: readonly { name: string; content: Uint8Array }[]): Uint8Array {
  const bodies: Uint8Array[] = [];
  const directory: Uint8Array[] = [];
  const names = new Set<string>();
  let offset = 0;
  for (const file of files) {
    const name = Buffer.from(freeName(file.name, names));
    const common = [
      ...[UTF8_NAMES, 0],
      ...MIDNIGHT_1_JAN_1980,
      ...long(crc32(file.content)),
      ...long(file.content.length),
      ...long(file.content.length),
      ...[name.length, 0],
    ];
    const head = Buffer.concat([words(0x4b50, 0x0403, 20, ...common), name]);
    directory.push(words(0x4b50, 0x0201, 20, 20, ...common, 0, 0, 0, 0, 0, ...long(offset)), name);
    bodies.push(head, file.content);
    offset += head.length + file.content.length;
  }
  const table = Buffer.concat(directory);
  const end = words(0x4b50, 0x0605, 0, 0, files.length, files.length, ...long(table.length), ...long(offset), 0);
  return Buffer.concat([...bodies, table, end]);
}

/** A name without folders, so that no file leaves the folder into which the archive is unpacked. */
function freeName(name: string, taken: Set<string>): string {
  const plain = name.replace(/[/\\:\u0000-\u001f]/g, '_').replace(/^\.+/, '_') || 'file';
  const dot = plain.lastIndexOf('.') > 0 ? plain.lastIndexOf('.') : plain.length;
  let free = plain;
  for (let count = 2; taken.has(free.toLowerCase()); count++) {
    free = `${plain.slice(0, dot)} (${count})${plain.slice(dot)}`;
  }
  taken.add(free.toLowerCase());
  return free;
}

const long = (value: number) => [value & 0xffff, value >>> 16];

function words(...values: number[]): Uint8Array {
  return new Uint8Array(Uint16Array.from(values).buffer); // every machine that runs this puts the low byte first
}

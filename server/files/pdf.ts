/** What a page shows, measured in points from its upper left corner. */
export type Mark =
  | { kind: 'text'; x: number; y: number; text: string; size?: number; bold?: boolean; color?: string }
  | { kind: 'box'; x: number; y: number; width: number; height: number; color: string }
  | { kind: 'line'; points: [x: number, y: number][]; width?: number; color?: string };

const PAGE = { width: 595, height: 842 }; // A4

/** A document with one page for each list of marks. */
export function writePdf(title: string, pages: readonly (readonly Mark[])[]): Uint8Array {
  // A page takes two objects, itself and its content: the first page is 6 with content 7, the
  // second 8 with content 9.
  const first = 6; // objects 1 to 5 are the catalogue, the list of pages, two fonts and the title
  const kids = pages.map((_, index) => `${first + index * 2} 0 R`).join(' ');
  // The position in this list is the object's number, so one more entry before the pages would
  // shift the references written as `2 0 R` or counted from `first`.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${kids}]>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold/Encoding/WinAnsiEncoding>>',
    `<</Title(${literal(title)})>>`,
    ...pages.flatMap((marks, index) => {
      const content = marks.map(draw).join('\n');
      const page = `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${PAGE.width} ${PAGE.height}]`;
      return [
        `${page}/Resources<</Font<</F1 3 0 R/F2 4 0 R>>>>/Contents ${first + index * 2 + 1} 0 R>>`,
        `<</Length ${content.length}>>\nstream\n${content}\nendstream`,
      ];
    }),
  ];
  let text = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    // The table at the end needs the byte at which each object starts. Counting characters is
    // enough, because the file is written as latin1, one byte for each, and `literal` replaces
    // whatever lies beyond that.
    const place = text.length;
    text += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  // The size includes entry 0, which stands for no object. `text` has not grown since the last
  // object, so its length is where `xref` begins.
  const end = `trailer\n<</Size ${objects.length + 1}/Root 1 0 R/Info 5 0 R>>\nstartxref\n${text.length}\n%%EOF\n`;
  return Buffer.from(`${text}xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}${end}`, 'latin1');
}

/**
 * PDF measures upwards from the lower left corner, so `y` is turned over. A box is placed by its
 * lower edge: with `y` 100 and height 50 it lands at 842 - 100 - 50 = 692.
 */
function draw(mark: Mark): string {
  if (mark.kind === 'box') {
    const { x, y, width, height, color } = mark;
    return `${ink(color)} rg ${x} ${PAGE.height - y - height} ${width} ${height} re f`;
  }
  if (mark.kind === 'line') {
    const { points, width = 1, color = '#1c2330' } = mark;
    const path = points.map(([x, y], index) => `${x} ${PAGE.height - y} ${index === 0 ? 'm' : 'l'}`);
    return `${ink(color)} RG ${width} w ${path.join(' ')} S`;
  }
  const { x, y, text, size = 10, bold, color = '#1c2330' } = mark;
  return `BT ${ink(color)} rg /F${bold ? 2 : 1} ${size} Tf ${x} ${PAGE.height - y} Td (${literal(text)}) Tj ET`;
}

/**
 * `#1c2330` gives `0.110 0.137 0.188`. The colour needs all six digits; a short form such as
 * `#fff` would yield `NaN`.
 */
const ink = (color: string) =>
  [1, 3, 5].map((at) => (Number.parseInt(color.slice(at, at + 2), 16) / 255).toFixed(3)).join(' ');

/** The fonts have only the letters of western Europe. */
const literal = (text: string) =>
  text
    .replace(/[–—]/g, '-')
    .replace(/[‘’]/g, "'")
    .replace(/[“”]/g, '"')
    .replace(/[^\x20-\xff]/g, '?')
    .replace(/[\\()]/g, '\\$&');

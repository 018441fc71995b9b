/*
 * Draws small PDF documents by listing marks, which are texts, lines and boxes at fixed positions,
 * page by page, and handing the pages to writePdf. The vertical position grows down the page.
 * Invoice and floor plan fill exactly one page, whereas paper wraps its text and opens further
 * pages as it goes. Nothing is kept between calls.
 */
import { type Mark, writePdf } from '../files/pdf.ts';

/** The documents that travel with the seed's mails. */

const TEAL = '#0b6e70';
const GREY = '#5d6779';
const LINE = '#d9dee5';

/**
 * The price is for one piece; the sum of a row is worked out when it is drawn.
 */
export interface Item {
  text: string;
  count: number;
  price: number;
}

/** An invoice from a supplier of the studio. */
export function invoice(from: string, number: string, date: string, items: readonly Item[]): Uint8Array {
  // Added up from the unrounded products; rounding to two decimals happens only in money, when a
  // number is printed.
  const total = items.reduce((sum, item) => sum + item.count * item.price, 0);
  const rows = items.flatMap((item, index): Mark[] => {
    // Rows are 26 apart: the first at 330, the third at 382. Their four x positions are those of
    // the headings at 296, so the two have to be moved together.
    const y = 330 + index * 26;
    return [
      { kind: 'text', x: 56, y, text: item.text },
      { kind: 'text', x: 370, y, text: String(item.count) },
      { kind: 'text', x: 420, y, text: money(item.price) },
      { kind: 'text', x: 490, y, text: money(item.count * item.price) },
      {
        kind: 'line',
        points: [
          [56, y + 9],
          [540, y + 9],
        ],
        width: 0.5,
        color: LINE,
      },
    ];
  });
  // Follows the rows: three items put the total at 428. There is no second page, so 16 items, with
  // the total at 766, are the most that stay above the footer at 780.
  const end = 350 + items.length * 26;
  return writePdf(`Invoice ${number}`, [
    [
      { kind: 'box', x: 0, y: 0, width: 595, height: 92, color: TEAL },
      { kind: 'text', x: 56, y: 56, text: from, size: 22, bold: true, color: '#ffffff' },
      { kind: 'text', x: 56, y: 140, text: 'Invoice', size: 26, bold: true },
      { kind: 'text', x: 56, y: 166, text: `No. ${number} · ${date}`, color: GREY },
      { kind: 'text', x: 56, y: 214, text: 'North Studio', bold: true },
      { kind: 'text', x: 56, y: 230, text: 'Quay 7' },
      { kind: 'text', x: 56, y: 246, text: '5003 Northhaven' },
      { kind: 'text', x: 56, y: 296, text: 'What', bold: true, color: GREY },
      { kind: 'text', x: 370, y: 296, text: 'Pieces', bold: true, color: GREY },
      { kind: 'text', x: 420, y: 296, text: 'Each', bold: true, color: GREY },
      { kind: 'text', x: 490, y: 296, text: 'Sum', bold: true, color: GREY },
      ...rows,
      { kind: 'text', x: 420, y: end, text: 'Total', size: 13, bold: true },
      { kind: 'text', x: 490, y: end, text: money(total), size: 13, bold: true },
      {
        kind: 'text',
        x: 56,
        y: 780,
        text: 'Payable within 30 days. Thank you for working with us.',
        size: 9,
        color: GREY,
      },
    ],
  ]);
}

/** Minutes, reports and letters: a title and paragraphs, a new page when one is full. */
export function paper(title: string, under: string, paragraphs: readonly string[]): Uint8Array {
  const pages: Mark[][] = [
    [
      { kind: 'box', x: 56, y: 56, width: 36, height: 5, color: TEAL },
      { kind: 'text', x: 56, y: 96, text: title, size: 20, bold: true },
      { kind: 'text', x: 56, y: 116, text: under, color: GREY },
    ],
  ];
  // Starts below the heading and runs on through all paragraphs and pages.
  let y = 156;
  for (const paragraph of paragraphs) {
    for (const text of wrap(paragraph, 92)) {
      // Tested before each line, so a page is opened only when there is something to put on it. A
      // single long paragraph gets 40 lines onto the first page, the last one at exactly 780.
      if (y > 780) {
        pages.push([]);
        // Higher up than on the first page, as later pages have no heading.
        y = 72;
      }
      pages[pages.length - 1].push({ kind: 'text', x: 56, y, text, size: 10.5 });
      y += 16;
    }
    // Comes on top of the line step, so a new paragraph starts 26 below the last line.
    y += 10;
  }
  return writePdf(title, pages);
}

/** A floor of the library, as far as a small file can show it. */
export function floorPlan(title: string): Uint8Array {
  // Ten units are one metre: the outline is 415 wide and labelled 41.50 m. It closes by repeating
  // its first point, and the gaps of 40 between the inner walls are the openings.
  const wall = (...points: [number, number][]): Mark => ({ kind: 'line', points, width: 3 });
  const thin = (...points: [number, number][]): Mark => ({ kind: 'line', points, width: 0.6, color: GREY });
  const shelves = Array.from({ length: 11 }, (_, index) => thin([120 + index * 20, 250], [120 + index * 20, 400]));
  return writePdf(title, [
    [
      { kind: 'text', x: 56, y: 80, text: title, size: 18, bold: true },
      { kind: 'text', x: 56, y: 100, text: 'North Studio · scale 1:200 · for comment, not for building', color: GREY },
      wall([90, 200], [505, 200], [505, 620], [90, 620], [90, 200]),
      wall([350, 200], [350, 430]),
      wall([350, 470], [350, 620]),
      wall([90, 430], [210, 430]),
      wall([250, 430], [350, 430]),
      ...shelves,
      thin([380, 240], [475, 240], [475, 330], [380, 330], [380, 240]),
      thin([90, 650], [505, 650]),
      { kind: 'text', x: 180, y: 230, text: 'Open shelves' },
      { kind: 'text', x: 390, y: 290, text: 'Reading terrace' },
      { kind: 'text', x: 160, y: 530, text: 'Children and stories' },
      { kind: 'text', x: 400, y: 530, text: 'Workshops' },
      { kind: 'text', x: 270, y: 668, text: '41.50 m', color: GREY },
    ],
  ]);
}

/**
 * Fills each line with as many words as fit. A word longer than the limit is not split, and an
 * empty text still gives one line, so an empty paragraph takes up space.
 */
function wrap(text: string, length: number): string[] {
  const lines = [''];
  for (const word of text.split(' ')) {
    // The line already ends in a space, which counts: 88 characters and a word of four make 92 and
    // still fit.
    if (lines[lines.length - 1].length + word.length > length) lines.push('');
    lines[lines.length - 1] += `${word} `;
  }
  return lines;
}

/**
 * Sets a space before each group of three digits ahead of the point: 1234567.5 becomes 1 234
 * 567.50, and 950 becomes 950.00. The \B keeps a number such as 123456 from starting with a space.
 */
const money = (value: number) => value.toFixed(2).replace(/\B(?=(\d{3})+\.)/g, ' ');

/** Letters whose stroke or form is part of them, so that no mark can be taken off. */
const WHOLE_LETTERS: Record<string, string> = {
  Æ: 'AE',
  æ: 'ae',
  Œ: 'OE',
  œ: 'oe',
  Ø: 'O',
  ø: 'o',
  Đ: 'D',
  đ: 'd',
  Ð: 'D',
  ð: 'd',
  Þ: 'TH',
  þ: 'th',
  Ł: 'L',
  ł: 'l',
  Ħ: 'H',
  ħ: 'h',
  Ŧ: 'T',
  ŧ: 't',
  Ŋ: 'N',
  ŋ: 'n',
  ẞ: 'SS',
  ß: 'ss',
  ı: 'i',
};

const BEYOND_ASCII = /[^\x00-\x7f]/;
const MARKED_LETTERS = /(?![A-Za-z])\p{Script=Latin}\p{M}*|(?<=[A-Za-z])\p{M}+|[Ёё]|(?<=[Ее])\u0308/gu;

/**
 * The text with plain letters in place of Latin ones with marks ("Dvořák" gives "Dvorak"), so that people find names
 * without typing accents. The case stays; other scripts do too, because there a mark often makes another letter. But
 * "ё" becomes "е", as most Russians write it.
 */
export function latinize(text: string): string {
  if (!BEYOND_ASCII.test(text)) return text;
  return text.replace(MARKED_LETTERS, (letter) => {
    const plain = letter.normalize('NFD').replace(/\p{M}/gu, '');
    return WHOLE_LETTERS[plain] ?? plain;
  });
}

/** Whether sorting needs the language's order: by character codes "É" would follow "Z". */
export function isMultibyteString(text: string): boolean {
  return BEYOND_ASCII.test(text);
}

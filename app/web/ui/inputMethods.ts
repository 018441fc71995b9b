const PLAIN: Readonly<Record<string, string>> = { '\u3000': ' ', '、': ',', '。': '.', '・': '/', ー: '-', '−': '-' };

/**
 * The text with plain signs in place of the wide ones that Chinese and Japanese input methods write. For what is read as
 * a number, a time, a date or an address: names and other texts stay as they were typed. `normalize('NFKC')` would also
 * make 2 of "²", a key of French keyboards.
 */
export function plainSigns(text: string): string {
  // after kana "ー" belongs to the word
  return text.replace(
    /[！-～\u3000、。・−]|(?<![ぁ-ヺー])ー/g,
    (sign) => PLAIN[sign] ?? String.fromCharCode(sign.charCodeAt(0) - 0xfee0),
  );
}

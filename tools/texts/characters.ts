/** What a text must not contain, with advice for the translator. */
type Rule = [pattern: RegExp, advice: string];

/**
 * Refuses each listed mark that isn't in the pair, so „“ rules out ”. The second half finds words
 * between straight single quotes; an apostrophe as in `l'ora` isn't taken for an opening quote,
 * because a letter stands before it.
 */
const quotes = (pair: string): Rule => [
  new RegExp(`(?![${pair}])["„“”«»‚‘「」]|(?<!\\p{L})'[^']+'(?!\\p{L})`, 'u'),
  `quote with ${pair}`,
];
const straightQuotes: Rule = [/[„“”«»‚‘「」]/, 'quote with straight marks'];
const straightApostrophe: Rule = [/’/, "the apostrophe is '"];
/**
 * The percent sign covers an apostrophe before a placeholder, as in `l'%1`.
 */
const curlyApostrophe: Rule = [/\p{L}'[\p{L}%]/u, 'the apostrophe is ’'];
const plainSpaces: Rule = [/\u00A0/, 'this language uses no no-break space'];
/**
 * Looks at marks after a Chinese or Japanese character, so `OK:` passes. A full stop followed by
 * another is let through, for the sake of an ellipsis. The sign ー is named because it belongs to
 * no single script.
 */
const fullWidthMarks: Rule = [
  /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}ー](?:[,:?!]|\.(?!\.))/u,
  'use the full-width mark',
];

const everywhere: Rule[] = [
  [/\p{sc=Latin}\p{sc=Cyrillic}|\p{sc=Cyrillic}\p{sc=Latin}/u, 'a word mixes Latin and Cyrillic letters'],
  [/[\u00AD\u200B\u202F\uFEFF\uFFFD]/, 'an invisible or broken character'],
];

/**
 * The keys also make up `languages`, so a new row adds a language to all checks. The French rule
 * wants the space where a blank, quote, bracket or the end follows, which spares `10:30`.
 */
const byLanguage: Record<string, Rule[]> = {
  cs: [straightQuotes, [/(?<!\p{L})\p{L} /u, 'a no-break space belongs after a one-letter word']],
  de: [quotes('„“')],
  es: [quotes('“”')],
  fr: [straightQuotes, curlyApostrophe, [/(?<![\u00A0?!])[:?!](?=[\s"')]|$)/, 'a no-break space belongs before it']],
  hr: [quotes('„“')],
  hu: [quotes('„”'), plainSpaces],
  it: [quotes('“”'), curlyApostrophe, plainSpaces],
  ja: [quotes('「」'), plainSpaces, fullWidthMarks, [/[’–—\uFF61-\uFF9F]/, 'not used in Japanese']],
  nl: [straightQuotes, straightApostrophe, plainSpaces],
  pl: [quotes('„”')],
  pt: [quotes('“”'), plainSpaces],
  ru: [quotes('«»'), [/[ёЁ]/, 'this language is written with е']],
  sk: [quotes('„“')],
  sv: [straightQuotes, straightApostrophe],
  zh: [quotes('“”'), plainSpaces, fullWidthMarks],
};

/** The languages that are translated: all but English. */
export const languages = Object.keys(byLanguage);

/**
 * The one language that may use each of these spaces.
 */
const rareSpaces: Record<string, string> = { '\u2009': 'fr', '\u3000': 'ja' };

/**
 * Tags and placeholders are taken out first, so that quotes in an attribute or the letters of
 * `$val$` can't break a rule. `<br>` becomes a blank because it separates words. A rule reports
 * its first match alone.
 */
export function checkCharacters(code: string, text: string): string[] {
  // the entity is allowed in every language, but only in French does it stand for a required space
  const words = text
    .replace(/<br\s*\/?>/g, ' ')
    .replace(/<\/?[a-z][^>]*>/gi, '')
    .replace(/%s|\$val\$/g, '%0')
    .replaceAll('&nbsp;', code === 'fr' ? '\u00A0' : ' ');
  const faults = [...everywhere, ...(byLanguage[code] ?? [])].flatMap(([pattern, advice]) => {
    const found = pattern.exec(words);
    return found ? [`holds ${JSON.stringify(found[0])}: ${advice}`] : [];
  });
  for (const [space, user] of Object.entries(rareSpaces)) {
    if (code !== user && words.includes(space)) faults.push('holds a thin or ideographic space');
  }
  if (code === 'zh') {
    const outside = words.match(/\p{sc=Han}/gu)?.filter((character) => !simplifiedChinese().has(character));
    if (outside?.length) faults.push(`holds ${outside.join('')}, outside GB 2312`);
  }
  return faults;
}

/**
 * Filled at the first Chinese character that is checked and then kept, so other languages don't
 * pay for the decoding.
 */
let gb2312: Set<string> | undefined;

/** GBK keeps the Chinese characters of GB 2312 in the rows B0 to F7, from the cell A1 on. */
function simplifiedChinese(): Set<string> {
  if (gb2312) return gb2312;
  const bytes: number[] = [];
  // 72 rows of 94 cells make 6768 pairs of bytes, decoded in one go.
  for (let row = 0xb0; row <= 0xf7; row++) for (let cell = 0xa1; cell <= 0xfe; cell++) bytes.push(row, cell);
  gb2312 = new Set(new TextDecoder('gbk').decode(Uint8Array.from(bytes)));
  return gb2312;
}

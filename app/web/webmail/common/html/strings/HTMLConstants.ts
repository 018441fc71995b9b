const setOf = (...lines: string[]): ReadonlySet<string> => new Set(lines.flatMap((names) => names.split(' ')));

export const BLOCK_ELEMENTS = setOf(
  'address blockquote center dir div dl fieldset form h1 h2 h3 h4 h5 h6 hr isindex ol p pre table ul',
);
/** Can be seen without any text. */
export const SELF_VISIBLE_ELEMENTS = setOf('img hr');
/** Content even when they are empty. */
export const SELF_CONTENT_ELEMENTS = setOf('br img hr td th area col');
/** Never have content or a closing tag. */
export const SELF_CLOSING_TAGS = setOf('area base br col hr img input link meta param source track wbr embed');

/** Kept as they came. */
export const PLAIN_ATTRIBUTES = setOf(
  'align alt bgcolor border cellspacing cellpadding clear color content face height hspace http-equiv',
  'leftmargin nowrap size text title topmargin type valign vspace width shape coords',
);

/** What the sizes of `font` are in CSS. */
export const FONT_SIZES: ReadonlyMap<string, string> = new Map([
  ['1', 'xx-small'],
  ['2', 'small'],
  ['3', 'medium'],
  ['4', 'large'],
  ['5', 'x-large'],
  ['6', 'xx-large'],
  ['7', '300%'],
  ['-2', 'xx-small'],
  ['-1', 'small'],
  ['+1', 'large'],
  ['+2', 'x-large'],
  ['+3', 'xx-large'],
  ['+4', '300%'],
]);

/** One transparent pixel, in place of a picture that is held back. */
export const PLACEHOLDER_IMAGE = 'data:image/gif;base64,R0lGODlhAQABAIAAAP///////yH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';

const COMMENT = String.raw`#[^\r\n]*|/\*[^]*?(?:\*/|$)`;
const QUOTED_TEXT = String.raw`"(?:[^"\\]|\\[^])*"?`;
/** Ends with a line that holds only a dot. */
const MULTI_LINE_TEXT = String.raw`\btext:[^]*?(?:\n\.(?=\r?\n|$)|$)`;
const BEFORE_MORE_ON_ITS_LINE = String.raw`[{;](?![ \t]*(?:[\r\n]|$))`;
const TOKENS = new RegExp(`${COMMENT}|${QUOTED_TEXT}|${MULTI_LINE_TEXT}|(${BEFORE_MORE_ON_ITS_LINE})`, 'gi');

/** Begins a new line after each "{" and ";" of a Sieve script, except where that would change what the script means. */
export function formatScript(script: string): string {
  return script.replace(TOKENS, (token, mark?: string) => (mark ? `${mark}\n` : token));
}

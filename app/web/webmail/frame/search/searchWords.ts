/** The status words of the server's search language. */
const RESERVED_WORDS = new Set([
  ...'read unread answered notanswered unanswered important notimportant draft notdraft deleted notdeleted flagged notflagged'
    .split(' ')
    .map((word) => `is:${word}`),
  ...'flag noflag attachment noattachment attachments noattachments highpriority nothighpriority priority notpriority'
    .split(' ')
    .map((word) => `has:${word}`),
]);

const FIELD_WORD = /^(all|subject|sender|recipients):/;
const SIZE_OR_DATE_WORD =
  /^(size[<>]\d{1,8}(\.\d{1,8})?[kmgKMG]|date([<>]\d{8}|:last:\d{1,3}:(days|weeks|months|years)))$/;

export const isReservedWord = (text: string): boolean => RESERVED_WORDS.has(text);

/**
 * A text as it has to follow another condition: "all:" ends the other's field, unless the text begins with a field of
 * its own.
 */
export function afterCondition(text: string): string {
  const trimmed = text.trimStart();
  const [word] = trimmed.split(/\s/);
  const isCondition = isReservedWord(word) || FIELD_WORD.test(word) || SIZE_OR_DATE_WORD.test(word);
  return isCondition || !word ? trimmed : `all:${trimmed}`;
}

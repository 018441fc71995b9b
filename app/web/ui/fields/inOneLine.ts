/** A text as an input of one line shows it. By itself the input drops the breaks, and joins the words around them. */
export function inOneLine(text: string): string {
  return text
    .split(/,? ?[\r\n]\s*/)
    .filter(Boolean)
    .join(', ');
}

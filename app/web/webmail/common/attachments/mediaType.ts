/** Without parameters, in small letters: the form in which types can be compared. */
export function mediaType(contentType = ''): string {
  return contentType
    .replace(/;[\s\S]*/, '')
    .trim()
    .toLowerCase();
}

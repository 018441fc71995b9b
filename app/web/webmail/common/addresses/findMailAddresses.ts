const NOT_IN_LOCAL_PART = /[()<>@,;:\\/[\]\s\0-%]/;
const DOMAIN = /[a-z\d]+(?:[-.][a-z\d]+)*/iy;

/** What a mail server would take as addresses in a text, in their order. A domain needs no dot. */
export function findMailAddresses(text: string): string[] {
  const found: string[] = [];
  let bound = 0;
  for (let at = text.indexOf('@'); at >= 0; at = text.indexOf('@', bound)) {
    let start = at;
    while (start > bound && !NOT_IN_LOCAL_PART.test(text[start - 1])) start--;
    const domain = start < at && text[at - 1] !== '.' ? domainAt(text, at + 1) : '';
    bound = at + 1 + domain.length;
    if (domain) found.push(text.slice(start, bound));
  }
  return found;
}

/** A domain ends in two letters or digits, so single characters at its end are left out. */
function domainAt(text: string, start: number): string {
  DOMAIN.lastIndex = start;
  const found = DOMAIN.exec(text)?.[0] ?? '';
  let end = found.length;
  while (end >= 2 && '-.'.includes(found[end - 2])) end -= 2;
  return end >= 2 ? found.slice(0, end) : '';
}

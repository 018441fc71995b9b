/** An address in a text. */
export interface FoundItem {
  type: 'url' | 'mail';
  index: number;
  str: string;
}

// U+00A0 is left out of the range: a no-break space ends an address like any other
const PATH = String.raw`(?:[\w.~:@!$&'*+,;=\x7b-\x9f\xa1-\u017d-]|%[\da-f]{2})`;
const WITH_SCHEME = String.raw`(?:https?|ftp|m-files)://[a-z\d][a-z\d:@-]*(?:\.[a-z\d][a-z\d-]*)*`;
const WITH_WWW = String.raw`www(?:\.[a-z][a-z\d-]*){2,}`;
const URL_REGEX = new RegExp(
  String.raw`(?:${WITH_SCHEME}|${WITH_WWW})(?::\d+)?(?:/${PATH}*(?:\(${PATH}*\))*${PATH}*)*` +
    String.raw`(?:\?(?:${PATH}|[()/])*)?(?:#(?:${PATH}|[()/?])*)?`,
  'gi',
);
const NOT_IN_LOCAL_PART = /[()<>@,;:\\/[\]\s\0-%]/;
const DOMAIN_REGEX = /[a-z\d]+(?:[-.][a-z\d]+)*/iy;

/** The web addresses of a plain text, in their order. */
export function parseUrl(text: string): FoundItem[] {
  return Array.from(text.matchAll(URL_REGEX), ({ 0: str, index }) => ({ type: 'url', index, str }));
}

/** The mail addresses of a plain text, in their order. */
export function parseMailAddress(text: string): FoundItem[] {
  const items: FoundItem[] = [];
  let bound = 0;
  for (let at = text.indexOf('@'); at >= 0; at = text.indexOf('@', bound)) {
    let index = at;
    while (index > bound && !NOT_IN_LOCAL_PART.test(text[index - 1])) index--;
    const domain = index < at && text[at - 1] !== '.' ? domainAt(text, at + 1) : '';
    bound = at + 1 + domain.length;
    if (domain) items.push({ type: 'mail', index, str: text.slice(index, bound) });
  }
  return items;
}

/** Both kinds in their order, without a mail address that is, or runs into, a web address. */
export function parseAddresses(text: string): FoundItem[] {
  const urls = parseUrl(text);
  let next = 0;
  const mails = parseMailAddress(text).filter(({ index, str }) => {
    while (urls[next] && urls[next].index + urls[next].str.length <= index) next++;
    const url = urls[next];
    // "ann@www.example.org" is a mail address, and the web address in it is none
    if (url && url.index > index && url.index < index + str.length) urls[next++] = { ...url, str: '' };
    else if (url && url.index <= index) return false;
    return true;
  });
  return [...urls.filter(({ str }) => str), ...mails].sort((one, other) => one.index - other.index);
}

/** A domain ends in two letters or digits, so single characters at its end are left out. */
function domainAt(text: string, start: number): string {
  DOMAIN_REGEX.lastIndex = start;
  const found = DOMAIN_REGEX.exec(text)?.[0] ?? '';
  let end = found.length;
  while (end >= 2 && '-.'.includes(found[end - 2])) end -= 2;
  return end >= 2 ? found.slice(0, end) : '';
}

import { MailAddressParser } from '../app/web/webmail/common/addresses/MailAddressParser.ts';
import { findAddresses } from '../app/web/webmail/common/html/findAddresses.ts';

/** Texts that are made to keep a pattern busy. A time that grew with the square of their length would be minutes. */
export default async function measure(): Promise<{ name: string; value: number; unit: string }[]> {
  const links = slowest(['a', '@', 'a@a.', 'www.', 'http://a/((a)', '%41', '&amp;'], 1_000_000, findAddresses);
  const lists = slowest(
    ['a', '(', '"" ', '<a@x ', 'a@@', 'a.', 'a@x.org, '],
    100_000,
    MailAddressParser.parseAddresses,
  );
  return [
    { name: 'links in 1,000,000 hostile characters, the slowest kind', value: links, unit: 'ms' },
    { name: 'addresses in 100,000 hostile characters, the slowest kind', value: lists, unit: 'ms' },
  ];
}

function slowest(parts: string[], length: number, read: (text: string) => unknown): number {
  const times = parts.map((part) => {
    const text = `x@a${part.repeat(length / part.length)}`;
    const start = performance.now();
    read(text);
    return performance.now() - start;
  });
  return Math.max(...times);
}

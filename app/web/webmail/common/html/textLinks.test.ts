import { describe, expect, test } from 'vitest';
import { linkAddresses, linkMails, linkShortNames } from './textLinks.ts';

/** Written short: the address in brackets, and its text too where it differs. */
function linked(text: string): string {
  // The `\1` demands a title equal to the href. A link with other attributes stays as raw markup,
  // and the comparison fails.
  return linkAddresses(text, (rest) => linkShortNames(rest, linkMails)).replace(
    /<a href="([^"]*)"(?: title="\1" target="_blank"| class="mailto")>([^<]*)<\/a>/g,
    (_, href: string, shown: string) => (href === shown ? `[${href}]` : `[${href} ${shown}]`),
  );
}

// A bracket belongs to the address only as a pair within its path: "/Foo_(bar)/baz" is taken
// whole, while "/(x" ends before the bracket that nothing closes.
describe('web addresses', () => {
  test.each([
    ['see http://a.example.', 'see [http://a.example].'],
    ['HTTPS://a.example/b?c=d&amp;e=(f)#g/h and', '[HTTPS://a.example/b?c=d&amp;e=(f)#g/h] and'],
    ['http://user:pw@a.example:8080/x', '[http://user:pw@a.example:8080/x]'],
    ['http://10.0.0.1:80 m-files://vault/1 ftp://a', '[http://10.0.0.1:80] [m-files://vault/1] [ftp://a]'],
    ['http://a.example/Foo_(bar)/baz (x)', '[http://a.example/Foo_(bar)/baz] (x)'],
    ['(http://a.example/x) http://a.example/(x', '([http://a.example/x]) [http://a.example/](x'],
    ['http://a.example/100%25%zz', '[http://a.example/100%25]%zz'],
    ['http://a.example/jízda\u00a0dál', '[http://a.example/jízda]\u00a0dál'],
    [
      '&lt;http://a.example/b&gt; &quot;http://a.example/c&quot;',
      '&lt;[http://a.example/b]&gt; &quot;[http://a.example/c]&quot;',
    ],
    ['http:// https://-a', 'http:// https://-a'],
    ['http://www.a.example/?to=ann@a.example', '[http://www.a.example/?to=ann@a.example]'],
  ])('%s', (text, result) => expect(linked(text)).toBe(result));
});

describe('names that begin with www.', () => {
  test.each([
    ['www.a.example. More', '[http://www.a.example www.a.example]. More'],
    ['at www.a.example.', 'at [http://www.a.example. www.a.example.]'],
    [
      'www.a.example/ü, &lt;www.b.example&gt;',
      '[http://www.a.example/ü www.a.example/ü], &lt;[http://www.b.example www.b.example]&gt;',
    ],
    ['http://a.example www.b.example x', '[http://a.example] [http://www.b.example www.b.example] x'],
    ['awww.a www. www.) www.&lt;', 'awww.a www. www.) www.&lt;'],
  ])('%s', (text, result) => expect(linked(text)).toBe(result));
});

describe('e-mail addresses', () => {
  test.each([
    ['ann.b+c@mail.a-b.example, x', '[mailto:ann.b+c@mail.a-b.example ann.b+c@mail.a-b.example], x'],
    ['mailto:ann@a.example.', 'mailto:[mailto:ann@a.example ann@a.example].'],
    ['a@b@c.example d@e.f1 @a.example x@.example', 'a@[mailto:b@c.example b@c.example] d@e.f1 @a.example x@.example'],
    ['a@b.c.com1@d.example', '[mailto:a@b.c.com a@b.c.com][mailto:1@d.example 1@d.example]'],
  ])('%s', (text, result) => expect(linked(text)).toBe(result));
});

test.each([
  'a',
  '@',
  'a@',
  'a@a.',
  '.a1',
  'www.',
  'www.&lt;',
  'http://',
  'http://a/(',
  'http://a/((a)',
  '%41',
  '&amp;',
])('a text of 1,000,000 characters of %s is read to its end, and keeps every letter', (part) => {
  const text = `x@a${part.repeat(1_000_000 / part.length)} `;
  const markup = linkAddresses(`${text}www.x.org`, (rest) => linkShortNames(rest, linkMails));
  expect(markup.slice(-14)).toBe('>www.x.org</a>');
  // Comparing before `expect` keeps a failure from printing both long texts.
  expect(markup.replace(/<[^>]*>/g, '') === `${text}www.x.org`).toBe(true);
});

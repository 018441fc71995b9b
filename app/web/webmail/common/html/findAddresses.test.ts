/*
 * Checks findAddresses with texts that carry their own expected result: brackets mark the
 * addresses, are removed before the call and put back from the indexes found.
 */
import { expect, test } from 'vitest';
import { findAddresses } from './findAddresses.ts';

/** The text with its addresses in brackets. */
function marked(text: string): string {
  let result = text;
  // Goes from last to first, so that inserted brackets don't shift the indexes still to come.
  for (const { index, text: found } of findAddresses(text).toReversed()) {
    result = `${result.slice(0, index)}[${found}]${result.slice(index + found.length)}`;
  }
  return result;
}

// In the second text the search first runs to "a=1)!". The "!" goes as punctuation, then one ")",
// since two close but only one opens; "(z)" stays.
test.each([
  'See [https://north.example/plan.pdf], or ([www.north.example]).',
  '([http://a.example/x?y=(z)&a=1])!" «[http://a.example/b]» "[http://a.example]": [http://a.example/#c].\'',
  '[http://a.example/Foo_(bar)]. ([http://a.example/Foo_(bar)/baz]) [http://a.example/](x',
  "[http://a.example/it's?b,c;d:e!f] [HTTPS://a.example/b?c=d&e=(f)#g/h] and",
  '[http://user:pw@a.example:8080/x] [http://10.0.0.1:80] [m-files://vault/1] [ftp://a]',
  '[http://a.example/100%25]%zz [http://a.example/jízda]\u00a0dál [http://müller.example]をご覧',
  '[www.firma.example/каталог/2026], [www.cs.example/Žižkov] [www.почта.рф]. [http://日本.example/案内/ページ一覧] [http://a.example/b]をご覧',
  'http:// https://-a awww.a.example www. www.) www.a www.a. b',
  '[http://www.a.example/?to=ann@a.example] <[www.a.example/ü]> [www.a.example:80/a_(b)].',
  '[ann.b+c@mail.a-b.example], mailto:[ann@a.example]. [ann@www.a.example] [jörg@a.example]',
  'a@[b@c.example] d@e.f1 @a.example x@.example [a@b.c.com][1@d.example]',
])('%s', (text) => expect(marked(text.replace(/[[\]]/g, ''))).toBe(text));

test('a name without a scheme leads to the web, an e-mail address to the composer', () => {
  expect(findAddresses('www.a.example b@a.example').map(({ href }) => href)).toEqual([
    'http://www.a.example',
    'mailto:b@a.example',
  ]);
});

test.each([
  'a',
  '@',
  'a@',
  'a@a.',
  '.a1',
  'www.',
  'www.a.b',
  'http://',
  'http://a ',
  'http://a/(',
  'http://a/((a)',
  '%41',
  ')',
  '(a',
])('a text of 1,000,000 characters of %s is read to its end', (part) => {
  // A search whose time grew with the square of the length would exceed the test's time limit
  // here.
  const text = `http://a/?${part.repeat(1_000_000 / part.length)} www.x.org b@x.org`;
  expect(
    findAddresses(text)
      .slice(-2)
      .map((found) => found.text),
  ).toEqual(['www.x.org', 'b@x.org']);
});

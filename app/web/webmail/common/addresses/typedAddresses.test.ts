/*
 * Feeds `splitTypedText` with full-width signs and ideographic commas, and compares the people it
 * finds and the text it leaves over.
 */
import { expect, test } from 'vitest';
import { splitTypedText } from './typedAddresses.ts';

test.each([
  ['ａｎｎ＠ｎｏｒｔｈ．ｅｘａｍｐｌｅ', ['<ann@north.example>'], ''],
  ['ジョン・スミス　＜j@north。example＞', ['ジョン・スミス <j@north.example>'], ''],
  ['田中、花子 <h@north.example>', ['田中、花子 <h@north.example>'], ''],
  ['a@x.org，b@x.org；c@x.org、d@x.org、', ['<a@x.org>', '<b@x.org>', '<c@x.org>', '<d@x.org>'], ''],
  ['田中、花子 <h@x.org>、王，芳 ＜w＠x。org＞ ；李', ['田中、花子 <h@x.org>', '王，芳 <w@x.org>'], '李'],
  ['"佐藤＠営業、東京" <s@x.org>', ['佐藤＠営業、東京 <s@x.org>'], ''],
  ['田中＠営業、東京 <h@x.org>', ['田中＠営業、東京 <h@x.org>'], ''],
  ['a@x.org,田中、花子 <b@x.org>', ['<a@x.org>', '田中、花子 <b@x.org>'], ''],
  ['佐藤＠営業 <a＠x．org>', ['佐藤＠営業 <a@x.org>'], ''],
  ['北（info@x.jp） <i@x.org>', ['北（info@x.jp） <i@x.org>'], ''],
  ['田中、花子、a@x.org', ['<a@x.org>'], '田中、花子'],
])('"%s" names %j and leaves "%s"', (text, people, left) => {
  const { recipients, rest } = splitTypedText(text);
  // Without a name, the default and the trim leave just `<address>`.
  expect(recipients.map(({ address, name = '' }) => `${name} <${address}>`.trim())).toEqual(people);
  expect(rest).toBe(left);
});

/*
 * Checks plainSigns with pairs of typed and expected text, including signs that must stay, such as
 * "ー" after kana.
 */
import { expect, test } from 'vitest';
import { plainSigns } from './inputMethods.ts';

test.each([
  ['１４：３０', '14:30'],
  ['４／２', '4/2'],
  ['４・２', '4/2'],
  ['１６。１５', '16.15'],
  ['０３ー１２３４−５６７８', '03-1234-5678'],
  ['ａｎｎａ＿ｂ＠ｎｏｒｔｈ．ｅｘａｍｐｌｅ', 'anna_b@north.example'],
  ['１　、２', '1 ,2'],
  ['ユーザー１', 'ユーザー1'],
  ['²½ⅳ①', '²½ⅳ①'],
])('"%s" is read as "%s"', (typed, plain) => expect(plainSigns(typed)).toBe(plain));

/*
 * Checks how file names are written as encoded words and read back, in Q and Base64 form, and how
 * pasted image data becomes a blob. Text that can't be decoded is expected back unchanged.
 */
import { describe, expect, test } from 'vitest';
import {
  b64toBlob,
  base64Decode,
  decodeBase64URIComponent,
  getURIFromQEncodedText,
  quotedPrintableDecode,
  quotedPrintableEncode,
  textIsBEncoded,
  textIsQEncoded,
} from './encodedNames.ts';

describe('Q-encoded names', () => {
  // A plain name stays bare. An underscore is written as =5f, because a bare one means a blank in
  // Q encoding; "½" takes two UTF-8 bytes, =C2=BD.
  test.each([
    ['report.pdf', 'report.pdf'],
    ['my_file.txt', '=?UTF-8?Q?my=5ffile.txt?='],
    ['a b.txt', '=?UTF-8?Q?a=20b.txt?='],
    ['50% = ½?.txt', '=?UTF-8?Q?50=25=20=3D=20=C2=BD=3F.txt?='],
  ])('%s is sent as %s and read back', (name, word) => {
    expect(quotedPrintableEncode(name)).toBe(word);
    expect(quotedPrintableDecode(word)).toBe(name);
  });

  test('half a surrogate pair becomes the replacement character', () => {
    // A lone surrogate has no UTF-8 form, so this name can't come back as it was.
    expect(quotedPrintableDecode(quotedPrintableEncode('a\ud83d.txt'))).toBe('a\ufffd.txt');
  });

  test('words in capitals and with blanks are read, malformed ones stay as they are', () => {
    expect(quotedPrintableDecode('=?utf-8?q?a =5Fb?=')).toBe('a_b');
    // In turn: no hexadecimal digits, a UTF-8 sequence cut short, and text before the word.
    for (const text of ['=?UTF-8?Q?a=ZZ?=', '=?UTF-8?Q?=C3?=', 'x =?UTF-8?Q?a?=']) {
      expect(quotedPrintableDecode(text)).toBe(text);
    }
  });

  test('an address with a Q-encoded name becomes percent-encoded', () => {
    expect(getURIFromQEncodedText('/get/=?UTF-8?Q?a=20=5fb.txt?=')).toBe('/get/a%20_b.txt');
  });
});

describe('Base64 names', () => {
  // The byte FF, "/w==" in Base64, never occurs in UTF-8.
  test.each([
    ['=?UTF-8?B?xb5sdcWlLnR4dA==?=', 'žluť.txt'],
    ['=?utf-8?b?YQ==?=', 'a'],
    ['=?UTF-8?B?***?=', '=?UTF-8?B?***?='],
    ['=?UTF-8?B?/w==?=', '=?UTF-8?B?/w==?='], // no UTF-8
    ['plain.txt', 'plain.txt'],
  ])('%s reads as %s', (text, name) => expect(base64Decode(text)).toBe(name));

  test('bare Base64 text is decoded when it is valid', () => {
    expect(decodeBase64URIComponent('xb4=')).toBe('ž');
    expect(decodeBase64URIComponent('not base64!')).toBe('not base64!');
  });

  test('the encoding is recognised inside an address', () => {
    expect(textIsBEncoded('/x/=?utf-8?b?YQ==?=')).toBe(true);
    expect(textIsQEncoded('/x/=?utf-8?b?YQ==?=')).toBe(false);
  });
});

test('pasted image data becomes a file', async () => {
  // The %0A is a percent-encoded line break, which must not end up in the data.
  const blob = b64toBlob('AAEC%0A/w==', 'image/png');
  expect(blob?.type).toBe('image/png');
  expect([...new Uint8Array((await blob?.arrayBuffer()) ?? [])]).toEqual([0, 1, 2, 255]);
  expect(b64toBlob('AA%3D%3D')).toBeUndefined();
  // A lone "%" is a malformed escape: the result is undefined, not an error.
  expect(b64toBlob('%')).toBeUndefined();
});

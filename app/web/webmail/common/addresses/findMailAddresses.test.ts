/*
 * Checks which addresses are found in running text; the domain's last label needs at least two
 * characters.
 */
import { expect, test } from 'vitest';
import { findMailAddresses } from './findMailAddresses.ts';

test.each([
  ['@x.org a.@x.org a@', []],
  ['a@b a@b.c', []],
  ['a@bc.d', ['a@bc']],
  ['a@b@cd.org', ['b@cd.org']],
  ['Ann <ann+é@x-y.org>, b@cd--e', ['ann+é@x-y.org', 'b@cd']],
])('mail addresses in %s', (text, found) => expect(findMailAddresses(text)).toEqual(found));

import { expect, test } from 'vitest';
import { isVisible } from './isVisible.ts';

test.each([
  ['<p> </p><br><!-- a --><p title="a>b">', false],
  ['<!-- a', false],
  ['<p>&nbsp;</p>', true],
  ['<p><IMG src=a></p>', true],
  ['<br>a', true],
])('%s can be seen: %s', (markup, isSeen) => expect(isVisible(markup)).toBe(isSeen));

/*
 * Checks that `startFiles` follows static imports with their style sheets and passes over dynamic
 * ones.
 */
import { expect, test } from 'vitest';
import { startFiles } from './preload.ts';

test('the client starts with what its page imports at once', () => {
  // The shared file imports the page again, a circle that must end.
  const manifest = {
    'index.html': { file: 'index.js', css: ['index.css'], imports: ['_shared.js'], dynamicImports: ['mail.ts'] },
    '_shared.js': { file: 'shared.js', css: ['shared.css'], imports: ['index.html'] },
    'mail.ts': { file: 'mail.js' },
  };
  expect(startFiles(manifest, 'index.html')).toEqual(['index.js', 'index.css', 'shared.js', 'shared.css']);
});

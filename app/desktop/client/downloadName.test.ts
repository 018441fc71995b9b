/*
 * Checks which name downloadName takes from a header, and when it falls back on the address.
 */
import { expect, test } from 'vitest';
import { downloadName } from './downloadName.ts';

// The last header's name isn't pure ASCII, so the address decides there too.
test.each([
  [null, 'été.zip'],
  ['attachment', 'été.zip'],
  ['attachment; filename="plan; a.pdf"', 'plan; a.pdf'],
  ['attachment; filename=plan.pdf; size=5', 'plan.pdf'],
  [`attachment; filename="pl_n.pdf"; filename*=UTF-8''pl%C3%A5n.pdf`, 'plån.pdf'],
  ['attachment; filename="tÃ©.zip"', 'été.zip'],
])('the header %s names the file', (disposition, name) => {
  expect(downloadName('/webmail/api/download/tmp/5/%C3%A9t%C3%A9.zip?mode=download', disposition)).toBe(name);
});

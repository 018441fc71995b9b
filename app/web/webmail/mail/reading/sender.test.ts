/*
 * Checks the choice among contacts: "AB" has two name parts, beats "A" with one and, being
 * earlier, wins the tie with "C".
 */
import { expect, test } from 'vitest';
import { nameInContacts } from './sender.ts';

test('the sender is called as in the fullest contact, else in the first', () => {
  const contact = (commonName: string, firstName: string, surName = '') => ({ commonName, firstName, surName });
  expect(nameInContacts([contact('A', 'Ann'), contact('AB', 'Ann', 'Berg'), contact('C', 'C', 'D')])).toBe('AB');
  expect(nameInContacts([])).toBeUndefined();
});

/*
 * Renders `formatEmail` in detail into a loose element and checks the text, the data for the
 * contact menu and the CSS class.
 */
import { afterEach, expect, test } from 'vitest';
import { setEnvironment } from '../../../ui/environment.ts';
import { render } from '../../../ui/render.ts';
import { formatEmail } from './mailMarkup.ts';

afterEach(() => setEnvironment({ look: 'newer' }));

// The tags in the first name must come out as plain text, with the outer blanks cut. With no
// address, "Unknown" takes its place in the text and the data.
test.each([
  [{ name: ' <i>Bob</i> ', address: 'b@x.org' }, 'newer', '<i>Bob</i> b@x.org', 'b@x.org', '<i>Bob</i>'],
  [{ name: 'Bob', address: 'b@x.org' }, 'older', 'Bob <b@x.org>', 'b@x.org', 'Bob'],
  [{ address: 'b@x.org' }, 'newer', 'b@x.org', 'b@x.org', ''],
  [{}, 'older', 'Unknown', 'Unknown', ''],
] as const)('%j in the %s look reads "%s"', (email, look, text, address, name) => {
  setEnvironment({ look });
  const box = document.createElement('div');
  render(formatEmail(email, true, 'mark'), box);
  const person = box.querySelector<HTMLElement>('.clickable');
  expect(person?.textContent).toBe(text);
  expect({ ...person?.dataset }).toEqual({ mailaddress: address, contactname: name });
  expect(person?.querySelectorAll('.mark')).toHaveLength(1);
});

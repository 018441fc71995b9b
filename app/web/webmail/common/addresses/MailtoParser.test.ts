/*
 * Checks which fields are read from a mail link: the scheme must be in small letters and something
 * must follow it, repeated recipients are joined, and for other names the last value wins.
 */
import { expect, test } from 'vitest';
import { MailtoParser } from './MailtoParser.ts';

test.each([
  ['mailto:', false],
  ['MAILTO:anna', false],
  ['mailto:a', { to: 'a' }],
  [
    'mailto:anna%40x.org?subject=Hello%20World&body=Line1%0ALine2',
    { to: 'anna@x.org', subject: 'Hello World', body: 'Line1\nLine2' },
  ],
  ['mailto:anna?to=bob&to=carl&cc=bob&cc=carl', { to: 'anna, bob, carl', cc: 'carl' }],
  ['mailto:?to=bob', { to: 'bob' }],
  ['mailto:anna?subject=100%&body=a+b=c', { to: 'anna', subject: '100%', body: 'a+b=c' }],
  ['mailto:anna?subject=Hi&amp;body=There&flag', { to: 'anna', subject: 'Hi', body: 'There' }],
  [
    'mailto:anna?Subject=Hi&constructor=x&__proto__=y',
    { to: 'anna', Subject: 'Hi', constructor: 'x', ['__proto__']: 'y' },
  ],
])('reads %s', (text, fields) => {
  const template = MailtoParser.parse(text);
  // The computed `__proto__` key above makes an ordinary property, where a plain one would set the
  // prototype.
  expect(template && { ...template }).toEqual(fields);
});

test('knows no names of its own', () => {
  expect(MailtoParser.parse('mailto:anna')).not.toHaveProperty('constructor');
});

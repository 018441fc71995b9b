/*
 * Puts links and pictures into one scrollable box on the page, which is emptied after each test,
 * and checks where scrolling ends and which nodes count as inside a link.
 */
import { afterEach, expect, test } from 'vitest';
import { HTMLFilter } from './HTMLFilter.ts';
import { htmlHelper } from './htmlHelper.ts';
import { scrollToPart } from './scrollToPart.ts';

const message = document.body.appendChild(document.createElement('div'));
message.style.cssText = 'height: 100px; overflow: auto';
afterEach(() => message.replaceChildren());

// No part is named "top", so that link must lead to the first element.
test.each([
  ['#b', 'b'],
  ['#two%20words', 'two words'],
  ['#top', 'start'],
])('a link to %s scrolls inside the message', (href, name) => {
  const parts = ['start', 'b', 'two words'].map((part) => `<p style="height:300px"><a name="${part}">${part}</a></p>`);
  message.innerHTML = new HTMLFilter().filterHtml(`${parts.join('')}<a href="${href}">a</a>`, false).html;
  // Halfway down the first part of 300px, so that even "start" is reached only by scrolling.
  message.scrollTop = 150;
  const address = location.href;

  expect(scrollToPart(message, message.querySelector('[href]') as Element)).toBe(true);
  const target = message.querySelector(`[name="mcnt${name}"]`) as Element;
  // The slack allows for margins, yet is far below the 300px between parts.
  expect(Math.abs(target.getBoundingClientRect().top - message.getBoundingClientRect().top)).toBeLessThan(30);
  expect(location.href).toBe(address);
});

test('other links are left to the browser', () => {
  message.innerHTML = '<a href="https://a.example#b">a</a>';
  expect(scrollToPart(message, message.firstElementChild as Element)).toBe(false);
});

test('a picture in a link is told from others', () => {
  message.innerHTML = '<a><b><img></b></a><img>';
  const [linked, free] = message.querySelectorAll('img');
  const isLinked = (node: Node | null | undefined) => node && htmlHelper.isDescendantofType(node, 'A');
  // The link itself doesn't count as its own descendant.
  expect([linked, free, message.firstChild].map(isLinked)).toEqual([true, false, false]);
});

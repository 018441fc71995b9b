/*
 * Runs `withDefaultFont` over pairs of markup and expected result, with the font taken from the
 * user settings as in real use.
 */
import { afterEach, expect, test } from 'vitest';
import { settings } from '../../frame/start/SettingsManager.ts';
import { withDefaultFont } from './withDefaultFont.ts';

/**
 * The class names make this a quote for `isInQuote`; a plain blockquote would not test the
 * exception.
 */
const QUOTE = '<blockquote class="mcnt mori">their words</blockquote>';

function choose(family: string, size: string): void {
  settings.set('webmail.defaultFontFamily', family);
  settings.set('webmail.defaultFontSize', size);
}

// The settings outlive a test; these values leave markup unchanged, as the first row shows.
afterEach(() => choose('', '13px'));

// Each row holds family, size, input and result. In the last one, text already in the font isn't
// wrapped twice.
test.each([
  ['', '13px', 'a<br>b', 'a<br>b'],
  ['', '16px', 'a<br><b>b</b>', '<div style="font-size: 16px;">a<br><b>b</b></div>'],
  [
    '',
    '16px',
    '<table></table><table style="font-size: 9px;"></table>',
    '<div style="font-size: 16px;"><table style="font-size: inherit;"></table><table style="font-size: 9px;"></table></div>',
  ],
  [
    'Arial',
    '13px',
    `<table><tbody><tr><td>${QUOTE}</td></tr></tbody></table>a`,
    `<table><tbody><tr><td>${QUOTE}</td></tr></tbody></table><div F>a</div>`,
  ],
  ['Arial', '13px', `<p>a</p>${QUOTE}b`, `<div F><p>a</p></div>${QUOTE}<div F>b</div>`],
  [
    'Arial',
    '13px',
    `<br><div>From: x<br>${QUOTE}</div>`,
    `<div F><br></div><div><div F>From: x<br></div>${QUOTE}</div>`,
  ],
  ['Arial', '13px', '<div F>a</div>b', '<div F>a</div><div F>b</div>'],
])('in "%s" and %s, what leaves of %s has the font that its writer has seen', (family, size, markup, sent) => {
  // `F` is short for the Arial style and is expanded in both input and result.
  const withFont = (text: string) => text.replaceAll('<div F>', '<div style="font-family: Arial;">');
  choose(family, size);
  expect(withDefaultFont(withFont(markup))).toBe(withFont(sent));
});

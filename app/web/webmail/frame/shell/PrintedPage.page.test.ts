/*
 * Fires the browser's print events by hand and compares the page during and after printing.
 */
import { expect, onTestFinished, test } from 'vitest';
import { PrintedPage } from './PrintedPage.ts';

test('the item that shows is printed in light colours, and the screen is as before afterwards', () => {
  const page = new PrintedPage();
  page.onLaunch();
  const { dataset } = document.documentElement;
  dataset.mode = 'dark';
  const screen = document.createElement('div');
  // The hidden module comes first, so its preview has to be passed over.
  const module = (attribute: string, name: string) =>
    `<div ${attribute}><div class="moduleMainPart"><p>List</p><p class="previewPanel">${name}<textarea></textarea></p></div></div>`;
  screen.innerHTML = module('hidden', 'Note') + module('', 'Mail');
  // Set as a property, the text stays out of `innerHTML` and can reach `textContent` only through
  // the printed copy.
  for (const field of screen.querySelectorAll('textarea')) field.value = ', long text';
  document.body.append(screen);
  onTestFinished(() => {
    page.destroy();
    screen.remove();
    delete dataset.mode;
  });
  const before = screen.innerHTML;
  dispatchEvent(new Event('beforeprint'));
  expect([dataset.mode, screen.querySelector('.printed')?.textContent]).toEqual(['light', 'Mail, long text']);
  dispatchEvent(new Event('afterprint'));
  // Removing the last class leaves an empty `class` attribute behind.
  expect([dataset.mode, screen.innerHTML.replaceAll(' class=""', '')]).toEqual(['dark', before]);
});

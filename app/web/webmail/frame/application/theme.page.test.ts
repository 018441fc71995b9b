/*
 * Switches themes in a real `document` while the `save` and `load` of the settings are replaced,
 * then compares the current theme with the stylesheet links found in the page. A save succeeds at
 * once unless a test puts in its own answer. Fake timers stand in for the time that a replaced
 * sheet stays.
 */
import { afterEach, beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { setConstants } from '../start/constants.ts';
import { settings } from '../start/SettingsManager.ts';
import { currentTheme, switchTheme } from './themeChoice.ts';

const THEMES = ['A60000', '133D69', '548C00'].map((name) => ({ name, file: `webmail3color-${name}` }));
/**
 * The name is cut out of the address: one that ends in `A60000.css` gives `A60000`. Document order
 * puts the older sheet first.
 */
const links = () =>
  [...document.querySelectorAll<HTMLLinkElement>('link[id^="themeStyle"]')].map(
    ({ id, href }) => `${id} ${href.slice(-10, -4)}`,
  );

let save: MockInstance<typeof settings.save>;
beforeEach(() => {
  vi.useFakeTimers();
  setConstants({ constants: { THEMES } }, 'newer');
  // The ending `-dark` must not keep `currentTheme` from finding 133D69.
  settings.set('webmail.userStyle', 'webmail3color-133D69-dark');
  save = vi.spyOn(settings, 'save').mockImplementation((_keys, { success } = {}) => success?.(settings));
  vi.spyOn(settings, 'load').mockImplementation((_keys, { failure } = {}) => failure?.());
});
afterEach(() => {
  // Removals still pending have to run before the real timers return, or an old sheet would stay
  // for the next test.
  vi.runAllTimers();
  document.getElementById('themeStyle')?.remove();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('the sheet before stays for a while, also over two quick changes', async () => {
  expect(currentTheme()).toBe('133D69');
  await switchTheme('A60000');
  vi.advanceTimersByTime(10_000);
  await switchTheme('548C00');
  expect([currentTheme(), links()]).toEqual(['548C00', ['themeStylePrev A60000', 'themeStyle 548C00']]);
  vi.advanceTimersByTime(30_000);
  expect(links()).toEqual(['themeStyle 548C00']);
});

test('a choice that the server refuses is taken back', async () => {
  save.mockImplementation((_keys, { failure } = {}) => failure?.());
  await switchTheme('A60000');
  expect([currentTheme(), links()]).toEqual(['133D69', []]);
});

test('quick choices go out one after another, and a refused one falls back to the one before', async () => {
  const answers: { success(): void; failure(): void }[] = [];
  save.mockImplementation((_keys, { success, failure } = {}) => {
    answers.push({ success: () => success?.(settings), failure: () => failure?.() });
  });
  const [first, second] = [switchTheme('A60000'), switchTheme('548C00')];
  expect(answers).toHaveLength(1);
  answers[0].success();
  await first;
  // The second save waits for the first answer, so its sheet isn't there yet.
  expect([answers.length, links()]).toEqual([2, ['themeStyle A60000']]);
  answers[1].failure();
  await second;
  // The fallback is A60000, which the server had accepted by then, not the 133D69 of the start.
  expect([currentTheme(), links()]).toEqual(['A60000', ['themeStyle A60000']]);
});

/*
 * Checks the helpers that need a real page: keys and mouse buttons, the selection, sounds, the
 * opener and the style sheets. The tests change objects that they share, such as `environment`,
 * `appInterface` and browser prototypes, so these are put back after each test.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { environment } from '../../../ui/environment.ts';
import { appInterface } from '../start/AppInterface.ts';
import { isContextMenuButton, isRemoveBtn, isTextSelected } from './input.ts';
import { playSound } from './sound.ts';
import { getStyles } from './styles.ts';
import { isOwnOpener } from './windows.ts';

/**
 * Read while the file loads, before a test can change them.
 */
const { isMac } = environment;
const { getSoundUrl } = appInterface;
afterEach(() => {
  environment.isMac = isMac;
  appInterface.getSoundUrl = getSoundUrl;
  // This undoes spies only; the two members above are assigned directly and must be restored by
  // hand.
  vi.restoreAllMocks();
  // This also takes the audio elements off the page, but `sound.ts` keeps its players by id.
  // Another test that played "chat" would get the detached one and find no element in the
  // document.
  document.body.replaceChildren();
});

test.each([
  [true, [true, true, true]],
  [false, [true, false, false]],
])('on a Mac (%s) Backspace removes and Ctrl opens the context menu', (mac, expected) => {
  environment.isMac = mac;
  // The button is 0 by default, so Ctrl alone decides.
  const ctrlClick = new MouseEvent('mousedown', { ctrlKey: true });
  expect([isRemoveBtn(46), isRemoveBtn(8), isContextMenuButton(ctrlClick)]).toEqual(expected);
  expect(isContextMenuButton(new MouseEvent('mousedown', { button: 2 }))).toBe(true);
});

test('text is selected when there is more than a caret', () => {
  document.body.append('some text');
  getSelection()?.collapse(document.body.firstChild, 2);
  expect(isTextSelected()).toBe(false);
  // The selection now runs from 2 to 5 and is no longer collapsed.
  getSelection()?.extend(document.body.firstChild ?? document.body, 5);
  expect(isTextSelected()).toBe(true);
});

describe('sounds', () => {
  beforeEach(() => {
    vi.spyOn(HTMLMediaElement.prototype, 'load').mockImplementation(() => undefined);
  });

  test('play on one element for each id, from the start, and survive a refusal', async () => {
    // Browsers reject like this before the user has touched the page. `playSound` must catch it,
    // or the rejection would stay unhandled.
    const play = vi
      .spyOn(HTMLMediaElement.prototype, 'play')
      .mockRejectedValue(new DOMException('', 'NotAllowedError'));
    // An empty answer means that the type can't be played, so MP3 is passed over and the Ogg file
    // is taken.
    vi.spyOn(HTMLMediaElement.prototype, 'canPlayType').mockImplementation((type) =>
      type === 'audio/ogg' ? 'maybe' : '',
    );
    appInterface.getSoundUrl = (url) => `/shell${url}`;
    const sound = { id: 'chat', mp3: '/chat.mp3', ogg: '/chat.ogg' };
    playSound(sound);
    playSound(sound);
    const players = [...document.querySelectorAll('audio')];
    // One element after two calls shows that the second call used the first one's player.
    expect(players.map((player) => new URL(player.src).pathname)).toEqual(['/shell/chat.ogg']);
    expect(play).toHaveBeenCalledTimes(2);
  });
});

test('an opener counts when the client runs in it', () => {
  const opener = vi.spyOn(window, 'opener', 'get');
  const answers = [null, {}, { dedov: { wm: {} } }, { dedov: { wm: {} }, closed: true }].map((page) => {
    opener.mockReturnValue(page);
    return isOwnOpener();
  });
  // The page of another origin throws as soon as a member is read; that must count as "no" and not
  // reach the caller.
  opener.mockReturnValue({
    get dedov() {
      throw new DOMException('', 'SecurityError');
    },
  });
  expect([...answers, isOwnOpener()]).toEqual([false, false, true, false, false]);
});

test('prints copy the style sheets in their order', () => {
  const link = document.createElement('link');
  Object.assign(link, { rel: 'stylesheet', href: 'data:text/css,' });
  const style = document.createElement('style');
  style.textContent = '.a { color: red }';
  const foreign = document.createElement('link');
  foreign.rel = 'icon';
  document.head.append(link, foreign, style);
  // Only the end is compared, since the head may hold other style sheets already. The icon between
  // the two must be left out.
  expect(getStyles().endsWith(`${link.outerHTML}\n${style.outerHTML}\n`)).toBe(true);
  // The clean-up after each test empties the body, not the head.
  for (const element of [link, foreign, style]) element.remove();
});

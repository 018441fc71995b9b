/*
 * Drives `NewWindows` with a faked host, screen and message box, and judges it by what reaches
 * them. Each test starts with a new instance, because the position in the cascade is kept there
 * and would carry over. The screen is read through a closure at each opening, so a test can change
 * it after the setup.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { NewWindows } from './NewWindows.ts';

const opened = { focus: vi.fn(), document: {} } as unknown as Window;
const createNewWindow = vi.fn((): Window | null => opened);
const alert = vi.fn();
const share = vi.fn();
let screen = { availWidth: 1920, availHeight: 1040 };
let windows: NewWindows;

beforeEach(() => {
  vi.clearAllMocks();
  // An address that starts with `#` is appended to this one in place of `#mail`; relative ones are
  // resolved against it.
  vi.stubGlobal('location', new URL('http://x.org/webmail/#mail'));
  screen = { availWidth: 1920, availHeight: 1040 };
  windows = new NewWindows({
    hooks: { createNewWindow, getBlankPath: () => '/webmail/blank.html' },
    msg: () => ({ alert }),
    screen: () => screen,
    share,
  });
});

/**
 * Opens the windows one after the other and gives the `left` of each; a missing one becomes NaN.
 */
const places = (count: number) =>
  Array.from({ length: count }, () => {
    windows.open('#window/mail/compose');
    const [, , features] = createNewWindow.mock.lastCall as unknown as string[];
    return Number(/left=(-?\d+)/.exec(features)?.[1]);
  });

// For 1920 x 1040 the margins are 274 and 148, and the smaller one less 80 gives a limit of 68.
// The fifth window, at 80, exceeds it: the count turns from 4 to -4, then rises to -3, so the next
// stands at -60. Without a known width the margin is 0, and only the first window is compared.
test.each([
  [1920, 1040, 274, [0, 20, 40, 60, 80, -60, -40, -20, 0, 20]],
  [1024, 728, 146, [0, 20, 40, -20, 0]],
  [Number.NaN, 728, 0, [0, 0]],
])('on a screen of %i x %i windows stand in a cascade', (availWidth, availHeight, margin, offsets) => {
  screen = { availWidth, availHeight };
  expect(places(offsets.length).slice(0, margin ? undefined : 1)).toEqual(
    offsets.slice(0, margin ? undefined : 1).map((offset) => margin + offset),
  );
});

// `top` replaces a default and keeps its place in the list, while `popup` is new and comes last.
// The width is 1920 - 2 * 274 = 1372.
test('the features are written as browsers read them, the own ones last', () => {
  windows.open('#window/mail', 'mail-view', 'a b', { top: 5, popup: true });
  expect(createNewWindow).toHaveBeenCalledWith(
    'http://x.org/webmail/#window/mail',
    'mail-view-a$20b',
    'left=274,top=5,width=1372,height=744,menubar=no,location=no,toolbar=no,scrollbars=yes,resizable=yes,popup=yes',
    'mail-view',
  );
});

test.each([
  ['#window/mail', true, true],
  ['/webmail/blank.html', true, true],
  ['https://elsewhere.org/#mail', true, false],
  ['/integration/', true, false],
  ['mailto:ann@x.org', true, false],
  ['javascript:alert(1)', false, false],
  ['data:text/html,x', false, false],
])('%s opens: %s, and shares the settings: %s', (url, opens, shares) => {
  expect([Boolean(windows.open(url)), share.mock.calls.length > 0]).toEqual([opens, shares]);
});

// Three openings fail, but the first is quiet, so two alerts are expected. A host that throws
// counts like one that returns null.
test('the user hears that no window opened, for whatever reason, unless it is quiet', () => {
  createNewWindow.mockReturnValueOnce(null);
  expect(windows.open('/notice', '', undefined, {}, true)).toBeUndefined();
  createNewWindow.mockReturnValueOnce(null);
  expect(windows.open('#window/mail')).toBeUndefined();
  createNewWindow.mockImplementationOnce(() => {
    throw new Error('refused');
  });
  expect(windows.open('#window/mail')).toBeUndefined();
  expect(alert.mock.calls).toEqual(Array(2).fill(['New window failed to open.', 'You may be using a pop-up blocker.']));
});

import type { BrowserContextOptions, Locator, Page } from 'playwright';

export const PHONE: BrowserContextOptions = {
  viewport: { width: 360, height: 640 },
  hasTouch: true,
  isMobile: true,
  userAgent: 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0 Mobile Safari/537.36',
};

export const TABLET: BrowserContextOptions = {
  ...PHONE,
  viewport: { width: 820, height: 1180 },
  userAgent: PHONE.userAgent?.replace('Mobile ', ''),
};

/** Opens the menu of a narrow window, and taps one of its rows after the other. */
export async function viaMenu(page: Page, ...rows: (string | RegExp)[]): Promise<void> {
  await page.getByRole('button', { name: 'Menu', exact: true }).tap();
  for (const name of rows) await page.locator('.mobileMenu').getByRole('button', { name }).first().tap();
}

/** Puts a finger down on something, and lifts it when `during` has ended. `move` slides it up by so many pixels. */
export async function withFinger(on: Locator, during: (move: (up: number) => Promise<void>) => Promise<unknown>) {
  await on.tap({ trial: true });
  const box = await on.boundingBox();
  if (!box) throw new Error('There is nothing to touch');
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  const input = await on.page().context().newCDPSession(on.page());
  await input.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] });
  await during(async (up) => {
    for (let step = 1; step <= 8; step++) {
      await input.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y: y - (up * step) / 8 }] });
    }
  });
  await input.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await input.detach();
}

/** Slides a list up with a finger, and waits until it stands still: before that, a tap would only stop it. */
export async function slide(list: Locator, up: number): Promise<void> {
  await list.getByRole('option').nth(3).waitFor(); // an empty list doesn't slide
  const sliding = await list.evaluateHandle((element) => ({
    end: new Promise<void>((resolve) => element.addEventListener('scrollend', () => resolve(), { once: true })),
  }));
  await withFinger(list, (move) => move(up));
  await sliding.evaluate(({ end }) => end);
}

/** What sticks out of the window at its sides, unless it lies in something that scrolls sideways. */
export function overhanging(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const { clientWidth, scrollWidth } = document.documentElement;
    const scrolls = (element: Element | null): boolean =>
      element !== null &&
      ((element.matches('.letter, .grid, .tabRow') && element.scrollWidth > 0) || scrolls(element.parentElement));
    const controls = [...document.querySelectorAll('button, input, textarea, a[href], [role=dialog], [role=menu]')];
    const outside = controls.filter((control) => {
      const { left, right, width } = control.getBoundingClientRect();
      const isSeen = width > 1 && control.checkVisibility({ visibilityProperty: true });
      return isSeen && (left < -1 || right > clientWidth + 1) && !scrolls(control);
    });
    return [
      ...(scrollWidth > clientWidth ? ['the page'] : []),
      ...outside.map(({ outerHTML }) => outerHTML.slice(0, 120)),
    ];
  });
}

/** Opens the on-screen keyboard as Safari does: it lies over the page, and leaves this part of it to be seen. */
export function coverPage(page: Page, top: number, height: number): Promise<void> {
  return page.evaluate(
    ([offsetTop, height]) => {
      const seen = window.visualViewport;
      if (!seen) throw new Error('The browser has no visual viewport');
      Object.defineProperties(seen, { offsetTop: { value: offsetTop }, height: { value: height } });
      seen.dispatchEvent(new Event('resize'));
    },
    [top, height],
  );
}

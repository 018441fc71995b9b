/*
 * Builds a whole `Viewport` in a real browser page and checks what a user sees, hears and can
 * press. `start` fills the shared environment, constants and settings before it creates the view,
 * and `view` holds the one that is destroyed after each test. The style sheet is loaded too,
 * because visibility and widths depend on it. Tests that replace a method of `appInterface` put it
 * back themselves, while `people.getByEmail` is restored after every test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../styles/client.css';
import { Component } from '../../../ui/Component.ts';
import { setEnvironment } from '../../../ui/environment.ts';
import type { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { query, queryAll } from '../../../ui/query.ts';
import { appInterface } from '../start/AppInterface.ts';
import { constants, type Look, setConstants } from '../start/constants.ts';
import { settings } from '../start/SettingsManager.ts';
import type { FrameConfig } from './FrameConfig.ts';
import { PlainPerson } from './people/Person.ts';
import { people } from './people/people.ts';
import { Viewport } from './Viewport.ts';

const texts = { mail: 'Email', calendar: 'Calendar', ostrel: 'Ostrel' };
/**
 * Text and tooltip differ, so a test can tell which of them names a button. `ostrel` is the
 * special case, hidden and without a counter; as the icon class equals the id, `.ostrel` finds its
 * icon.
 */
const modules = Object.entries(texts).map(([id, text]) => ({
  id,
  icon: id,
  text: () => text,
  tooltip: () => `${text} here`,
  hasCounter: id !== 'ostrel',
  hidden: id === 'ostrel',
}));
/**
 * The original lookup, kept so that `afterEach` can restore it after a test has put in its own.
 */
const nobody = people.getByEmail;
let view: Viewport;

/**
 * The order matters: the constructors of the view and its buttons already read the look and the
 * constants, so both must be set before `new Viewport`.
 */
function start(look: Look, config: Partial<FrameConfig> = {}, isIM = false): Viewport {
  document.documentElement.dataset.look = look;
  setEnvironment({ look });
  const record = {
    productVersion: { build: 7 },
    userDetails: { fullName: 'Ann Berg', emails: ['Ann@example.org'] },
    constants: {
      IS_INSTANT_MESSAGING_ENABLED: isIM,
      THEMES: [
        { name: 'A60000', file: 'red' },
        { name: '2EC9B7', file: 'green' },
      ],
    },
    settings: { webmail: { userStyle: 'green', im: { enabled: isIM } } },
  };
  setConstants(record, look);
  settings.start({ record, hooks: appInterface });
  view = new Viewport({ modules, ...config });
  return view.mount(document.body);
}
/**
 * False both for an element that is missing and for one that is there but hidden.
 */
const shown = (selector: string) =>
  view.el.querySelector(selector)?.checkVisibility({ visibilityProperty: true }) ?? false;
const pressed = () => queryAll('navigationbutton', view).flatMap((button) => (button.pressed ? button.itemId : []));
/**
 * The menu's code is imported on the first click, so the menu has to be awaited before it can be
 * read. Entries that aren't a `MenuItem` are left out of the result.
 */
async function openUserMenu(): Promise<string[]> {
  await userEvent.click(page.getByRole('button', { name: 'Ann Berg' }));
  await expect.element(page.getByRole('menu')).toBeVisible();
  const menu = query('usermenubutton', view)?.menu as Menu;
  return menu.items.flatMap((item) => (item instanceof MenuItem ? (item.itemId ?? '') : []));
}

// Just wide enough for the older look to show the names of its buttons, which begins at 1279 px.
beforeEach(() => page.viewport(1280, 800));
afterEach(() => {
  view.destroy();
  people.getByEmail = nobody;
  delete document.documentElement.dataset.look;
});

test('one module is pressed at a time, and the settings where they are shown', () => {
  start('newer');
  view.pressButton('mail');
  expect(pressed()).toEqual(['mail']);
  // The module buttons have none called `settings`, so they release `mail`, and the bar presses
  // its own button.
  view.pressButton('settings');
  expect(pressed()).toEqual(['settings']);
  view.pressButton('calendar');
  expect(pressed()).toEqual(['calendar']);
});

test('a click wants another module; on the one shown, or on the settings, it presses nothing by itself', async () => {
  start('newer');
  view.pressButton('mail');
  const wanted: unknown[] = [];
  // Listening starts after `mail` was pressed, so that press isn't among the wanted ones.
  for (const button of queryAll('navigationbutton', view)) {
    button.on('toggle', (_, isPressed) => isPressed && wanted.push(button.itemId));
  }
  await userEvent.click(page.getByRole('button', { name: 'Email here' }));
  await userEvent.click(page.getByRole('button', { name: 'Settings' }));
  expect(wanted).toEqual([]);
  view.setCount('calendar', 5);
  // The click lands on the number inside the button and must still count as a click on the button.
  await userEvent.click(page.getByText('5', { exact: true }));
  expect(wanted).toEqual(['calendar']);
});

test('counts are seen and heard, in full, and vanish at 0', async () => {
  start('newer');
  view.setCount('mail', 1234);
  await expect.element(page.getByRole('button', { name: 'Email here, 1234' })).toBeVisible();
  // -3 is stored as 0, so the number goes from both the label and the picture. `exact` is needed
  // because "Email here, 1234" would match too.
  view.setCount('mail', -3);
  await expect.element(page.getByRole('button', { name: 'Email here', exact: true })).toBeVisible();
  expect(shown('.buttonCount')).toBe(false);
});

test('a module that not everybody has appears when it is told to', () => {
  start('newer');
  expect(shown('.ostrel')).toBe(false);
  view.showModule('ostrel', true);
  expect(shown('.ostrel')).toBe(true);
});

// Each limit is tested on both sides: names go below 1279 px, the logo below 1000 px.
test.each([
  [1279, 'Email', true],
  [1278, '', true],
  [1000, '', true],
  [999, '', false],
])('the older bar has room for this at %i px', async (width, text, hasLogo) => {
  await page.viewport(width, 800);
  start('older');
  // An icon has no text content, hence the empty string at 1278 px and below.
  expect(query('navigationbutton#mail', view)?.el.textContent?.trim()).toBe(text);
  expect(shown('.productName')).toBe(hasLogo);
  // what isn't seen of the user's name is still read aloud
  await expect.element(page.getByRole('button', { name: 'Ann Berg' })).toBeInTheDocument();
});

test.each<[Look, number]>([
  ['older', 1280],
  ['older', 900],
  ['older', 390],
  ['newer', 1280],
  ['newer', 900],
])('the warning of a full mailbox moves no button: %s, %i px', async (look, width) => {
  await page.viewport(width, 800);
  // Added hidden and shown only afterwards, as a late warning would be. Its 40 px must come out of
  // free room, so every button in the header keeps its x position.
  const quotaWarning = new Component({ hidden: true, width: 40 });
  start(look);
  const places = () => [...view.el.querySelectorAll('header button')].map((one) => one.getBoundingClientRect().x);
  const before = places();
  view.navigationBar.addQuotaWarning(quotaWarning);
  quotaWarning.show();
  expect([quotaWarning.el.offsetWidth, places()]).toEqual([40, before]);
});

test('the user menu offers what this client and this server have', async () => {
  start('newer');
  // `osName` depends on where the tests run, so the expected entry follows it.
  const integration = constants.osName ? ['integration'] : [];
  const always = ['settings', 'outOfOffice', 'changeThemeBtn', 'help', 'about', ...integration, 'twoFASetup', 'logout'];
  expect(await openUserMenu()).toEqual(always);
  // `start` overwrites `view`, and `afterEach` destroys only the last one, so the first has to go
  // here.
  view.destroy();
  start('newer', {}, true);
  const statuses = ['onlineStatus', 'awayStatus', 'dndStatus', 'offlineStatus'];
  expect(await openUserMenu()).toEqual([...statuses, ...always]);
});

test('a host may change the user menu', async () => {
  const { modifyMainMenuItems } = appInterface;
  // Restored only after the menu was opened, because its items are made at the first click and not
  // in `start`.
  appInterface.modifyMainMenuItems = (items) => items.slice(0, 1);
  start('older');
  expect(await openUserMenu()).toEqual(['settings']);
  appInterface.modifyMainMenuItems = modifyMainMenuItems;
});

test('the theme menu begins with the present theme, and is worked by keyboard', async () => {
  start('newer');
  const chosen: string[] = [];
  await openUserMenu();
  // The colour picker exists only once the menu has been created, so the listener can't be added
  // earlier.
  query('tavrocolorpicker#changeColor', view)?.on('select', (_, color) => chosen.push(color));
  // Three steps down lead to `changeThemeBtn`, the third entry, and Enter opens it. The focus is
  // then on 2EC9B7, because `userStyle` is `green`; one step left and a space choose A60000.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{Enter}');
  await expect.element(page.getByRole('radio', { name: '#2EC9B7' })).toHaveFocus();
  await userEvent.keyboard('{ArrowLeft} ');
  expect(chosen).toEqual(['A60000']);
});

test('the user is shown with the status that the chat tells, and follows it', () => {
  const me = new PlainPerson({ displayName: 'Ann Berg', email: 'ann@example.org', status: 'available' });
  people.getByEmail = () => me;
  start('newer');
  expect(shown('.userMenuButton .status.online')).toBe(true);
  me.set('status', 'dnd');
  people.fire('update', me);
  // The event only requests a drawing; this one is done at once, so the next line can check it.
  query('usermenubutton', view)?.update();
  expect(shown('.userMenuButton .status.dnd')).toBe(true);
});

test("the owner's logo takes the place of the name, and a new build asks for it anew", () => {
  const { getCustomLogoUrl } = appInterface;
  appInterface.getCustomLogoUrl = () => '/logo.png?size=2';
  start('newer');
  // The logo has been drawn within `start`, so the method can be put back before the check. The
  // address already has a query, so build 7 is joined with "&".
  appInterface.getCustomLogoUrl = getCustomLogoUrl;
  expect(view.el.querySelector<HTMLElement>('.logo')?.style.backgroundImage).toBe('url("/logo.png?size=2&v=7")');
  expect(shown('.productNameText')).toBe(false);
});

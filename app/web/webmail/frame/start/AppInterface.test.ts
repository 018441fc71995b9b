/*
 * Checks the hook table as a plain browser meets it and as a host changes it. Hooks built on the
 * default action run the caller's function and either pass its result on or drop it, while the
 * value hooks give back what they got. The tests write to the shared table itself, so it is
 * restored after each one.
 */
import { afterEach, expect, test } from 'vitest';
import { AppActions } from './AppActions.ts';
import { appInterface } from './AppInterface.ts';

/**
 * A shallow copy taken before a test replaces a hook. It is assigned back into the same object,
 * because importers hold that object.
 */
const defaults = { ...appInterface };
afterEach(() => Object.assign(appInterface, defaults));

test("a plain browser runs the caller's own action, on its receiver and with its arguments", () => {
  const preview = {
    path: '/get/',
    open(name: string) {
      return this.path + name;
    },
  };
  // Without the scope, `this` would be the hook table, which has no `path`.
  const action = { defaultFn: preview.open, scope: preview, args: ['a.png'] as [string] };
  expect(appInterface.previewAttachment(action)).toBe('/get/a.png');
  expect(appInterface.download(action)).toBeUndefined();
  expect(appInterface.serverErrors({ defaultFn: (...args: unknown[]) => args.length })).toBe(0);
});

test("a host's function takes a hook's place for every later call and may use the default", () => {
  Object.assign(appInterface, {
    getDownloadUrl: ({ defaultFn, args }: { defaultFn: (url: string) => string; args: [string] }) =>
      `http://127.0.0.1${defaultFn(...args)}`,
  });
  expect(appInterface.getDownloadUrl({ defaultFn: (url: string) => url, args: ['/a'] })).toBe('http://127.0.0.1/a');
});

test('hooks that change something leave it alone by default', () => {
  const items = [{ text: 'About' }];
  expect(appInterface.modifyMainMenuItems(items)).toBe(items);
  expect(appInterface.getThemeFile('green')).toBe('green.css');
  expect(appInterface.getMailtoTemplate(['to'])).toEqual(['to']);
  expect(appInterface.getMailtoTemplate(undefined as never)).toEqual([]); // a host's mistake fills no field
});

test('host actions can travel as JSON', () => {
  const old = ['mail'];
  const action = AppActions.locationChange({ oldLocationParts: old });
  old.push('view');
  expect(JSON.parse(JSON.stringify(action))).toEqual({
    type: 'locationChange',
    newLocationParts: [],
    oldLocationParts: ['mail'],
  });
  expect(AppActions.editorStateChanged(true)).toEqual({ type: 'editorStateChanged', opened: true });
});

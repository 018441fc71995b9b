/*
 * Tests how `Plugins` matches components, refuses registrations, passes on failures and loads
 * sources, and how `Version` compares. Each test gets a fresh `Plugins`, and `lines` collects what
 * it logs, since the log is where refusals and unsupported sources show up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Button } from '../../ui/buttons/Button.ts';
import { Component } from '../../ui/Component.ts';
import { Source } from '../../ui/Source.ts';
import { Plugins, type Registration } from './Plugins.ts';
import { Version } from './Version.ts';

const version = new Version('9.10.1.300');
let plugins: Plugins;
let lines: string[];

beforeEach(() => {
  plugins = new Plugins(version);
  lines = [];
  vi.spyOn(console, 'log').mockImplementation((line) => lines.push(line));
});
afterEach(() => {
  // The listeners for new components belong to `plugins`; left alive, they would run on the
  // components of later tests.
  plugins.destroy();
  vi.restoreAllMocks();
});

test('a plug-in gets each later component with its item id or its alias, and nothing else', () => {
  const owner = new Source();
  // Made before `register`, so it must not reach `init`.
  owner.own(new Component({ itemId: 'wanted' }));
  const init = vi.fn();
  plugins.register({ id: 'p', componentId: 'wanted', componentXType: Button.alias, init });
  const meant: unknown[] = [owner.own(new Component({ itemId: 'wanted' })), owner.own(new Button({}))];
  owner.own(new Component({ itemId: 'other' }));
  // Has the right item id but is no `Component`.
  owner.own(Object.assign(new Source(), { itemId: 'wanted' }));
  // The contexts are the `this` of each call. A component that wasn't meant would show up as -1,
  // and a missed one would shorten the list.
  expect(init.mock.contexts.map((component) => meant.indexOf(component))).toEqual([0, 1]);
  expect(init).toHaveBeenLastCalledWith(version);
  expect(lines).toEqual(['Plug-in "p" has been registered for Dedov component "wanted".']);
  owner.destroy();
});

test.each([
  [null, 'an object is expected.'],
  [{ id: 5, componentId: 'a' }, 'property "id" is expected.'],
  [{ id: 'p', componentId: '' }, 'missing componentId/componentXType property!'],
])('%j is refused', (config, line) => {
  plugins.register(config as unknown as Registration); // plug-ins are plain scripts
  expect(lines).toEqual([expect.stringContaining(line)]);
});

test('a failing plug-in stops whoever makes the component, and is named', () => {
  // The parse error itself is dropped: without a reporter, the exception is a new one with the
  // plug-in's id as its message.
  plugins.register({ id: 'p', componentId: 'a', init: () => JSON.parse('{') });
  expect(() => new Source().own(new Component({ itemId: 'a' }))).toThrow(
    expect.objectContaining({ name: 'DedovPluginException', pluginId: 'p', message: 'p' }),
  );
});

test('all sources are asked for at once, and a script that fails is not waited for', async () => {
  // Nothing is really added to the page, so no script loads and the test has to send the events
  // itself.
  const added = vi.spyOn(document.head, 'append').mockReturnValue();
  // The extension counts in either case, but needs a name before its dot, which '.js' lacks.
  const loaded = plugins.load([{ sources: ['a.JS', 'a.css', 'a.txt', '.js'] }, { sources: ['b/b.js'] }]);
  const elements = added.mock.calls.flat().filter((node) => node instanceof Element);
  expect(elements.map((element) => element.getAttribute('src') ?? element.getAttribute('href'))).toEqual(
    ['a.JS', 'a.css', 'b/b.js'].map((path) => `/plugins/webmail/${path}`),
  );
  expect(lines).toEqual(['a.txt', '.js'].map((path) => `Unsupported source for plugins: ${path}`));
  // Element 1 is the style sheet. It gets no event, as `load` waits for scripts only.
  elements[0].dispatchEvent(new Event('load'));
  elements[2].dispatchEvent(new Event('error'));
  await loaded;
});

// Against 9.2 the second numbers decide, 10 over 2. In the longer version the extra 0 equals the
// missing part, and 9 against 10 settles the last row at once.
test.each([
  ['9.2', 1],
  ['9.10.1.300.0', 0],
  ['10', -1],
])('the version compares with %s number by number', (other, order) => {
  expect(version.compareTo(other)).toBe(order);
});

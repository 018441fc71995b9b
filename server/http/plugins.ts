/*
 * Holds sample plug-ins in memory, lists the installed ones for the client's start record and
 * serves their files. `site.plugins` decides which are installed; the keys listed as `sources` are
 * the same names that `pluginFile` looks up below the plug-in path.
 */
import { type Answer, textAnswer } from './answer.ts';
import type { Services } from './services.ts';

export const PLUGINS_PATH = '/plugins/webmail/';

/** Two samples by their ids, each with its files. */
const PLUGINS: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  sample: {
    'sample/plugin.js': `dedov.plugins.Plugins.register({
  id: 'sample',
  componentId: 'btnNewItem',
  init(version) {
    this.el.classList.add('samplePlugin');
    this.setText(version.isLessThan('1.0') ? 'Write' : 'Write to us');
  },
});
`,
    'sample/plugin.css': '.button.samplePlugin { --ground: #18703c; --rim: transparent; color: #fff; }\n',
  },
  failing: {
    'failing/plugin.js': `dedov.plugins.Plugins.register({
  id: 'failing',
  componentId: 'btnNewItem',
  init() {
    throw new Error('This plug-in always fails.');
  },
});
`,
  },
};

/**
 * Ids in `site.plugins` must pass this test: the list and the file lookup use them unchecked, and
 * an unknown id would make both throw.
 */
export const isPlugin = (id: string): boolean => Object.hasOwn(PLUGINS, id);

/** The installed plug-ins, as the client's start record lists them. */
export function pluginList({ site, world }: Services) {
  return (site.plugins ?? []).map((id) => ({
    id,
    name: id,
    description: `The ${id} plug-in of the local server`,
    pluginVersion: '1.0',
    quorvelVersion: world.productVersion.displayNumber,
    enabled: 1,
    sources: Object.keys(PLUGINS[id]),
  }));
}

export function pluginFile({ site }: Services, path: string): Answer {
  const name = path.slice(PLUGINS_PATH.length);
  // Searches installed plug-ins only, so the files of one that isn't installed give 404 although
  // the table has them.
  const files = site.plugins?.map((id) => PLUGINS[id]).find((one) => Object.hasOwn(one, name));
  if (!files) return textAnswer(404, 'Not found.');
  return textAnswer(200, files[name], name.endsWith('.css') ? 'text/css' : 'text/javascript');
}

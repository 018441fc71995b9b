import { readFileSync } from 'node:fs';
import { posix } from 'node:path';
import { globSync } from 'tinyglobby';

const UI = 'app/web/ui';
const inClient = (...paths: string[]) => paths.map((path) => `app/web/webmail/${path}`);

const BELOW_FRAME = [UI, ...inClient('api', 'locale', 'styles')];
const BELOW_MODULES = [...BELOW_FRAME, ...inClient('frame', 'common')];
const MODULES = inClient(
  'mail',
  'calendar',
  'contacts',
  'tasks',
  'notes',
  'reminders',
  'messages',
  'settings',
  'assistant',
);
const ENTRY = 'app/web/webmail/main.ts';

const DETECTION = 'app/web/weblib/int/lib/browserInfo.ts';
const REPORTER = 'app/web/weblib/int/webAssist';
/** What the pages around the client may take from it. */
const FOR_PAGES = [...BELOW_FRAME, ...inClient('login', 'common/syncFolders'), 'app/web/weblib'];

/** The desktop program's process. */
const SHELL = [
  'app/*',
  'app/platform',
  ...['certificates', 'menus', 'origin', 'translations', 'updates', 'utils', 'windows'].map((name) => `app/${name}`),
];
/** The part of the desktop program inside its windows, and the files shared by both of its halves. */
const SHELL_PAGES = ['app/desktop', 'app/login'];
const SHELL_CONTRACT = [
  'app/channels.ts',
  'app/pages.ts',
  'app/platform/acceleratorOf.ts',
  'app/platform/binding.ts',
  'app/platform/menus.ts',
  'app/updates/versions.ts',
];

type Rule = [path: string, mayImport: string[]];

/** What a folder or file may import besides itself. The first rule that matches a file holds. */
const RULES: Rule[] = [
  [UI, []],
  // the typed operations need the form of a call
  ['app/web/webmail/api/catalogue', inClient('api/calls/types.ts')],
  ['app/web/webmail/api', [UI]],
  ['app/web/webmail/locale', [UI, ...inClient('api/catalogue', 'translations')]],
  ['app/web/webmail/styles', [UI]],
  ['app/web/webmail/login', [...inClient('locale', 'styles'), `${UI}/inputMethods.ts`, DETECTION]],
  ['app/web/webmail/frame', BELOW_FRAME],
  ['app/web/webmail/common', [...BELOW_FRAME, ...inClient('frame')]],
  ...MODULES.map((module): Rule => [module, [...BELOW_MODULES, ...MODULES.map((other) => `${other}/public.ts`)]]),
  ['app/web/webmail/assistInit', [...BELOW_MODULES, REPORTER]],
  ['app/web/webmail/plugins', BELOW_MODULES],
  // the files that put the client together
  [ENTRY, [UI, 'app/web/webmail']],
  ['app/web/webmail/modules.ts', [UI, 'app/web/webmail']],
  ['app/web/webmail/features.ts', [UI, 'app/web/webmail']],
  ['app/web/webmail/late.ts', [UI, 'app/web/webmail']],
  // it must work when the framework is what has failed
  [REPORTER, [...inClient('locale'), DETECTION]],
  ...['weblib', 'shared', 'integration', 'admin'].map((folder): Rule => [`app/web/${folder}`, FOR_PAGES]),
  ['app/web/gallery', ['app/web']],
  ['app/platform', []],
  ...SHELL.map((folder): Rule => [folder, [...SHELL, ...inClient('locale')]]),
  ...SHELL_PAGES.map(
    (folder): Rule => [
      folder,
      [
        ...SHELL_PAGES,
        ...SHELL_CONTRACT,
        ...BELOW_MODULES,
        ...inClient('login'),
        DETECTION,
        ...MODULES.map((module) => `${module}/public.ts`),
      ],
    ],
  ),
  ['server', ['app/web', 'app/platform', 'app/pages.ts', 'app/updates/feedRecord.ts']],
  ...['tests', 'tools', 'bench'].map((folder): Rule => [folder, ['app', 'server', 'tests', 'tools', 'vite.config.ts']]),
];

/** Tests and their fixtures (`testScreen.ts`) may put together whatever they need, the local server too. */
const isTestCode = (file: string) => /\.test\.ts$|\/test[A-Z]\w*\.ts$/.test(file);
/** A path that ends in `/*` matches the files of a folder without its sub-folders. */
const isWithin = (file: string, path: string) =>
  file === path || file.startsWith(`${path}/`) || `${posix.dirname(file)}/*` === path;

/** What is wrong with the imports of one file, a line each. Paths begin at the root of the project. */
export function checkImports(file: string, source: string): string[] {
  const rule = RULES.find(([path]) => isWithin(file, path));
  if (!rule) return [`${file} belongs to no layer: give its folder a rule in tools/imports.ts`];
  const [own, others] = rule;
  const isAllowed = (target: string) =>
    target !== ENTRY && (isTestCode(file) || [own, ...others].some((path) => isWithin(target, path)));
  return [...source.matchAll(/(?:from|import)\s*\(?\s*'(\.[^'?]+)/g)]
    .map(([, target]) => posix.join(posix.dirname(file), target))
    .filter((target) => !isAllowed(target))
    .map((target) => `${file} must not import ${target}`);
}

/**
 * The cycles of files that import each other for values, a line each: in such a file, an import may still be undefined
 * at the start.
 */
export function importCycles(sources: ReadonlyMap<string, string>): string[] {
  const cycles: string[] = [];
  const finished = new Set<string>();
  const visit = (file: string, path: string[]): void => {
    const start = path.indexOf(file);
    if (start >= 0) cycles.push(`${[...path.slice(start), file].join(' → ')}: these import each other`);
    if (start >= 0 || finished.has(file)) return;
    for (const target of valueImports(file, sources.get(file) ?? '')) visit(target, [...path, file]);
    finished.add(file);
  };
  for (const file of sources.keys()) visit(file, []);
  return cycles;
}

/** Without those that load later by `import()`. */
function valueImports(file: string, source: string): string[] {
  return [...source.matchAll(/^(?:import|export) (?!type )([^;'"]*?) ?from '(\.[^'?]+)/gm)]
    .filter(([, names]) => !/^\{(\s*type \w+( as \w+)?,?)+\s*\}$/.test(names))
    .map(([, , target]) => posix.join(posix.dirname(file), target));
}

export function wrongImports(): string[] {
  const files = globSync('{app,server,tests,tools,bench}/**/*.ts');
  const sources = new Map(files.map((file) => [file, readFileSync(file, 'utf8')]));
  return [...[...sources].flatMap(([file, source]) => checkImports(file, source)), ...importCycles(sources)];
}

import { readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { globSync } from 'tinyglobby';

// from the lowest layer to the highest; what isn't listed below webmail/ is a module
const LAYERS: [folder: string, mayUse: string[]][] = [
  ['app/web/ui', ['app/web/ui']],
  // the typed operations need the form of a call
  ['app/web/webmail/api/catalogue', ['app/web/webmail/api/catalogue', 'app/web/webmail/api/calls/types.ts']],
  ['app/web/webmail/api', ['app/web/webmail/api', 'app/web/ui']],
  [
    'app/web/webmail/locale',
    ['app/web/webmail/locale', 'app/web/webmail/api/catalogue', 'app/web/webmail/translations', 'app/web/ui'],
  ],
  [
    'app/web/webmail/frame',
    ['app/web/webmail/frame', 'app/web/webmail/api', 'app/web/webmail/locale', 'app/web/webmail/styles', 'app/web/ui'],
  ],
];

/** The imports that point from a lower layer to a higher one, a line each. */
export function wrongImports(): string[] {
  const wrong: string[] = [];
  for (const file of globSync('app/web/{ui,webmail}/**/*.ts')) {
    const layer = LAYERS.find(([folder]) => file.startsWith(`${folder}/`));
    if (!layer || /\.test\.ts$/.test(file)) continue;
    for (const [, target] of readFileSync(file, 'utf8').matchAll(/(?:from|import)\s*\(?\s*'(\.[^']+)'/g)) {
      const path = relative('.', join(dirname(file), target)).replaceAll('\\', '/');
      if (!layer[1].some((folder) => path === folder || path.startsWith(`${folder}/`)))
        wrong.push(`${file} must not import ${path}`);
    }
  }
  return wrong;
}

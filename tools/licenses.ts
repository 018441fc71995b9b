import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import type { Plugin } from 'vite';

/**
 * The packages whose code, fonts or icons are in a build. Several builds can share one list:
 *
 *     const shipped = new ShippedPackages();
 *     await viteBuild({ …, plugins: [shipped.plugin] });
 *     shipped.writeLicenses('dist/server/licenses.txt');
 */
export class ShippedPackages {
  readonly #folders = new Set<string>();

  readonly plugin: Plugin = {
    name: 'shipped-packages',
    generateBundle: {
      order: 'post',
      handler: (_, bundle) => {
        for (const file of Object.values(bundle)) {
          if (file.type === 'chunk') {
            for (const [source, { renderedLength }] of Object.entries(file.modules))
              if (renderedLength > 0) this.add(source);
          } else {
            for (const source of file.originalFileNames) this.add(source);
            // the icons are part of our own style sheet, so the bundler doesn't see their package
            if (file.fileName.endsWith('.css') && /--glyph:/.test(String(file.source)))
              this.add('node_modules/lucide-static');
          }
        }
      },
    },
  };

  /** @param path a file or the folder of a package; files outside of packages are our own */
  add(path: string): void {
    const folder = /node_modules\/(?:.*\/node_modules\/)?(?:@[^/]+\/)?[^/?]+/.exec(path.replaceAll('\\', '/'))?.[0];
    if (folder) this.#folders.add(folder);
  }

  writeLicenses(file: string): void {
    const texts = [...this.#folders].sort().map((folder) => `${nameOf(folder)}\n\n${licenseOf(folder)}\n`);
    writeFileSync(file, texts.join(`\n${'-'.repeat(80)}\n\n`));
  }
}

const nameOf = (folder: string) => folder.slice(folder.lastIndexOf('node_modules/') + 'node_modules/'.length);

function licenseOf(folder: string): string {
  const files = readdirSync(folder).filter((name) => /^(licen[cs]e|copying|notice)/i.test(name));
  if (files.length > 0) return files.map((name) => readFileSync(`${folder}/${name}`, 'utf8').trim()).join('\n\n');
  const { license, author } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'));
  if (!license) throw new Error(`${folder} names no license, so it can't be shipped.`);
  return [`License: ${license}`, ...(author ? [`Author: ${author.name ?? author}`] : [])].join('\n');
}

import { existsSync, readFileSync, type Stats, statSync } from 'node:fs';
import { extname, join, resolve, sep } from 'node:path';

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
};

/** How a build packs its files beside the plain ones (`tools/packFiles.ts`), the smallest first. */
const PACKINGS = [
  { encoding: 'br', ending: '.br' },
  { encoding: 'gzip', ending: '.gz' },
];

/** Pages that get the server's values first; as plain files they would be empty shells. */
const PAGES = new Set(['index.html', 'login.html', '2fa.html', 'sso.html']);

const LANGUAGES = [
  ['cs', 'Čeština'],
  ['de', 'Deutsch'],
  ['en', 'English'],
  ['es', 'Español'],
  ['fr', 'Français'],
  ['hr', 'Hrvatski'],
  ['hu', 'Magyar'],
  ['it', 'Italiano'],
  ['ja', '日本語'],
  ['nl', 'Nederlands'],
  ['pl', 'Polski'],
  ['pt', 'Português'],
  ['ru', 'Русский'],
  ['sk', 'Slovenčina'],
  ['sv', 'Svenska'],
  ['zh', '中文'],
];

export interface ClientFile {
  content: Buffer;
  contentType: string;
  /** Changes with the file. */
  tag: string;
  /** The name changes with the content, so a browser may keep the file for ever. */
  isLasting: boolean;
  /** How the content is packed, as the header `Content-Encoding` names it. */
  encoding?: string;
}

/** The built web client. */
export class ClientFiles {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = resolve(folder);
  }

  /**
   * A file by its path below the client's address; nothing for pages, folders and anything outside. It is packed where
   * the browser's header `Accept-Encoding` allows that.
   */
  read(path: string, accepted = ''): ClientFile | undefined {
    const file = resolve(this.#folder, path);
    if (!file.startsWith(this.#folder + sep) || PAGES.has(path)) return undefined;
    const state = stateOf(file);
    if (!state?.isFile()) return undefined;
    const packed = packedFile(file, state, accepted);
    return {
      content: readFileSync(file + (packed?.ending ?? '')),
      encoding: packed?.encoding,
      contentType: TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream',
      tag: `"${state.size.toString(36)}-${state.mtimeMs.toString(36)}${packed?.ending ?? ''}"`,
      // a theme is a colour, which is its name
      isLasting: /(?:^|\/)resource\/(?:themes\/|.*-[\w-]{8}\.\w+$)/.test(path),
    };
  }

  /** A page with the server's values in it, in the user's theme; nothing when the client isn't built. */
  page(name: `${string}.html`, values: unknown, theme?: string): string | undefined {
    const file = join(this.#folder, name);
    if (!existsSync(file)) return undefined;
    const json = JSON.stringify(values).replaceAll('<', '\\u003c');
    const page = readFileSync(file, 'utf8').replace(
      /(<script\b[^>]*\bid="?bootstrap\b[^>]*>)[^<]*(<\/script>)/,
      (_, start: string, end: string) => start + json + end,
    );
    if (!theme || !/^[\w-]+$/.test(theme)) return page;
    return page.replace(/(<link\b[^>]*\bid="themeStyle"[^>]*\bhref="[^"]*\/)[\w-]+\.css/, `$1${theme}.css`);
  }

  /** The languages that the client has a table for. */
  get languages(): { name: string; code: string; shortCode: string }[] {
    const built = LANGUAGES.filter(([code]) => existsSync(join(this.#folder, 'translations', `${code}.js`)));
    const list = built.length > 0 ? built : LANGUAGES.filter(([code]) => code === 'en');
    return list.map(([code, name]) => ({ name, code, shortCode: code.slice(0, 2) }));
  }
}

/** Nothing where the plain file was changed after the build. */
function packedFile(file: string, { mtimeMs }: Stats, accepted: string) {
  const encodings = accepted.split(',').map((encoding) => encoding.trim());
  return PACKINGS.find(
    ({ encoding, ending }) => encodings.includes(encoding) && (stateOf(file + ending)?.mtimeMs ?? 0) >= mtimeMs,
  );
}

/** Nothing for a file that isn't there, or whose name no file can have. */
function stateOf(file: string): Stats | undefined {
  try {
    return statSync(file);
  } catch {
    return undefined;
  }
}

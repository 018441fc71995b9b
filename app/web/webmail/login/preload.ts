import { addBuildHash } from '../locale/buildHash.ts';
import { tableAddress } from '../locale/loadLanguage.ts';
import type { LoginSettings } from './settings.ts';

const LIBRARY_FILES = ['tLib.js', 'tLib.css', 'wrapper.js'];

/** A file of the client's build, as its manifest describes it. */
interface BuiltFile {
  file: string;
  name?: string;
  css?: string[];
  /** Keys of the files that it needs at once. */
  imports?: string[];
}

type Manifest = Readonly<Record<string, BuiltFile | undefined>>;

/** Fetches what the client starts with while the user still types. It only warms the cache, so failures don't matter. */
export async function preload(addresses?: readonly string[]): Promise<void> {
  try {
    await Promise.all((addresses ?? (await clientFiles())).map(read));
  } catch {
    // the client will fetch them itself
  }
}

/** What the application behind a sign-in page starts with. The client's own files carry a hash in their names. */
export async function preloadAppFiles(settings: LoginSettings): Promise<void> {
  const { t_preloadFramework, t_preloadScripts, t_weblibRoot = '/weblib' } = settings;
  const library = t_preloadFramework === false ? [] : LIBRARY_FILES.map((file) => `${t_weblibRoot}/int/lib/${file}`);
  await Promise.all([preload(t_preloadScripts?.map(addBuildHash)), preload(library.map(addBuildHash))]);
}

async function clientFiles(): Promise<string[]> {
  const response = await read('../manifest.json');
  // written by the client's own build
  const manifest: Manifest = JSON.parse(new TextDecoder().decode(response));
  // code that several modules share has no fixed key, only its name
  const readingView = Object.keys(manifest).find((key) => manifest[key]?.name === 'EmailPreview') ?? '';
  const files = ['index.html', readingView].flatMap((key) => startFiles(manifest, key));
  const { lang } = document.documentElement; // most users have the browser's language in the client, too
  const texts = lang === 'en' ? [] : [tableAddress(lang, '../translations')];
  return [...texts, ...[...new Set(files)].map((file) => `../${file}`)];
}

/** Scripts and style sheets that a page or a module of the build needs before it can show anything. */
export function startFiles(manifest: Manifest, entry: string): string[] {
  const files = new Set<string>();
  const seen = new Set<string>();
  const follow = (key: string) => {
    const built = manifest[key];
    if (!built || seen.has(key)) return;
    seen.add(key);
    for (const file of [built.file, ...(built.css ?? [])]) files.add(file);
    built.imports?.forEach(follow);
  };
  follow(entry);
  return [...files];
}

/** To the end, or the browser may not keep it. */
async function read(address: string): Promise<ArrayBuffer> {
  return (await fetch(address, { priority: 'low' })).arrayBuffer();
}

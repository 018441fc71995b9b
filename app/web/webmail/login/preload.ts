/** A file of the client's build, as its manifest describes it. */
interface BuiltFile {
  file: string;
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

async function clientFiles(): Promise<string[]> {
  const response = await read('../manifest.json');
  // written by the client's own build
  const manifest: Manifest = JSON.parse(new TextDecoder().decode(response));
  return startFiles(manifest, 'index.html').map((file) => `../${file}`);
}

/** Scripts and style sheets that a page of the build needs before it can show anything. */
export function startFiles(manifest: Manifest, page: string): string[] {
  const files = new Set<string>();
  const seen = new Set<string>();
  const follow = (key: string) => {
    const entry = manifest[key];
    if (!entry || seen.has(key)) return;
    seen.add(key);
    for (const file of [entry.file, ...(entry.css ?? [])]) files.add(file);
    entry.imports?.forEach(follow);
  };
  follow(page);
  return [...files];
}

/** To the end, or the browser may not keep it. */
async function read(address: string): Promise<ArrayBuffer> {
  return (await fetch(address, { priority: 'low' })).arrayBuffer();
}

export interface Picture {
  contentType: string;
  content: Uint8Array;
}

const LOGO = `<svg xmlns="http://www.w3.org/2000/svg" width="240" height="72" viewBox="0 0 240 72"><path d="M36 8l22 48-22-12-22 12z" fill="#0b6e70"/><path d="M36 8v36L14 56z" fill="#0e9594"/><text x="76" y="48" font-family="Inter, sans-serif" font-size="34" font-weight="700" fill="#17323a">North</text></svg>`;

const DRAWINGS: Record<string, string> = { logo: LOGO };

export function pictureNamed(name: string): Picture | undefined {
  const drawing = DRAWINGS[name.replace(/\.\w+$/, '')];
  return drawing ? { contentType: 'image/svg+xml', content: Buffer.from(drawing) } : undefined;
}

export function fileOf(name: string): Picture {
  const picture = pictureNamed(name);
  if (!picture) throw new Error(`There is no picture "${name}".`);
  return picture;
}

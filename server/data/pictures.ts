/*
 * Turns bundled files and drawn scenes or icons into a content type with bytes. Both lookups fill
 * a map on first use and then hand out the same object, so callers share its bytes and must not
 * change them.
 */
import boat from './pictures/files/boat.png?inline';
import book from './pictures/files/book.png?inline';
import cup from './pictures/files/cup.png?inline';
import leaf from './pictures/files/leaf.png?inline';
import logo from './pictures/files/logo.png?inline';
import harbour from './pictures/files/photo-harbour.jpg?inline';
import lake from './pictures/files/photo-lake.jpg?inline';
import park from './pictures/files/photo-park.jpg?inline';
import walkthrough from './pictures/files/walkthrough.mp4?inline';
import { iconSvg } from './pictures/icons.ts';
import { SCENES } from './pictures/scenes.ts';

export interface Picture {
  contentType: string;
  content: Uint8Array;
}

// they come as data addresses, which keeps the built server in one file
const FILES: Record<string, string> = {
  boat,
  book,
  cup,
  leaf,
  logo,
  'photo-harbour': harbour,
  'photo-lake': lake,
  'photo-park': park,
  walkthrough,
};

const files = new Map<string, Picture>();
const drawings = new Map<string, Picture | undefined>();

/** A picture that a mail carries. */
export function fileOf(name: string): Picture {
  let file = files.get(name);
  if (!file) {
    // An unknown name falls back to an empty text, which doesn't match, so data stays undefined
    // and the error is thrown.
    const [, contentType, data] = /^data:([^;]+);base64,(.*)$/s.exec(FILES[name] ?? '') ?? [];
    if (!data) throw new Error(`There is no picture "${name}".`);
    files.set(name, (file = { contentType, content: Buffer.from(data, 'base64') }));
  }
  return file;
}

/** A picture that mails call from elsewhere, by its file name. */
export function pictureNamed(fileName: string): Picture | undefined {
  const name = fileName.replace(/\.svg$/, '');
  // Asks has and not get, because undefined is stored too: a name without a drawing is looked up
  // just once.
  if (!drawings.has(name)) {
    // A scene wins over an icon of the same name.
    const drawing = Object.hasOwn(SCENES, name) ? SCENES[name]() : iconSvg(name);
    drawings.set(name, drawing ? { contentType: 'image/svg+xml', content: Buffer.from(drawing) } : undefined);
  }
  return drawings.get(name);
}

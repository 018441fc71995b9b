import { readFile, writeFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { globSync } from 'tinyglobby';

/** Smaller ones fit into one packet as they are. */
const LEAST = 1000;

const ways = {
  br: (content: Buffer) =>
    promisify(brotliCompress)(content, { params: { [constants.BROTLI_PARAM_SIZE_HINT]: content.length } }),
  gz: (content: Buffer) => promisify(gzip)(content, { level: 9 }),
};

/** Puts a packed file beside each text file of a build, `a.js.br` and `a.js.gz`, so that no server packs at each request. */
export async function packFiles(folder: string): Promise<void> {
  const pack = async (file: string) => {
    const content = await readFile(file);
    if (content.length < LEAST) return;
    await Promise.all(
      Object.entries(ways).map(async ([ending, packed]) => writeFile(`${file}.${ending}`, await packed(content))),
    );
  };
  await Promise.all(globSync(`${folder}/**/*.{css,js,json,svg}`).map(pack));
}

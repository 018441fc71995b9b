import { constants } from '../../../frame/start/constants.ts';

export type NameFault = 'emptyText' | 'tooLongName' | 'invalidCharacters';

/** The server's limit, in bytes. */
const LONGEST = 97;

/** Why a typed name can't be a folder's. Blanks around it aren't stored, but count. */
export function findNameFault(typed: string, pattern = constants.REG_EXP_FOLDERNAME): NameFault | undefined {
  const name = typed.trim();
  if (name === '') return 'emptyText';
  if (byteLength(typed) > LONGEST) return 'tooLongName';
  return pattern === undefined || new RegExp(pattern).test(name) ? undefined : 'invalidCharacters';
}

/** The server counts each half of a surrogate pair as three bytes. */
function byteLength(text: string): number {
  let length = 0;
  for (let place = 0; place < text.length; place++) {
    const code = text.charCodeAt(place);
    length += code < 0x80 ? 1 : code < 0x800 ? 2 : 3;
  }
  return length;
}

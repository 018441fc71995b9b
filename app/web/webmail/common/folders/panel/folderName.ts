import { constants } from '../../../frame/start/constants.ts';
import { getByteLength } from '../../../frame/utils/sizes.ts';

export type NameFault = 'emptyText' | 'tooLongName' | 'invalidCharacters';

/** The server's limit, in bytes. */
const LONGEST = 97;

/** Why a typed name can't be a folder's. Blanks around it aren't stored, but do count for its length. */
export function findNameFault(typed: string, pattern = constants.REG_EXP_FOLDERNAME): NameFault | undefined {
  const name = typed.trim();
  if (name === '') return 'emptyText';
  if (getByteLength(typed) > LONGEST) return 'tooLongName';
  return pattern === undefined || new RegExp(pattern).test(name) ? undefined : 'invalidCharacters';
}

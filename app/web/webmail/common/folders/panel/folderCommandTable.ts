import { type Commands, CommandTable } from '../../../frame/application/CommandTable.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { FolderTree } from './FolderTree.ts';

export type FolderCommands = Commands<FolderNode, [panel: FolderTree]>;

/**
 * The commands of all folder trees. Which folders offer the basic ones is said in `folderCommands.ts`, for flat lists in
 * `flatFolderCommands.ts`; any other brings its own rule:
 * `{ btnShare: { fits: ({ folder }) => …, run: (node, panel) => … } }`.
 */
export const folderCommandTable = new CommandTable<FolderNode, [panel: FolderTree]>();

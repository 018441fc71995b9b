/*
 * Creates the one folder store that importers share, not yet loaded.
 */
import { BareFolderStore } from './BareFolderStore.ts';

export const mailFolders = new BareFolderStore();

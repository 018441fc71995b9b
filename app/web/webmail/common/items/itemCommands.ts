/*
 * Maps the ids of buttons to commands that hand their work to the module's controller or to
 * `locations`. Where an entry has `fits`, that decides from the selection or the folder whether
 * the command is possible, and `run` then receives the same kind of list.
 */
import type { Commands } from '../../frame/application/CommandTable.ts';
import { locations } from '../../frame/application/Locations.ts';
import type { ModuleController, ModuleItem } from '../../frame/application/ModuleController.ts';
import { tr } from '../../locale/translate.ts';
import { getFolders } from '../folders/data/startFolders.ts';

/** The commands that all modules with a list, a preview and an editor have. */
export function itemCommands<R extends ModuleItem>(module: ModuleController<R>) {
  return {
    btnNewItem: { iconCls: 'new', fits: () => module.isFolderWriteable, run: () => module.newItem() },
    btnEditItem: {
      text: () => tr('Edit', 'common'),
      iconCls: 'edit',
      fits: (items) => items.length === 1 && areWriteable(items),
      // `run` doesn't rely on `fits`: with an empty selection `item` is undefined and no editor
      // opens.
      run: ([item]) => item && module.editItem(item),
    },
    btnRemoveItem: {
      text: () => tr('Delete', 'common'),
      iconCls: 'delete',
      fits: (items) => items.length > 0 && areWriteable(items),
      run: (items) => {
        module.removeItems(items);
        module.viewport.focus();
      },
    },
    btnSendSourceAsAttachment: {
      text: () => tr('Forward as Attachment', 'common'),
      iconCls: 'attachment',
      run: (items) => items.length > 0 && locations.forwardAsAttachments(items, true),
    },
    btnBack: () => module.viewport.showList(),
    btnSave: () => module.saveItem(),
    btnCancel: () => module.leaveEditor(),
  } satisfies Commands<readonly R[]>;
}

/** Whether the user may change and delete the items. */
export function areWriteable(items: readonly ModuleItem[]): boolean {
  // One item in a read-only folder is enough for false. An empty list gives true, which is why the
  // commands above check the length first.
  return items.every(({ folderId = '' }) => getFolders().isFolderWriteableById(folderId));
}

import { Button } from '../../../ui/buttons/Button.ts';
import { environment } from '../../../ui/environment.ts';
import type { LazyPart } from '../../../ui/LazyPart.ts';
import { Module, type ModuleConfig } from '../../frame/shell/Module.ts';
import type { FolderItem } from './ItemStore.ts';
import type { ItemEditor } from './itemEditor.ts';

export interface ItemModuleConfig<R extends FolderItem, V extends object>
  extends Omit<ModuleConfig<R>, 'addButton' | 'editorPanel'> {
  /** The text of the newer look's button above the folders. */
  addText: string;
  editorPanel(): Promise<ItemEditor<R, V>>;
}

/** The screen of a module on an `ItemStore`. The newer look hides the toolbar: its preview has the commands. */
export class ItemModule<R extends FolderItem, V extends object> extends Module<R> {
  declare readonly editorPanel: LazyPart<ItemEditor<R, V>>;

  constructor({ addText, ...config }: ItemModuleConfig<R, V>) {
    const isNewer = environment.look === 'newer';
    const addButton = { itemId: 'btnNewItem', cls: 'composeButton', text: addText, iconCls: 'new', isDefault: true };
    super({ ...config, addButton: isNewer ? new Button(addButton) : undefined });
    this.previewToolbar?.setVisible(!isNewer);
    // so that the first key after "New" already reaches the editor
    this.after(0, () => this.editorPanel.prefetch());
  }
}

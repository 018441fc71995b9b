/*
 * Fills the places of the mail module with a working folder panel, a list over an empty store, and
 * a preview and an editor whose methods do nothing. Code that calls these panels can thus run
 * before the real ones exist.
 */
import { Component } from '../../../ui/Component.ts';
import { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import { MemoryList } from '../../../ui/lists/ListData.ts';
import { RowView } from '../../../ui/lists/RowView.ts';
import type { ModuleItem } from '../../frame/application/ModuleController.ts';
import { Module } from '../../frame/shell/Module.ts';
import { tr } from '../../locale/translate.ts';
import { FolderPanel } from '../folders/panel/FolderPanel.ts';

class Preview extends Component {
  setData(): void {}
}

/**
 * `form` is the editor itself, so a question to `form.isChanged()` gets the same answer: nothing
 * is unsaved.
 */
class NoEditor extends Preview {
  readonly form = this;
  isChanged = () => false;
  reset(): void {}
}

/** The user's folders beside an empty list, until the mail module has its own views. */
export class BareMail extends Module<ModuleItem> {
  static override readonly alias: string = 'mail';

  constructor() {
    const list = new RowView({ store: new MemoryList<ModuleItem>(), emptyText: tr('No messages', 'mail') });
    super({
      moduleId: 'mail',
      folderPanel: new FolderPanel(),
      listPanel: new AbstractItemList({ view: list }),
      previewPanel: new Preview(),
      editorPanel: new NoEditor(),
    });
  }
}

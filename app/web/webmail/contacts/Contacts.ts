/*
 * Puts together the contacts screen in one of two looks, chosen from the environment while the
 * constructor runs. Folder tree and list are built at once, whereas the detail view and the editor
 * are loaded by dynamic import, normally ahead of need through the prefetch at the end. The
 * toolbar and the newer detail view get the same command table, so a command behaves alike in both
 * places.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { environment } from '../../ui/environment.ts';
import type { LazyPart } from '../../ui/LazyPart.ts';
import { createItemToolbar } from '../common/items/itemToolbars.ts';
import type { CommandTable } from '../frame/application/CommandTable.ts';
import { Module } from '../frame/shell/Module.ts';
import { tr } from '../locale/translate.ts';
import type { ContactListStore } from './data/ContactListStore.ts';
import type { ListedContact } from './data/ListedContact.ts';
import type { ContactEditorPanel } from './form/ContactEditorPanel.ts';
import { ContactsFolderList } from './list/ContactsFolderList.ts';
import { ContactsList } from './list/ContactsList.ts';
import type { AbstractContactView } from './view/AbstractContactView.ts';

/** The screen of the contacts module. The newer look hides the toolbar: its detail view has the commands. */
export class Contacts extends Module<ListedContact> {
  static override readonly alias: string = 'contacts';
  /**
   * `declare` narrows the type without creating a field, which would otherwise overwrite with
   * undefined what the base constructor has set.
   */
  declare readonly listPanel: ContactsList;
  declare readonly previewPanel: LazyPart<AbstractContactView>;
  declare readonly editorPanel: LazyPart<ContactEditorPanel>;

  /** The newer look's "New Contact", above the folders. */
  readonly newButton: Button | undefined;
  /** The newer look's "New group" while no contact shows, and with it no bar of commands. */
  readonly newGroupButton: Button | undefined;

  constructor(store: ContactListStore, commands: CommandTable<readonly ListedContact[]>) {
    const isNewer = environment.look === 'newer';
    const add = { itemId: 'btnNewItem', cls: 'composeButton', iconCls: 'new', isDefault: true };
    // Built before `super()`, where `this` can't be used yet, and stored in `newButton`
    // afterwards. In the older look it stays undefined.
    const addButton = isNewer ? new Button({ ...add, text: tr('New Contact', 'mail') }) : undefined;
    super({
      moduleId: 'contacts',
      addButton,
      folderPanel: new ContactsFolderList(),
      listPanel: new ContactsList(store),
      previewToolbar: createItemToolbar(commands, [
        { itemId: 'btnNewItem', text: tr('New Contact', 'contacts'), isDefault: true },
        { itemId: 'btnNewGroup' },
        { itemId: 'btnEditItem' },
        { itemId: 'btnRemoveItem' },
        { itemId: 'btnSendMail' },
        { itemId: 'btnSendMessage' },
      ]),
      previewPanel: async () =>
        isNewer
          ? new (await import('./view/NewerContactView.ts')).NewerContactView(commands)
          : new (await import('./view/OlderContactView.ts')).OlderContactView(),
      editorPanel: async () => new (await import('./form/ContactEditorPanel.ts')).ContactEditorPanel(),
    });
    this.newButton = addButton;
    // The toolbar is made in both looks and merely hidden in the newer one, so code that updates
    // it needs no case of its own.
    this.previewToolbar?.setVisible(!isNewer);
    if (isNewer) {
      this.newGroupButton = this.itemsSelectedMsg.add(
        new Button({ itemId: 'newGroupButton', text: tr('New group', 'contacts'), iconCls: 'newContactGroup' }),
      );
    }
    // so that the first click finds them there
    this.after(0, () => {
      this.previewPanel.prefetch();
      this.editorPanel.prefetch();
    });
  }

  /**
   * Empty in the older look, where neither button exists.
   */
  override get addButtons(): readonly Button[] {
    return [this.newButton, this.newGroupButton].filter((button) => button !== undefined);
  }
}

declare global {
  interface ComponentAliases {
    contacts: Contacts;
  }
}

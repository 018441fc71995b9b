import { Editor } from '../../../../ui/fields/Editor.ts';
import { TextField } from '../../../../ui/fields/TextField.ts';
import { tr } from '../../../locale/translate.ts';

/** The name of a folder, edited in its row. The folder panel decides what happens when it loses the focus. */
export class FolderEditor extends Editor {
  static override readonly alias: string = 'foldereditor';

  constructor() {
    super({
      completeOnBlur: false,
      field: new TextField({
        cls: 'folderEditor',
        maxLength: 96,
        enforceMaxLength: true,
        selectOnFocus: true,
        validateOnBlur: false,
      }),
    });
    this.field.input.setAttribute('aria-label', tr('Folder name', 'folders'));
  }
}

declare global {
  interface ComponentAliases {
    foldereditor: FolderEditor;
  }
}

/*
 * Puts the mail screen together and decides which of its parts can be seen. The look of the
 * environment is read once, in the constructor, and settles whether there are an add button, a
 * quota box and an inline editor. In a wide window list and preview stand side by side; in a
 * narrow one a click on a mail swaps the list for the preview, and showList leads back.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import type { Component } from '../../../ui/Component.ts';
import { environment } from '../../../ui/environment.ts';
import type { LazyPart } from '../../../ui/LazyPart.ts';
import type { Editor } from '../../../ui/panel/EditorPanel.ts';
import { Module } from '../../frame/shell/Module.ts';
import { tr } from '../../locale/translate.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import type { MailModel } from '../data/MailModel.ts';
import { FolderPanel } from '../folders/FolderPanel.ts';
import type { EmailPreview } from '../reading/EmailPreview.ts';
import './Mail.css';
import { MailboxStats } from './MailboxStats.ts';
import { MailToolbar } from './MailToolbar.ts';
import { SimpleMailList } from './SimpleMailList.ts';

export interface MailParts {
  editorPanel: Component & Editor<MailModel>;
}

/** The screen of the mail module: folders, the list, and beside it the mail to read. */
export class Mail extends Module<MailModel> {
  static override readonly alias: string = 'mail';
  static override readonly cls: string = 'module mailModule';
  /**
   * `declare` emits no field. A plain field would be reset to undefined after super() and lose the
   * part that was set there.
   */
  declare readonly listPanel: SimpleMailList;
  declare readonly folderPanel: FolderPanel;
  declare readonly previewPanel: LazyPart<EmailPreview>;
  declare readonly mailboxStats: MailboxStats | undefined;

  #isNarrow = false;

  constructor({ editorPanel }: MailParts) {
    const isNewer = environment.look === 'newer';
    super({
      moduleId: 'mail',
      folderPanel: new FolderPanel(),
      addButton: isNewer && mailCommands.has('btnNewItem') ? createAddButton() : undefined,
      mailboxStats: isNewer ? new MailboxStats() : undefined,
      listPanel: new SimpleMailList(),
      previewToolbar: new MailToolbar(),
      // The import sits inside the function, so the code for reading mails is loaded only when
      // this is called.
      previewPanel: async () =>
        new (await import('../reading/EmailPreview.ts')).EmailPreview({ itemId: 'emailPreview' }),
      hasInlineEditor: isNewer,
      editorPanel,
    });
    this.listen(this.listPanel, 'itemclick', (_, mail, __, ___, event) => {
      const view = this.listPanel.getView();
      // A click on a command in the row, such as the flag, must not lead away from the list.
      if (!this.#isNarrow || view.getItemCommand(event)) return;
      // Marks the mail as read.
      view.onNavigation(mail);
      this.showPreview();
    });
  }

  get isNarrow(): boolean {
    return this.#isNarrow;
  }

  /** In a narrow window there is room for one thing at a time: the list, or a mail that was clicked there. */
  setNarrow(isNarrow: boolean): void {
    this.#isNarrow = isNarrow;
    this.el.classList.toggle('narrow', isNarrow);
    // Needs the new #isNarrow. Each call returns to the list, even if a mail was open.
    this.showList();
  }

  showList(): void {
    this.#showInstead(this.listPanel, this.previewCt);
  }

  showPreview(): void {
    this.#showInstead(this.previewCt, this.listPanel);
  }

  #showInstead(shown: Component, other: Component): void {
    // Wide, this shows the other part too; narrow, it hides it.
    other.setVisible(!this.#isNarrow);
    shown.show();
  }
}

const createAddButton = () =>
  new Button({
    itemId: 'btnNewItem',
    cls: 'composeButton',
    text: tr('New Email', 'mail'),
    iconCls: 'compose',
    isDefault: true,
  });

declare global {
  interface ComponentAliases {
    mail: Mail;
  }
}

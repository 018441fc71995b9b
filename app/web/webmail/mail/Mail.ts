/*
 * Puts the mail screen together by handing `Module` its panels and two parts whose code can come
 * later, the reading view and the composer. The look decides on the add button, the mailbox
 * figures and the inline editor; the layout supplies the list and the position of the reading
 * view. The two buttons of the editor's titled screen do nothing themselves: they press the
 * matching ones in the composer.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { environment } from '../../ui/environment.ts';
import type { LazyPart } from '../../ui/LazyPart.ts';
import { query } from '../../ui/query.ts';
import { Module } from '../frame/shell/Module.ts';
import { tr } from '../locale/translate.ts';
import { mailCommands } from './commands/mailCommands.ts';
import type { Composer } from './controller/Composer.ts';
import { loadComposer } from './controller/loadComposer.ts';
import type { MailModel } from './data/MailModel.ts';
import { FolderPanel } from './folders/FolderPanel.ts';
import { MailboxStats } from './folders/MailboxStats.ts';
import type { MailListPanel } from './list/MailListPanel.ts';
import { MailToolbar } from './list/MailToolbar.ts';
import { COMPACT_LAYOUT, type MailLayout } from './list/mailLayout.ts';
import type { EmailPreview } from './reading/EmailPreview.ts';

/** The screen of the mail module: folders, the list, and beside or below it the mail to read. */
export class Mail extends Module<MailModel> {
  static override readonly alias: string = 'mail';
  static override readonly cls: string = 'module mailModule';
  /**
   * `declare` gives these a type and no field: a real one could start as undefined after `super`
   * returns, over what the base class has stored.
   */
  declare readonly listPanel: MailListPanel;
  declare readonly folderPanel: FolderPanel;
  declare readonly previewPanel: LazyPart<EmailPreview>;
  declare readonly editorPanel: LazyPart<Composer>;
  declare readonly previewToolbar: MailToolbar;
  declare readonly mailboxStats: MailboxStats | undefined;

  constructor(editorPanel: () => Promise<Composer> = loadComposer, layout: MailLayout = COMPACT_LAYOUT) {
    const isNewer = environment.look === 'newer';
    super({
      moduleId: 'mail',
      folderPanel: new FolderPanel(),
      addButton: isNewer && mailCommands.has('btnNewItem') ? createAddButton() : undefined,
      mailboxStats: isNewer ? new MailboxStats() : undefined,
      listPanel: layout.createList(),
      previewPanelPosition: layout.position,
      previewToolbar: new MailToolbar(),
      // The import runs when this function is called. `preload.ts` finds its file by the name
      // `EmailPreview`.
      previewPanel: async () =>
        new (await import('./reading/EmailPreview.ts')).EmailPreview({ itemId: 'emailPreview' }),
      hasInlineEditor: isNewer,
      editorPanel,
      editorScreen: {
        kind: 'titled',
        back: { itemId: 'mobileNavbarBack', text: tr('Close', 'common'), run: () => this.#press('btnCancel') },
        action: { itemId: 'mobileNavbarSend', text: tr('Send', 'common'), run: () => this.#press('btnSend') },
      },
    });
  }

  protected override onItemTap(mail: MailModel): void {
    this.listPanel.getView().onNavigation(mail);
    this.showPreview();
  }

  #press(itemId: 'btnCancel' | 'btnSend'): void {
    const button = query(`webmailbutton#${itemId}`, this.editorPanel.part ?? this.editorPanel);
    // where the toolbar takes no press yet, nobody can have seen this "Send" either
    if (itemId === 'btnCancel' || !button?.el.closest('[data-unasked]')) button?.click();
  }
}

/**
 * It may stand below the class that uses it, as the module has run to its end before a `Mail` is
 * made.
 */
const createAddButton = () =>
  new Button({
    itemId: 'btnNewItem',
    cls: 'composeButton',
    text: tr('New Email', 'mail'),
    iconCls: 'compose',
    isDefault: true,
  });

declare global {
  // The key has to match the `alias` of the class.
  interface ComponentAliases {
    mail: Mail;
  }
}

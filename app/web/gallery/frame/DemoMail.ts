/*
 * Fills the frame's mail module with fixed letters and folders. A change of selection in the list
 * goes to `#show`, which passes a single mail to the preview or else shows a count. Clicks
 * anywhere in the module go to `#write`, which opens or closes the editor by the text of what was
 * clicked. The look is read from the shared environment while the parts are made, so it must be
 * set before a `DemoMail` is constructed.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { ModuleEditorToolbar } from '../../ui/buttons/ModuleEditorToolbar.ts';
import { PreviewToolbar } from '../../ui/buttons/ModuleToolbar.ts';
import { Filler } from '../../ui/buttons/Separator.ts';
import { environment } from '../../ui/environment.ts';
import { TextArea } from '../../ui/fields/TextArea.ts';
import { AbstractItemList } from '../../ui/lists/AbstractItemList.ts';
import { MemoryList } from '../../ui/lists/ListData.ts';
import { RowView } from '../../ui/lists/RowView.ts';
import { EditorPanel } from '../../ui/panel/EditorPanel.ts';
import { html } from '../../ui/render.ts';
import { type ListedNode, TreeList } from '../../ui/tree/TreeList.ts';
import { TreeView } from '../../ui/tree/TreeView.ts';
import type { FolderRow } from '../../webmail/frame/application/ModuleView.ts';
import { Module } from '../../webmail/frame/shell/Module.ts';
import { PreviewPanel } from '../../webmail/frame/shell/PreviewPanel.ts';
import { contactRenderer } from '../../webmail/frame/shell/people/ContactRenderer.ts';
import './demo.css';
import { MAILS, type DemoMail as Mail } from './mails.ts';

/**
 * The renderer wants `displayName` where a mail has `from`. The list row and the preview both use
 * this, so they show the same person.
 */
const personOf = ({ address, from }: Mail) =>
  contactRenderer.getRenderRecord({ address, displayName: from }, { forceFake: true, useRealStatusIfPossible: true });

/** A fixed mailbox, to see the frame with content. */
export class DemoMail extends Module<Mail> {
  constructor(position: string) {
    const listPanel = new AbstractItemList<Mail>({
      view: new RowView<Mail>({ store: new MemoryList(MAILS), isVirtual: true, label: 'Messages', row, rowCls }),
    });
    super({
      moduleId: 'mail',
      folderPanel: new DemoFolders(),
      addButton:
        environment.look === 'newer'
          ? new Button({ itemId: 'btnNewItem', text: 'New Email', iconCls: 'compose', isDefault: true })
          : undefined,
      listPanel,
      previewToolbar: new PreviewToolbar({ items: tools() }),
      previewPanel: new DemoPreview(),
      editorPanel: new EditorPanel<Mail>({ toolbar: new ModuleEditorToolbar(), form: new TextArea() }),
      hasInlineEditor: environment.look === 'newer',
      previewPanelPosition: position === 'bottom' || position === 'hidden' ? position : 'right',
    });
    // An event target need not be an element; the empty text then matches no command.
    const write = ({ target }: Event) => this.#write(target instanceof Element ? target.textContent : '');
    this.listen(this.el, 'click', write, { capture: true }); // buttons keep their clicks to themselves
    // Registered before the first selection below, so that this one reaches `#show` as well.
    this.listen(listPanel, 'selectionchange', () => this.#show(listPanel.getSelection()));
    this.selectedMsgField.setValue('No items selected');
    listPanel.getSelectionModel().select(1);
  }

  /**
   * Commands are known by their visible text, so a button that is renamed in `tools` or in the
   * constructor must be renamed here too. 'Reply' opens the editor with `true`, 'New Email' with
   * `false`, and other text is ignored.
   */
  #write(command: string | null): void {
    const name = command?.trim();
    if (name === 'Reply' || name === 'New Email') this.openEditor(name === 'Reply');
    else if (name === 'Cancel') this.closeEditor();
  }

  #show(mails: readonly Mail[]): void {
    // With no mail the length 0 is falsy, which gives "No items selected"; three mails give "3
    // items selected".
    if (mails.length === 1) this.previewPanel.part?.setData(mails[0]);
    else this.selectedMsgField.setValue(`${mails.length || 'No'} items selected`);
    // Position 0 holds the preview and 1 the text with the count.
    this.previewCt.setActive(mails.length === 1 ? 0 : 1);
  }
}

/**
 * A function and not a constant, because the module is loaded before `setEnvironment` has run and
 * the look would be read too early. In the older look 'New Email' stands here, as the constructor
 * then leaves out `addButton`.
 */
const tools = () => [
  ...(environment.look === 'older' ? [new Button({ text: 'New Email', iconCls: 'compose', isDefault: true })] : []),
  new Button({ text: 'Reply', iconCls: 'reply', isFlat: true }),
  new Button({ text: 'Reply All', iconCls: 'replyAll', isFlat: true }),
  new Button({ text: 'Forward', iconCls: 'forward', isFlat: true }),
  new Button({ text: 'Delete', iconCls: 'delete', isFlat: true }),
  new Button({ text: 'Spam', iconCls: 'spam', isFlat: true }),
  new Filler(),
  new Button({ tooltip: 'Print', iconCls: 'print', isFlat: true }),
];

const rowCls = ({ isUnread }: Mail) => (isUnread ? 'unread' : '');

/**
 * The photo belongs to the newer look only. Each mark becomes the class of an icon, so its name
 * must exist in the styles.
 */
const row = (mail: Mail) => html`<div class="demoMail">
  ${environment.look === 'newer' ? contactRenderer.getPhotoTpl(personOf(mail), 36) : ''}
  <span class="ellipsis from">${mail.from}</span>
  <span class="marks">${mail.marks.map((name) => html`<span class="icon ${name}"></span>`)}</span>
  <time>${mail.when}</time>
  <span class="ellipsis subject">${mail.subject} <small>${mail.start}</small></span>
</div>`;

class DemoPreview extends PreviewPanel<Mail> {
  #mail: Mail | undefined;

  /**
   * The mail is stored first because `template` draws from `#mail` at the update requested here.
   */
  override setData(mail: Mail | undefined): void {
    this.#mail = mail;
    this.clearSavedScroll();
    this.requestUpdate();
  }

  protected override template() {
    const mail = this.#mail;
    // Nothing has been selected yet, so the panel stays blank.
    if (!mail) return html``;
    return html`<article class="demoLetter">
      <h1>${mail.subject}</h1>
      <div class="sender">
        ${contactRenderer.getPhotoTpl(personOf(mail), 40)}
        <span><b>${mail.from}</b><br /><small>to me, Nadia Ferrand</small></span>
        <time>Today, 09:12</time>
      </div>
      <p>Hello Mirela,</p>
      <p>${mail.start || 'The canteen has soup today.'} I bring the plans and the two samples of the floor, so that we
        can decide on the spot. If it rains we take the tram from the station, which leaves every ten minutes.</p>
      <p>See you on Thursday<br />${mail.from.split(' ')[0]}</p>
    </article>`;
  }
}

interface Folder extends ListedNode<Folder>, FolderRow {
  id: string;
  icon: string;
  count: number;
}

class DemoFolders extends AbstractItemList<Folder> {
  constructor() {
    // The name doubles as the id, so two folders must not share a name. A folder with children
    // starts expanded, as 'Projects' does.
    const make = (name: string, icon: string, count = 0, ...childNodes: Folder[]): Folder => ({
      id: name,
      name,
      icon,
      count,
      childNodes,
      expanded: childNodes.length > 0,
      folder: { id: name, isWriteableFolder: () => true },
    });
    // The counts run 0, 2, 4, 1, 3 and then repeat, so some folders have no number. Sites 1 to 3
    // go under 'Projects', and 4 to 30 stand at the top level.
    const many = Array.from({ length: 30 }, (_, n) => make(`Site ${n + 1}`, 'FFolder', (n * 7) % 5));
    const view = new TreeView<Folder>({
      label: 'Folders',
      store: new TreeList(
        make(
          'root',
          '',
          0,
          make('Inbox', 'FSubInbox', 12),
          make('Drafts', 'FSubDrafts', 2),
          make('Sent Items', 'FSubSentItems'),
          make('Junk E-mail', 'FSubJunkEmail', 3),
          make('Deleted Items', 'FSubDeletedItems'),
          make('Projects', 'FFolder', 0, ...many.slice(0, 3)),
          make('Invoices and reminders of the southern offices', 'FFolder', 1240),
          ...many.slice(3),
        ),
      ),
      node: ({ icon, name }) =>
        html`<span class="icon ${icon}"></span><span class="ellipsis" title=${name}>${name}</span>`,
      // A count of 0 draws nothing rather than a "0".
      action: ({ count }) => (count ? html`<small class="count">${count}</small>` : ''),
    });
    super({ view });
    // Finds the folder by the id that `make` took from its name.
    view.selection.selectByIdOrAuto('Inbox');
  }
}

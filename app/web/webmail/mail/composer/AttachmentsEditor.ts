/*
 * Shows the files of a message and lets the user open or remove them by click, key or context
 * menu. Changes to the list pass through `#show`, which replaces the array, sets the visibility,
 * asks for a redraw and fires `change`. Removing a single file also announces the new count and,
 * if the focus was inside, moves it to a neighbouring button. Whether something has changed is
 * judged against the array kept at the last `resetOriginalValue`.
 */
import { keyed } from 'lit-html/directives/keyed.js';
import { Component, type ComponentConfig, type ComponentEvents } from '../../../ui/Component.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { AttachmentDownload } from '../../common/attachments/AttachmentDownload.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { afterPaint } from '../../frame/utils/afterPaint.ts';
import { isContextMenuButton } from '../../frame/utils/input.ts';
import { formatSize } from '../../frame/utils/sizes.ts';
import { tr } from '../../locale/translate.ts';
import './AttachmentsEditor.css';
import { linkOf } from '../../common/attachments/attachmentAddress.ts';
import { fileEntry, shownFileName } from '../../common/attachments/fileEntry.ts';

export interface AttachmentsEditorEvents extends ComponentEvents {
  /**
   * Fires at each replacement of the list, by the user or by code, even if the files are the same
   * as before. The entries may not be redrawn yet.
   */
  change: [editor: AttachmentsEditor, files: readonly MailAttachment[]];
  /** The last file has gone, and with it the button that had the focus. */
  emptied: [];
}

/**
 * The files of a message that is being written. It hides while there are none.
 *
 *     editor.addAttachments(files);
 *     editor.resetOriginalValue();
 *     mail.set('attachments', editor.getItemsForSaveToServer());
 */
export class AttachmentsEditor extends Component {
  static override readonly alias: string = 'attachmentseditor';
  static override readonly cls: string = 'attachmentsEditor';
  declare readonly events: AttachmentsEditorEvents;

  readonly #menu = this.own(
    new Menu({
      itemId: 'attachmentsPlaceMenu',
      items: [
        { itemId: 'btnOpen', text: tr('Open', 'mail'), iconCls: 'external' },
        { itemId: 'btnRemove', text: tr('Remove', 'common'), iconCls: 'delete' },
      ],
    }),
  );
  /**
   * The array is replaced and never changed in place; that is why `#saved` can simply keep a
   * reference to it.
   */
  #files: readonly MailAttachment[] = [];
  #saved: readonly MailAttachment[] = [];
  /** On which the menu was opened last. */
  #active: MailAttachment | undefined;

  constructor(config: ComponentConfig = {}) {
    // `hidden` comes after the given config and overrides it, as a new editor has no files.
    super({ ...config, hidden: true });
    this.listen(this.el, 'mousedown', (event) => {
      if (isContextMenuButton(event)) event.preventDefault(); // after the menu the user goes on typing in the text
    });
    this.#menu.on('click', (_, item) => {
      if (item?.itemId === 'btnRemove') {
        // `removeAttachment` looks where the focus is; while that is still in the menu, the next
        // button wouldn't get it.
        this.#menu.close(); // gives the focus back first
        this.removeAttachment();
      } else if (item && this.#active) this.clickAttachment(this.#active);
    });
  }

  /** Adds a file that the user has chosen. The host may want to do something with it first. */
  addAttachment(file: MailAttachment): void {
    const add = (added: MailAttachment) => {
      this.addAttachments([added]);
      statusNotifier.say(this.#count);
    };
    // The file is listed and the count announced only when `add` is called. `addAttachments`
    // doesn't pass through here and announces nothing.
    appInterface.addAttachment({ defaultFn: add, args: [file] });
  }

  addAttachments(files: readonly MailAttachment[]): void {
    this.#show([...this.#files, ...files]);
  }

  removeAttachment(file = this.#active): void {
    // Place and focus have to be read before `#show`, which drops the file and may hide the
    // editor. Without an argument the file of the last opened menu goes. A file that isn't listed
    // leaves the list as it was, though `change` still fires.
    const place = this.#files.findIndex((other) => other === file);
    const hadFocus = this.el.contains(document.activeElement);
    this.#show(this.#files.filter((other) => other !== file));
    statusNotifier.say(this.#count);
    if (hadFocus) this.#focusNext(place);
  }

  removeAttachments(): void {
    this.#show([]);
  }

  clickAttachment(file: MailAttachment): void {
    AttachmentDownload.handleAttachment(file);
  }

  getAttachmentsCount(): number {
    return this.#files.length;
  }

  getItemsForSaveToServer(): MailAttachment[] {
    // A copy, so the caller may reorder or extend it without touching the editor; the file objects
    // themselves are shared.
    return [...this.#files];
  }

  /** The present files become the unchanged state. */
  resetOriginalValue(): void {
    this.#saved = this.#files;
  }

  isDirty(): boolean {
    const { length } = this.#files;
    // Compares objects by position, so another order counts as a change. The lengths must be
    // compared too: with [a, b] saved and [a] left, no remaining file differs.
    return length !== this.#saved.length || this.#files.some((file, at) => file !== this.#saved[at]);
  }

  #show(files: readonly MailAttachment[]): void {
    this.#files = files;
    this.setVisible(files.length > 0);
    this.requestUpdate();
    this.fire('change', this, files);
  }

  /** The button that had the focus has gone with its file. The next one is new, too (`keyed`): so screen readers read it. */
  #focusNext(place: number): void {
    // if the emptied list went at once, screen readers wouldn't read what gets the focus
    this.setVisible(true);
    // The count is read when the callback runs, so a file added in the meantime keeps the list
    // visible.
    afterPaint(() => this.setVisible(this.#files.length > 0));
    // Draws at once, because the buttons are looked up in the next line; a requested update could
    // leave the old ones there.
    this.update();
    const buttons = [...this.el.querySelectorAll<HTMLElement>('.attachment-remove-btn')];
    // After removing the second of three files, place 1 holds the former third. After removing the
    // third, place 2 is vacant and the last button is taken.
    const next = buttons[place] ?? buttons.at(-1);
    if (next) next.focus();
    else this.fire('emptied');
  }

  get #count(): string {
    const { length } = this.#files;
    return tr('%1 [Attachment|Attachments]', 'mail', { t_args: [length], t_pluralityBy: length });
  }

  protected override template(): Markup {
    // Without `keyed`, lit would reuse elements by position, and the focused button would merely
    // get the next file's name.
    return html`<div class="attachmentsEditor-toolbar">
        <span class="count">${this.#count}</span>
      </div>
      <ul class="attachmentsEditor-container">
        ${this.#files.map((file) => keyed(file, this.#entry(file)))}
      </ul>`;
  }

  #entry(file: MailAttachment): Markup {
    const { isLost, size, url } = file;
    const name = shownFileName(file);
    // A lost file is shown as missing even if its size is known; an unknown size or 0 leaves the
    // detail empty.
    const detail = isLost
      ? tr('Missing', 'mail', { t_comment: 'the file is no longer on the server' })
      : size
        ? formatSize(size)
        : '';
    const remove = tr('Remove', 'common');
    // A plain click goes to `clickAttachment` instead of following the link. The `href` still
    // serves the browser's own ways of opening, such as a middle click, and is left out if there
    // is no link.
    return html`<li class="attachmentItem ${isLost ? 'isLost' : ''}" @contextmenu=${(event: MouseEvent) => this.#openMenu(event, file)}>
      <a class="attachment" href=${linkOf(url) ?? nothing} target="_blank" title=${name} aria-label="${name} ${detail}" tabindex="0"
        @click=${(event: Event) => {
          event.preventDefault();
          this.clickAttachment(file);
        }}>
        ${fileEntry(file, detail)}
      </a>
      <button type="button" class="attachment-remove-btn" title=${remove} aria-label="${remove}: ${name}"
        ?disabled=${this.disabled} @click=${() => this.removeAttachment(file)}>
        <span class="icon close" aria-hidden="true"></span>
      </button>
    </li>`;
  }

  #openMenu(event: MouseEvent, file: MailAttachment): void {
    const { currentTarget, target } = event;
    if (!(currentTarget instanceof HTMLElement) || !(target instanceof Element)) return;
    // This comes before the next check, so the browser's menu stays away even where the editor
    // shows none: on the remove button or while disabled.
    event.preventDefault();
    if (this.disabled || target.closest('.attachment-remove-btn')) return;
    // The menu's click handler acts on this file, so it is set before the menu shows.
    this.#active = file;
    this.#menu.showBy(currentTarget);
  }
}

/**
 * Adds the class to the shared alias map by declaration merging, under the same string as its
 * static `alias`.
 */
declare global {
  interface ComponentAliases {
    attachmentseditor: AttachmentsEditor;
  }
}

/*
 * Puts the list of attachments and the box for new files under one label, and decides whether the
 * section is seen at all. Both children manage their own visibility or have it set here, and
 * #showIfUsed derives the section's from theirs, so it has to run after each change of them.
 */
import { Component } from '../../../../ui/Component.ts';
import { child, html, nothing } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';
import { label } from '../form/label.ts';
import type { EventFiles } from './EventFiles.ts';
import { FileAttachBox } from './FileAttachBox.ts';
import { FileAttachmentList } from './FileAttachmentList.ts';
import './files.css';

/**
 * The editor's section of attachments: their list, and the box for new ones. Read-only, it is hidden if there are none.
 */
export class FileAttachmentControl extends Component {
  static override readonly alias: string = 'fileattachmentcontrol';
  static override readonly cls: string = 'field fileAttachmentControl';

  readonly box = this.own(new FileAttachBox());
  readonly #list: FileAttachmentList;
  #isLoading = false;

  constructor(files: EventFiles) {
    super({ itemId: 'fileattachmentcontrol' });
    // The list is created first, so that it subscribes to `change` before this control does:
    // #showIfUsed reads the visibility that the list sets on that same event.
    this.#list = this.own(new FileAttachmentList(files));
    this.#list.on('removerow', () => this.box.focus());
    this.listen(files, 'change', () => this.#showIfUsed());
  }

  setReadOnly(isReadOnly: boolean): void {
    this.el.classList.toggle('readOnly', isReadOnly);
    this.box.setVisible(!isReadOnly);
    this.#list.setReadOnly(isReadOnly);
    // Read-only without files, both the box and the list are hidden by now, and the section goes
    // too; one stored file keeps it.
    this.#showIfUsed();
  }

  /**
   * While loading, the section is shown even if it is empty and read-only, so that the icon can be
   * seen.
   */
  setLoading(isLoading: boolean): void {
    this.#isLoading = isLoading;
    this.requestUpdate();
    this.#showIfUsed();
  }

  protected override template() {
    const loading = html`<span class="icon loading-icon" role="img" aria-label=${tr('Loading…', 'loadingMask')}></span>`;
    return html`<span class="fieldLabel">${label(tr('Attachments', 'calendar'), 'attachment')}</span>
      <div class="fieldBody">${this.#isLoading ? loading : nothing}${child(this.#list)}${child(this.box)}</div>`;
  }

  #showIfUsed(): void {
    this.setVisible(this.#isLoading || !this.#list.hidden || !this.box.hidden);
  }
}

declare global {
  interface ComponentAliases {
    fileattachmentcontrol: FileAttachmentControl;
  }
}

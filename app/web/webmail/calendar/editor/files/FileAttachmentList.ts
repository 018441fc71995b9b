/*
 * Draws one row for each file that EventFiles holds, and passes removals back to it. It keeps no
 * copy of the rows: each `change` or `progress` event leads to a new rendering from the current
 * ones. A click on remove goes to EventFiles, whose `change` event then brings the list up to
 * date. What a row offers depends on its state and on whether the list is read-only.
 */
import { Component, type ComponentEvents } from '../../../../ui/Component.ts';
import { progressRing } from '../../../../ui/fields/progressRing.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import { AttachmentDownload } from '../../../common/attachments/AttachmentDownload.ts';
import { attachmentIcon } from '../../../common/attachments/attachmentIcons.ts';
import { shownFileName } from '../../../common/attachments/fileEntry.ts';
import { base64Decode, quotedPrintableDecode } from '../../../frame/utils/encodedNames.ts';
import { formatSize } from '../../../frame/utils/sizes.ts';
import { tr } from '../../../locale/translate.ts';
import type { EventFiles, FileRow } from './EventFiles.ts';

export interface FileAttachmentListEvents extends ComponentEvents {
  /** The button that had the focus has gone with its row. */
  removerow: [];
}

/** The files of an event, each with the buttons that open it, remove it or cancel its upload. Hidden while empty. */
export class FileAttachmentList extends Component {
  static override readonly alias: string = 'fileattachmentlist';
  static override readonly tag: string = 'ul';
  static override readonly cls: string = 'fileAttachmentList';
  declare readonly events: FileAttachmentListEvents;

  readonly #files: EventFiles;
  #isReadOnly = false;

  constructor(files: EventFiles) {
    super({ itemId: 'fileAttachmentList', hidden: true });
    this.#files = files;
    this.el.setAttribute('aria-label', tr('Attachments', 'calendar'));
    // Progress alone cannot alter the number of rows, so the visibility is left as it is.
    this.listen(files, 'progress', () => this.requestUpdate());
    this.listen(files, 'change', () => {
      this.setVisible(files.rows.length > 0);
      this.requestUpdate();
    });
  }

  /**
   * Takes only the remove and cancel buttons away; finished files can still be opened.
   */
  setReadOnly(isReadOnly: boolean): void {
    this.#isReadOnly = isReadOnly;
    this.requestUpdate();
  }

  protected override template() {
    return this.#files.rows.map((row) => this.#row(row));
  }

  #row(row: FileRow): Markup {
    // The decoded name serves for the icon and the download as well as for the text, while the
    // row's attachment keeps the name it came with.
    const name = decodedName(row.attachment.name);
    const shown = shownFileName({ name });
    const isUploading = row.state === 'uploading';
    const open = () => AttachmentDownload.handleAttachment({ ...row.attachment, name });
    const remove = () => {
      // This must be asked before the removal, since a redraw takes the clicked button away and
      // the focus with it. The event lets the owner put the focus elsewhere, so that keyboard
      // users do not lose their place.
      const hadFocus = this.el.contains(document.activeElement);
      this.#files.remove(row);
      if (hadFocus) this.fire('removerow');
    };
    // Both buttons run the same function, because EventFiles.remove also aborts the upload of the
    // row it drops. A waiting row simply leaves the queue.
    const removeButton = isUploading
      ? button('cancel-upload-icon', 'cancel', tr('Cancel', 'common'), shown, remove)
      : button('attachment-delete-btn', 'delete', tr('Delete', 'common'), shown, remove);
    return html`<li class="attachment-row">
      ${iconOf(row, name)}${statusOf(row)}
      <bdi class="name selectable" title=${shown}>${shown}</bdi>
      <span class="size">${formatSize(row.attachment.size)}</span>
      ${isUploading ? nothing : button('attachment-download-icon', 'download', tr('Open', 'common', { t_comment: 'a verb: open the file' }), shown, open)}
      ${this.#isReadOnly ? nothing : removeButton}
    </li>`;
  }
}

/** Only a name that is one encoded word as a whole is decoded. */
const decodedName = (name = '') => (/^=\?UTF-8\?B\?/i.test(name) ? base64Decode(name) : quotedPrintableDecode(name));

/**
 * An upload is shown as a ring from 0 to 1, a finished one by a success mark until the event is
 * loaded anew, and a stored file by its type, or as a plain `file` if no icon is found for it.
 */
function iconOf({ attachment: { contentType }, progress, state }: FileRow, name: string): Markup {
  if (state === 'uploading') return progressRing(progress, name);
  const icon =
    state === 'done' ? 'upload-done-icon success' : `attach-icon ${attachmentIcon({ contentType, name }) || 'file'}`;
  return html`<span class="icon ${icon}" aria-hidden="true"></span>`;
}

/**
 * Stored files need no status; only those added in this editor session have one.
 */
function statusOf({ state }: FileRow): Markup {
  if (state === 'stored') return nothing;
  const text =
    state === 'done'
      ? tr('Done', 'calendar', { t_comment: 'the upload of a file is complete' })
      : tr('Uploading', 'calendar', { t_comment: 'a file is on its way' });
  return html`<span class="uploading-status">${`${text}...`}</span>`;
}

/**
 * The label contains the file's name because the title is alike in each row: the title `Delete`
 * becomes `Delete a.txt` for a screen reader.
 */
const button = (cls: string, icon: string, action: string, name: string, run: () => void): Markup =>
  html`<button type="button" class=${cls} title=${action} aria-label="${action} ${name}" @click=${run}>
    <span class="icon ${icon}" aria-hidden="true"></span>
  </button>`;

declare global {
  interface ComponentAliases {
    fileattachmentlist: FileAttachmentList;
  }
}

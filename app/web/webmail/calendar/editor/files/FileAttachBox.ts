/*
 * Turns a click or a drop into the same `change` event with the files, and neither judges nor
 * keeps them. The visible button only passes its click on to a hidden file input, which opens the
 * browser's chooser. That input is made once, outside the template, and is placed into each
 * rendering.
 */
import { Component, type ComponentEvents } from '../../../../ui/Component.ts';
import { environment } from '../../../../ui/environment.ts';
import { child, html, nothing } from '../../../../ui/render.ts';
import { takeDrops } from '../../../common/uploads/takeDrops.ts';
import { tr } from '../../../locale/translate.ts';

export interface FileAttachBoxEvents extends ComponentEvents {
  change: [box: FileAttachBox, files: readonly File[]];
}

/** The area that takes new files: a click opens the file chooser, and files can be dropped on it. */
export class FileAttachBox extends Component {
  static override readonly alias: string = 'fileattachbox';
  static override readonly cls: string = 'fileAttachBox';
  declare readonly events: FileAttachBoxEvents;

  readonly #input = Object.assign(document.createElement('input'), { type: 'file', multiple: true, hidden: true });

  constructor() {
    super({ itemId: 'fileAttachmentBox' });
    this.listen(this.#input, 'change', () => {
      // The copy must be taken before the reset, because clearing the value also empties the
      // input's own list.
      const files = [...(this.#input.files ?? [])];
      this.#input.value = ''; // else choosing the same file again would be no change
      if (files.length > 0) this.fire('change', this, files);
    });
    this.own(takeDrops('file-attach-box', { dom: this.el, drop: (files) => this.fire('change', this, files) }));
  }

  override focus(): void {
    // The focus goes to the inner button; while none is rendered, the call does nothing.
    this.el.querySelector('button')?.focus();
  }

  protected override template() {
    // The look decides the wording and the extra hint. The texts for rest and for dragging are
    // both in the markup in either look, so a drag needs no new rendering here.
    const isOlder = environment.look === 'older';
    const label = isOlder ? tr('Upload attachment...', 'calendar') : tr('Add Attachment or drag here', 'calendar');
    return html`<button type="button" @click=${() => this.#input.click()}>
        <span class="icon upload" aria-hidden="true"></span>
        <span class="atRest">
          <span class="title">${label}</span>
          ${isOlder ? html`<span class="hint">${tr('...or drag it into this area', 'calendar')}</span>` : nothing}
        </span>
        <span class="underDrag">
          <span class="title">${tr('I see your files...', 'calendar')}</span>
          <span class="hint">${tr('...just drop them here', 'calendar')}</span>
        </span>
      </button>
      ${child(this.#input)}`;
  }
}

declare global {
  interface ComponentAliases {
    fileattachbox: FileAttachBox;
  }
}

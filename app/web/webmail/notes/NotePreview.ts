/*
 * Shows one note in the preview: the panel is tinted with the note's colour, and the sheet holds
 * its text with links made clickable. In every look but the older one, a footer adds a swatch and
 * the creation date. The icons are tied by their ids to the command table that the constructor
 * receives.
 */
import { environment } from '../../ui/environment.ts';
import { html, nothing } from '../../ui/render.ts';
import { linkedText } from '../common/html/linkedText.ts';
import { ItemPreview } from '../common/items/ItemPreview.ts';
import type { CommandTable } from '../frame/application/CommandTable.ts';
import { formatDate } from '../locale/formatDate.ts';
import { tr } from '../locale/translate.ts';
import type { NoteModel } from './NoteModel.ts';
import './NotePreview.css';
import { colorStyle, defaultColor, hexOf } from './noteColors.ts';

export class NotePreview extends ItemPreview<NoteModel> {
  static override readonly alias: string = 'notespreviewpanel';

  constructor(commands: CommandTable<readonly NoteModel[]>) {
    // The item ids have to match the keys of the command table; btnSendAsMessage, for one, is
    // defined in NotesController.
    super({
      cls: 'notesPreview',
      label: tr('Note', 'notes'),
      commands,
      icons: [
        { itemId: 'btnEditItem', cls: 'editNote', tooltip: tr('Edit note', 'notes') },
        { itemId: 'btnRemoveItem', cls: 'removeNote', tooltip: tr('Remove note', 'notes') },
        { itemId: 'btnSendAsMessage', cls: 'btnSendAsMessage', tooltip: tr('Send as message', 'notes') },
        { itemId: 'btnSendSourceAsAttachment', cls: 'btnSendAsAttachment', tooltip: tr('Send as attachment', 'notes') },
      ],
    });
  }

  override setData(note: NoteModel | undefined): void {
    super.setData(note);
    // Assigning cssText replaces the whole inline style, so the former note's colour can't linger,
    // but neither would any other inline style set on this element. Without a note, or for one
    // without a colour, the default is used.
    this.el.style.cssText = colorStyle(note?.get('color') ?? defaultColor());
  }

  protected override sheet(note: NoteModel) {
    const text = html`<div class="sheetText" dir="auto">${linkedText(note.getText())}</div>`;
    if (environment.look === 'older') return text;
    // A note whose colour has no hex value gets no swatch, although the panel itself may still
    // show the default colour.
    return html`${text}
      <footer>
        ${hexOf(note.get('color')) ? html`<span class="swatch"></span>` : nothing}
        ${formatDate(note.get('createDate'), 'niceDateOrTime')}
      </footer>`;
  }
}

declare global {
  interface ComponentAliases {
    notespreviewpanel: NotePreview;
  }
}

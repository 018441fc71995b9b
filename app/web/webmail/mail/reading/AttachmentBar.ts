/*
 * Shows the files of a mail as a line of links above a list, which is folded when it is long.
 * `setFiles` and `toggleCollapseAttachments` change the state, redraw, and then let `#measure`
 * compare the heights of the drawn list, which may cause one more redraw for the "Show all" link.
 * Entries carry their place in `#files` as `data-index`, by which the menu and the drag find the
 * file again. One menu serves all entries, and `#active` holds the file that it was opened for.
 */
import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import { attachmentCommands } from '../../common/attachments/attachmentCommands.ts';
import type { MailAttachment } from '../../common/attachments/MailAttachment.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { formatSize } from '../../frame/utils/sizes.ts';
import { tr } from '../../locale/translate.ts';
import './AttachmentBar.css';
import { AttachmentDownload } from '../../common/attachments/AttachmentDownload.ts';
import { downloadUrlData, isContactCard, isPicture, linkOf } from '../../common/attachments/attachmentAddress.ts';
import { fileEntry, shownFileName } from '../../common/attachments/fileEntry.ts';

/** The folded list has room for fewer: those of a mail with thousands are drawn when it is unfolded. */
const MOST_FOLDED = 100;

export interface AttachmentBarEvents extends ComponentEvents {
  /** The list has been folded or unfolded; `before` is where the bar was on the screen. */
  fold: [isExpanded: boolean, before: DOMRect];
}

/** The files of a mail: each opens with a click, and has a menu. More than a few lines of them are folded. */
export class AttachmentBar extends Component {
  static override readonly alias: string = 'mailattachments';
  static override readonly cls: string = 'attachments';
  declare readonly events: AttachmentBarEvents;

  readonly #save = new MenuItem({ itemId: 'btnSave', text: tr('Download', 'mail'), iconCls: 'download' });
  /**
   * Kept in a field because `#openMenu` shows or hides it for each file.
   */
  readonly #saveContact = new MenuItem({
    itemId: 'btnSaveContact',
    text: tr('Save to Contacts', 'mail'),
    iconCls: 'contacts',
  });
  readonly #menu = this.own(
    new Menu({
      cls: 'attachmentMenu',
      items: [
        {
          itemId: 'btnOpen',
          text: tr('Open', 'mail', { t_comment: 'a verb: open the mail or the file' }),
          iconCls: 'external',
        },
        this.#save,
        this.#saveContact,
      ],
    }),
  );

  /**
   * The caller's own array, not a copy; `setFiles` compares it by identity.
   */
  #files: readonly MailAttachment[] = [];
  #isExpanded = false;
  /** There are more lines of files than the folded list shows. */
  #isLong = false;
  /**
   * The file that the menu was last opened for. It stays set when the menu closes, so `#openMenu`
   * asks for `isOpen` too.
   */
  #active: MailAttachment | undefined;

  constructor() {
    super({ hidden: true });
    this.watchSize();
    // Another width changes how many lines the files take, and so whether "Show all" is needed.
    this.on('resize', () => this.#measure());
    this.#menu.on('click', (_, item) => this.#onMenu(item?.itemId));
    this.listen(this.el, 'contextmenu', (event) => {
      // The pointer is mostly over an icon or a text inside the entry. Outside of entries the
      // browser's own menu opens as usual.
      const entry = event.target instanceof Element ? event.target.closest<HTMLElement>('.attachmentItem') : null;
      if (!entry) return;
      event.preventDefault();
      event.stopPropagation();
      this.#openMenu(entry);
    });
    this.listen(this.el, 'dragstart', (event) => this.#onDragStart(event));
  }

  /** `isOther`: the files of another mail than before, which begin folded. */
  setFiles(files: readonly MailAttachment[], isOther: boolean): void {
    // The menu would still act on a file of the former mail, so it goes together with the unfolded
    // state.
    if (isOther) {
      this.#isExpanded = false;
      this.#menu.hide();
    }
    // The same array means that nothing changed, so an open list stays as it is. For another mail
    // the bar is drawn even then, because the folding was just reset.
    if (files === this.#files && !isOther) return;
    this.#files = files;
    this.setVisible(files.length > 0);
    this.update();
    // Has to follow `update`, as it reads the heights of the list that was drawn.
    this.#measure();
  }

  toggleCollapseAttachments(): void {
    // Taken before the redraw, which changes the bar's height; afterwards the old place couldn't
    // be found out any more.
    const before = this.el.getBoundingClientRect();
    this.#isExpanded = !this.#isExpanded;
    this.update();
    this.#measure();
    this.fire('fold', this.#isExpanded, before);
  }

  protected override template(): Markup {
    const files = this.#files;
    const { length } = files;
    // Without a registered slide show there are no pictures to count, and the link is left out.
    const pictures = attachmentCommands.has('viewSlideshow') ? files.filter(isPicture) : [];
    const showPictures = () => attachmentCommands.run('viewSlideshow', pictures, this.el);
    // An unfolded list keeps its link whatever `#isLong` says, else it couldn't be folded again.
    // Of 250 files the folded list draws 100, while the count above it still says 250.
    return html`<div class="attachments-toolbar">
        <span class="icon mailHasAttachment" aria-hidden="true"></span>
        <span class="count">${tr('%1 [Attachment|Attachments]', 'mail', { t_args: [length], t_pluralityBy: length })}</span>
        ${
          length > 1
            ? link('downloadAll', tr('Download All', 'mail'), () => this.#saveAll())
            : link('downloadSingle', tr('Download', 'mail'), () => this.#saveAll())
        }
        ${pictures.length > 0 ? link('viewSlideshow', tr('View slide show (%1)', 'mail', { t_args: [pictures.length] }), showPictures) : nothing}
        ${
          this.#isLong || this.#isExpanded
            ? link(
                'showAll',
                this.#isExpanded ? tr('Show less', 'mail') : tr('Show all', 'mail', { t_comment: 'all attachments' }),
                () => this.toggleCollapseAttachments(),
              )
            : nothing
        }
      </div>
      <ul class="attachments-container ${this.#isExpanded ? '' : 'collapsed'}">
        ${files.slice(0, this.#isExpanded ? undefined : MOST_FOLDED).map((file, at) => this.#entry(file, at))}
      </ul>`;
  }

  /**
   * The index in the markup counts from one. Both the folded and the unfolded list begin with the
   * first file, so an index means the same file in either.
   */
  #entry(file: MailAttachment, at: number): Markup {
    const { size, url } = file;
    const name = shownFileName(file);
    const more = tr('More', 'common');
    const shownSize = formatSize(size);
    return html`<li class="attachmentItem" data-index=${at + 1}>
      <a class="attachment" href=${linkOf(url) ?? nothing} target="_blank" title=${name} aria-label="${name} ${shownSize}" data-index=${at + 1}
        draggable="true" tabindex="0" @click=${(event: Event) => this.#open(event, file)}>
        ${fileEntry(file, shownSize)}
      </a>
      <button type="button" class="attachment-menu" title=${more} aria-label="${more}: ${name}" aria-haspopup="menu"
        @click=${(event: Event) => this.#openMenu((event.currentTarget as HTMLElement).parentElement)}>
        <span class="icon menuArrow" aria-hidden="true"></span>
      </button>
    </li>`;
  }

  /**
   * Only a plain click is taken over. The link keeps its `href` for what the browser does by
   * itself, such as opening it in a new tab with the middle button.
   */
  #open(event: Event, file: MailAttachment): void {
    event.preventDefault();
    AttachmentDownload.handleAttachment(file);
  }

  /**
   * One file is downloaded as it is, several as an archive that is asked for by their ids. A file
   * without an id adds nothing to that list, since `flatMap` drops the empty array.
   */
  #saveAll(): void {
    const [first, ...others] = this.#files;
    if (!first) return;
    if (others.length === 0) AttachmentDownload.handleAttachment(first, true);
    else void AttachmentDownload.asArchive(this.#files.flatMap(({ id }) => id ?? []));
  }

  /**
   * Takes off the one that `#entry` added: index 1 gives `#files[0]`. An index that is missing or
   * out of range gives `undefined`, which the callers check.
   */
  #fileAt(entry: Element | null): MailAttachment | undefined {
    return entry instanceof HTMLElement ? this.#files[Number(entry.dataset.index) - 1] : undefined;
  }

  #openMenu(entry: HTMLElement | null): void {
    const file = this.#fileAt(entry);
    if (!entry || !file) return;
    // A second press on the same entry closes the menu; a press on another one goes on and shows
    // the menu there.
    if (this.#menu.isOpen && this.#active === file) {
      this.#menu.close();
      return;
    }
    this.#active = file;
    // Set before the menu shows, as the last file may have been of another kind.
    this.#saveContact.setVisible(isContactCard(file) && attachmentCommands.has('btnSaveContact'));
    this.#menu.showBy(entry);
  }

  /**
   * Opening and downloading are done here; any other item goes to the command registered under its
   * id, as `btnSaveContact` does.
   */
  #onMenu(itemId: string | undefined): void {
    const file = this.#active;
    if (!file) return;
    if (itemId === 'btnOpen') AttachmentDownload.handleAttachment(file);
    else if (itemId === 'btnSave') AttachmentDownload.handleAttachment(file, true);
    else if (itemId) attachmentCommands.run(itemId, [file], this.el);
  }

  /** Dropped on the desktop, the file is saved there. Only Chromium's browsers can do that. */
  #onDragStart(event: DragEvent): void {
    const file = this.#fileAt(event.target instanceof Element ? event.target.closest('.attachmentItem') : null);
    if (!file?.url || !event.dataTransfer) return;
    const { contentType = '', fileName, name = '' } = file;
    // The file is fetched from outside the page, so a path like `/a.txt` is made a full address
    // first.
    const address = appInterface.getDownloadUrl({
      defaultFn: (url: string) => url,
      args: [new URL(linkOf(file.url) ?? '', location.origin).href],
    });
    event.dataTransfer.setData('DownloadURL', downloadUrlData(contentType, fileName || name, address));
  }

  #measure(): void {
    const list = this.el.querySelector('.attachments-container');
    // An unfolded list cuts nothing off and would count as short, so the last result is kept.
    if (!list || this.#isExpanded) return;
    // One pixel is left for rounding: 81 pixels in a room of 80 still fit, 82 don't.
    const isLong = list.scrollHeight > list.clientHeight + 1;
    // Redraws only after a change, else a redraw that leads to a new measurement could go on
    // without end.
    if (isLong === this.#isLong) return;
    this.#isLong = isLong;
    this.update();
  }
}

/**
 * May stand below the class, because `template` runs only after the whole module has been
 * evaluated.
 */
const link = (cls: string, text: string, run: () => void): Markup =>
  html`<button type="button" class="${cls} attachments-link" @click=${run}>${text}</button>`;

declare global {
  // Lets the type checker find the class by its alias; it leaves nothing behind at run time.
  interface ComponentAliases {
    mailattachments: AttachmentBar;
  }
}

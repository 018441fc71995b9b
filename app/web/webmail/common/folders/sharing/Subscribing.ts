/*
 * Lets a user pick other people's folders from unfolding rows and hands the choice to whoever
 * opened the dialog. `setData` fills two things from the loaded mailboxes: the rows to show, and a
 * map of folder id to on or off. The switches draw from that map, `turn` changes it, and the ids
 * to save are read from it, so the rows never hold the choice. Nothing is sent from here: the
 * opener listens for `save` and passes its promise to `whileSaving`, which locks the controls in
 * the meantime.
 */
import { live } from 'lit-html/directives/live.js';
import { Button } from '../../../../ui/buttons/Button.ts';
import { environment } from '../../../../ui/environment.ts';
import '../../../../ui/fields/Switch.css';
import { FloatingPanel, type FloatingPanelEvents } from '../../../../ui/floating/FloatingPanel.ts';
import { MemoryList } from '../../../../ui/lists/ListData.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import type * as api from '../../../api/api.ts';
import { tr } from '../../../locale/translate.ts';
import { hasPhoto, PeopleList } from '../../people/pickers/PeopleList.ts';
import type { SharedMailboxFolders } from '../data/SubscribedFoldersLoader.ts';
import { type OfferedFolder, offeredFolders, subscriptionsOf } from './offeredFolders.ts';
import './sharing.css';

export interface SubscribingEvents extends FloatingPanelEvents {
  /** All subscriptions, also those that the dialog doesn't show. It stays until its opener closes it. */
  save: [folderIds: string[], offered: readonly OfferedFolder[]];
}

/** A person with the folders that they share. */
export interface SubscribingRow {
  readonly id: string;
  readonly displayName: string;
  readonly mailAddress: string;
  readonly folders: readonly OfferedFolder[];
  isExpanded?: boolean;
}

/** Lets the user choose which of other people's mail folders to see: a row for each person, which unfolds. */
export class Subscribing extends FloatingPanel {
  static override readonly alias: string = 'subscribing';
  static override readonly cls: string = 'panel floatingPanel subscribingDialog unloaded';
  static override readonly handleKeys = true;
  declare readonly events: SubscribingEvents;

  protected readonly rows = this.own(new MemoryList<SubscribingRow>());
  readonly #list: PeopleList<SubscribingRow>;
  /**
   * The event carries two lists of different scope: the ids come from the whole map, while the
   * second argument has just the folders of the rows on display, with the `isSubscribed` they were
   * loaded with.
   */
  readonly #save = new Button({
    itemId: 'btnSave',
    text: tr('Save', 'common'),
    isDefault: true,
    disabled: true, // until the subscriptions are known, which it would replace
    run: () =>
      this.fire(
        'save',
        this.getSubscribedFolderIds(),
        this.rows.getRange().flatMap(({ folders }) => folders),
      ),
  });
  /**
   * By folder id, also for folders without a row here, such as those of another type. They must
   * stay in the map, because an id missing from it is missing from the saved list too.
   */
  #switches = new Map<string, boolean>();
  #isSaving = false;

  constructor(folderType: api.FolderType) {
    const title =
      folderType === 'FCalendar'
        ? tr('Calendars shared with you', 'subscribing')
        : tr('Folders shared with you', 'subscribing');
    super({ title, width: 550, alignOrder: ['right'] });
    this.el.setAttribute('aria-labelledby', this.header.titleId);
    this.#list = this.add(
      new PeopleList<SubscribingRow>({
        cls: 'subscribingList',
        store: this.rows,
        selectable: false,
        keys: false,
        loadMask: false,
        label: title,
        emptyText: tr('Nobody shares such folders with you', 'subscribing'),
        getIcon: (row) => (hasPhoto(row.mailAddress) ? undefined : this.iconOf(row)),
        detailCellTpl: (row, list) =>
          html`<div class="plName"><bdi>${list.getNameOrMail(row)}</bdi></div><div class="plDetail ellipsis"><bdi>${this.detailOf(row)}</bdi></div>`,
        actionCellTpl: (row, list) => this.actionOf(row, list.getNameOrMail(row)),
        getOtherRowTpl: (row) => (row.isExpanded ? row.folders.map((folder) => this.#folderLine(folder)) : nothing),
      }),
    );
    // the controls of a row have no handlers: their clicks arrive here too
    this.#list.on('itemclick', (_, row, _item, _index, { target }) => {
      // A click on a folder line below the main row must not fold the row up while the user is
      // turning switches.
      if (target instanceof Element && target.closest('.plMainRow')) this.onRowClick(row);
    });
    const cancel = new Button({
      itemId: 'btnCancel',
      text: tr('Cancel', 'common'),
      isCancel: true,
      run: () => this.close(),
    });
    for (const button of [this.#save, cancel]) this.footer.add(button);
  }

  /** `folderId` is that of the header on which the dialog was opened. */
  setData(mailboxes: readonly SharedMailboxFolders[], folderType: api.FolderType, folderId: string): void {
    // Built from all mailboxes, before any filtering, so that people who get no row below still
    // keep their subscriptions.
    this.#switches = subscriptionsOf(mailboxes);
    // The index serves as the row's id because a mailbox may come without a principal. Such ids
    // are unique within one load, but say nothing about the person.
    const people = mailboxes.map((mailbox, index) => ({
      id: `mailbox-${index}`,
      displayName: mailbox.principal?.displayName ?? '',
      mailAddress: mailbox.principal?.mailAddress ?? '',
      folders: offeredFolders(mailbox, folderType, folderId),
    }));
    this.rows.loadRecords(this.rowsOf(people.filter(({ folders }) => folders.length > 0)));
    this.el.classList.remove('unloaded');
    // From here on the map holds the loaded subscriptions, so saving can no longer wipe them out
    // with an empty list.
    this.#save.setDisabled(false);
  }

  getSubscribedFolderIds(): string[] {
    // `flatMap` drops the empty array and keeps a string whole: a map of a → true, b → false, c →
    // true gives ['a', 'c'].
    return [...this.#switches].flatMap(([id, isOn]) => (isOn ? id : []));
  }

  /**
   * To be called instead of `setData`. Save stays disabled then, as only `setData` enables it
   * after loading, and the list says that loading failed rather than that nobody shares anything.
   */
  showLoadFailure(): void {
    this.el.classList.add('hasFailed');
    this.#list.setEmptyText(environment.texts.loadFailed);
  }

  /** The choices stay, unchangeable, until the server has answered. */
  async whileSaving<T>(saving: Promise<T>): Promise<T> {
    // Takes the focus out of the list before that becomes inert, since inert content can't keep
    // it.
    this.#save.focus();
    this.#setSaving(true);
    // The controls are released after this line, so `saving` has to resolve for a failed call as
    // well, with the failure in its value. The value goes back to the caller untouched.
    const outcome = await saving;
    // The dialog may have been closed while the server was working, and then there is nothing left
    // to unlock.
    if (!this.destroyed) this.#setSaving(false);
    return outcome;
  }

  /**
   * While a save is running the dialog has to stay, as it still shows the choices that the user
   * may need to try again.
   */
  override isAutoHideAllowed(): boolean {
    return !this.#isSaving;
  }

  /**
   * Receives the people who have at least one offered folder. What it returns becomes the content
   * of the list, so a subclass can split or regroup the rows here.
   */
  protected rowsOf(people: SubscribingRow[]): SubscribingRow[] {
    return people;
  }

  protected iconOf(_row: SubscribingRow): string | undefined {
    return undefined;
  }

  protected detailOf({ folders: { length } }: SubscribingRow): string {
    return tr('%1 [folder|folders]', 'common', { t_args: [length], t_pluralityBy: length });
  }

  protected actionOf({ isExpanded = false }: SubscribingRow, name: string): Markup {
    // The icon is hidden from screen readers, so the button is named after the person, and
    // `aria-expanded` tells whether the folders are unfolded.
    return html`<button type="button" class="button flat iconOnly small" aria-label=${name} aria-expanded=${String(isExpanded)}
      ><span class="icon ${isExpanded ? 'arrowUp' : 'arrowDown'}" aria-hidden="true"></span></button>`;
  }

  protected onRowClick(row: SubscribingRow): void {
    // A new row has no `isExpanded`, so the first click makes it true. The row is changed in
    // place, and the store has to be told for the list to draw it again.
    row.isExpanded = !row.isExpanded;
    this.rows.changed(row);
  }

  protected switchOf({ id }: OfferedFolder, label?: string): Markup {
    // A click changes the checkbox itself, behind the template's back. `live` compares with the
    // actual state of the element instead of the last rendered value, so a redraw brings it in
    // line with the map. An id that isn't in the map shows as off.
    return html`<input type="checkbox" role="switch" aria-label=${label ?? nothing} .checked=${live(this.#switches.get(id) === true)} />`;
  }

  protected turn({ id }: OfferedFolder): void {
    // Flips the stored value without looking at the checkbox, so it must run exactly once for each
    // change. An unknown id becomes true.
    this.#switches.set(id, !this.#switches.get(id));
  }

  #folderLine(folder: OfferedFolder): Markup {
    // The `change` event bubbles up from the checkbox, so the label's handler covers it. As the
    // input is inside the label, a click on the name or path turns the switch too.
    return html`<label class="subscribeFolder" @change=${() => this.turn(folder)}>
      <span class="plDescriptionCell">
        <span class="plName"><bdi>${folder.name}</bdi></span>
        ${folder.path ? html`<span class="plDetail ellipsis"><bdi>${folder.path}</bdi></span>` : nothing}
      </span>
      ${this.switchOf(folder)}
    </label>`;
  }

  #setSaving(isSaving: boolean): void {
    this.#isSaving = isSaving;
    // Stops clicks and keys in the list, so the map can't drift from the ids that are already on
    // their way.
    this.#list.el.inert = isSaving;
    this.#save.setDisabled(isSaving);
    if (isSaving) this.mask(tr('Saving…', 'mail'));
    else this.unmask();
  }
}

declare global {
  interface ComponentAliases {
    subscribing: Subscribing;
  }
}

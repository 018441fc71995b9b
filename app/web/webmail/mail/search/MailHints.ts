import { environment } from '../../../ui/environment.ts';
import type { Folder } from '../../common/folders/data/Folder.ts';
import { nameBySubType } from '../../common/folders/data/FolderTranslations.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { Hints } from '../../frame/search/Hints.ts';
import type { SearchChoice, SearchTarget } from '../../frame/search/searchTypes.ts';
import { isReservedWord } from '../../frame/search/searchWords.ts';
import { tr } from '../../locale/translate.ts';
import type { MailStore } from '../data/MailStore.ts';
import { hasFulltext } from '../data/mailSelection.ts';
import type { FolderPanel } from '../folders/FolderPanel.ts';
import { FilterPanel } from './FilterPanel.ts';
import { flagRows, MAX_PEOPLE, personRow, searchRow, targetRows } from './hintRows.ts';

/** What the hints need of the mail module. */
export interface MailHintsHost {
  mails: MailStore;
  folderPanel: FolderPanel;
  openFolder(): Folder | undefined;
}

/** The hints of the mail module. The older look adds states and a choice of folders, the newer one the filter panel. */
export class MailHints extends Hints {
  override readonly opensByButton = true;
  readonly panel: FilterPanel | undefined;

  readonly #host: MailHintsHost;
  /** The folder chosen in the panel is being opened for the search. */
  #isMoving = false;

  constructor(host: MailHintsHost) {
    super({ itemId: 'mailQuicksearchHints' });
    this.#host = host;
    this.listen(MailAddressStore.getInstance(), 'load', () => this.refill());
    if (environment.look === 'older') return;
    const panel = (this.footer = this.panel = this.own(new FilterPanel()));
    panel.on('termchange', (name, term) => this.#setTerm(name, term));
    panel.on('folderpick', (id) => this.#searchIn(id));
    this.listen(host.mails, 'searchended', () => this.#isMoving || panel.clear());
    this.on('show', () => this.#listFolders());
    this.listen(panel.el, 'keydown', (event) => this.#onPanelKey(event, panel));
    this.listen(document, 'focusin', ({ target }) => {
      if (this.isOwn(target)) this.hideTask.cancel();
      else if (this.isVisible()) super.comboBlur();
    });
  }

  /** Being attached to the box gives no hints to a folder that has none. */
  override enable(): void {
    this.updateSearchTargets();
  }

  /** Follows the open folder: only one that the full-text index covers has hints. */
  updateSearchTargets(): void {
    const folder = this.#host.openFolder();
    const isIndexed = folder !== undefined && hasFulltext(folder);
    this.setSearchTargets(folder && !this.panel ? targetsFrom(folder) : undefined);
    this.setUseFulltext(isIndexed);
    if (isIndexed) super.enable();
    else this.disable();
  }

  /** The focus may go on into the panel; the list closes when it has arrived elsewhere. */
  override comboBlur(): void {
    if (!this.panel) super.comboBlur();
  }

  override comboFocus(): void {
    void MailAddressStore.getInstance().onLoaded();
    super.comboFocus();
  }

  override comboTab(): boolean {
    if (!this.panel || !this.isVisible()) return false;
    this.panel.focus();
    return true;
  }

  protected fillStore(text: string): boolean {
    if (isReservedWord(text)) return false;
    if (['', 'is', 'has'].includes(text)) {
      const used = this.quicksearch?.save().bubbles.map(({ value }) => value) ?? [];
      const rows = this.panel ? [] : flagRows(used);
      this.setRows(rows);
      return this.panel !== undefined || rows.length > 0;
    }
    const target = this.#host.mails.isFolderWithinSentItems() ? 'recipients' : 'sender';
    const people = MailAddressStore.getInstance().find(text, { limit: MAX_PEOPLE });
    this.setRows([searchRow(text), ...people.map((person) => personRow(person, target)), ...targetRows(text)]);
    return true;
  }

  #listFolders(): void {
    this.panel?.setFolders(this.#host.folderPanel.store.getRootNode(), this.#host.openFolder()?.id);
  }

  #setTerm(name: string, term: string | undefined): void {
    const { queryFilters } = this.#host.mails;
    if (queryFilters.get(name) === term) return;
    queryFilters.delete(name); // deleted first, because the terms are in the order in which they were last set
    if (term) queryFilters.set(name, term);
    this.quicksearch?.fire('refinesearch');
  }

  /** Opening a folder ends the search, so the search is put aside and runs again there. */
  #searchIn(folderId: string): void {
    const { folderPanel, mails, openFolder } = this.#host;
    const input = this.quicksearch;
    if (!input || folderId === openFolder()?.id) return;
    const search = input.save();
    const terms = mails.getSearchTerms();
    this.#isMoving = true;
    if (folderPanel.store.getNodeById(folderId)) folderPanel.getView().selection.selectByIdOrAuto(folderId);
    this.#isMoving = false;
    if (folderId !== openFolder()?.id) {
      this.#listFolders();
      return;
    }
    for (const [name, term] of terms) mails.queryFilters.set(name, term);
    input.restore(search);
    if (!input.isEmpty || terms.length > 0) input.fire('refinesearch');
    if (this.isVisible()) this.panel?.folder.focus();
  }

  /** The panel floats at the end of the page: the keys that leave it lead back to the box. */
  #onPanelKey(event: KeyboardEvent, { sizeUnit, start }: FilterPanel): void {
    const { key, shiftKey, target } = event;
    if (key === 'Tab' && shiftKey && target === start.input) this.quicksearch?.focus();
    else if (key === 'Escape' || (key === 'Tab' && !shiftKey && target === sizeUnit.input)) this.hide();
    else return;
    event.preventDefault();
  }
}

function targetsFrom(folder: Folder): SearchChoice<SearchTarget>[] {
  const folders = getFolders();
  const others = [
    { name: tr('Inbox', 'mail'), value: folders.getInboxId() ?? '' },
    { name: tr('Sent', 'mail'), value: folders.getSentItemsId() ?? '' },
  ];
  const own = others.find(({ value }) => value === folder.id) ?? {
    name: nameBySubType(folder.subType) ?? folder.name,
    value: folder.id,
  };
  return [own, ...others.filter((one) => one !== own && one.value), { name: tr('All Folders', 'search'), value: true }];
}

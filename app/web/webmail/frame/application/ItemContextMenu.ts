import type { Menu } from '../../../ui/floating/Menu.ts';
import type { AbstractItemList } from '../../../ui/lists/AbstractItemList.ts';
import { type ListRecord, presentRecord } from '../../../ui/lists/ListData.ts';
import { MenuRowMark } from '../../../ui/lists/MenuRowMark.ts';
import { Source } from '../../../ui/Source.ts';

/** How long the list keeps the look of having the focus, which the menu has taken. */
const FOCUS_RETURNS_AFTER = 100;
const TAKES_TEXT = 'input, textarea, iframe, [contenteditable]';

/**
 * Ties a context menu to the rows of a list: holds the record for which it is open, and marks the records that a
 * command concerns.
 */
export class ItemContextMenu<R extends ListRecord> extends Source {
  /** Set while the menu is open, and until its click has been handled. */
  record: R | undefined;

  readonly #focus = this.timer(() => {
    this.#list.el.classList.remove('ctxMenuFocus');
    // what a command has opened keeps the keys
    if (!this.#mark.isMarked && !document.activeElement?.matches(TAKES_TEXT)) this.#list.focus();
  });
  readonly #mark: MenuRowMark<R>;
  readonly #list: AbstractItemList<R>;

  constructor(
    readonly menu: Menu,
    list: AbstractItemList<R>,
  ) {
    super();
    this.#list = list;
    this.own(menu);
    this.#mark = this.own(new MenuRowMark(list.getView()));
    menu.on('show', () => list.el.classList.add('ctxMenu'));
    menu.on('hide', () => this.#forget());
  }

  open(record: R, event: MouseEvent): void {
    this.menu.hide();
    this.record = record;
    this.#focus.cancel();
    this.#list.el.classList.add('ctxMenuFocus');
    this.#mark.begin(this.getRecords() ?? []);
    this.menu.showAt([event.clientX, event.clientY]);
    if (!this.menu.isOpen) this.#forget(); // nothing in it concerns this record
  }

  /** The records that a command concerns: the whole selection, if the row is part of it. */
  getRecords(): readonly R[] | undefined {
    if (!this.record) return undefined;
    const record = presentRecord(this.#list.getStore(), this.record);
    return this.#list.getSelectionModel().isSelected(record) ? this.#list.getSelection() : [record];
  }

  #forget(): void {
    this.record = undefined;
    this.#list.el.classList.remove('ctxMenu');
    this.#focus.restart(FOCUS_RETURNS_AFTER);
  }
}

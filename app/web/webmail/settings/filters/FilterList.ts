/*
 * Shows the filter rules as a list of cards and hands what the user does by pointer and keys to a
 * RuleEditing object, which has the rules and the one open editor. Changes come back through its
 * events: 'beforeclose' notes the focus, 'change' reloads the rows, and 'modechange' reveals the
 * editor. Most clicks wait a moment so that a double click can replace them. The order can be
 * changed only while no editor is open, by dragging or with Alt and a key.
 */
import { componentOf } from '../../../ui/Component.ts';
import { DragZone } from '../../../ui/drag/DragZone.ts';
import { ListDropZone, type RowDrag } from '../../../ui/drag/rowDrags.ts';
import { environment } from '../../../ui/environment.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { MenuItem } from '../../../ui/floating/MenuItem.ts';
import { tipAt, tips } from '../../../ui/floating/Tip.ts';
import { MemoryList } from '../../../ui/lists/ListData.ts';
import { RowView } from '../../../ui/lists/RowView.ts';
import { pressedRole } from '../../../ui/panel/keys.ts';
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import { unnamedRule } from '../../common/rules/FilterSaveHelper.ts';
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';
import type { AbstractFilterEditor } from './AbstractFilterEditor.ts';
import type { RuleRow } from './editorTypes.ts';
import type { RuleEditing } from './RuleEditing.ts';

/** So long a click waits for a second one. Milliseconds. */
const CLICK_TASK_DELAY = 200;
/**
 * Given to the drag zone and to the drop zone, which have to agree on it.
 */
const GROUP = 'filters';
const TEXT_FIELDS = '.textField .textbox, .textAreaField .textbox, .numberField .textbox';

/** Drags the pressed rule, also by a finger on its handle. */
class RuleDragZone extends DragZone<RowDrag<RuleRow>> {
  constructor(readonly view: RowView<RuleRow>) {
    super(view, { group: GROUP, getDragText: ({ records }) => nameOf(records[0]) });
  }

  protected override isHandle(press: PointerEvent): boolean {
    return hit(press, '.ruleHandle') !== null;
  }

  /**
   * Gives undefined when the press is in no row or the row isn't drawn, and then there is nothing
   * to drag.
   */
  protected override getDragData(press: PointerEvent): RowDrag<RuleRow> | undefined {
    const { view } = this;
    const row = view.getRecord(hit(press, '.ruleRow'));
    const item = row && view.getNode(row);
    return item && { copy: false, item, records: [row], view };
  }
}

/** Draws the rules as cards, one of them with its editor, and turns pointer and keys into requests to the editing. */
export class FilterList extends RowView<RuleRow> {
  static override readonly alias: string = 'filterslist';
  static override readonly cls: string = 'rowView filtersList';

  readonly #editing: RuleEditing<AbstractFilterEditor>;
  readonly #rows = this.own(new MemoryList<RuleRow>());
  readonly #dragZone = new RuleDragZone(this);
  readonly #clickTask = this.timer();
  /**
   * Looked up once for the list, because row() needs them for each card.
   */
  readonly #texts = {
    move: tr('Move', 'common'),
    remove: tr('Remove', 'common'),
    removeRule: tr('Remove this filter rule', 'Filters'),
  };
  /**
   * The row of the latest click. It tells whether a waiting click belongs to another row and
   * whether a double click may go on.
   */
  #clicked: RuleRow | undefined;
  /** Had the focus when its editor ended. */
  #focusedBefore: RuleRow | undefined;
  /**
   * Made at the first right click and then reused for all rows; #menuRow tells its items which
   * rule is meant.
   */
  #menu: { menu: Menu; rename: MenuItem; edit: MenuItem } | undefined;
  #menuRow: RuleRow | undefined;

  constructor(editing: RuleEditing<AbstractFilterEditor>) {
    super({
      itemId: 'filtersList',
      label: tr('Filters', 'settings'),
      selectable: false,
      loadMask: false,
      emptyText: emptyText(),
    });
    this.#editing = editing;
    this.el.tabIndex = -1; // takes the focus from the last rule that is removed
    this.bindStore(this.#rows);
    // Noted before the editor closes, because afterwards the focused element may be gone and its
    // row could no longer be found.
    this.listen(editing, 'beforeclose', () => (this.#focusedBefore = this.getRecord(document.activeElement)));
    this.listen(editing, 'change', () => this.#follow());
    this.listen(editing, 'modechange', () => this.#revealEditor());
    new ListDropZone(this, {
      group: GROUP,
      dropped: (other, position, { records: [row] }) => {
        void editing.move(row, position, other);
        this.#focusIn(row);
      },
    });
    tips(this, { delegate: '.ruleName, .readOnly input.textbox', onlyWhenCut: true, text: textOf });
    this.listen(this.el, 'pointerdown', (event) => this.#onPress(event));
    this.on('itemclick', (_, row, __, ___, event) => this.#onClick(row, event));
    this.on('itemdblclick', (_, row, __, ___, event) => void this.#onDoubleClick(row, event));
    this.on('itemcontextmenu', (_, row, __, ___, event) => this.#onContextMenu(row, event));
    this.listen(this.el, 'keydown', (event) => this.#onKey(event));
    // Listens in the capture phase, so a handler further down that stops the event can't hide the
    // press.
    this.listen(document, 'pointerdown', (event) => this.#onPressInPage(event), { capture: true });
  }

  protected override row(row: RuleRow): Markup {
    // The editor is drawn only in the card whose row is the very object that is open.
    const open = this.#editing.open?.row === row ? this.#editing.open : undefined;
    const name = nameOf(row);
    const { move, remove, removeRule } = this.#texts;
    // A closed rule shows its name as a button, and a rule being edited or renamed shows the name
    // field. In 'view' mode both are in the title, as a click on the button starts the renaming.
    const isEdited = open !== undefined && open.mode !== 'view';
    const label = html`<button type="button" class="ruleName" aria-expanded=${Boolean(open)}>${name}</button>`;
    return html`<div class="ruleCard">
      <div class="ruleHead">
        <button type="button" class="ruleHandle" tabindex="-1" title=${move}><span class="icon grip"></span></button>
        <button type="button" class="ruleMark" role="checkbox" aria-checked=${this.#editing.isEnabled(row)} aria-label=${name}></button>
        <div class="ruleTitle">${open ? child(open.editor.nameField) : nothing}${isEdited ? nothing : label}</div>
        ${open?.editor.headerPart ?? nothing}
        <button type="button" class="ruleRemove" tabindex=${isEdited ? -1 : nothing} title=${removeRule} aria-label="${remove} ${name}"><span class="icon delete"></span></button>
      </div>
      ${open ? child(open.editor) : nothing}
    </div>`;
  }

  /**
   * A disabled rule whose editor is in 'name' mode gets "ruleRow named switchedOff".
   */
  protected override rowCls(row: RuleRow): string {
    const { open } = this.#editing;
    const state = open?.row !== row ? 'closed' : open.mode === 'name' ? 'named' : 'open';
    return `ruleRow ${state} ${this.#editing.isEnabled(row) ? '' : 'switchedOff'}`;
  }

  #follow(): void {
    const focused = this.#focusedBefore ?? this.getRecord(document.activeElement);
    this.#focusedBefore = undefined;
    // Taken before the reload, when a removed row can still be found. If the last of three rows
    // (2) goes, its id is unknown afterwards, place 2 is empty, and the focus moves to place 1. An
    // emptied list takes the focus itself.
    const at = focused ? this.#rows.indexOf(focused) : -1;
    this.#rows.loadRecords(this.#editing.rows);
    // While an editor is open, rules can't be dragged; a press on the handle shows a tip instead.
    if (this.#editing.open) this.#dragZone.lock();
    else this.#dragZone.unlock();
    if (!focused || this.el.contains(document.activeElement)) return;
    // the focus has gone with an editor or a row
    const next = this.#rows.getById(focused.id) ?? this.#rows.getAt(at) ?? this.#rows.getAt(at - 1);
    if (next) this.#focusIn(next);
    else this.focus();
  }

  #revealEditor(): void {
    const { open } = this.#editing;
    if (!open) return;
    open.editor.update();
    this.scrollToRow(open.row);
    // an error box that is open would return the focus to the closed editor
    if (msg().isOpen) msg().focusOnClose = open.editor;
    else open.editor.focus();
  }

  /**
   * `part` is a class name within the card. If the row or the part isn't drawn, nothing happens.
   */
  #focusIn(row: RuleRow, part = 'ruleName'): void {
    this.getNode(row)?.querySelector<HTMLElement>(`.${part}`)?.focus();
  }

  // --- pointer

  #onPress(event: MouseEvent): void {
    if (this.#editing.open && hit(event, '.ruleHandle')) showOrderTip(event.clientX, event.clientY);
  }

  /** A name that is changed while its rule is viewed is saved by a press outside the rows. */
  #onPressInPage(event: Event): void {
    // Presses in a row, in a floating layer or on a check box don't count. Only 'renaming' is
    // ended this way; a rule in 'edit' mode stays open.
    if (this.#editing.open?.mode !== 'renaming' || hit(event, '.ruleRow, .floatingLayer, [type="checkbox"]')) return;
    void this.#editing.save();
  }

  #onClick(row: RuleRow, event: MouseEvent): void {
    const editing = this.#editing;
    const isOpen = editing.open?.row === row;
    // Chosen by the state at the time of the click, although it may run only after the delay.
    const run = this.#actionOf(row, event);
    // A click on another row carries out the waiting one at once, so clicking A and quickly B acts
    // on both. A second click on the same row drops the waiting one and starts the delay anew.
    if (this.#clicked !== row) this.#clickTask.flush();
    this.#clicked = row;
    this.#clickTask.cancel();
    if (!run) return;
    // a key can't double-click, and the mark of an open rule is a field of its editor
    if (event.detail === 0 || (isOpen && hit(event, '.ruleMark'))) void run();
    // the save that the click's press has started may have failed by then, and its error be showing
    else this.#clickTask.restart(CLICK_TASK_DELAY, () => this.live && !this.el.closest('[inert]') && void run());
  }

  #actionOf(row: RuleRow, event: Event): (() => Promise<void>) | undefined {
    const editing = this.#editing;
    if (hit(event, '.ruleMark')) return () => editing.toggleEnabled(row);
    if (hit(event, '.ruleRemove')) return () => editing.remove(row);
    const isOnName = hit(event, '.ruleName');
    // The name of an open rule starts renaming, while that of a closed rule falls through to
    // opening it.
    if (isOnName && editing.open?.row === row) return () => editing.rename(row);
    // Tests the target itself, not its ancestors, so a click on a field inside the card doesn't
    // open or close the rule.
    const isGround = event.target instanceof Element && event.target.matches('.ruleCard, .ruleHead, .ruleTitle');
    return isOnName || isGround ? () => editing.toggleOpen(row) : undefined;
  }

  async #onDoubleClick(row: RuleRow, event: MouseEvent): Promise<void> {
    // Without this the second click would still toggle or rename the rule after the double click.
    this.#clickTask.cancel();
    const isOnControl = hit(event, '.ruleMark, .ruleRemove, .ruleTitle .field, .webmailButton');
    if (this.#clicked !== row || isOnControl || this.#editing.open?.mode === 'edit') return;
    // Looked up before the mode changes and focused afterwards if it still exists, so the user
    // goes on in the field that was double-clicked.
    const field = componentOf(hit(event, TEXT_FIELDS));
    await this.#editing.edit(row);
    if (field?.live) field.focus();
  }

  #onContextMenu(row: RuleRow, event: MouseEvent): void {
    // An editable text field keeps the browser's own menu.
    if (hit(event, TEXT_FIELDS)?.matches(':read-write')) return;
    event.preventDefault();
    // On these controls no menu appears at all, as the browser's one is already prevented.
    if (hit(event, '.comboBox, .checkboxField, .radioGroup, .webmailButton, .ruleRemove')) return;
    const { edit, menu, rename } = (this.#menu ??= this.#createMenu());
    const { open } = this.#editing;
    // A closed rule counts as viewed, so it offers both renaming and editing.
    const mode = open?.row === row ? open.mode : 'view';
    rename.setVisible(mode === 'view');
    edit.setVisible(mode !== 'edit');
    this.#menuRow = row;
    menu.showAt([event.clientX, event.clientY]);
  }

  #createMenu() {
    // The itemId is also the name of the RuleEditing method that the item calls, so the two must
    // stay equal. #menuRow is read when the item runs, not when the menu is made.
    const item = (itemId: 'rename' | 'edit' | 'remove', text: string, iconCls: string) =>
      new MenuItem({ itemId, text, iconCls, run: () => this.#menuRow && this.#editing[itemId](this.#menuRow) });
    const rename = item('rename', tr('Rename', 'common'), 'textFormat');
    const edit = item('edit', tr('Edit', 'common'), 'edit');
    const remove = item('remove', tr('Remove', 'common'), 'delete');
    return { menu: this.own(new Menu({ itemId: 'filterMenu', items: [rename, edit, remove] })), rename, edit };
  }

  // --- keys

  #onKey(event: KeyboardEvent): void {
    const mode = this.#editing.open?.mode;
    // Without an open editor there is no role, and the key can only be an arrow or the like.
    const role = mode && pressedRole(event, true);
    // behind the name of a closed rule comes the mark of another one, which Enter would switch off
    const leavesName = mode === 'name' && event.key === 'Tab' && !event.shiftKey && hit(event, TEXT_FIELDS);
    // Cancelling works in each open mode, saving by key not in 'view'. A key that nothing here
    // uses returns early and keeps its normal effect.
    if (role === 'isCancel') this.#editing.cancel();
    else if (leavesName || (role === 'isDefault' && mode !== 'view')) void this.#editing.save();
    else if (!this.#useArrow(event)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** Arrows lead to the same button of another row; with Alt they move the rule. */
  #useArrow(event: KeyboardEvent): boolean {
    const button = hit(event, '.ruleHandle, .ruleMark, .ruleName, .ruleRemove');
    const row = this.getRecord(button);
    if (!button || !row) return false;
    const at = this.#rows.indexOf(row);
    const places: Record<string, number> = {
      ArrowUp: at - 1,
      ArrowDown: at + 1,
      Home: 0,
      End: this.#rows.getCount() - 1,
    };
    // Keys other than these four are left to the caller, which lets them pass.
    if (!Object.hasOwn(places, event.key)) return false;
    const other = this.#rows.getAt(places[event.key]);
    // At either end of the list the key counts as used although nothing moves, so the page doesn't
    // scroll instead.
    if (!other || other === row) return true;
    const { left, top } = button.getBoundingClientRect();
    // className fits as the `part` because each of these buttons has exactly one class: from a
    // 'ruleMark' the focus goes to the mark of the other row.
    if (!event.altKey) this.#focusIn(other, button.className);
    else if (this.#editing.open) showOrderTip(left, top);
    else {
      // The side depends on the direction. In a list of four, Alt+End on row 1 moves it after row
      // 3, and Alt+Home moves it before row 0.
      void this.#editing.move(row, places[event.key] < at ? 'before' : 'after', other);
      this.scrollToRow(row);
    }
    return true;
  }
}

/**
 * An empty description also gets the substitute name, not just a missing one.
 */
const nameOf = ({ rule }: RuleRow): string => rule.description || unnamedRule();

/**
 * The text of an input is in its value; its textContent would be empty.
 */
const textOf = (element: HTMLElement) => (element instanceof HTMLInputElement ? element.value : element.textContent);

/**
 * Finds the target itself or its nearest ancestor that matches. An event whose target is no
 * element, such as the document, gives null.
 */
function hit({ target }: Event, selector: string): Element | null {
  return target instanceof Element ? target.closest(selector) : null;
}

function showOrderTip(x: number, y: number): void {
  tipAt([x, y], tr('Close the filter before you change the order.', 'Filters'));
}

function emptyText(): Markup {
  if (environment.look === 'older') return tr('No filters', 'tasks');
  return html`<span class="icon filters-icon" aria-hidden="true"></span><p>${tr('Empty', 'tasks', { t_comment: 'there are no filter rules' })}</p>`;
}

/**
 * The key has to match the static alias, which is all lower case here.
 */
declare global {
  interface ComponentAliases {
    filterslist: FilterList;
  }
}

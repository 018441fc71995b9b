/*
 * Asks for a target folder and has the server move or copy all mails of the source in one call.
 * With a count of 0 the constructor only offers OK; otherwise it adds a picker or a tree,
 * depending on the look, and both report to the same `choose` callback, which keeps the target and
 * switches the start button. That button runs `#start`, which remembers the target, waits for
 * `#send` under the load mask and then closes. The remembered targets are shared by all dialogs of
 * the page, but only the tree proposes them.
 */
import { Button } from '../../../../ui/buttons/Button.ts';
import { Component } from '../../../../ui/Component.ts';
import { environment } from '../../../../ui/environment.ts';
import { FloatingPanel } from '../../../../ui/floating/FloatingPanel.ts';
import type { HandledKeys } from '../../../../ui/panel/keys.ts';
import { html, type Markup } from '../../../../ui/render.ts';
import { Folders, Mails } from '../../../api/api.ts';
import { attempt } from '../../../api/calls/attempt.ts';
import { loadMask } from '../../../frame/application/LoadMask.ts';
import { asMarkup } from '../../../locale/markup.ts';
import { type TranslatedMarkup, t_tr, tr, trLater } from '../../../locale/translate.ts';
import type { Folder } from '../data/Folder.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import { MoveCopyAllStore } from '../data/MoveCopyAllStore.ts';
import { FilterFoldersCombo } from '../picker/FilterFoldersCombo.ts';
import type { FolderTree } from './FolderTree.ts';
import { MoveCopyFolderTree } from './MoveCopyFolderTree.ts';
import './MoveCopyAll.css';

export interface MoveCopyAllConfig {
  /**
   * The tree from which the command came: it supplies the folders, and it raises the event after a
   * move.
   */
  panel: FolderTree;
  source: FolderNode;
  isMove: boolean;
  /** How many mails there are. */
  count: number;
}

/** So many milliseconds a big folder may take. */
const LONG_TIMEOUT = 999_999;

/** The number of mails from which on the user is told how long it may take. */
const DURATIONS: readonly [moreThan: number, text: () => string][] = [
  [200_000, trLater('It may take several hours.', 'movecopyall')],
  [50_000, trLater('It may take tens of minutes.', 'movecopyall')],
  [5000, trLater('It may take several minutes.', 'movecopyall')],
  [500, trLater('It may take some time.', 'movecopyall')],
];

/**
 * The limits run from high to low, so the first one exceeded is the largest. A limit itself
 * doesn't count: 5000 fails `> 5000` and gets the text for 500, while 5001 takes several minutes.
 * With 500 mails or fewer the text is empty.
 */
export function durationText(count: number): string {
  return DURATIONS.find(([moreThan]) => count > moreThan)?.[1]() ?? '';
}

/** The last targets, one for moves and one for copies, until the page is loaded anew. */
const lastTargets = new Map<boolean, string>();

/**
 * A fixed piece of markup as a component, so that it can be added among the others. In this module
 * the name hides the global `Text` of the DOM.
 */
class Text extends Component {
  readonly #text: Markup;

  constructor(text: Markup, cls = '') {
    super({ cls });
    this.#text = text;
  }

  protected override template() {
    return html`${this.#text}`;
  }
}

/** Asks where all mails of a folder are to go, and has the server move or copy them as a whole. */
export class MoveCopyAll extends FloatingPanel {
  static override readonly alias: string = 'movecopyall';
  static override readonly cls: string = 'panel floatingPanel moveCopyAll';
  static override readonly handleKeys: HandledKeys = true;

  readonly #config: MoveCopyAllConfig;
  #target: Folder | undefined;
  /**
   * Never set back: `#start` closes the dialog even when the server has refused, so there is no
   * second try in the same one.
   */
  #isStarted = false;

  constructor(config: MoveCopyAllConfig) {
    const { count, isMove, source } = config;
    super({ alignOrder: ['right', 'bottom', 'top', 'left'] });
    this.#config = config;
    this.el.setAttribute('aria-label', isMove ? moveAll() : copyAll());
    if (environment.look === 'newer') this.setTitle(isMove ? moveAll() : copyAll());
    this.add(new Text(asMarkup(titleText(isMove, count, source.name)), 'moveCopyTitle'));
    // This branch ends the constructor early: without a start button or a choice of folders,
    // `#target` stays undefined and nothing can be sent.
    if (count === 0) {
      this.el.classList.add('isEmpty');
      this.add(new Text(tr('The folder is empty. No action will be performed.', 'movecopyall')));
      const ok = new Button({ text: tr('OK', 'common'), isCancel: true, isDefault: true });
      this.footer.add(ok).on('click', () => this.close());
      this.defaultFocus = ok;
      return;
    }
    this.footer.add(new Text(durationText(count), 'duration'));
    const start = new Button({
      text: isMove ? tr('Move', 'common') : tr('Copy', 'common', { t_comment: 'a verb' }),
      isDefault: true,
    });
    this.footer.add(start).on('click', () => void this.#start());
    this.footer.add(new Button({ text: tr('Cancel', 'common'), isCancel: true })).on('click', () => this.close());
    // The source can't be its own target: choosing it counts as choosing nothing, and disables the
    // button. The folders are compared as objects, so the picker and the tree must hand out the
    // same ones that the nodes hold.
    const choose = (folder: Folder | undefined) => {
      this.#target = folder === source.folder ? undefined : folder;
      start.setDisabled(!this.#target);
    };
    // Both helpers call `choose` at once with what is selected already, so the start button must
    // exist by now. Without that first call the button would stay enabled with no target behind it
    // until the user changes something.
    this.defaultFocus = environment.look === 'newer' ? this.#addPicker(choose) : this.#addTree(choose);
  }

  /** The mask that covers the client meanwhile must not close the dialog by a press. */
  override isAutoHideAllowed(): boolean {
    return !this.#isStarted;
  }

  #addPicker(choose: (folder: Folder | undefined) => void): Component {
    const { folders } = this.#config.panel.store;
    const picker = this.add(
      new FilterFoldersCombo({ itemId: 'copytargetFolder', folders, label: selectText(), labelAbove: true }),
    );
    picker.on('change', () => choose(picker.target?.folder));
    choose(picker.target?.folder);
    return picker;
  }

  #addTree(choose: (folder: Folder | undefined) => void): Component {
    const { isMove, panel, source } = this.#config;
    this.add(new Text(selectText()));
    // Moves and copies are remembered apart. After a move to Trash, the next move proposes Trash,
    // but a copy doesn't. Before the first one there is nothing to propose, and the tree falls
    // back to the first selectable folder.
    const store = this.own(new MoveCopyAllStore(panel.store.folders, source.folder, lastTargets.get(isMove)));
    const tree = this.add(new MoveCopyFolderTree(store));
    tree.getSelectionModel().on('selectionchange', () => choose(tree.getSelectionFolder()));
    choose(tree.getSelectionFolder());
    return tree;
  }

  async #start(): Promise<void> {
    const { isMove, source } = this.#config;
    const target = this.#target;
    // Nothing is awaited between this check and setting the flag, so a second press can't slip in
    // between.
    if (!target || this.#isStarted) return;
    this.#isStarted = true;
    // Remembered before the answer is known, so the folder is proposed again even after a failure.
    lastTargets.set(isMove, target.id);
    const text = isMove ? tr('Moving all messages…', 'mail') : tr('Copying all messages…', 'mail');
    // A refused call makes `#send` return early rather than throw, so the dialog closes in that
    // case too.
    await loadMask.during(text, this.#send(source.folder, target));
    this.close();
  }

  async #send(source: Folder, target: Folder): Promise<void> {
    const { isMove, panel } = this.#config;
    // Mails that are moved to the deleted or junk folder are marked as read first. This has to
    // happen while they are still in the source, as the call names only that folder. If it fails,
    // nothing is moved. Copies skip it, because it would change the mails that stay behind.
    const goesAway = target.subType === 'FSubDeletedItems' || target.subType === 'FSubJunkEmail';
    if (isMove && goesAway && !(await attempt(Mails.setAllSeen({ folderId: source.id }))).ok) return;
    const order = { sourceId: source.id, destId: target.id, doMove: isMove };
    // The timeout is close to 17 minutes, as the server handles the whole folder within this one
    // call.
    const { ok } = await attempt(Folders.copyAllMessages(order, { timeout: LONG_TIMEOUT }));
    // A copy leaves the source as it was, so only a successful move has something to tell the
    // client.
    if (!ok || !isMove) return;
    // The client doesn't ask the server again: listeners of the tree learn that the folder has
    // been emptied, and its unread count is set to 0 here.
    panel.fire('localremoveall', source.id);
    panel.store.folders.setUnreadCount(source.id, 0);
  }
}

/**
 * These are functions so that the texts are looked up when a dialog is built, not while the module
 * loads.
 */
const selectText = () => tr('Select destination folder:', 'movecopyall');
const moveAll = () => tr('Move All Messages', 'movecopyall');
const copyAll = () => tr('Copy All Messages', 'movecopyall');

/**
 * The placeholders differ between the two cases: without mails `%1` is the folder, otherwise `%1`
 * is the count and `%2` the folder. The count also picks the word in brackets, so 3 mails in Inbox
 * give "move 3 messages from folder Inbox."
 */
function titleText(isMove: boolean, count: number, name: string): TranslatedMarkup {
  if (count === 0) {
    return isMove
      ? t_tr('You are about to move all messages from folder <b>%1</b>.', 'movecopyall', { t_args: [name] })
      : t_tr('You are about to copy all messages from folder <b>%1</b>.', 'movecopyall', { t_args: [name] });
  }
  const values = { t_args: [count, name], t_pluralityBy: count };
  return isMove
    ? t_tr('You are about to move <b>%1</b> [message|messages] from folder <b>%2</b>.', 'movecopyall', values)
    : t_tr('You are about to copy <b>%1</b> [message|messages] from folder <b>%2</b>.', 'movecopyall', values);
}

declare global {
  interface ComponentAliases {
    movecopyall: MoveCopyAll;
  }
}

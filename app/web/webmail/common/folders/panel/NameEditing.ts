import { lockDrags, unlockDrags } from '../../../../ui/drag/DragZone.ts';
import { Source } from '../../../../ui/Source.ts';
import { whenTypingPauses } from '../../../../ui/typing.ts';
import type { CallErrors } from '../../../api/calls/types.ts';
import { ErrorCodeNotPermitted } from '../../../api/catalogue/consts.ts';
import { msg } from '../../../frame/application/Msg.ts';
import { appUnloadHandler, locator } from '../../../frame/navigation/navigation.ts';
import { normalizeServerErrors } from '../../../frame/utils/errors.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import { FolderEditor } from './FolderEditor.ts';
import type { FolderTree } from './FolderTree.ts';
import type { FolderTreeView } from './FolderTreeView.ts';
import { findNameFault } from './folderName.ts';

/** Milliseconds. */
const COMPLETES_AFTER_LEAVING = 10;
const GOES_ON_AFTER_BOX = 100;
const OPENS_AFTER_SAVE = 150;

/**
 * Edits the names of folders in their rows. One name at a time is edited, and one is being saved; a refused one is
 * opened again to be corrected.
 */
export class NameEditing extends Source {
  readonly editor = this.own(new FolderEditor());

  #node: FolderNode | undefined;
  /** The module in which the user has typed: an error leads back there. */
  #module: string | undefined;
  #isSaving = false;
  /** Opens the name that the user wants to edit next, which waits until the last one is saved. */
  #next: (() => void) | undefined;
  /** False while an error message about the name is open. */
  #mayLeave = true;
  /** The user has left the name by a press on a row, and goes on with what he sees there. */
  #goesOnInTree = false;
  readonly #leaving = this.timer(() => this.editor.completeEdit());
  readonly #panel: FolderTree;

  constructor(panel: FolderTree) {
    super();
    this.#panel = panel;
    const { editor } = this;
    editor.on('beforecomplete', (_, value) => this.#accepts(value));
    editor.on('complete', (_, value) => void this.#save(value));
    editor.on('canceledit', () => this.#cancel());
    editor.field.on('blur', () => {
      if (this.#mayLeave) this.#leaving.restart(COMPLETES_AFTER_LEAVING);
    });
    this.own(() => this.#free());
    this.own(appUnloadHandler.addListener({ onBeforeUnload: () => !this.isEditing }));
    // who does something else while a name waits has gone on, and it would take the next keys
    const callOff = ({ target, type }: Event) => {
      // keys in the tree may already be meant for the name
      const isInTree = type === 'keydown' && target instanceof Node && panel.el.contains(target);
      if (this.#isSaving && !isInTree) this.#next = undefined;
    };
    for (const name of ['framepress', 'keydown', 'pointerdown']) {
      this.listen(document, name, callOff, { capture: true });
    }
    const view = panel.getView();
    this.listen(view, 'itemmousedown', () => {
      this.#goesOnInTree = true;
    });
    // the row may be another element after the user has scrolled away and back
    this.listen(view, 'userscroll', () => {
      const element = this.#node && nameElement(view, this.#node);
      if (element && element !== editor.element) editor.moveTo(element);
    });
  }

  get isEditing(): boolean {
    return this.editor.editing;
  }

  /** Creates a folder now, or after the name that is being saved has been accepted. */
  create(parent: FolderNode, position: number): void {
    this.#whenSaved(() => this.#edit(this.#panel.createNewRecord(parent, position)));
  }

  /** Lets the user rename a folder, with the same wait. */
  open(node: FolderNode, name?: string): void {
    this.#whenSaved(() => this.#edit(node, name));
  }

  #whenSaved(edit: () => void): void {
    if (this.isEditing) return;
    if (this.#isSaving) this.#next = edit;
    else edit();
  }

  #edit(node: FolderNode, name = node.folder.name): void {
    const element = this.#showName(node);
    if (!element) {
      this.#panel.store.dropNew(node);
      this.#openNext();
      return;
    }
    this.#node = node;
    this.#mayLeave = true;
    this.#goesOnInTree = false;
    this.#module = locator.getLocation()[0];
    this.#panel.setTargetFolder(node);
    this.#panel.store.setAllowRefresh(false);
    lockDrags();
    this.editor.startEdit(element, name);
  }

  /** Brings the name into view; none when the folder has gone. */
  #showName(node: FolderNode): HTMLElement | undefined {
    const view = this.#panel.getView();
    if (this.#panel.store.getNode(node.folder) !== node || !view.live) return undefined;
    view.showRow(node);
    return nameElement(view, node);
  }

  #accepts(value: string): boolean {
    const fault = findNameFault(value);
    if (!fault) return true;
    if (!this.#panel.live) return false; // the panel isn't visible, so the editor gives up
    const { texts } = this.#panel;
    this.#mayLeave = false;
    msg().cantBeDone(texts.INVALID_FOLDER_NAME_TITLE, texts.ERROR_MESSAGES[fault], () => {
      this.after(GOES_ON_AFTER_BOX, () => {
        this.#mayLeave = true;
        this.editor.focus();
      });
    });
    return false;
  }

  async #save(value: string): Promise<void> {
    const node = this.#node;
    const name = value.trim();
    if (!node || (!node.folder.phantom && name === node.folder.name)) {
      this.#free();
      this.#openNext();
      return;
    }
    const before = node.folder.name;
    this.#isSaving = true;
    const saving = this.#panel.saveName(node, name);
    this.#free(); // the row shows the new name by now, perhaps far away
    if (!this.#goesOnInTree) this.#panel.getView().showRow(node);
    const { errors, successful } = await saving;
    if (this.destroyed) return;
    if (successful && this.#next) {
      this.after(OPENS_AFTER_SAVE, () => {
        this.#isSaving = false;
        this.#openNext();
      });
      return;
    }
    this.#isSaving = false;
    if (!successful) this.#mend(node, { before, errors, name });
  }

  #openNext(): void {
    const next = this.#next;
    this.#next = undefined;
    // who types elsewhere by now has gone on, and the name would swallow the next letters: it is called off
    if (next) whenTypingPauses(() => this.#whenSaved(next))?.();
  }

  /** Shows why the server has refused a name, and opens it again. */
  #mend(node: FolderNode, { before, errors, name }: { before: string; errors?: CallErrors; name: string }): void {
    const panel = this.#panel;
    const [first] = errors ? normalizeServerErrors(errors) : [];
    // the Outbox can't be renamed at all, so the editor needn't open again
    const isHopeless = first?.code === ErrorCodeNotPermitted && before === 'Outbox';
    panel.hideContextMenu();
    if (this.#module && locator.getLocation()[0] !== this.#module) locator.go({ module: this.#module });
    const goOn = () =>
      this.after(GOES_ON_AFTER_BOX, () => {
        if (isHopeless) this.#openNext();
        else this.open(node, name);
      });
    if (errors) msg().serverErrors(errors, goOn, undefined, panel.texts.INVALID_FOLDER_NAME_TITLE);
    else goOn();
  }

  #cancel(): void {
    const node = this.#node;
    this.#next = undefined;
    if (node) this.#panel.store.dropNew(node);
    this.#free();
  }

  /** The tree may move again. */
  #free(): void {
    if (!this.#node) return;
    this.#node = undefined;
    unlockDrags();
    this.#panel.store.setAllowRefresh(true);
  }
}

function nameElement(view: FolderTreeView, node: FolderNode): HTMLElement | undefined {
  return view.getNode(node)?.querySelector<HTMLElement>('.folderName') ?? undefined;
}

/*
 * Lets the user name a new folder or rename an existing one in a window. Saving first checks the
 * text locally, then has the folder panel write it; success closes the window, while a refusal
 * shows the error and keeps the text for another try. During the write a flag blocks closing, and
 * the fields and the save button are locked with it. A new folder gets its row in the store before
 * the write, and loses it again if the write fails.
 */
import { Button } from '../../../../ui/buttons/Button.ts';
import { Component } from '../../../../ui/Component.ts';
import { type Choice, ComboBox } from '../../../../ui/fields/ComboBox.ts';
import { TextField } from '../../../../ui/fields/TextField.ts';
import { Window } from '../../../../ui/floating/Window.ts';
import { html } from '../../../../ui/render.ts';
import { appUnloadHandler } from '../../../frame/navigation/navigation.ts';
import { translateNormalizeServerErrors } from '../../../frame/utils/errors.ts';
import { tr } from '../../../locale/translate.ts';
import type { FolderNode } from '../data/FolderNode.ts';
import type { FolderTree } from './FolderTree.ts';
import { findNameFault } from './folderName.ts';
import './FolderNameDialog.css';

/** A new folder goes below a parent; without one the folder gets another name. */
export type NameRequest = { parent: FolderNode } | { folder: FolderNode };

/** The error of a name, which screen readers read at once. */
class Fault extends Component {
  static override readonly cls: string = 'folderNameFault';
  #text = '';

  constructor() {
    super({ hidden: true });
    this.el.setAttribute('role', 'alert');
  }

  /**
   * An empty text hides the element, so the same call shows an error and takes it back.
   */
  say(text: string): void {
    this.#text = text;
    this.setVisible(text !== '');
    this.requestUpdate();
  }

  protected override template() {
    return this.#text;
  }
}

/** Asks for the name of a folder, and stays until the server has accepted it. */
export class FolderNameDialog extends Window {
  static override readonly alias: string = 'foldernamedialog';
  static override readonly cls: string = 'panel window createFolderDialog';

  readonly field: TextField;
  /** Where a new mail folder goes. */
  readonly nestedUnder: ComboBox<string> | undefined;

  readonly #panel: FolderTree;
  readonly #request: NameRequest;
  readonly #fault = new Fault();
  readonly #save: Button;
  /**
   * True while a write is on its way; `close` does nothing during that time.
   */
  #isSaving = false;

  constructor(panel: FolderTree, request: NameRequest) {
    // Kept in a constant because the compiler narrows `request` by it, below as well.
    const isNew = 'parent' in request;
    const words = wordsFor(isNew, panel.folderType === 'FCalendar');
    super({ title: words.title, width: 400, closable: true });
    this.#panel = panel;
    this.#request = request;
    this.field = this.add(
      new TextField({
        itemId: 'newFolderName',
        label: words.label,
        labelAbove: true,
        maxLength: 96,
        enforceMaxLength: true,
        selectOnFocus: true,
        validateOnBlur: false,
        value: isNew ? '' : request.folder.folder.name,
      }),
    );
    this.add(this.#fault);
    // Without this field `#nodeToSave` falls back on the parent in the request.
    if (isNew && panel.folderType === 'FMail') this.nestedUnder = this.add(createParentField(panel, request.parent));
    this.defaultFocus = this.field;

    // A new folder starts with an empty name, so there is nothing to save yet; a rename starts
    // with the current one.
    this.#save = this.footer.add(
      new Button({ cls: 'shownLast', text: words.button, isDefault: true, disabled: isNew }),
    );
    this.#save.on('click', () => void this.#send());
    this.footer.add(new Button({ text: tr('Cancel', 'common'), isCancel: true })).on('click', () => this.close());
    // An error belongs to the text it was found in, so a change clears it. The flag is checked
    // too, or a change during a write would enable the button again.
    this.field.on('change', (_, name) => {
      this.#fault.say('');
      this.#save.setDisabled(name === '' || this.#isSaving);
    });
    this.on('coverpress', () => this.close());
    this.own(appUnloadHandler.addListener({ onBeforeUnload: () => !this.field.isDirty() }));
  }

  /** What was typed stays until it is known whether the server takes it. */
  override close(): void {
    if (!this.#isSaving) super.close();
  }

  async #send(): Promise<void> {
    const typed = this.field.getValue();
    const fault = findNameFault(typed);
    if (fault) {
      this.#refuse(this.#panel.texts.ERROR_MESSAGES[fault]);
      return;
    }
    // The blanks around a name aren't saved: " Work " becomes "Work".
    const name = typed.trim();
    // A rename to the same name needs no call to the server; for the folder "Work", "Work " ends
    // here too.
    if ('folder' in this.#request && name === this.#request.folder.folder.name) {
      this.close();
      return;
    }
    this.#setSaving(true);
    const errors = await this.#write(name);
    // The window may have been destroyed during the wait, and its fields must not be touched then.
    if (this.destroyed) return;
    // This has to come before `close`, which ignores the call while the flag is set.
    this.#setSaving(false);
    // Compared with `undefined` because an empty string is also a failure, one without a text: the
    // window then stays open and shows no error.
    if (errors === undefined) this.close();
    else this.#refuse(errors);
  }

  /** Gives what the server has against the name. */
  async #write(name: string): Promise<string | undefined> {
    const panel = this.#panel;
    const node = this.#nodeToSave(name);
    const { errors, successful } = await panel.saveName(node, name);
    if (successful) {
      panel.getView().showRow(node); // the order may have put it far away
      return undefined;
    }
    // Each try at a new folder adds a row of its own, so the one that failed must go before the
    // next.
    panel.store.dropNew(node);
    return errors ? translateNormalizeServerErrors(errors).join('\n') : '';
  }

  #nodeToSave(name: string): FolderNode {
    if ('folder' in this.#request) return this.#request.folder;
    // The chosen folder may have left the store while the window was open; the parent in the
    // request then takes its place.
    const chosen = this.nestedUnder && this.#panel.store.getNodeById(this.nestedUnder.getValue());
    return this.#panel.createNewRecord(chosen ?? this.#request.parent, 0, name);
  }

  #setSaving(isSaving: boolean): void {
    this.#isSaving = isSaving;
    this.field.setReadOnly(isSaving);
    this.nestedUnder?.setReadOnly(isSaving);
    // Enabling the button again needs no look at the text: it passed the check before the write,
    // and the field was read-only since.
    this.#save.setDisabled(isSaving);
  }

  #refuse(text: string): void {
    this.#fault.say(text);
    this.field.focus();
  }
}

function wordsFor(isNew: boolean, isCalendar: boolean): { title: string; label: string; button: string } {
  if (isNew) {
    return isCalendar
      ? { title: tr('New Calendar', 'mail'), label: tr('New Calendar Name', 'mail'), button: tr('Create', 'mail') }
      : { title: tr('New Folder', 'mail'), label: tr('New Folder Name', 'mail'), button: tr('Create', 'mail') };
  }
  return isCalendar
    ? { title: tr('Rename Calendar', 'mail'), label: tr('Calendar Name', 'mail'), button: tr('Save', 'mail') }
    : { title: tr('Rename Folder', 'mail'), label: tr('Folder Name', 'mail'), button: tr('Save', 'mail') };
}

/** All folders in which one can be created, in the order and the steps of the tree. */
function createParentField(panel: FolderTree, parent: FolderNode): ComboBox<string> {
  const choices: Choice<string>[] = [];
  const depths = new Map<string, number>();
  // The callback collects and returns false each time, so that the search doesn't stop at a match
  // and goes through the whole tree.
  panel.store.find((node) => {
    if (panel.commandsOf(node).has('btnNewFolder')) {
      choices.push({ value: node.id, text: node.name });
      depths.set(node.id, node.depth);
    }
    return false;
  });
  return new ComboBox<string>({
    itemId: 'nestedUnderSelectCmp',
    label: tr('Nested under', 'mail', { t_comment: 'label before a choice: the folder in which the new one lies' }),
    labelAbove: true,
    value: parent.id,
    choices,
    // Each step of depth adds 16 pixels: depth 1 gives 0, depth 3 gives 32. A value without a
    // known depth counts as depth 1.
    row: ({ text, value }) =>
      html`<span class="text" style="padding-inline-start:${((depths.get(value) ?? 1) - 1) * 16}px">${text}</span>`,
  });
}

declare global {
  interface ComponentAliases {
    foldernamedialog: FolderNameDialog;
  }
}

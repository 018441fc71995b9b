/*
 * Shows the rights on a folder and works out what the user has changed in them, while the opener
 * does the loading and the writing. It calls `setData` once the rights are there, listens for
 * `save`, merges with `applyTo` and passes its request to `whileSaving`. A press on Save first
 * lets the picker settle open rows, then warns about delegates, and then either fires `save` or
 * closes the dialog when there is nothing to write. The rows are one list shared by this object,
 * the table and the picker, and `#known` holds the states that changes are measured against.
 */
import { Button } from '../../../../ui/buttons/Button.ts';
import { Filler } from '../../../../ui/buttons/Separator.ts';
import { Container } from '../../../../ui/Container.ts';
import { environment } from '../../../../ui/environment.ts';
import { ComboBox } from '../../../../ui/fields/ComboBox.ts';
import type { Floating } from '../../../../ui/floating/Floating.ts';
import { FloatingPanel, type Target } from '../../../../ui/floating/FloatingPanel.ts';
import { layer } from '../../../../ui/floating/layer.ts';
import { Menu } from '../../../../ui/floating/Menu.ts';
import { Window } from '../../../../ui/floating/Window.ts';
import { MemoryList } from '../../../../ui/lists/ListData.ts';
import { html, type Markup } from '../../../../ui/render.ts';
import { Source, type SourceEvents } from '../../../../ui/Source.ts';
import type * as api from '../../../api/api.ts';
import { msg } from '../../../frame/application/Msg.ts';
import { changeList } from '../../../frame/data/changeList.ts';
import { isSameDeep } from '../../../frame/data/mapping.ts';
import { FormMsg } from '../../../frame/notices/FormMsg.ts';
import { appInterface } from '../../../frame/start/AppInterface.ts';
import { settings } from '../../../frame/start/SettingsManager.ts';
import { getLoggedUserDomain } from '../../../frame/utils/ownerAddresses.ts';
import { tr } from '../../../locale/translate.ts';
import type { Folder } from '../data/Folder.ts';
import { PrincipalPicker } from './PrincipalPicker.ts';
import {
  keyOf,
  nameOf,
  type Permission,
  permissionsOf,
  publicAddressOf,
  rowsAgainstDelegates,
  rowsOf,
  type SharingRow,
} from './permissions.ts';
import { SharingList } from './SharingList.ts';
import './sharing.css';

export interface SharingEvents extends SourceEvents {
  /** There is something to write. The dialog stays: its opener closes it once the server has accepted. */
  save: [isRecursive: boolean];
}

export interface SharingConfig {
  folderName?: string;
  /** The rights can be given for all subfolders too. */
  hasSaveMenu?: boolean;
  /** The rows of the user's delegates are like any other. */
  ignoreDelegates?: boolean;
  /** "Public access" can be picked. */
  hasPublicLink?: boolean;
}

/**
 * Other languages, and an unset one, get the width of 550 from the constructor.
 */
const WIDTHS: Readonly<Partial<Record<string, number>>> = { hu: 570, ru: 600 };

/** The dialog for the rights on a folder: a modal window, or in the older look a popover beside the folder. */
export class Sharing extends Source {
  declare readonly events: SharingEvents;

  /** Owns this object, which ends when the dialog closes. */
  readonly dialog: Floating;

  readonly #config: SharingConfig;
  readonly #rows = this.own(new MemoryList<SharingRow>());
  readonly #list = new SharingList(this.#rows);
  readonly #picker: PrincipalPicker;
  readonly #add = new Button({
    itemId: 'btnAdd',
    cls: 'sharingAdd',
    text: tr('Add', 'common'),
    iconCls: 'addIcon',
    run: () => this.addNewItem(),
  });
  readonly #save: Button;
  /** The list as it was loaded, and as it was sent without an answer: the server may hold what came of either. */
  #known: Permission[][] = [];

  constructor(config: SharingConfig) {
    super();
    this.#config = config;
    const { folderName, hasPublicLink = false, hasSaveMenu } = config;
    const isNewer = environment.look === 'newer';
    // The newer look asks for the scope in a field beside the buttons; the older one puts the same
    // choice in a menu of the Save button. The field has to exist before the button, which reads
    // it when pressed.
    const scope = isNewer && hasSaveMenu ? createScopeField() : undefined;
    this.#save = this.#createSaveButton(scope);
    const cancel = new Button({
      itemId: 'btnCancel',
      text: tr('Cancel', 'common'),
      isCancel: true,
      run: () => this.dialog.close(),
    });
    const shared = {
      cls: 'sharingDialog',
      title: folderName
        ? titleFor(folderName)
        : tr('Sharing:', 'foldersubscribing', { t_comment: 'label before who else may use the folder' }),
      width: WIDTHS[settings.get('webmail.lang') ?? ''] ?? 550,
      items: [this.#list],
      defaultFocus: this.#add,
      handleKeys: true,
      autoFocus: false,
    };
    this.dialog = isNewer
      ? new Window({
          ...shared,
          closable: true,
          bottom: [this.#add],
          // in one row also where long words leave no room beside the field
          buttons: [
            ...(scope ? [scope] : []),
            new Container({ cls: 'sharingAnswers', layout: 'row', items: [cancel, this.#save] }),
          ],
        })
      : new FloatingPanel({
          ...shared,
          autoHide: false,
          alignOrder: ['right'],
          buttons: [this.#add, new Filler(), this.#save, cancel],
        });
    this.dialog.el.setAttribute('aria-labelledby', this.dialog.header.titleId);
    // Closing the dialog thus also ends the picker and the rows, which this object owns in turn.
    this.dialog.own(this);
    // Just the popover closes by a press beside it; the window has its close button instead.
    if (!isNewer) this.own(layer.onPressOutside(this.dialog, () => this.#onPressOutside()));

    // Made last, as it needs the list. The buttons above refer to `#picker` too, but they read it
    // when they are pressed.
    this.#picker = this.own(new PrincipalPicker(this.#rows, this.#list, hasPublicLink));
    this.#picker.on('tabout', () => this.#add.focus());
    this.#list.on('removeitem', (_, row) => this.removeItem(row));
    this.#setState('unloaded');
  }

  showBy(target: Target): void {
    if (this.dialog instanceof FloatingPanel) this.dialog.showBy(target);
    else this.dialog.show();
  }

  /** Until this is called nothing can be saved: the list would replace rights that were never shown. */
  setData(permissions: readonly api.FolderPermission[], folder: Folder): void {
    // Set before the rows are loaded, because the row for public access reads it while it is drawn
    // and a plain field causes no redraw.
    this.#list.publicAddress = publicAddressOf(folder, appInterface.getServerWithProtocol(), getLoggedUserDomain());
    this.#rows.loadRecords(rowsOf(permissions, this.#config.ignoreDelegates ?? false));
    // Taken from the rows and not from `permissions`, so that later comparisons are between lists
    // that went through the same conversion.
    this.#known = [this.getData()];
    this.#setState('ready');
  }

  getData(): Permission[] {
    return permissionsOf(this.#rows.getRange());
  }

  /** The user's changes, done to the rights that the server holds now. */
  applyTo(present: readonly api.FolderPermission[]): Permission[] {
    const rows = rowsOf(present, this.#config.ignoreDelegates ?? false);
    const own = this.getData();
    // Applies the differences between each known state and the dialog in turn. If Clara and Tove
    // were loaded and the user added Anna, then Anna is added to whatever `present` holds, and a
    // right that others have given or changed since stays.
    return this.#known.reduce((list, known) => changeList(known, own, list, keyOf), permissionsOf(rows));
  }

  addNewItem(): void {
    this.#picker.add();
  }

  removeItem(row: SharingRow): void {
    // Asked before the removal, since afterwards the focused button is no longer in the document.
    const hadFocus = this.#list.el.contains(document.activeElement);
    this.#picker.remove(row);
    if (hadFocus) this.#add.focus(); // the button that had the focus goes with its row
  }

  showLoadFailure(): void {
    this.dialog.el.classList.add('hasFailed');
    this.#list.setEmptyText(environment.texts.loadFailed);
  }

  /** Locks the dialog while the list is being saved; Cancel still closes. */
  async whileSaving<T extends { uncertain: boolean }>(saving: Promise<T>): Promise<T> {
    // Copied before the wait, as this is the state that the server may have stored if its answer
    // gets lost.
    const sent = this.getData();
    this.#setState('saving');
    this.dialog.mask(tr('Saving…', 'mail'));
    const outcome = await saving;
    // Cancel can have closed the dialog during the wait; there is nothing left to unlock then.
    if (this.destroyed) return outcome;
    if (outcome.uncertain) this.#known.push(sent);
    this.dialog.unmask();
    this.#setState('ready');
    return outcome;
  }

  get #isChanged(): boolean {
    // One differing state is enough. After a save without an answer there are two: a list that
    // equals the sent one still differs from the loaded one, so Save writes it again instead of
    // closing.
    return this.#known.some((known) => !isSameDeep(known, this.getData()));
  }

  #setState(state: 'unloaded' | 'ready' | 'saving'): void {
    for (const button of [this.#add, this.#save]) button.setDisabled(state !== 'ready');
    if (state === 'saving' && this.#list.el.contains(document.activeElement)) this.#save.focus();
    // An inert list takes no clicks and no focus, so the user can't change a right between the
    // sending and the answer.
    this.#list.el.inert = state === 'saving';
    this.dialog.el.classList.toggle('unloaded', state === 'unloaded');
  }

  #createSaveButton(scope: ComboBox<string> | undefined): Button {
    // The waiting part comes first: the check for delegates needs rows that have their persons.
    const save = (isRecursive: boolean) => this.#picker.whenSettled(() => this.#checkDelegates(isRecursive));
    const button = { itemId: 'btnSave', text: tr('Save', 'common') };
    if (scope || !this.#config.hasSaveMenu) {
      // Without a scope field the value is undefined, which means this folder alone.
      const run = () => save(scope?.getValue() === 'btnSaveForAllSubfolder');
      return new Button({ ...button, cls: 'looksDefault', isDefault: !scope, run });
    }
    const items = scopes().map(({ text, value }) => ({
      itemId: value,
      text,
      // The value serves as the button's id as well; any entry but 'btnSaveOnly' includes the
      // subfolders.
      run: () => save(value !== 'btnSaveOnly'),
    }));
    return new Button({ ...button, cls: 'looksDefault', menu: new Menu({ items }) });
  }

  #checkDelegates(isRecursive: boolean): void {
    // The set joins equal names, so that the text names each once and its plural follows the
    // number of names shown.
    const names = [...new Set(rowsAgainstDelegates(this.#rows.getRange()).map(nameOf))];
    if (names.length === 0) {
      this.#notifySave(isRecursive);
      return;
    }
    const text = tr("%1 [is|are] already your [delegate|delegates], you can't change sharing rights.", 'sharing', {
      t_args: [names.join(', ')],
      t_pluralityBy: names.length,
    });
    // A notice and no question: the save goes on after it.
    msg().alert(tr('Cannot update user rights', 'sharing'), text, () => this.#notifySave(isRecursive));
  }

  #notifySave(isRecursive: boolean): void {
    // A save for all subfolders is sent even with an unchanged list, because the subfolders can
    // have other rights than this folder.
    if (isRecursive || this.#isChanged) this.fire('save', isRecursive);
    else this.dialog.close();
  }

  /** The question covers the dialog, which therefore gets no further press. */
  #onPressOutside(): void {
    if (!this.dialog.isOpen) return;
    // Typed text that has no person yet isn't part of `getData`, so it is asked for separately
    // before the dialog closes without a question.
    if (!this.#isChanged && !this.#picker.hasText) this.dialog.close();
    else FormMsg.showChangesWillBeLostConfirm((answer) => answer === 'yes' && this.dialog.close());
  }
}

/**
 * A function, so that the texts are translated when a dialog is made and not when the module is
 * loaded.
 */
const scopes = () => [
  { value: 'btnSaveOnly', text: tr('Only for this folder', 'sharing') },
  { value: 'btnSaveForAllSubfolder', text: tr('Also for all subfolders', 'sharing') },
];

const createScopeField = () =>
  new ComboBox<string>({
    cls: 'sharingScope',
    label: tr('Security', 'sharing', {
      t_comment: 'label of the choice "Only for this folder" or "Also for all subfolders"',
    }),
    value: 'btnSaveOnly',
    choices: scopes(),
  });

function titleFor(folderName: string): Markup {
  // Stands in for the name while the text is translated, and marks where to cut it. 'Share %1
  // with:' gives 'Share ' and ' with:', between which the name gets its own markup; `bdi` keeps a
  // name in a right-to-left script from reordering the words around it.
  const place = '\u0000';
  const [before, after] = tr('Share %1 with:', 'sharing', {
    t_args: [place],
    t_comment: '%1 is the name of a folder',
  }).split(place);
  return html`${before}<i><bdi>${folderName}</bdi></i>${after}`;
}

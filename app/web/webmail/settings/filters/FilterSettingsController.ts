/*
 * Connects the rule list and its editors to the settings module. RuleEditing holds the rows and
 * the one open editor; the controller gives it the means to create an editor, ask about unsaved
 * input and mask the screen, and turns the editor's events back into calls on it. Requests to
 * load, save, reset or leave the page end in that same object.
 */
import { filterSaveHelper } from '../../common/rules/FilterSaveHelper.ts';
import { msg } from '../../frame/application/Msg.ts';
import type { LocationParts } from '../../frame/navigation/Locator.ts';
import { appUnloadHandler, locator } from '../../frame/navigation/navigation.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import type { AbstractFilterEditor } from './AbstractFilterEditor.ts';
import type { RuleRow } from './editorTypes.ts';
import { FilterEditor } from './FilterEditor.ts';
import { FilterSettingsPanel } from './FilterSettingsPanel.ts';
import { RuleEditing } from './RuleEditing.ts';
import { SieveFilterEditor } from './SieveFilterEditor.ts';

/** Joins the editing of rules to the settings module: editors, questions, masks and the ways out. */
export class FilterSettingsController extends AbstractSettingsController<FilterSettingsPanel> {
  readonly #editing: RuleEditing<AbstractFilterEditor>;

  constructor() {
    // These callbacks use `this`, which can't be read before super() returns. As arrow functions
    // they read it only when called, so RuleEditing must not call them from its constructor.
    const editing = new RuleEditing<AbstractFilterEditor>(filterSaveHelper, {
      createEditor: (row, asScript) => this.#createEditor(row, asScript),
      askToSave: askToSaveRule,
      setSaving: (isSaving) => (isSaving ? this.showPreloader(tr('Saving…', 'common')) : this.hidePreloader()),
    });
    super(new FilterSettingsPanel(editing));
    this.#editing = this.own(editing);
    editing.on('saved', () => statusNotifier.notify(tr('Filters settings saved', 'settings')));
    // the screen shows marks and moves before the server has them
    this.own(appUnloadHandler.addListener({ onBeforeUnload: () => !filterSaveHelper.isWriting }));
  }

  override onBeforeSave(target?: LocationParts): boolean {
    if (this.isSaving || !target) return true;
    // An untouched new rule isn't dirty, so it is dropped here without a question.
    if (!this.isDirty()) {
      this.#editing.close();
      return true;
    }
    // The answer comes too late for this call, so the navigation is refused now and started again
    // once the editor has closed. By then nothing is dirty.
    void this.#editing.leave().then((hasLeft) => hasLeft && locator.go(target));
    return false;
  }

  override isDirty(): boolean {
    return this.#editing.isDirty();
  }

  override resetForm(): void {
    this.#editing.close();
  }

  protected override load(): Promise<boolean> {
    // An editor left open would be matched against the loaded list, and become new or gone if its
    // rule is missing there.
    this.#editing.close();
    return filterSaveHelper.loadFilters();
  }

  protected override async save(): Promise<SaveResult> {
    // False also covers a write that succeeded while the user typed on, because the editor then
    // still holds unsaved input.
    return (await this.#editing.save()) ? 'saved' : 'failed';
  }

  #createEditor(row: RuleRow, asScript: boolean): AbstractFilterEditor {
    const editing = this.#editing;
    const editor: AbstractFilterEditor = asScript
      ? new SieveFilterEditor(row, () => filterSaveHelper.loadScript(row.id))
      : new FilterEditor(row);
    // The captured row stays valid after a write, since RuleEditing updates the known row objects
    // in place.
    editor.on('saveEdit', () => editing.save());
    editor.on('saveDescription', () => editing.save());
    editor.on('cancelEdit', () => editing.cancel());
    editor.on('filterEdit', () => editing.edit(row));
    editor.on('viewSource', () => editing.viewSource());
    editor.on('editBack', () => editing.back());
    return this.viewport.list.own(editor);
  }
}

async function askToSaveRule(): Promise<boolean> {
  const answer = await msg().askUser({
    title: tr('Save changes', 'Filters'),
    msg: tr('Do you want to save filter changes?', 'Filters'),
    icon: 'question',
    buttons: 'YESNO',
    buttonText: { yes: tr('Save', 'common'), no: tr('Discard', 'settings') },
    defaultButton: 'yes',
  });
  return answer === 'yes';
}

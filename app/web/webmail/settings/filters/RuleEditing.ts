// Filter rules. The server takes them as one list, and renumbers them with every write, so everybody names a rule by a
// key of the client's own (`common/rules/FilterSaveHelper`). `RuleEditing` decides which editor is open in which mode;
// the list and the editors only draw and ask. A row of an editor that the user hasn't changed gives back exactly what
// it was filled with (`conditions.ts`, `actions.ts`), and a rule that rows can't give back opens as a script.

import { Source, type SourceEvents } from '../../../ui/Source.ts';
import type * as api from '../../api/api.ts';
import type { FilterSaveHelper, WriteResult } from '../../common/rules/FilterSaveHelper.ts';
import { newRuleKey } from '../../common/rules/rules.ts';
import { type EditorMode, type EditorValues, isStructured, type RuleEditor, type RuleRow } from './editorTypes.ts';

export interface RuleEditingEvents extends SourceEvents {
  /** The open editor is about to end; `change` follows. */
  beforeclose: [];
  /** The rows or the open editor have changed. */
  change: [];
  /** An editor has opened in its row, or changed its mode. */
  modechange: [];
  /** The server has accepted a write, and no other is waiting. */
  saved: [];
}

/** What the editing needs of the screen. */
export interface EditingHost<E extends RuleEditor> {
  createEditor(row: RuleRow, asScript: boolean): E;
  /** True for "Save", false for "Discard". */
  askToSave(): Promise<boolean>;
  /** The save of an editor begins or ends. */
  setSaving(isSaving: boolean): void;
}

export interface OpenEditor<E extends RuleEditor> {
  readonly row: RuleRow;
  readonly editor: E;
  mode: EditorMode;
  /** The editor's values at its opening, as JSON. */
  baseline: string;
  /** In edit mode the mark waits for Save. */
  isEnabled?: boolean;
}

const NEW_RULE: api.FilterRule = {
  isEnabled: true,
  description: '',
  isIncomplete: false,
  conditions: [],
  actions: [],
  evaluationMode: 'EmAnyOf',
};

/** The list of rules with its one open editor: what the user can ask for there, without drawing. */
export class RuleEditing<E extends RuleEditor = RuleEditor> extends Source {
  declare readonly events: RuleEditingEvents;

  readonly #helper: FilterSaveHelper;
  readonly #host: EditingHost<E>;
  #rows: readonly RuleRow[] = [];
  #open: OpenEditor<E> | undefined;
  #saving: Promise<boolean> | undefined;
  #isAsking = false;

  constructor(helper: FilterSaveHelper, host: EditingHost<E>) {
    super();
    this.#helper = helper;
    this.#host = host;
    this.listen(helper, 'change', () => this.#followRules());
    this.own(() => this.#open?.editor.destroy());
  }

  get rows(): readonly RuleRow[] {
    return this.#rows;
  }

  get open(): Readonly<OpenEditor<E>> | undefined {
    return this.#open;
  }

  /** An untouched new rule is no change. */
  isDirty(): boolean {
    if (!this.#open) return false;
    const { baseline, editor, row } = this.#open;
    return JSON.stringify(editor.getValues()) !== baseline || this.isEnabled(row) !== Boolean(row.rule.isEnabled);
  }

  /** What the row's mark shows. */
  isEnabled(row: RuleRow): boolean {
    return this.#openOn(row)?.isEnabled ?? Boolean(row.rule.isEnabled);
  }

  // --- opening

  /** Opens a closed rule for viewing, and closes the open one. */
  async toggleOpen(row: RuleRow): Promise<void> {
    const wasOpen = this.#openOn(row);
    if ((await this.leave()) && !wasOpen) this.#show(row, 'view');
  }

  /** While a script is viewed, other rules open as scripts too. */
  async edit(row: RuleRow): Promise<void> {
    const open = this.#open;
    if (open?.row === row && !this.#saving) return this.#setMode(open, 'edit');
    const asScript = open?.editor.isSieveEditor && open.mode === 'view';
    if (await this.leave(true)) this.#show(row, 'edit', asScript);
  }

  async rename(row: RuleRow): Promise<void> {
    const open = this.#openOn(row);
    if (open) this.#setMode(open, open.mode === 'view' ? 'renaming' : open.mode);
    else if (await this.leave(true)) this.#show(row, 'name');
  }

  async addRule(): Promise<void> {
    if (await this.leave(true)) this.#show({ id: newRuleKey(), rule: NEW_RULE, state: 'new' }, 'edit');
  }

  /** The server writes the script, so changes have to be saved first. */
  async viewSource(): Promise<void> {
    const open = this.#open;
    if (!open) return;
    if (this.isDirty() || open.row.state === 'new') {
      if (!(await this.#ask()) || !(await this.#store(open))) return;
    }
    this.#show(open.row, 'view', true);
  }

  /** From a script to its rule's rows. */
  back(): void {
    if (this.#open && !this.#saving) this.#reopen(this.#open.row);
  }

  // --- closing

  /** Saves the open rule and goes back to viewing it. False if the editor stays as it is. */
  async save(): Promise<boolean> {
    const open = this.#open;
    if (!open) return true;
    if (this.#saving) return this.#saving;
    const { editor, mode, row } = open;
    if ((mode === 'edit' || this.isDirty()) && !(await this.#store(open))) return false;
    if (this.#open !== open) return true;
    if (mode === 'name') this.close();
    else this.#show(row, 'view', editor.isSieveEditor && mode !== 'edit');
    return true;
  }

  /** One step back: from renaming or editing to viewing, otherwise to the closed row. */
  cancel(): void {
    const open = this.#open;
    if (!open || this.#saving) return;
    if (open.mode === 'renaming') this.#setMode(open, 'view');
    else if (open.mode === 'edit') this.#reopen(open.row);
    else this.close();
  }

  /** Drops the editor with its input. */
  close(): void {
    this.#replaceOpen(undefined);
  }

  /** Closes the editor once its changes are saved or discarded; false if it stays. */
  async leave(asksAboutNewRule = false): Promise<boolean> {
    // a rename is saved when its field loses the focus, before the click that caused that arrives
    if (this.#isAsking || (this.#saving && !(await this.#saving))) return false;
    const open = this.#open;
    if (open && (this.isDirty() || (asksAboutNewRule && open.row.state === 'new'))) {
      const saves = open.mode !== 'edit' || (await this.#ask());
      if (saves && !(await this.#store(open))) return false;
    }
    this.close();
    return true;
  }

  // --- writes without an editor

  async toggleEnabled(row: RuleRow): Promise<void> {
    const open = this.#openOn(row);
    const isEnabled = !this.isEnabled(row);
    if (open?.mode === 'edit') {
      open.isEnabled = isEnabled;
      this.fire('change');
    } else this.#report(await this.#helper.setEnabled(row.id, isEnabled));
  }

  async remove(row: RuleRow): Promise<void> {
    if (this.#saving && !(await this.#saving)) return;
    if (this.#openOn(row)) this.close();
    else if (!(await this.leave(true))) return;
    if (row.state === 'stored') this.#report(await this.#helper.remove(row.id));
    else if (row.state === 'new') this.#report('saved');
  }

  async move(row: RuleRow, position: 'before' | 'after', other: RuleRow): Promise<void> {
    this.#report(await this.#helper.move(row.id, position, other.id));
  }

  #openOn(row: RuleRow): OpenEditor<E> | undefined {
    return this.#open?.row === row ? this.#open : undefined;
  }

  #show(row: RuleRow, mode: EditorMode, asScript = false): void {
    // it may have gone while the user was asked
    if (row.state === 'stored' && !this.#rows.includes(row)) {
      this.close();
      return;
    }
    const editor = this.#host.createEditor(row, asScript || !isStructured(row.rule));
    editor.setMode(mode);
    this.#replaceOpen({ row, editor, mode, baseline: JSON.stringify(editor.getValues()) });
    this.fire('modechange');
  }

  #reopen(row: RuleRow): void {
    if (row.state === 'stored') this.#show(row, 'view');
    else this.close();
  }

  #setMode(open: OpenEditor<E>, mode: EditorMode): void {
    open.mode = mode;
    open.editor.setMode(mode);
    this.fire('change');
    this.fire('modechange');
  }

  #replaceOpen(open: OpenEditor<E> | undefined): void {
    const before = this.#open;
    if (before === open) return;
    if (before) this.fire('beforeclose');
    before?.editor.destroy();
    this.#open = open;
    this.#followRules();
  }

  async #ask(): Promise<boolean> {
    this.#isAsking = true;
    const saves = await this.#host.askToSave();
    this.#isAsking = false;
    return saves;
  }

  /** True when the server holds what the editor does. */
  #store(open: OpenEditor<E>): Promise<boolean> {
    if (this.#saving) return this.#saving;
    if (this.#open !== open || !open.editor.validate()) return Promise.resolve(false);
    const values = open.editor.getValues();
    this.#host.setSaving(true);
    this.#saving = this.#write(open, values)
      .then((result) => {
        if (result === 'failed') return false;
        open.baseline = JSON.stringify(values);
        this.#report(result);
        return !this.isDirty(); // what was typed meanwhile stays
      })
      .finally(() => {
        this.#saving = undefined;
        this.#host.setSaving(false);
      });
    return this.#saving;
  }

  #write({ editor, isEnabled, mode, row }: OpenEditor<E>, values: EditorValues): Promise<WriteResult> {
    const { description, script, ...structure } = values;
    const fields = { description, ...(isEnabled !== undefined && { isEnabled }) };
    if (row.rule.isIncomplete || script !== undefined)
      return this.#helper.saveSieveFilter(row.id, { ...fields, script });
    // writing an unedited script would turn a structured rule into a script for good
    if (editor.isSieveEditor || mode !== 'edit') return this.#helper.saveSimpleFilter(row.id, fields);
    return this.#helper.saveSimpleFilter(row.id, { ...fields, ...structure }, row.rule);
  }

  #report(result: WriteResult): void {
    if (result === 'saved' && !this.#helper.isWriting) this.fire('saved');
  }

  #followRules(): void {
    const open = this.#open;
    const known = new Map([...this.#rows, ...(open ? [open.row] : [])].map((row) => [row.id, row]));
    const rows = this.#helper.rules.map(({ key, rule }): RuleRow => {
      const values = { id: key, rule, state: 'stored' } as const;
      return Object.assign(known.get(key) ?? values, values);
    });
    const isUnlisted = open && !rows.includes(open.row);
    this.#rows = isUnlisted ? [open.row, ...rows] : rows;
    if (isUnlisted && open.row.state === 'stored') this.#keepInput(open);
    else this.fire('change');
  }

  /** The open rule was changed or removed elsewhere. */
  #keepInput(open: OpenEditor<E>): void {
    if (open.mode !== 'edit' && !this.isDirty()) {
      this.close();
      return;
    }
    open.row.state = open.editor.isSieveEditor ? 'gone' : 'new';
    this.#setMode(open, 'edit');
  }
}
